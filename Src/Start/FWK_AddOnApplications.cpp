/*
 * Makes loaded applications available as commands and starts them. LoadedAppMgntC takes over what
 * is already loaded, then follows the loader's events, and changes its list of factories under a
 * mutex. A factory creates a command that calls an entry point of the application, named after the
 * command number; a failure is turned into a message. LibraryLoaderC works without factories: it
 * starts a library by its application number and keeps it started until it is unloaded.
 */
#include "Start/FWK_AddOnApplications.h"

#include "Framework/FWK_ExecuteTester.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Survey/GPM_SetupMeasurementGPS.h"

#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_Application.h"
#include "GUI_Desktop.h"
#include "Tokens/common.h"
#include "UTL_Log.h"

#include <algorithm>
#include <string>

namespace FWK {

namespace {

using LOD::APP::ApplicationPtrT;

/** The application without which no other survey program runs. */
constexpr unsigned long APP_SURVEY_BASE = 10005;

/** Further commands of applications that bring several. The texts are the application's own. */
struct EntryT {
    unsigned long application;
    unsigned long command;
    unsigned short listTok;
    unsigned short menuTok;
    // Such a row is left out on total stations and on instruments with the reduced GNSS property.
    bool fullGnssOnly;
};

// The command number also forms the name of the entry point, so 10023 calls Start10023 in
// application 10020. That application has eleven rows, of which six are offered without full GNSS.
constexpr EntryT ENTRIES[] = {
    {16012, 16012, 0, 1, false},     {16012, 16014, 4, 5, false},     {16012, 16013, 6, 7, false},
    {16012, 16015, 8, 9, false},     {16017, 16017, 0, 1, false},     {10020, 10023, 84, 85, false},
    {10020, 10021, 25, 24, false},   {10020, 10024, 171, 172, false}, {10020, 10025, 174, 173, false},
    {10020, 10029, 395, 396, false}, {10020, 12200, 397, 398, false}, {10020, 10026, 175, 176, true},
    {10020, 10028, 267, 268, true},  {10020, 10022, 82, 83, true},    {10020, 12201, 399, 400, true},
    {10020, 10027, 326, 327, true},
};

LOD::APP::AppLoadManagerC* LoadManager()
{
    auto* loader = LOD::CommonLoaderC::getCommonLoaderInstance();
    return loader ? loader->getAppLoadManager() : nullptr;
}

// Empty without a load manager, so callers simply find no application.
std::vector<ApplicationPtrT> LoadedApplications()
{
    std::vector<ApplicationPtrT> applications;
    if (auto* manager = LoadManager())
        UTL_CHECK(manager->getLoadedApps(applications) == RC_OK);
    return applications;
}

std::string ToText(const LOD::APP::VersionC& version)
{
    char text[64];
    version.toString(text);
    return text;
}

MsgDefC FailureMessage(const LOD::APP::ApplicationC& application, long result)
{
    switch (result) {
    case CPI::RCE::RC_NOTOK:
        return MsgDefC(MSG_APPLICATION_NOT_STARTED);
    case CPI::RCE::RC_LOADER_UNRESOLVED:
        // If 10005 is among the unresolved dependencies, the message names the missing survey
        // program; otherwise the general one is used.
        return MsgDefC(std::ranges::count(application.getUnresolvedDep(), APP_SURVEY_BASE)
                           ? MSG_SURVEY_PROGRAM_MISSING
                           : MSG_APPLICATION_NOT_STARTED);
    case CPI::RCE::RC_LOADER_DAMAGED:
        return MsgDefC(MSG_APPLICATION_DAMAGED, 0, StringC(application.getDisplayName()));
    case CPI::RCE::RC_LOADER_VERSION:
        return MsgDefC(MSG_APPLICATION_VERSION, 0,
                       application.getDisplayName() + " " + ToText(application.getVersion()),
                       ToText(LoadManager()->getAPIVersion()));
    case CPI::RCE::RC_LOADER_TYPE:
        return MsgDefC(MSG_FILE_WRONG_TYPE);
    // Other codes are shown as a number, so 42 ends the text with (42).
    default:
        return MsgDefC(GUI::MessageDialogC::MT_PLAIN, MSG_START_FAILED,
                       StringC().Format("%s (%d)", StringC(0, START_FAILED_MSG_TOK), result),
                       GUI::MessageDialogC::MR_OK);
    }
}

}  // namespace

void TellNotStarted(const LOD::APP::ApplicationC& application, long result)
{
    ShowMessage(FailureMessage(application, result));
}

StartableAppCmdC::StartableAppCmdC(ApplicationPtrT application, unsigned long commandId)
    : UTL::CommandI(commandId), m_poApplication(std::move(application))
{
}

// Calls the entry point named after the command, such as Start16014, and reports a failure to the
// user. An exception is logged and treated as RC_NOTOK, which leads to the general message that
// the application was not started.
long StartableAppCmdC::Execute()
{
    const std::string entry = "Start" + std::to_string(GetCommandId());
    unsigned long unused = 0;
    // The lambda ends the hourglass before a message is shown.
    const long result = [&] {
        GUI::HourGlasC hourGlass;
        try {
            return m_poApplication->start(entry.c_str(), m_poApplication->getAppId(), 0, &unused);
        } catch (const std::exception& error) {
            UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "%s\n", error.what());
            return CPI::RCE::RC_NOTOK;
        }
    }();
    if (result == RC_OK)
        // From now on the pages of the application keep its library loaded.
        m_poApplication->stop();
    else
        TellNotStarted(*m_poApplication, result);
    return result;
}

bool StartableAppCmdC::CanExecute() const { return CreateExecuteTester()->CanExecute(); }

std::unique_ptr<UTL::ExecuteTesterI> StartableAppCmdC::CreateExecuteTester() const
{
    auto tester = std::make_unique<DefaultExecuteTesterC>();
    tester->SetCommandId(GetCommandId());
    return tester;
}

// The application's main command bears the number of the application itself.
StartableAppFactoryC::StartableAppFactoryC(const ApplicationPtrT& application)
    : RegisteredCommandFactoryC(application->getAppId(), 0, 1, application->getAppId(), 2),
      m_poApplication(application)
{
}

StartableAppFactoryC::StartableAppFactoryC(const ApplicationPtrT& application, unsigned long commandId,
                                           unsigned short listTok, unsigned short menuTok)
    : RegisteredCommandFactoryC(commandId, listTok, menuTok, application->getAppId(), 0),
      m_poApplication(application)
{
}

std::unique_ptr<UTL::CommandI> StartableAppFactoryC::Create() const
{
    return std::make_unique<StartableAppCmdC>(m_poApplication, GetCommandId());
}

bool StartableAppFactoryC::CanExecute() const { return Create()->CanExecute(); }

// Asks the same kind of tester as CanExecute, but with messages off, so the query does not disturb
// the user.
bool StartableAppFactoryC::SilentQueryCanExecute() const
{
    const auto tester = Create()->CreateExecuteTester();
    tester->SetMessagesDisabled(true);
    return tester->CanExecute();
}

// Takes over the applications in state loaded, then registers for those to come. onAppAdded locks
// the same mutex again, so the mutex must let one thread enter twice. Nothing filters out
// duplicates, so a second call needs Clear before it.
void LoadedAppMgntC::Collect()
{
    const BSS::TSK::LockC lock(m_oMutex);
    for (const ApplicationPtrT& application : LoadedApplications())
        if (application->getState() == LOD::APP::ApplicationC::STATE_LOADED)
            onAppAdded(application);
    if (auto* manager = LoadManager())
        manager->addAppEventListener(this);
}

// Stops listening before the list is emptied, so that later events do not refill it.
void LoadedAppMgntC::Clear()
{
    const BSS::TSK::LockC lock(m_oMutex);
    if (auto* manager = LoadManager())
        manager->removeAppEventListener(this);
    m_vecFactories.clear();
}

// Adds a factory for the application itself unless it is a library, and one for each of its rows
// in ENTRIES that suits the instrument. If 10020 is not a library, it gets 1 + 11 factories with
// full GNSS and 1 + 6 on a total station.
void LoadedAppMgntC::onAppAdded(const ApplicationPtrT& application)
{
    const BSS::TSK::LockC lock(m_oMutex);
    if (application->getType() != LOD::APP::DescriptionT::TYPE_LIBRARY)
        m_vecFactories.push_back(std::make_unique<StartableAppFactoryC>(application));
    const bool fullGnss = !IsTotalStation() && !CPI::HasProperty(CPI::PROP_REDUCED_GNSS);
    for (const EntryT& entry : ENTRIES) {
        if (entry.application == application->getAppId() && (fullGnss || !entry.fullGnssOnly)) {
            m_vecFactories.push_back(std::make_unique<StartableAppFactoryC>(application, entry.command,
                                                                            entry.listTok, entry.menuTok));
        }
    }
}

void LoadedAppMgntC::onAppRemoved(const ApplicationPtrT& application)
{
    const BSS::TSK::LockC lock(m_oMutex);
    std::erase_if(m_vecFactories,
                  [&](const auto& factory) { return factory->GetApplication() == application; });
}

// Asks the application whether it brings the class of something on stage or of the present setup.
bool LoadedAppMgntC::isInUse(const ApplicationPtrT& application) const
{
    const auto isIts = [&](const std::type_info& type) { return application->brings(type); };
    // A setup may go on being measured behind other applications.
    const auto* const setup = GPM::SetupMeasurmentGPSC::GetInstance();
    return GUI::AppMgntC::IsOnStage(isIts) || (setup && isIts(typeid(*setup)));
}

// Starts the library through an entry point such as LibraryLoad16012. Returns false if this loader
// already holds a library, the application is not loaded, the start fails or the library itself
// answers with a value other than 0.
bool LibraryLoaderC::LoadLibraryA()
{
    if (m_poApplication)
        return false;
    const auto applications = LoadedApplications();
    const auto place = std::ranges::find(applications, m_ulApplicationId,
                                         [](const auto& application) { return application->getAppId(); });
    if (place == applications.end())
        return false;
    GUI::HourGlasC hourGlass;
    const std::string entry = "LibraryLoad" + std::to_string(m_ulApplicationId);
    unsigned long result = 0;
    if (!UTL_CHECK((*place)->start(entry.c_str(), m_ulApplicationId, 0, &result) == RC_OK))
        return false;
    // Must be set before the answer is checked, because UnloadLibrary stops the application held
    // here.
    m_poApplication = *place;
    if (result != 0)
        UnloadLibrary();
    return result == 0;
}

// Balances the start in LoadLibraryA. Returns false when nothing is held, so a second call does
// nothing.
bool LibraryLoaderC::UnloadLibrary()
{
    if (!m_poApplication)
        return false;
    m_poApplication->stop();
    m_poApplication = nullptr;
    return true;
}

}  // namespace FWK
