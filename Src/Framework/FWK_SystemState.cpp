/*
 * Answers questions about the state of the system, mostly by passing them on to the user
 * interface, the sensor managers and the list of running applications. Little is kept here:
 * Cleanup resets the flags for the begin panel and the shutdown. The locks on job and
 * configuration follow from what is running at the moment of the question, so nobody has to
 * release them.
 */
#include "Framework/FWK_SystemState.h"

#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_CommandListing.h"
#include "Framework/FWK_SensorManager.h"

#include "GUI_Application.h"
#include "GUI_MessageDialog.h"
#include "GUI_SubSystem.h"

namespace FWK {

namespace {

/** Class 1: the application programs that lock job and configuration. */
class ProgramsC : public UTL::CommandListingI {
public:
    // The bool becomes 1 or 0, so ids from 10000 to 65535 form class 1 and others class 0.
    CommandTypeT GetCommandType(unsigned long id) override { return id >= 10000 && id <= 65535; }
};

}  // namespace

SystemStateC* SystemStateC::Instance()
{
    static SystemStateC state;
    return &state;
}

void SystemStateC::Cleanup()
{
    Instance()->m_bBeginPanelEnabled = true;
    Instance()->m_bShutDownActive = false;
}

bool SystemStateC::IsGuiInEditMode() const { return GUI::SubSystemC::IsInEditMode(); }

bool SystemStateC::IsSensorActivated() const { return SensorManagerC::IsActivated(); }

bool SystemStateC::IsMeasurementRunning() const { return SensorManagerC::IsMeasurementRunning(); }

bool SystemStateC::IsMessageDialogActive() const { return GUI::IsMessageDialogActive(); }

bool SystemStateC::IsModalDialogActive() const { return GUI::IsModalDialogActive(); }

bool SystemStateC::IsBeginPanelActive() const { return BeginPanelOpenC::IsLocked(); }

bool SystemStateC::IsESCPending() const { return GUI::SubSystemC::ESCPending(); }

bool SystemStateC::IsFunctionKeyPending(FncKeys key) const
{
    return GUI::SubSystemC::GetMessageState().IsFunctionKeyPending(key);
}

bool SystemStateC::IsSpecialKeyPending(FixKeys key) const
{
    return GUI::SubSystemC::GetMessageState().IsSpecialKeyPending(key);
}

bool SystemStateC::MeasJobLocked() const
{
    // Whatever locks the configuration locks the job too, but CMD_JOBS alone leaves the
    // configuration free.
    return GUI::AppMgntC::IsAppRunning(CMD_JOBS) || ConfigSetLocked();
}

bool SystemStateC::ConfigSetLocked() const
{
    ProgramsC programs;
    return GUI::AppMgntC::GetNumberOfRunningCmdTypes(1, &programs) > 0;
}

bool SystemStateC::ShowBeginPanel(const GUI::ApplicationC* application) const
{
    long programs = GUI::AppMgntC::GetNumberOfRunningCmdTypes(COMMANDS_PROGRAMS, CommandListingC::Instance());
    // The asking application does not count against itself: with one program running, which is
    // active and asks, 0 remain and the panel may show.
    if (application && application == GUI::AppMgntC::GetActiveApp() && programs > 0)
        --programs;
    return m_bBeginPanelEnabled && programs == 0;
}

OBS::SubjectC* GetConfigSubject()
{
    static OBS::SubjectC subject;
    return &subject;
}

OBS::SubjectC* GetApplicationSubject()
{
    static OBS::SubjectC subject;
    return &subject;
}

}  // namespace FWK
