/*
 * Checks the simulated memory devices, the file functions on them and the battery. A test pulls,
 * inserts, formats or limits a device through the simulator, then looks at the outcome through the
 * device controller and through paths such as \Card\a.txt, as the firmware would. Events are
 * gathered in a list, and settle() or an advance of the clock lets them arrive before the list is
 * compared.
 */
#include "BSS_Hardware.h"
#include "CMN_Accessor.h"
#include "CPI_Files.h"
#include "OS.h"
#include "SIM_Memory.h"
#include "SIM_Power.h"
#include "SIM_Test.h"

using namespace BSS::HAL;

namespace {

class MemoryTest : public SIM::TestC {
protected:
    void write(const std::string& path, const std::string& text)
    {
        std::FILE* file = OS::openFile(path, "w");
        // Leaves only this helper when the file cannot be opened; the calling test goes on with
        // the failure noted.
        ASSERT_TRUE(file) << path;
        std::fputs(text.c_str(), file);
        std::fclose(file);
    }

    // Gives the first line, at most 99 characters. A missing file and an empty one both give "",
    // so tests use it to show that a file cannot be reached.
    std::string read(const std::string& path)
    {
        char text[100] = "";
        if (std::FILE* file = OS::openFile(path, "r")) {
            std::fgets(text, sizeof text, file);
            std::fclose(file);
        }
        return text;
    }

    // Puts a space after each name, the last one too, and keeps the order in which the iterator
    // finds them. No match gives "".
    std::string names(const std::string& mask)
    {
        std::string names;
        CPI::FileIteratorC iterator;
        CPI::FileInfoC info;
        for (long found = iterator.FindFirst(mask, info); found == RC_OK; found = iterator.FindNext(info))
            names += info.GetName() + " ";
        return names;
    }

    SIM::MemoryC& memory() { return instrument().memory(); }
    MemDeviceControllerC& controller()
    {
        return *CMN::CommonSystemAccessorC::getCommonHWController()->getMemDeviceController();
    }
};

TEST_F(MemoryTest, PulledCardIsGoneAtOnceAndComesBackWithItsFiles)
{
    std::vector<int> events;
    const auto connection = controller().getDeviceSubject()->connect(
        [&](unsigned short event, unsigned long) { events.push_back(event); });
    write("\\Card\\a.txt", "kept");
    write("\\Internal\\b.txt", "other");
    // Opened before the card is pulled and written to afterwards, to show that a file in use keeps
    // its data.
    std::FILE* open = OS::openFile("\\Card\\a.txt", "a");

    memory().pullCard();
    // Pulling a card that is already out must not send a second event; the list at the end holds
    // one 0 and one 1.
    memory().pullCard();
    EXPECT_FALSE(controller().isAvailable(1));
    EXPECT_EQ(read("\\Card\\a.txt"), "");
    // The source is there and only the target is missing, so the copy fails and must leave the
    // source untouched.
    EXPECT_EQ(PathMapC::copyFile("\\Internal\\b.txt", "\\Card\\b.txt", true), CPI::RC_NA);
    EXPECT_EQ(read("\\Internal\\b.txt"), "other");
    std::fputs(" and more", open);
    std::fclose(open);

    memory().insertCard();
    EXPECT_TRUE(controller().isAvailable(1));
    EXPECT_EQ(read("\\Card\\a.txt"), "kept and more");
    settle();
    EXPECT_EQ(events, (std::vector{0, 1}));
}

TEST_F(MemoryTest, UnformattedCardServesAfterFormatting)
{
    write("\\Card\\a.txt", "old");
    memory().pullCard();
    // The card comes back unformatted: the controller reports it, but not as available, and its
    // files cannot be read.
    memory().insertCard(false);
    EXPECT_FALSE(controller().isAvailable(1));
    EXPECT_TRUE(controller().isAvailableUnformatted(1));
    EXPECT_EQ(read("\\Card\\a.txt"), "");

    EXPECT_TRUE(memory().format(MEM_CARD));
    EXPECT_TRUE(controller().isAvailable(1));
    // Formatting makes the card usable but does not bring the old file back.
    EXPECT_EQ(names("\\Card\\*.txt"), "");
}

TEST_F(MemoryTest, SystemMemoryKeepsTheDefaultCoordinateSystemsWhenFormatted)
{
    PathMapC::makeDir("\\System\\JDF\\Default");
    write("\\System\\JDF\\Default\\a.xcf", "kept");
    write("\\System\\JDF\\b.xcf", "gone");
    write("\\System\\c.txt", "gone");
    EXPECT_TRUE(memory().format(MEM_SYSTEM));
    // Two lists in one string: the root keeps only JDF, and JDF keeps only Default. Both b.xcf and
    // c.txt are gone.
    EXPECT_EQ(names("\\System\\*.*") + names("\\System\\JDF\\*.*"), ". .. JDF . .. Default ");
    EXPECT_EQ(read("\\System\\JDF\\Default\\a.xcf"), "kept");
}

TEST_F(MemoryTest, FreeSpaceShrinksWithWhatIsStoredAndIsAnnounced)
{
    std::vector<int> events;
    const auto connection = controller().getSpaceSubject()->connect(
        [&](unsigned short event, unsigned long) { events.push_back(event); });
    memory().setSpace(MEM_CARD, 2'000'000);
    // Takes half of the 2,000,000 bytes, so 1,000,000 stay free.
    write("\\Card\\a.txt", std::string(1'000'000, 'x'));

    std::uint64_t free = 0;
    EXPECT_EQ(controller().getAvailableSpace64(MEM_CARD, free), RC_OK);
    EXPECT_EQ(free, 1'000'000u);
    // Starts at 1 so that the 0 below is known to have been written. Nothing counts as usable
    // here, although 1,000,000 bytes are free.
    std::uint32_t usable = 1;
    EXPECT_EQ(controller().getAvailableSpaceSecondLimit(MEM_CARD, usable), RC_OK);
    EXPECT_EQ(usable, 0u);
    EXPECT_EQ(controller().getAvailableSpace64(7, free), CPI::RC_NA);
    settle();
    EXPECT_EQ(events, std::vector{1});
}

/** Files that ask before they grow can take the last byte, but not one more. */
TEST_F(MemoryTest, JobsMeetTheEndOfTheSpaceAndThePulledCard)
{
    std::vector<int> events;
    const auto connection = controller().getSpaceSubject()->connect(
        [&](unsigned short event, unsigned long) { events.push_back(event); });
    const std::string job = UTL::HostPath("\\Card\\job");
    const std::string other = UTL::HostPath("\\Internal\\job");
    memory().setSpace(MEM_CARD, 10'000);
    // One byte more than the 10,000 is too much, while 8192 fit.
    EXPECT_EQ(UTL::GetStorageState(job, 10'001), UTL::STORAGE_FULL);
    EXPECT_EQ(UTL::GetStorageState(job, 8192), UTL::STORAGE_READY);
    write("\\Card\\job", std::string(8192, 'x'));
    // 10,000 - 8192 leaves 1808 bytes, too few for another 4096. Asking for 0 still succeeds, and
    // the other memory is not affected by the full card.
    EXPECT_EQ(UTL::GetStorageState(job, 4096), UTL::STORAGE_FULL);
    EXPECT_EQ(UTL::GetStorageState(job, 0), UTL::STORAGE_READY);
    EXPECT_EQ(UTL::GetStorageState(other, 4096), UTL::STORAGE_READY);

    UTL::ClockC::Advance(10'000);
    std::uint64_t free = 1;
    EXPECT_EQ(controller().getAvailableSpace64(MEM_CARD, free), RC_OK);
    // By calculation 1808 bytes are left, but the controller reports none of them.
    EXPECT_EQ(free, 0u) << "the rest holds nothing";
    EXPECT_EQ(events, (std::vector{1, 1})) << "the last one says that nothing is left";

    memory().pullCard();
    // A missing card is told apart from a full one, even when no space is asked for.
    EXPECT_EQ(UTL::GetStorageState(job, 0), UTL::STORAGE_GONE);
}

TEST_F(MemoryTest, FileFunctions)
{
    // The last name does not appear in the "*.*" list below, and the mixed case shows that sorting
    // and matching ignore it.
    for (const char* name : {"b.TXT", "A.txt", "c.dat", ".~lock.A.txt#"})
        write(std::string("\\Internal\\") + name, name);
    // Slashes and lower case lead to the same folder, and the missing folder in between is made
    // too. "sub" then counts as already there.
    PathMapC::makeDir("/internal/Sub/Deep");
    EXPECT_EQ(PathMapC::makeDir("\\Internal\\sub"), CPI::RCE::RC_NOTOK);

    EXPECT_EQ(names("\\Internal\\*.*"), ". .. A.txt b.TXT c.dat Sub ");
    EXPECT_EQ(names("\\Internal\\?.t*t"), "A.txt b.TXT ");
    EXPECT_EQ(names("\\Internal\\C.DAT"), "c.dat ");
    EXPECT_EQ(names("\\Internal\\None\\*.*"), "");

    // a.txt means the existing A.txt, so a copy that may not overwrite is refused.
    EXPECT_EQ(PathMapC::copyFile("\\Internal\\c.dat", "\\Internal\\a.txt", false), CPI::RCE::RC_NOTOK);
    // Source and target are the same file. It must not be emptied, which the text read after the
    // renaming proves.
    EXPECT_EQ(PathMapC::copyFile("\\Internal\\c.dat", "\\Internal\\C.dat", true), RC_OK);
    EXPECT_EQ(PathMapC::renameFile("\\Internal\\c.dat", "\\Internal\\a.txt", true), RC_OK);
    // The replaced file keeps the spelling A.txt but now holds the text "c.dat".
    EXPECT_EQ(names("\\Internal\\*.*") + read("\\Internal\\A.txt"), ". .. A.txt b.TXT Sub c.dat");

    // Removing a file that does not exist counts as success, and a folder goes together with what
    // is in it.
    EXPECT_EQ(PathMapC::removeFile("\\Internal\\none"), RC_OK);
    EXPECT_EQ(PathMapC::removeDir("\\Internal\\Sub"), RC_OK);
    EXPECT_EQ(PathMapC::fileAccess("\\Internal\\Sub", PathMapC::ACCESS_DIRECTORY), CPI::RC_NA);
    // A path that climbs out of its memory with ".." is refused.
    EXPECT_EQ(PathMapC::removeDir("\\Internal\\..\\Card"), CPI::RC_NA);
}

TEST_F(MemoryTest, PathMapMakesItsFolders)
{
    char path[100];
    // Asking for the path also creates the folder, as the next check shows.
    EXPECT_EQ(CDT::FIL::PathMapC::getPath(MEM_CARD, CDT::FIL::PATH_GEOID, path), RC_OK);
    EXPECT_STREQ(path, "\\Card\\Gps\\Geoid\\");
    EXPECT_EQ(PathMapC::fileAccess(path, PathMapC::ACCESS_DIRECTORY), RC_OK);
    memory().pullCard();
    EXPECT_EQ(CDT::FIL::PathMapC::getPath(MEM_CARD, CDT::FIL::PATH_GEOID, path), CPI::RC_NA);
    // On failure the buffer is emptied, so the earlier path cannot be used by mistake.
    EXPECT_STREQ(path, "");
    EXPECT_STREQ(CDT::FIL::PathMapC::getFileExtension(CDT::FIL::PATH_ZIP), "zip");
}

TEST_F(MemoryTest, BatteryWarnsOnceALevelAndACutPowerIsKnownAtTheNextStart)
{
    HardwareControllerC& hardware = *CMN::CommonSystemAccessorC::getCommonHWController();
    std::vector<int> events;
    auto connection = hardware.getPowerSubject()->connect(
        [&](unsigned short event, unsigned long) { events.push_back(event); });
    SIM::PowerC& power = instrument().power();
    power.setCharge(0, 0);
    for (int charge : {50, 10, 9, 3, 0, 60})
        power.setCharge(1, charge);
    settle();
    // Seven calls give four events: a charge that stays within a level already announced is not
    // announced again.
    EXPECT_EQ(events, (std::vector{0, 1, 2, 7}));

    EXPECT_FALSE(hardware.isIrregularShutdown());
    power.cut();
    restart();
    // Asks the instrument anew, since the objects fetched above belong to the time before the
    // restart. The mark holds for one start; the next regular restart clears it.
    EXPECT_TRUE(instrument().power().isIrregularShutdown());
    restart();
    EXPECT_FALSE(instrument().power().isIrregularShutdown());
}

}  // namespace
