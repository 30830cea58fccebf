/*
 * Cuts the power at each recorded step of a task and checks that an instrument started on the
 * remains finds either the old state or the new one. PowerCutC does the work once and keeps the
 * pictures; cutDuring() restores each into a folder of its own, starts an instrument there and
 * lets the test's find function say what it sees. A test therefore sets up the old state first and
 * passes in the work, the find function and both expected answers.
 */
#include "PowerCut.h"

#include "BSS_Files.h"
#include "CCF_Items.h"
#include "CCF_Storing.h"
#include "CDT_Transfer.h"
#include "CPI_Results.h"
#include "LOD_Apps.h"
#include "SIM_Memory.h"
#include "SIM_Test.h"
#include "UTL_Files.h"

#include <filesystem>
#include <fstream>

using namespace BSS::HAL;

namespace {

/** Old or new, never half, whenever the power goes; and the instrument starts. */
class PowerCutTest : public SIM::TestC {
protected:
    /** Does the work, and after each loss of power asks the instrument that starts then what it finds. */
    void cutDuring(const std::function<void()>& work, const std::function<std::string()>& find,
                   const std::string& before, const std::string& after)
    {
        // Makes sure that find sees the old state; otherwise the comparisons below would say
        // nothing about the cut.
        ASSERT_EQ(find(), before);
        const PowerCutC cuts(folder(), work);
        ASSERT_EQ(find(), after);
        // The old state and the new one make at least two pictures. Fewer would mean that the
        // changes were not recorded.
        EXPECT_GE(cuts.count(), 2u);
        const UTL::TemporaryFolderC copies;
        for (std::size_t i = 0; i < cuts.count(); ++i) {
            const std::string copy = copies.path() + "/" + std::to_string(i);
            cuts.restore(i, copy);
            // From here on find() asks this instrument, which runs on the restored copy and not on
            // the test's own folder.
            SIM::InstrumentC::start(SIM::EDITION_GNSS, copy);
            const std::string found = find();
            // Of 6 pictures, 0 to 4 may show either state, but number 5 must show the new one,
            // because the work was already reported as done.
            EXPECT_TRUE(found == after || (found == before && i + 1 < cuts.count()))
                << "\"" << found << "\" after cut " << i << " of " << cuts.count();
            // Files that the cut left half written must be cleared away by the start itself.
            for (const auto& entry : std::filesystem::recursive_directory_iterator(copy))
                EXPECT_NE(entry.path().extension(), ".unfinished") << entry.path();
        }
        // The last instrument ran on a copy that is deleted on return, so the test gets its own
        // one back.
        restart();
    }

    // Gives the first line only, and "" for a missing file.
    static std::string read(const std::string& path)
    {
        std::string text;
        std::ifstream file(UTL::HostPath(path));
        std::getline(file, text);
        return text;
    }

    static void write(const std::string& path, const std::string& text)
    {
        std::filesystem::create_directories(std::filesystem::path(UTL::HostPath(path)).parent_path());
        std::ofstream(UTL::HostPath(path)) << text;
    }

    static std::string filesOn(const char* root)
    {
        std::string names;
        // With the error code a missing root, such as a pulled card, gives an empty answer instead
        // of an exception.
        std::error_code error;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(UTL::HostPath(root), error))
            if (entry.is_regular_file())
                names += entry.path().filename().string() + " ";
        return names;
    }
};

TEST_F(PowerCutTest, CopyingAJob)
{
    // The sizes 3 and 100000 are far apart, so a copy that was cut short shows up as some other
    // number.
    write("\\Internal\\JDF\\SITE.xcf", std::string(100'000, 'n'));
    write("\\Card\\JDF\\SITE.xcf", "old");
    cutDuring([] { PathMapC::copyFile("\\Internal\\JDF\\SITE.xcf", "\\Card\\JDF\\SITE.xcf", true); },
              [] { return std::to_string(read("\\Card\\JDF\\SITE.xcf").size()); }, "3", "100000");
}

TEST_F(PowerCutTest, ChangingSettingsThatBelongTogether)
{
    const auto write = [](const wchar_t* id, const wchar_t* antenna) {
        // Opened before both settings are activated, so that Store() writes them in one step. A
        // mixture such as "new East" would match neither expected answer.
        CCF::TogetherC together;
        CCF::InstIdConfigC instrument;
        instrument.id = id;
        EXPECT_EQ(instrument.activate(true), RC_OK);
        CCF::AntennaConfigC used;
        used.antennaName = antenna;
        EXPECT_EQ(used.activate(true), RC_OK);
        EXPECT_TRUE(together.Store());
    };
    write(L"old", L"East");
    cutDuring([&] { write(L"new", L"West"); },
              [] {
                  CCF::InstIdConfigC instrument;
                  CCF::AntennaConfigC used;
                  instrument.get();
                  used.get();
                  return (instrument.id + L" " + used.antennaName).ToNarrow();
              },
              "old East", "new West");
}

TEST_F(PowerCutTest, Formatting)
{
    for (const char* name : {"A.xcf", "B.xcf", "C.xcf"})
        write(std::string("\\Card\\JDF\\") + name, name);
    write("\\Card\\Data\\D.txt", "D");
    // A card that is only partly emptied, say without A.xcf, matches neither this list nor the
    // empty one.
    const std::string before = filesOn("\\Card");
    cutDuring([] { CDT::FormatDeviceC().formatDevice(MEM_CARD, true, false); },
              [] { return filesOn("\\Card"); }, before, "");
}

/** Only the card whose formatting was begun is emptied, whenever it comes back. */
TEST_F(PowerCutTest, AnotherCardStaysAsItIs)
{
    namespace fs = std::filesystem;
    write("\\Card\\JDF\\A.xcf", "A");
    // Uses PowerCutC directly, since each picture needs a change of cards that cutDuring() does
    // not make.
    const PowerCutC cuts(folder(), [] { CDT::FormatDeviceC().formatDevice(MEM_CARD, true, false); });
    const UTL::TemporaryFolderC copies;
    ASSERT_GE(cuts.count(), 2u);
    for (std::size_t i = 0; i < cuts.count(); ++i) {
        const std::string copy = copies.path() + "/" + std::to_string(i);
        cuts.restore(i, copy);
        const std::string begun = copies.path() + "/begun" + std::to_string(i);
        // Puts the card whose formatting was interrupted aside; another one with B.xcf lies in its
        // place when the instrument starts.
        fs::rename(copy + "/Card", begun);
        fs::create_directories(copy + "/Card/JDF");
        std::ofstream(copy + "/Card/JDF/B.xcf") << "B";
        auto& memory = SIM::InstrumentC::start(SIM::EDITION_GNSS, copy).memory();
        // The start knows of an unfinished formatting but must not carry it out on this card.
        EXPECT_EQ(filesOn("\\Card"), "B.xcf ") << i;

        memory.pullCard();
        // The cards are exchanged while none is inserted, as a user would do it.
        fs::remove_all(copy + "/Card");
        fs::rename(begun, copy + "/Card");
        memory.insertCard();
        // Inserting the first card has to finish its formatting without another start. Only in
        // picture 0 may the formatting not have begun, so that A.xcf is still there.
        EXPECT_TRUE(filesOn("\\Card") == "" || (i == 0 && filesOn("\\Card") == "A.xcf ")) << i;
    }
    restart();
}

TEST_F(PowerCutTest, ChangingSettings)
{
    // Stores a single setting without CCF::TogetherC, so activate() alone has to withstand the
    // cut.
    const auto setId = [](const wchar_t* id) {
        CCF::InstIdConfigC item;
        item.id = id;
        item.activate(true);
    };
    setId(L"OLD");
    cutDuring([&] { setId(L"NEW"); },
              [] {
                  CCF::InstIdConfigC item;
                  item.get();
                  return item.id.ToNarrow();
              },
              "OLD", "NEW");
}

TEST_F(PowerCutTest, LoadingAProgramInPlaceOfAnother)
{
    // Both programs have the id 14051 and the same library; only the text differs, and it tells
    // later which of the two is installed.
    const auto onCard = [](const char* text) {
        const std::string card = UTL::HostPath("\\Card");
        std::filesystem::copy_file(ADD_ONS "TunnelQ7_VC8.dll", card + "/TunnelQ7_VC8.dll",
                                   std::filesystem::copy_options::overwrite_existing);
        write("\\Card\\Tunnel.txt", std::string("14051\t1\tNAME\t") + text + "\n");
        write("\\Card\\Tunnel.app", "id 14051\nlibrary TunnelQ7_VC8.dll\n");
    };
    const auto manager = [] { return LOD::CommonLoaderC::getCommonLoaderInstance()->getAppLoadManager(); };
    const auto load = [&] {
        std::vector<LOD::APP::ApplicationPtrT> applications;
        manager()->getLoadableApps("\\Card\\", applications);
        // Leaves only this function on failure; cutDuring() then notices that the new state is
        // missing.
        ASSERT_EQ(manager()->loadApp(applications.at(0)), RC_OK);
    };
    onCard("Old");
    load();
    // Laid on the card before the recording starts, so that the pictures cover the loading alone.
    onCard("New");
    cutDuring(
        load,
        [&] {
            LOD::APP::ApplicationPtrT tunnel;
            // Right after load() the program is already there. On a restored copy it is not, and
            // the installed programs have to be loaded before the text can be found.
            if (manager()->getApp(14051, tunnel) != RC_OK)
                manager()->loadInstalledApps();
            return StringC(14051, 1).ToNarrow();
        },
        "Old", "New");
}

}  // namespace
