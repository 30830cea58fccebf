/*
 * Runs export, point copying and job copying against a job file that has lost a page. The fixture
 * writes POINTS points to a job on the card, closes it, blanks one page and counts with Salvage
 * how many points went with it. The tests drive the pages by keys and expect POINTS - lost points
 * at the other end. The bytes kept in damaged let startAndRead prove that the source file was read
 * but not altered.
 */
#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Transfer/FWK_CpyPntsBtwnJobs.h"
#include "Transfer/FWK_ExportToJob.h"
#include "Transfer/FWK_UtiTransfer.h"

#include "BSS_Files.h"
#include "ODM/Salvage.h"
#include "UTL_Files.h"

#include <fstream>

namespace FWK {

namespace {

/** A job on the card with a page that is gone, and with it some of the points. */
class DamagedJobTest : public InstrumentTest {
protected:
    static constexpr unsigned long POINTS = 60;

    DamagedJobTest()
    {
        for (const auto device : {AppSystemInfoC::MEM_Internal, AppSystemInfoC::MEM_Card})
            JobManagementControllerC::CreateDefaultJob(&info, device);
        {
            // The inner block ends the helper's life before destroyPoints reads and overwrites the
            // same file.
            JobHelperC job;
            ODM::DbDatabaseC* const database = job.Open(info, AppSystemInfoC::MEM_Card, ODM::DbJobC::JK_Job);
            TransactionManagerC::Write([&] {
                for (unsigned long i = 0; i < POINTS; ++i) {
                    auto* const name = ODM::DbAbstractPointC::CreateAbstractPoint(database);
                    name->SetPointId(StringC().Format("P%lu", i));
                    auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(database);
                    // The points lie one metre apart along the first ordinate, from 100 to 159.
                    SDI::PositionC position({3, 1, 1}, {100.0 + double(i), 200, 5});
                    position.SetCoordinateClass(SDI::PositionC::CLASS_CONTROL);
                    point->SetPosition(position);
                    point->SetAbstractPoint(name);
                }
            });
        }
        destroyPoints();
        const std::string formats = FormatFilesComboBoxCtrlC().GetFileModel().GetPath();
        BSS::HAL::PathMapC::makeDir(formats);
        std::ofstream(UTL::HostPath(formats + "IDS.frt")) << "[point]\n{id}\n";
    }

    std::string fileOn(AppSystemInfoC::eDevicesT device) const
    {
        return PathOfDatabase(AppSystemInfoC::GetDatabasePath(device, ODM::DbJobC::JK_Job),
                              info.GetDatabaseName());
    }

    static std::string read(const std::string& path)
    {
        std::ifstream file(UTL::HostPath(path), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    /** The last page that holds any. */
    void destroyPoints()
    {
        constexpr std::size_t PAGE = 4096;
        const std::string file = fileOn(AppSystemInfoC::MEM_Card);
        const std::string whole = read(file);
        // Goes back from the end one page at a time and starts each round from the whole file, so
        // exactly one page is blank when the loop stops. In a file of 40960 bytes the first round
        // blanks 36864 to 40959, the next 32768 to 36863, until a loss costs points. The size has
        // to be a multiple of PAGE, or end would miss zero.
        for (std::size_t end = whole.size(); end > 0 && !lost; end -= PAGE) {
            damaged = whole;
            damaged.replace(end - PAGE, PAGE, PAGE, '\0');
            // The temporary stream closes at the end of the statement, so the bytes are in the
            // file before Salvage opens it.
            std::ofstream(UTL::HostPath(file), std::ios::binary) << damaged;
            lost = ODM::Salvage(file, "\\card\\Trial.xcf", ODM::DbJobC::JK_Job)->points;
        }
        // With no point lost, or with none left, the counts in the tests would prove nothing.
        EXPECT_GT(lost, 0);
        EXPECT_LT(lost, POINTS);
    }

    /** The user learns what is missing before anything else, and that something is at the end. */
    void startAndRead()
    {
        StringC text;
        lastWord = StringC();
        driver.AtModal([&] {
            text = driver.Screen().box->text;
            // The second handler is set up before F1 closes the first box, so it is in place for a
            // closing box. If none appears, lastWord stays empty and the message line of the
            // screen is taken instead.
            driver.AtModal([this] {
                lastWord = driver.Screen().box->text;
                driver.F(6);
            });
            driver.F(1);
        });
        driver.F(1);
        EXPECT_NE(text.ToNarrow().find("Missing points: " + std::to_string(lost) + "."), std::string::npos)
            << text.ToNarrow();
        if (lastWord.IsEmpty())
            lastWord = driver.Screen().message;
        EXPECT_NE(lastWord.Find(L"damaged"), -1) << lastWord.ToNarrow();
        EXPECT_EQ(read(fileOn(AppSystemInfoC::MEM_Card)), damaged);
    }

    static unsigned long pointsIn(const ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device)
    {
        JobHelperC job;
        return ODM::DbTechnicalPointExtentC(job.Open(info, device, ODM::DbJobC::JK_Job)).Cardinality();
    }

    ODM::DbDatabaseInfoC info;
    // What the job file on the card holds after the constructor, byte for byte.
    std::string damaged;
    unsigned long lost = 0;
    StringC lastWord;
};

}  // namespace

TEST_F(DamagedJobTest, WhatCanBeReadIsExportedAndCopied)
{
    open(new ExportToJobControllerC);
    startAndRead();
    const std::string text = read("\\card\\Data\\Default.txt");
    // The format writes one line for each point, so the line breaks count the points.
    EXPECT_EQ(std::ranges::count(text, '\n'), POINTS - lost);

    // Whoever has a file of all points already knows of the damage before they may replace it.
    open(new ExportToJobControllerC);
    unsigned long question = 0;
    answer(1);
    // F6 declines the replacement, hence the file must still equal the first export.
    answer(6, &question);
    driver.F(1);
    EXPECT_EQ(question, MSG_REPLACE);
    EXPECT_EQ(read("\\card\\Data\\Default.txt"), text);
    driver.F(6, true);

    open(new CpyPntsBtwnJobsControllerC);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.F(6);
    driver.F(1);
    startAndRead();
    EXPECT_EQ(pointsIn(info, AppSystemInfoC::MEM_Internal), POINTS - lost);
}

TEST_F(DamagedJobTest, OneWithoutItsBeginningCanBeChosenForExport)
{
    // Opening for reading and writing overwrites the first 4096 bytes and keeps the rest; a plain
    // output stream would cut the file down to the zeros.
    std::fstream(UTL::HostPath(fileOn(AppSystemInfoC::MEM_Card)), std::ios::in | std::ios::out)
        << std::string(4096, '\0');
    open(new ExportToJobControllerC);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    // Below the job that took its place
    driver.Key(GUI::KEYCODE_DOWN);
    driver.F(1);
    answer(1);
    answer(6);
    driver.F(1);
    // The file is looked for under the name of the database file, not under Default as in the
    // export of the readable job.
    const std::string text = read("\\card\\Data\\" + info.GetDatabaseName() + ".txt");
    EXPECT_EQ(std::ranges::count(text, '\n'), POINTS - lost);
}

TEST_F(DamagedJobTest, WhoCopiesPointsLearnsThatNothingElseOfTheJobCanBeOpened)
{
    const std::string folder = AppSystemInfoC::GetDatabasePath(AppSystemInfoC::MEM_Card, ODM::DbJobC::JK_Job);
    // A file with the name and place of a job but no database in it.
    std::ofstream(UTL::HostPath(PathOfDatabase(folder, "Ruin"))) << "no job any more";
    open(new CpyPntsBtwnJobsControllerC);
    driver.Enter();
    driver.Type("Ruin");
    driver.F(1);
    for (const int key : {4, 5, 6}) {
        driver.F(key);
        EXPECT_EQ(driver.Screen().pageMessage, L"The job cannot be opened.") << key;
    }
}

TEST_F(DamagedJobTest, ItsCopyIsSoundAndStandsBesideAGoodJobOfItsName)
{
    open(new UtiTransferJobFileCntrlC);
    startAndRead();
    // The job that was on the internal memory before has to stay empty: the points go to a job of
    // their own.
    EXPECT_EQ(pointsIn(info, AppSystemInfoC::MEM_Internal), 0);
    JobHelperC jobs;
    ODM::DbDatabaseInfoC copy;
    std::map<StringC, unsigned long> points;
    // Counts points by job name. Two entries prove that the copy got a name of its own, since
    // equal names would fall together in the map, and the copy's name sorts last.
    for (bool more = jobs.GetFirstDatabaseInfo(copy, AppSystemInfoC::MEM_Internal, ODM::DbJobC::JK_Job); more;
         more = jobs.GetNextDatabaseInfo(copy))
        points[copy.GetJobName()] = pointsIn(copy, AppSystemInfoC::MEM_Internal);
    EXPECT_EQ(points.size(), 2);
    EXPECT_EQ(points.rbegin()->second, POINTS - lost);
}

}  // namespace FWK
