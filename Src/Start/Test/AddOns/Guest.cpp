/*
 * Acts as a guest program in the instrument. Loading the library runs its static objects, which
 * attach a listener and register the application, a command and a display line. Start12700 then
 * rebinds desktop commands, sets an error handler, opens a page and posts a delayed call. Nothing
 * here undoes this, so objects and functions of the library stay in use elsewhere until the host
 * removes them.
 */
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_System.h"
#include "Framework/FWK_SystemState.h"

#include "CPI_Results.h"
#include "GUI_ComboLine.h"
#include "GUI_Desktop.h"
#include "GUI_Dialog.h"
#include "GUI_Timer.h"
#include "LOD_Apps.h"
#include "UTL_Clock.h"

/** A program that listens and takes over whatever it can, and puts nothing away. */
namespace {

constexpr unsigned long APPLICATION = 12700;
constexpr unsigned short NAME = 1;

// Counts the events of all listeners and also the delayed call. The error handler reads it.
int s_lHeard = 0;

class ListenerC : public OBS::CommandC {
public:
    ListenerC()
    {
        m_oObservers.Attach(FWK::GetConfigSubject(), this, &ListenerC::OnEvent);
        m_oObservers.Attach(FWK::GetSystemStartSubject(), this, &ListenerC::OnEvent);
        m_oObservers.Attach(GUI::AppMgntC::GetAppCloseSubject(), this, &ListenerC::OnEvent);
    }

private:
    void OnEvent(unsigned short, unsigned long) { ++s_lHeard; }

    OBS::ObserverListC m_oObservers;
};

// Listens from the loading of the library on. While a page is open, its own listener counts the
// same events a second time.
const ListenerC s_listener;

LOD::APP::DescriptionT Describe()
{
    LOD::APP::DescriptionT description;
    description.id = APPLICATION;
    description.displayName = "Guest";
    return description;
}

const LOD::APP::RegistrationC s_registration(Describe());

/** The instrument has an answer of its own. */
struct ModeC : UTL::CommandI {
    long Execute() override { return 77; }
};
const FWK::CommandFactoryC<ModeC, FWK::CMD_ASK_REAL_TIME_MODE> s_mode;

/** A line for the display masks. */
const FWK::ComboLineFactoryC<GUI::ComboLineCtrlC, 900, NAME, 0, APPLICATION> s_line;

class PageC : public GUI::DialogC {
public:
    PageC()
    {
        SetTitleTok(NAME, APPLICATION);
        SetTimer(1, 1);
    }

private:
    ListenerC m_oListener;
};

}  // namespace

extern "C" long Start12700(unsigned long, unsigned long, unsigned long*)
{
    GUI::DesktopC& desktop = *GUI::DesktopC::Instance();
    desktop.SetFixKeyCommand(KEY_USER, std::make_unique<ModeC>());
    desktop.SetCalculatorCommand(std::make_unique<FWK::NumberedCommandC>(APPLICATION));
    desktop.SetCommand(ICON_MEMORY, nullptr);
    // The handler is code of this library and returns true as soon as anything has been heard.
    OBS::SetErrorHandler([](const std::exception&) { return s_lHeard > 0; });
    auto* const application = new GUI::SingleDialogAppC;
    application->SetDialog(new PageC);
    // The call falls due 5000 ticks later and can still be waiting when the page has long been
    // closed.
    UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + 5000, [] { ++s_lHeard; });
    return FWK::StartApplication(application, nullptr, APPLICATION, APPLICATION) ? RC_OK : CPI::RCE::RC_NOTOK;
}

/** The library part is ready for whoever asks again. */
extern "C" long LibraryLoad12700(unsigned long, unsigned long, unsigned long* result)
{
    // The exchange returns the old value: the first call gives a result of 1 and later ones 0, for
    // as long as the library stays loaded.
    static bool s_bReady = false;
    *result = !std::exchange(s_bReady, true);
    return RC_OK;
}
