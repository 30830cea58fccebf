/*
 * Checks which memory is formatted after which questions. The fixture puts a job in use and a file
 * of the user on the card; whether these two are still there tells what was formatted. Answers are
 * prepared before the key that brings up the box.
 */
#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_JobManagement.h"
#include "Tools/FWK_FormatMemory.h"

#include "BSS_Files.h"
#include "SIM_Memory.h"
#include "UTL_Files.h"

#include <fstream>

namespace FWK {

namespace {

class FormatMemoryTest : public InstrumentTest {
protected:
    FormatMemoryTest()
    {
        ODM::DbDatabaseInfoC info;
        JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Card);
        // The job is in use, so formatting the card takes away a database the instrument works
        // with.
        JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Measurement);
        std::ofstream(fileOfUser()) << "notes";
    }

    static std::string fileOfUser() { return UTL::HostPath("\\card") + "/NOTES.TXT"; }
};

}  // namespace

TEST_F(FormatMemoryTest, CardWithTheJobInUse)
{
    open(new FormatMemDevControllerC);
    // Neither a no nor a failure to answer formats.
    unsigned long message = 0;
    answer(6, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_FORMAT_DEVICE);
    EXPECT_TRUE(std::filesystem::exists(fileOfUser()));

    answer(4);
    driver.F(1);
    EXPECT_FALSE(std::filesystem::exists(fileOfUser()));
    // The instrument goes on with a new job.
    EXPECT_TRUE(JobManagementControllerC::GetDatabase(JM_Measurement, false));
}

TEST_F(FormatMemoryTest, LargeCardStaysWhenTheUserHasNoTime)
{
    constexpr std::uint64_t GIGABYTE = 1 << 30;
    // With this much space a yes to the first question is followed by MSG_FORMAT_LARGE_CARD.
    instrument.memory().setSpace(BSS::HAL::MEM_CARD, GIGABYTE);
    open(new FormatMemDevControllerC);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    unsigned long question = 0;
    // Runs while the first box is open: the no for the second box has to be ready before F4 says
    // yes to the first.
    driver.AtModal([&] {
        answer(6, &question);
        driver.F(4);
    });
    driver.F(1);
    EXPECT_EQ(question, MSG_FORMAT_LARGE_CARD);
    EXPECT_TRUE(std::filesystem::exists(fileOfUser()));
}

TEST_F(FormatMemoryTest, MemoryThatWasFormattedLastIsProposed)
{
    open(new FormatMemDevControllerC);
    // Takes the next entry of the first line, the internal memory, so the file on the card
    // survives.
    driver.Enter();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    answer(4);
    driver.F(1);
    EXPECT_TRUE(std::filesystem::exists(fileOfUser()));
    open(new FormatMemDevControllerC);
    EXPECT_EQ(driver.Screen().lines[0].value, L"Internal memory");
}

TEST_F(FormatMemoryTest, SystemMemoryIsAskedTwiceAndLeavesTheJobs)
{
    open(new FormatMemDevControllerC);
    std::vector<unsigned long> messages;
    // Notes the number of the box before F4 closes it. It is queued twice because two boxes follow
    // each other, and the order of the numbers is checked, too.
    const auto yes = [&] {
        messages.push_back(driver.Screen().box->number);
        driver.F(4);
    };
    driver.AtModal(yes);
    driver.AtModal(yes);
    driver.F(5);
    EXPECT_EQ(messages, std::vector({MSG_FORMAT_SYSTEM_MEMORY, MSG_FORMAT_SYSTEM_MEMORY_SURE}));
    // The card and the job on it are untouched, as F5 formats the system memory alone.
    EXPECT_TRUE(std::filesystem::exists(fileOfUser()));
    EXPECT_TRUE(JobManagementControllerC::GetDatabase(JM_Measurement, true));
}

}  // namespace FWK
