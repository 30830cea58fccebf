#include "BSS_Files.h"
#include "LOD_Apps.h"
#include "OS.h"
#include "SIM_Memory.h"
#include "SIM_Test.h"
#include "UTL_Files.h"

#include <filesystem>
#include <fstream>

using namespace CPI::RCE;
using namespace LOD;

namespace {

class LoaderTest : public SIM::TestC, public APP::AppEventListenerI {
protected:
    LoaderTest() { manager().addAppEventListener(this); }
    ~LoaderTest() override { manager().removeAppEventListener(this); }

    void onAppAdded(const APP::ApplicationPtrT& application) override
    {
        m_sEvents += "+" + application->getDisplayName();
    }
    void onAppRemoved(const APP::ApplicationPtrT& application) override
    {
        m_sEvents += "-" + application->getDisplayName();
    }

    APP::AppLoadManagerC& manager() { return *CommonLoaderC::getCommonLoaderInstance()->getAppLoadManager(); }

    /** Lays an application on the card and answers it as the card's list shows it. */
    APP::ApplicationPtrT onCard(const std::string& name, const std::string& id,
                                const std::string& api = "9.00")
    {
        std::string folder;
        CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_CARD, CDT::FIL::PATH_APPLICATION, folder);
        const std::string host = UTL::HostPath(folder) + "/" + name;
        const std::string library = name + "Q7_VC8.dll";
        if (std::filesystem::exists(ADD_ONS + library))
            std::filesystem::copy_file(ADD_ONS + library, host + "Q7_VC8.dll");
        else
            std::ofstream(host + "Q7_VC8.dll") << "no library";
        std::ofstream(host + ".app") << "id " << id << "\nname " << name << "\napi " << api << "\nlibrary "
                                     << library;
        std::vector<APP::ApplicationPtrT> applications;
        manager().getLoadableApps(folder, applications);
        for (const auto& application : applications)
            if (application->getDisplayName() == name)
                return application;
        return nullptr;
    }

    std::string m_sEvents;
};

TEST_F(LoaderTest, LoadedProgramRunsSurvivesAPowerOffAndGoes)
{
    ASSERT_EQ(manager().loadApp(onCard("Tunnel", "14051")), RC_OK);
    instrument().memory().pullCard();
    APP::ApplicationPtrT tunnel;
    ASSERT_EQ(manager().getApp(14051, tunnel), RC_OK);
    EXPECT_EQ(tunnel->getVersion(), APP::VersionC(1, 20));
    unsigned long result = 0;
    EXPECT_EQ(tunnel->start("Start14051", 14051, 2, &result), RC_OK);
    EXPECT_EQ(tunnel->start("Start14051", 14051, 2, &result), RC_OK);
    EXPECT_EQ(result, 14054u);
    EXPECT_EQ(tunnel->start("Start1", 14051, 0, &result), RC_LOADER_DAMAGED);
    EXPECT_EQ(manager().unloadApp(tunnel), RC_LOADER_IN_USE);

    restart();
    EXPECT_EQ(tunnel->start("Start14051", 14051, 0, &result), RC_LOADER_NOT_FOUND);
    manager().loadInstalledApps();
    ASSERT_EQ(manager().getApp(14051, tunnel), RC_OK);
    // The library begins anew: its own data too.
    EXPECT_EQ(tunnel->start("Start14051", 14051, 0, &result), RC_OK);
    EXPECT_EQ(result, 14051u);
    tunnel->stop();
    EXPECT_EQ(manager().unloadApp(tunnel), RC_OK);
    manager().loadInstalledApps();
    EXPECT_EQ(m_sEvents, "+Tunnel-Tunnel+Tunnel-Tunnel");
}

TEST_F(LoaderTest, ProgramGoesOnWhenANewerOneCannotTakeItsPlace)
{
    ASSERT_EQ(manager().loadApp(onCard("Tunnel", "14051")), RC_OK);
    EXPECT_EQ(manager().loadApp(onCard("Damaged", "14051")), RC_LOADER_DAMAGED);
    instrument().memory().setSpace(BSS::HAL::MEM_APPLICATION, 9);
    EXPECT_EQ(manager().loadApp(onCard("Unresolved", "14051")), RC_LOADER_UNRESOLVED);

    restart();
    manager().loadInstalledApps();
    APP::ApplicationPtrT tunnel;
    ASSERT_EQ(manager().getApp(14051, tunnel), RC_OK);
    EXPECT_EQ(tunnel->getDisplayName(), "Tunnel");
}

TEST_F(LoaderTest, BrokenProgramsAreRefusedAndLeaveNothing)
{
    EXPECT_EQ(manager().loadApp(onCard("Unresolved", "14052")), RC_LOADER_UNRESOLVED);
    EXPECT_EQ(manager().loadApp(onCard("Damaged", "14053")), RC_LOADER_DAMAGED);
    EXPECT_EQ(manager().loadApp(onCard("Newer", "14054", "9.01")), RC_LOADER_VERSION);
    // Registers itself under another id.
    EXPECT_EQ(manager().loadApp(onCard("Tunnel", "14055")), RC_LOADER_DAMAGED);
    instrument().memory().setSpace(BSS::HAL::MEM_APPLICATION, 9);
    EXPECT_EQ(manager().loadApp(onCard("Full", "14056")), RC_LOADER_NO_MEMORY);

    std::vector<APP::ApplicationPtrT> applications;
    manager().getLoadedApps(applications);
    EXPECT_TRUE(applications.empty());
    manager().getLoadableApps("\\Application\\System\\Appl\\", applications);
    EXPECT_TRUE(applications.empty());
}

}  // namespace
