/*
 * Tests how add-on programs are loaded, started, brought back after a restart and unloaded. Each
 * test lays a library, a text and a description into a simulated folder, finds the program through
 * the loader's own list and hands that entry to the load manager. The fixture listens to the
 * manager and writes additions and removals into one string, so their order can be checked at the
 * end. After a restart the tests call loadInstalledApps() themselves, because a program has to be
 * brought back from application memory before it can be started.
 */
#include "BSS_Files.h"
#include "LOD_Apps.h"
#include "OS.h"
#include "SIM_Memory.h"
#include "SIM_Test.h"
#include "UTL_Files.h"
#include "UTL_Text.h"

#include <csignal>
#include <filesystem>
#include <fstream>

using namespace CPI::RCE;
using namespace LOD;

namespace {

class LoaderTest : public SIM::TestC, public APP::AppEventListenerI {
protected:
    // The manager is given a plain pointer to this fixture, so the destructor has to take it back
    // before the fixture is gone.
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

    // Ends the path with a "/", because callers append file names directly.
    static std::string hostFolder(int device)
    {
        std::string folder;
        CDT::FIL::PathMapC::getPath(device, CDT::FIL::PATH_APPLICATION, folder);
        return UTL::HostPath(folder) + "/";
    }

    /** Lays an application into a folder, with a text and as much of its library as wanted. */
    static void lay(const std::string& folder, const std::string& name, const std::string& id,
                    const std::string& api = "9.00", std::uintmax_t size = 0)
    {
        // "Tunnel" gives "TunnelQ7_VC8.dll"; the description names the same file further down.
        const std::string library = name + "Q7_VC8.dll";
        // A name without a built library gets a short text file instead, so the description still
        // points to a file that exists.
        if (std::filesystem::exists(ADD_ONS + library))
            std::filesystem::copy_file(ADD_ONS + library, folder + library,
                                       std::filesystem::copy_options::overwrite_existing);
        else
            std::ofstream(folder + library) << "no library";
        // 0 leaves the library whole; 5000 keeps only its first 5000 bytes.
        if (size > 0)
            std::filesystem::resize_file(folder + library, size);
        // For "Tunnel" and "14051" the line starts with 14051 and 1, the pair that nameOf() looks
        // up. The stream is a temporary that closes at the end of its statement, so the file is
        // complete when the next step reads it.
        std::ofstream(folder + name + ".txt") << id << "\t1\tNAME\t" << name << "\n";
        std::ofstream(folder + name + ".app")
            << "id " << id << "\r\nname " << name << "\r\napi " << api << "\r\nlibrary " << library << "\r\n";
    }

    /** Lays an application on the card and answers it as the card's list shows it. */
    APP::ApplicationPtrT onCard(const std::string& name, const std::string& id,
                                const std::string& api = "9.00", std::uintmax_t size = 0)
    {
        lay(hostFolder(BSS::HAL::MEM_CARD), name, id, api, size);
        return listed(name);
    }

    // Finds the program by its display name and answers null if the list does not hold it. The
    // description is read through the manager, so a test that changes it has to ask for the list
    // again.
    APP::ApplicationPtrT listed(const std::string& name)
    {
        std::vector<APP::ApplicationPtrT> applications;
        // This has to be the folder that hostFolder() gives for the card, since lay() writes
        // there.
        manager().getLoadableApps("\\Card\\System\\Appl\\", applications);
        for (const auto& application : applications)
            if (application->getDisplayName() == name)
                return application;
        return nullptr;
    }

    // An unknown text gives an empty string, so a test can compare the answer without a check for
    // null.
    static std::string nameOf(unsigned long id)
    {
        const wchar_t* const text = UTL::TextsC::Find(id, 1);
        return text ? StringC(text).ToNarrow() : "";
    }

    // Counts the direct entries, folders included, without going into them. One loaded program
    // accounts for three.
    static auto filesInApplicationMemory()
    {
        return std::distance(std::filesystem::directory_iterator(hostFolder(BSS::HAL::MEM_APPLICATION)), {});
    }

    // Grows over the whole test, restarts included: "+Tunnel-Tunnel" is one program that came and
    // went.
    std::string m_sEvents;
};

TEST_F(LoaderTest, LoadedProgramRunsSurvivesAPowerOffAndGoes)
{
    ASSERT_EQ(manager().loadApp(onCard("Tunnel", "14051")), RC_OK);
    // With the card gone, everything below has to work from the copy in application memory.
    instrument().memory().pullCard();
    APP::ApplicationPtrT tunnel;
    ASSERT_EQ(manager().getApp(14051, tunnel), RC_OK);
    EXPECT_EQ(tunnel->getVersion(), APP::VersionC(1, 20));
    EXPECT_EQ(nameOf(14051), "Tunnel");
    unsigned long result = 0;
    EXPECT_EQ(tunnel->start("Start14051", 14051, 2, &result), RC_OK);
    // Only the result of this second start is checked: 14054 is three above the id, while the
    // first start after the restart passes 0 and gives the id itself.
    EXPECT_EQ(tunnel->start("Start14051", 14051, 2, &result), RC_OK);
    EXPECT_EQ(result, 14054u);
    // An entry that the library does not have is reported as damage and leaves the program
    // running.
    EXPECT_EQ(tunnel->start("Start1", 14051, 0, &result), RC_LOADER_DAMAGED);
    tunnel->stop();
    // Two starts and one stop leave one start open, so the program has to stay.
    EXPECT_EQ(manager().unloadApp(tunnel), RC_LOADER_IN_USE) << "started twice";

    restart();
    // The pointer from before the restart can still be called, but its library is not loaded until
    // the installed programs are.
    EXPECT_EQ(tunnel->start("Start14051", 14051, 0, &result), RC_LOADER_NOT_FOUND);
    manager().loadInstalledApps();
    ASSERT_EQ(manager().getApp(14051, tunnel), RC_OK);
    EXPECT_EQ(nameOf(14051), "Tunnel");
    // The library begins anew: its own data too.
    EXPECT_EQ(tunnel->start("Start14051", 14051, 0, &result), RC_OK);
    EXPECT_EQ(result, 14051u);
    tunnel->stop();
    EXPECT_EQ(manager().unloadApp(tunnel), RC_OK);
    EXPECT_EQ(filesInApplicationMemory(), 0);
    // Nothing is installed any more, so this must not add a third "+" to the events.
    manager().loadInstalledApps();
    // The refused unloading leaves no trace. The first "-" belongs to the restart, the second to
    // the unloading that succeeded.
    EXPECT_EQ(m_sEvents, "+Tunnel-Tunnel+Tunnel-Tunnel");
    // Nothing that it has posted is called.
    UTL::ClockC::Advance(2000);
}

// All the programs tried here carry the id 14051, so each would replace the one that runs. Each
// fails for a different reason, and the first has to stay installed every time.
TEST_F(LoaderTest, ProgramGoesOnWhenANewerOneCannotTakeItsPlace)
{
    ASSERT_EQ(manager().loadApp(onCard("Tunnel", "14051")), RC_OK);
    EXPECT_EQ(manager().loadApp(onCard("Damaged", "14051")), RC_LOADER_DAMAGED);
    EXPECT_EQ(manager().loadApp(onCard("Unresolved", "14051")), RC_LOADER_VERSION);
    instrument().memory().setSpace(BSS::HAL::MEM_APPLICATION, 9);
    EXPECT_EQ(manager().loadApp(onCard("Tunnel", "14051")), RC_LOADER_NO_MEMORY);
    // The three files of the first program: a failed attempt neither removes them nor leaves any
    // of its own.
    EXPECT_EQ(filesInApplicationMemory(), 3);

    // The restart shows that the files themselves are still good, not just what the manager holds
    // in memory.
    restart();
    manager().loadInstalledApps();
    APP::ApplicationPtrT tunnel;
    ASSERT_EQ(manager().getApp(14051, tunnel), RC_OK);
    EXPECT_EQ(tunnel->getDisplayName(), "Tunnel");
}

TEST_F(LoaderTest, ProgramsComeAndGoAnyNumberOfTimes)
{
    for (int i = 0; i < 5; ++i) {
        ASSERT_EQ(manager().loadApp(onCard("Tunnel", "14051")), RC_OK);
        ASSERT_EQ(manager().loadApp(onCard("Tunnel", "14051")), RC_OK) << "a newer one";
        APP::ApplicationPtrT tunnel;
        manager().getApp(14051, tunnel);
        // In rounds 1 and 3 the files vanish under the loaded program; unloading has to succeed
        // all the same.
        if (i % 2)
            instrument().memory().format(BSS::HAL::MEM_APPLICATION);
        ASSERT_EQ(manager().unloadApp(tunnel), RC_OK);
        EXPECT_NE(manager().getApp(14051, tunnel), RC_OK);
        EXPECT_EQ(filesInApplicationMemory(), 0);
    }
}

// Goes through the ways in which loading can fail, each with its own result, and checks only at
// the end that no program and no file is left of any of them.
TEST_F(LoaderTest, BrokenProgramsAreRefusedAndLeaveNothing)
{
    constexpr std::uintmax_t CUT = 5000;
    EXPECT_EQ(manager().loadApp(onCard("Unresolved", "14052")), RC_LOADER_VERSION);
    EXPECT_EQ(manager().loadApp(onCard("Damaged", "14053")), RC_LOADER_DAMAGED);
    // The program asks for api 9.01, while the ones that load ask for 9.00.
    EXPECT_EQ(manager().loadApp(onCard("Newer", "14054", "9.01")), RC_LOADER_VERSION);
    EXPECT_EQ(manager().loadApp(onCard("Tunnel", "14051", "9.00", CUT)), RC_LOADER_DAMAGED);
    EXPECT_EQ(manager().loadApp(onCard("Tunnel", "no number")), RC_LOADER_DAMAGED);
    // Registers itself under another id.
    EXPECT_EQ(manager().loadApp(onCard("Tunnel", "14055")), RC_LOADER_DAMAGED);
    // Nine bytes are too few for the files, so the copy itself has to fail.
    instrument().memory().setSpace(BSS::HAL::MEM_APPLICATION, 9);
    EXPECT_EQ(manager().loadApp(onCard("Full", "14056")), RC_LOADER_NO_MEMORY);
    // Gives the space back, so that the next attempt fails for its own reason and not for want of
    // memory.
    instrument().memory().setSpace(BSS::HAL::MEM_APPLICATION, 1'000'000'000);
    // Its description cannot be written.
    std::filesystem::create_directories(hostFolder(BSS::HAL::MEM_APPLICATION) + "14051.app.unfinished/x");
    EXPECT_EQ(manager().loadApp(onCard("Tunnel", "14051")), RC_LOADER_DAMAGED);

    std::vector<APP::ApplicationPtrT> applications;
    manager().getLoadedApps(applications);
    EXPECT_TRUE(applications.empty());
    // The folder that was put in the way of the description has to be gone too, although it was
    // not empty.
    EXPECT_EQ(filesInApplicationMemory(), 0);
}

TEST_F(LoaderTest, LibraryThatIsNotWhatItsDescriptionTellsNeverRuns)
{
    const std::string card = hostFolder(BSS::HAL::MEM_CARD);
    // Adds the digest to a description that onCard() has already written, then lists the program
    // anew so that the line is read.
    const auto describe = [&](const std::string& name, const std::string& digest) {
        std::ofstream(card + name + ".app", std::ios::app) << "sha256 " << digest << "\r\n";
        return listed(name);
    };
    onCard("Crashing", "14060");
    // Opening this library ends the process, as the test of the start below shows. An ordinary
    // result therefore proves that the digest was compared first.
    EXPECT_EQ(manager().loadApp(describe("Crashing", std::string(64, '0'))), RC_LOADER_DAMAGED);

    onCard("Tunnel", "14051");
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> sum(
        popen(("sha256sum " + card + "TunnelQ7_VC8.dll").c_str(), "r"), pclose);
    // Room for the 64 hex digits of a SHA-256 and the closing zero; fgets stops there and leaves
    // the file name that sha256sum prints behind them.
    char digest[65] = "";
    ASSERT_TRUE(std::fgets(digest, sizeof digest, sum.get()));
    ASSERT_EQ(manager().loadApp(describe("Tunnel", digest)), RC_OK);

    restart();
    const std::string installed = hostFolder(BSS::HAL::MEM_APPLICATION) + "14051a.dll";
    // Opening for reading and writing keeps the rest of the file, where writing alone would empty
    // it. The size stays the same, so only the digest can tell the change.
    std::fstream(installed, std::ios::in | std::ios::out | std::ios::binary).seekp(5000) << "damaged";
    manager().loadInstalledApps();
    // The "-" comes with the restart; no second "+" follows, since the damaged library was
    // refused.
    EXPECT_EQ(m_sEvents, "+Tunnel-Tunnel");
}

/** Their code would call what lies elsewhere now, and end the instrument. */
TEST_F(LoaderTest, ProgramsBuiltWithOtherHeadersAreNeverOpened)
{
    const std::string card = hostFolder(BSS::HAL::MEM_CARD),
                      installed = hostFolder(BSS::HAL::MEM_APPLICATION);
    onCard("Crashing", "14060");
    std::ofstream(card + "Crashing.app", std::ios::app) << "built headers-0\r\n";
    EXPECT_EQ(manager().loadApp(listed("Crashing")), RC_LOADER_VERSION);

    // The instrument got other headers after the program was loaded.
    lay(installed, "Crashing", "14060");
    // Laid straight into application memory, because loadApp() refuses such a program, as shown
    // above.
    std::ofstream(installed + "Crashing.app", std::ios::app) << "built headers-0\r\n";
    manager().loadInstalledApps();
    const auto leftOut = manager().takeLeftOut();
    ASSERT_EQ(leftOut.size(), 1u);
    EXPECT_EQ(leftOut[0].application->getAppId(), 14060u);
    EXPECT_EQ(leftOut[0].result, RC_LOADER_VERSION);
    // Taking the list empties it, so each program left out is reported once.
    EXPECT_TRUE(manager().takeLeftOut().empty());
}

TEST_F(LoaderTest, TheInstrumentStartsWhateverLiesInItsApplicationMemory)
{
    const std::string folder = hostFolder(BSS::HAL::MEM_APPLICATION);
    lay(folder, "Crashing", "14060");
    lay(folder, "Damaged", "14053");
    // A folder with the name of a description, and not empty, so that removing it takes more than
    // deleting one entry.
    std::filesystem::create_directories(folder + "Folder.app/x");
    std::ofstream(folder + "Rest.dll") << "of a copy that was broken off";
    // EXPECT_EXIT runs the start in a child process, so the abort does not end the test. What the
    // child changes on disk stays, and that is how the third start, made in this process, can
    // leave the crashing program out.
    for (int start = 0; start < 2; ++start)
        EXPECT_EXIT(manager().loadInstalledApps(), testing::KilledBySignal(SIGABRT), "");
    lay(folder, "Tunnel", "14051");
    manager().loadInstalledApps();
    EXPECT_EQ(m_sEvents, "+Tunnel");
    EXPECT_FALSE(std::filesystem::exists(folder + "Rest.dll"));
    EXPECT_FALSE(std::filesystem::exists(folder + "Folder.app"));
    EXPECT_EQ(manager().loadApp(onCard("Damaged", "14060")), RC_LOADER_DAMAGED);
}

}  // namespace
