/*
 * Starts and stops the system and loads the add-on libraries with it. On the library platform
 * StartSystem itself takes the user interface through init, start and cleanup, and StopSystem asks
 * it to stop; ComponentC does the matching work as a system component. Both ways set the same
 * running flag and reset the one SubSystemC instance at the end.
 */
#include "Framework/FWK_System.h"

#include "CMN_Accessor.h"
#include "GUI_SubSystem.h"
#include "LOD_Apps.h"
#include "ODM/Database.h"
#include "UTL_Log.h"

#include <algorithm>
#include <atomic>
#include <string_view>

namespace FWK {

namespace {

std::atomic<bool> s_bRunning = false;
std::atomic<bool> s_bSwitchingOptoGps = false;

constexpr char ADD_ONS[] = "*Q7_VC8.dll";

/** Libraries of the platform that carry names like add-ons. */
constexpr std::string_view NO_ADD_ONS[] = {
    "GpsQ7_",          "OptoQ7_",         "FWKGPSQ7_",         "FWKOptoQ7_",       "TestingQ7_",
    "SenKexTalvexQ7_", "TessaroTopazQ7_", "TopazKexTalvexQ7_", "TessaroCommonQ7_", "TessaroKalmetQ7_",
};

LOD::APP::AppLoadManagerC* LoadManager()
{
    auto* loader = LOD::CommonLoaderC::getCommonLoaderInstance();
    return loader ? loader->getAppLoadManager() : nullptr;
}

}  // namespace

unsigned int StartSystem(void*)
{
    s_bRunning = true;
    if (GUI::SubSystemC::GetPlatform() == GUI::SP_LIBRARY) {
        auto* userInterface = GUI::SubSystemC::Instance();
        userInterface->init(BSS::TSK::START_NORMAL);
        userInterface->start(BSS::TSK::START_NORMAL);
        // Runs once start has returned, so the teardown belongs to this function and not to
        // StopSystem.
        userInterface->cleanup(BSS::TSK::STOP_NORMAL);
        *SubSystemC::Instance() = {};
        UTL::LogManagementC::Cleanup();
    }
    return 0;
}

bool StopSystem()
{
    if (GUI::SubSystemC::GetPlatform() == GUI::SP_LIBRARY) {
        GUI::SubSystemC::Instance()->stop(BSS::TSK::STOP_NORMAL);
    } else {
        CMN::SubSysFactoryContainerC::getInstance()->getSubSysFactory(0)->getSubSystem()->stop(
            BSS::TSK::STOP_NORMAL);
    }
    s_bRunning = false;
    return true;
}

bool IsSystemRunning() { return s_bRunning; }

void SetSwitchingOptoGps(bool switching) { s_bSwitchingOptoGps = switching; }

bool IsSwitchingOptoGps() { return s_bSwitchingOptoGps; }

OBS::SubjectC* GetSystemStartSubject()
{
    static OBS::SubjectC subject;
    return &subject;
}

SubSystemC* SubSystemC::Instance()
{
    static SubSystemC subSystem;
    return &subSystem;
}

void ComponentC::init(BSS::TSK::StartModeT mode)
{
    s_bRunning = true;
    SysComponentContainerC::init(mode);
    // The database is initialised before the add-ons come in, and cleanup closes it after they are
    // gone.
    ODM::OOVarloC::init();
    LoadAddOns();
}

void ComponentC::cleanup(BSS::TSK::StopModeT mode)
{
    // The applications are freed while their libraries are still held; the other way round their
    // code could already be gone.
    if (auto* manager = LoadManager())
        manager->freeInstalledApps();
    m_vecAddOns.clear();
    *SubSystemC::Instance() = {};
    SysComponentContainerC::cleanup(mode);
    ODM::OOVarloC::cleanUp();
    UTL::LogManagementC::Cleanup();
    s_bRunning = false;
}

void ComponentC::LoadAddOns()
{
    const std::string folder = OS::executableDirectory();
    for (const std::string& name : OS::findFiles(folder, ADD_ONS)) {
        // GpsQ7_VC8.dll fits the pattern but starts with GpsQ7_ and is passed over, while
        // PlumbLineQ7_VC8.dll starts with none of the names and is loaded.
        if (std::ranges::any_of(NO_ADD_ONS,
                                [&](std::string_view prefix) { return name.starts_with(prefix); }))
            continue;
        // Joined without a separator, so folder has to end with one.
        OS::LibraryC library(folder + name);
        if (library) {
            m_vecAddOns.push_back(std::move(library));
        } else {
            UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "%s is not loaded: %s\n", name,
                                     library.GetError());
        }
    }
    // Comes after the loop, because libraries can register their applications while they are being
    // loaded.
    if (auto* manager = LoadManager())
        manager->loadInstalledApps();
}

}  // namespace FWK
