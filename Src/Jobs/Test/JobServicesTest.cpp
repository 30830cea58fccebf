/*
 * Runs the job services through whole sequences: jobs are made, chosen, renamed and deleted,
 * coordinate systems pass between a job and the instrument, and jobs are opened whose files are
 * gone, damaged, write-protected or on a full card. The tests either call the services directly or
 * work the pages through driver, and then read back what AppSystemInfoC reports and what the job's
 * own database holds. That singleton is the state they share: AppSystemInfoC::Cleanup() stands for
 * switching off, and the next GetMeasJobDatabase(false) has to find the job of measurements again.
 * Files are therefore moved or removed after a cleanup, when the job is no longer in use.
 */
#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_SensorManager.h"
#include "Jobs/DatabaseErrors.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_DatabaseListIterator.h"
#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Jobs/FWK_JobComboBox.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_JobModels.h"
#include "Jobs/FWK_ListReading.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_SystemOfJob.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Jobs/FWK_Transfer.h"

#include "CPI_Archive.h"
#include "CPI_Results.h"
#include "CVT_Converter.h"
#include "GUI_PlaceIterator.h"
#include "GUI_StandardDialog.h"
#include "GUI_TableDialog.h"
#include "ODM/Codes.h"
#include "SIM_Memory.h"
#include "UTL_Files.h"

#include <unistd.h>

#include <filesystem>
#include <fstream>

using namespace FWK;

namespace {

constexpr auto CARD = AppSystemInfoC::MEM_Card;
constexpr auto INTERNAL = AppSystemInfoC::MEM_Internal;
using SystemC = ODM::DbTransformationSetC;

// The helpers use the card unless another device is given. They are static, so that lambdas
// without a capture can call them too.
class JobServicesTest : public InstrumentTest {
protected:
    // Runs before the destructor of InstrumentTest, so the jobs are let go while whatever the base
    // class has set up still exists.
    ~JobServicesTest() override { AppSystemInfoC::Cleanup(); }

    static AppSystemInfoC& system() { return *AppSystemInfoC::Instance(); }

    // Returns the info as CreateNewJob leaves it in the model, with the file name in it: "Bridge"
    // comes back with the database name "Bridge_0001". Tests need that file name, since two jobs
    // may have the same job name. The check is an EXPECT because ASSERT macros cannot stand in a
    // function that returns a value.
    static ODM::DbDatabaseInfoC create(const StringC& name, AppSystemInfoC::eDevicesT device = CARD)
    {
        const UTL::RefPtrC<JobModelC> model(new JobModelC);
        model->GetDbInfo().SetJobName(name);
        model->SetDevice(device);
        EXPECT_TRUE(JobManagementControllerC::CreateNewJob(model.get(), true));
        return model->GetDbInfo();
    }

    static std::vector<StringC> jobs(AppSystemInfoC::eDevicesT device = CARD)
    {
        std::vector<StringC> names;
        const UTL::RefPtrC<DatabaseListIteratorC> list(
            new DatabaseListIteratorC(device, ODM::DbJobC::JK_Job, ODM::DbJobC::JSK_Ordinary));
        // The element is read before the first Advance, so an empty list gives one empty name and
        // not an empty vector. JobOnAFullDeviceStaysUsable counts on this.
        do {
            names.push_back(list->GetElementStr());
        } while (list->Advance());
        return names;
    }

    // Opens nothing itself. After a cleanup, call GetMeasJobDatabase(false) first, as the tests
    // here do.
    static StringC measJob() { return system().GetMeasJobDbInfo().GetJobName(); }

    /** A coordinate system of its own in the instrument. */
    static SystemC addSystem(const StringC& name, double axis, const std::string& geoidFile = {})
    {
        SystemC copy;
        auto* systems = system().GetCoordSysDatabase();
        TransactionManagerC::Write([&] {
            auto* set = SystemC::CreateTransformationSet(
                systems, SystemC(SystemC::TSK_Classic3D, name, 0, {}, 0, SystemC::RDK_None));
            // The ellipsoid gets the same name as the system, so a test can later find either
            // record by it, for example to change the axis of "City".
            set->SetReferenceEllipsoid(
                ODM::DbEllipsoidC::CreateEllipsoid(systems, ODM::DbEllipsoidC(name, axis, 1 / 300.0, 0, 0)));
            if (!geoidFile.empty())
                set->SetGeoidModel(ODM::DbGeoidModelC::CreateGeoidModel(
                    systems, ODM::DbGeoidModelC(name, geoidFile, {}, {}, 0)));
            // The caller gets a copy made inside the transaction, not the record. Later changes to
            // the record have to be made on one found again by name.
            copy = *set;
        });
        return copy;
    }

    // Tells what the job itself has stored. GetCurrentTransformationSet() tells what is in force
    // in the instrument, and the two can differ, as in MissingGeoidFileLeavesTheJobItsSystem.
    static StringC systemOfJob()
    {
        return FirstRecordByName<SystemC>(system().GetMeasJobDatabase(false))->GetName();
    }
};

}  // namespace

TEST_F(JobServicesTest, LastJobComesBackAndWithoutItTheFirstByName)
{
    // The first instrument has no job: it makes one.
    ASSERT_TRUE(system().GetMeasJobDatabase(false));
    EXPECT_EQ(measJob(), L"Default");

    // By name Bridge comes before Default and Road. So if Road appears after the start it was
    // remembered, and if Bridge appears it was taken as the first of the list.
    create(L"Bridge");
    const auto road = create(L"Road");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&road, CARD, JM_Measurement));
    AppSystemInfoC::Cleanup();
    ASSERT_TRUE(system().GetMeasJobDatabase(false));
    EXPECT_EQ(measJob(), L"Road");

    constexpr long NO_MEMORY = 250;
    CPI::SystemArchiveC damaged(0, SYS_LAST_JOBS);
    damaged.SetVersionNumber(2);
    // The entry has the right file name of Road but a device number that fits no memory. Road must
    // still be found by its file, and not be given up for Bridge.
    damaged << NO_MEMORY << StringC(road.GetDatabaseName()) << NO_MEMORY << L"" << L"";
    ASSERT_TRUE(damaged.Store());
    AppSystemInfoC::Cleanup();
    ASSERT_TRUE(system().GetMeasJobDatabase(false));
    EXPECT_EQ(measJob(), L"Road");

    // Road is let go before its file is removed. At the next start the remembered job is missing,
    // so the first by name takes its place, with a message that names it.
    AppSystemInfoC::Cleanup();
    JobManagementControllerC::CreateConnection(CARD, ODM::DbJobC::JK_Job)->RemoveDatabase(road);
    ASSERT_TRUE(system().GetMeasJobDatabase(false));
    EXPECT_EQ(measJob(), L"Bridge");
    EXPECT_NE(driver.Screen().message.Find(L"Bridge"), -1) << "the user is told";

    AppSystemInfoC::Cleanup();
    // Without the card neither the remembered job nor another one on it can be opened, so the job
    // of measurements has to come from the internal memory.
    instrument.memory().pullCard();
    ASSERT_TRUE(system().GetMeasJobDatabase(false));
    EXPECT_EQ(system().GetMeasJobDevice(), INTERNAL);
}

/** Also after starts, and after pages have handed it back unchanged. */
TEST_F(JobServicesTest, JobThatStandsInGivesWayToTheChosenOne)
{
    namespace fs = std::filesystem;
    create(L"Bridge");
    const auto road = create(L"Road");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&road, CARD, JM_Measurement));
    const fs::path folder = UTL::HostPath(AppSystemInfoC::GetDatabasePath(CARD, ODM::DbJobC::JK_Job));
    const fs::path file = folder / (road.GetDatabaseName() + ".xcf");
    // The job is opened before its name is read, since the cleanup has dropped the one in use.
    const auto jobAfterStart = [&] {
        AppSystemInfoC::Cleanup();
        EXPECT_TRUE(system().GetMeasJobDatabase(false));
        return measJob();
    };
    AppSystemInfoC::Cleanup();
    // The file loses its ending as well as its name, so Road is no longer found and Bridge stands
    // in for it.
    fs::rename(file, folder / "elsewhere");
    EXPECT_EQ(jobAfterStart(), L"Bridge");
    const ODM::DbDatabaseInfoC standIn = system().GetMeasJobDbInfo();
    EXPECT_TRUE(JobComboBoxC::ActivateMeasJob(&standIn, CARD));
    EXPECT_EQ(jobAfterStart(), L"Bridge");

    // Some computers write names in capitals.
    AppSystemInfoC::Cleanup();
    StringC capitals = road.GetDatabaseName();
    capitals.ToUpper();
    fs::rename(folder / "elsewhere", folder / (capitals.ToNarrow() + ".XCF"));
    EXPECT_EQ(jobAfterStart(), L"Road");
}

// A job is held as long as a JobHelperC has it open, and SetDatabase and DeleteJob refuse while
// the count of these helpers is above zero. Being set as the job of data does not add to the
// count.
TEST_F(JobServicesTest, JobThatIsBeingWorkedOnIsNeitherChangedNorDeleted)
{
    const auto first = create(L"First");
    const auto second = create(L"Second");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&first, CARD, JM_Measurement));
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&first, CARD, JM_Data));
    // Both uses of one job share a single database object, so a change made through one is seen
    // through the other.
    EXPECT_EQ(system().GetMeasJobDatabase(true), system().GetDataJobDatabase(true));

    JobHelperC helper;
    JobHelperC other;
    ASSERT_TRUE(helper.Open(JobHelperC::JUT_MeasJob));
    // Opening by file name leads to the same database as opening the job of measurements, and it
    // counts as a use of that job too.
    EXPECT_EQ(other.Open(first.GetDatabaseName().c_str(), CARD, ODM::DbJobC::JK_Job), helper.GetDatabase());
    {
        const JobHelperC copy(helper);
        // One for helper, one for other and one for the copy. The copy gives its use back at the
        // end of the block, which leaves 2.
        EXPECT_EQ(JobHelperC::GetMeasJobUsageCount(), 3);
    }
    EXPECT_EQ(JobHelperC::GetMeasJobUsageCount(), 2);
    EXPECT_FALSE(JobManagementControllerC::SetDatabase(&second, CARD, JM_Measurement));
    EXPECT_FALSE(JobManagementControllerC::DeleteJob(&first, CARD));
    EXPECT_EQ(measJob(), L"First");

    helper.Close();
    // Close() has left one use, that of other. Taking over a closed helper releases it, so the
    // count falls to 0 and the job may be changed again.
    other = helper;
    EXPECT_EQ(JobHelperC::GetMeasJobUsageCount(), 0);
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&second, CARD, JM_Measurement));
    EXPECT_EQ(system().GetDataJobDbInfo().GetJobName(), L"First") << "the other use of the job goes on";
    EXPECT_TRUE(system().GetDataJobDatabase(true)->GetJobObject());
}

// The codes go through the stored configuration: SaveTempConfig writes both, SetDatabase clears
// the one of ordinary points there, and LoadTempConfig fetches the result. Without loading again,
// codes would still show its own old values.
TEST_F(JobServicesTest, AnotherJobKeepsTheCodesOfOffsetPointsOnly)
{
    const auto road = create(L"Road");
    CodeConfigSetC codes;
    codes.SetLastStoredPointCode(L"OAK");
    codes.SetLastStoredAutoLogOffset1PointCode(L"EDGE");
    codes.SaveTempConfig();
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&road, CARD, JM_Measurement));
    codes.LoadTempConfig();
    EXPECT_EQ(codes.GetLastStoredPointCode(), L"");
    EXPECT_EQ(codes.GetLastStoredAutoLogOffset1PointCode(), L"EDGE");
}

TEST_F(JobServicesTest, AnotherJobEndsLoggingInTheBackgroundWhenTheUserSaysSo)
{
    ASSERT_TRUE(system().GetMeasJobDatabase(false));
    const auto road = create(L"Road");
    SensorManagerC::SetBackGroundLoggingStatus(true);
    // The refusal has to come first. It leaves Default in use and logging switched on, which is
    // what the second round needs to be asked again. The question is set to 0 in each round, so
    // that an old number cannot pass for a new one.
    for (const bool says : {false, true}) {
        unsigned long question = 0;
        answer(says ? 4 : 6, &question);
        EXPECT_EQ(JobComboBoxC::ActivateMeasJob(&road, CARD), says);
        EXPECT_EQ(question, MSG_STOP_BACKGROUND_LOGGING);
        EXPECT_EQ(measJob(), says ? L"Road" : L"Default");
        EXPECT_EQ(SensorManagerC::IsBackGroundLogging(), !says);
    }
}

TEST_F(JobServicesTest, HelpersOfAVanishedJobLetItGo)
{
    const auto job = create(L"Job");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&job, CARD, JM_Measurement));
    JobHelperC helper;
    ASSERT_TRUE(helper.Open(JobHelperC::JUT_MeasJob));
    // The job is taken away although a helper has it open. The helper must notice and give up its
    // use, or the count would stay at 1 and SetDatabase below would refuse every job from then on.
    JobManagementControllerC::ResetDatabase(JM_Measurement);
    EXPECT_FALSE(helper.IsOpen());
    EXPECT_EQ(JobHelperC::GetMeasJobUsageCount(), 0);
    EXPECT_TRUE(JobManagementControllerC::SetDatabase(&job, CARD, JM_Measurement));
}

// The job in use can be deleted here because no JobHelperC holds it. With B gone the instrument
// goes on with A, so there is still a job to measure into.
TEST_F(JobServicesTest, NextJobTakesThePlaceOfADeletedOne)
{
    create(L"A");
    const auto job = create(L"B");
    create(L"C");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&job, CARD, JM_Measurement));
    EXPECT_TRUE(JobManagementControllerC::DeleteJob(&job, CARD));
    EXPECT_EQ(jobs(), (std::vector<StringC>{L"A", L"C"}));
    EXPECT_EQ(measJob(), L"A");

    // This info has a job name but no file name, and no such job exists. Deleting must report
    // failure and not take some other job.
    ODM::DbDatabaseInfoC unknown;
    unknown.SetJobName(L"Nowhere");
    EXPECT_FALSE(JobManagementControllerC::DeleteJob(&unknown, CARD));
}

// Two jobs may both be called Bridge, so the file name has to decide which one is meant when a job
// is marked, renamed or deleted.
TEST_F(JobServicesTest, JobsOfOneNameAreToldApart)
{
    const auto first = create(L"Bridge");
    const auto copy = create(L"Bridge");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&copy, CARD, JM_Measurement));

    // The table begins with the job in use; the first of the name would be one row above.
    open(new JobManagementControllerC(nullptr, false, JM_Measurement));
    driver.F(3);
    driver.Type(L"Copy");
    driver.F(1);
    // The list would look the same if the wrong Bridge had been renamed. That the job in use is
    // now called Copy shows that it was the right one.
    EXPECT_EQ(jobs(), (std::vector<StringC>{L"Bridge", L"Copy"}));
    EXPECT_EQ(measJob(), L"Copy");
    // Copse shares its first three letters with Copy. The nearest row must not be taken for it, so
    // the page stays and asks for a mark.
    driver.Type(L"Copse");
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage,
              L"No job in this list begins with Copse. Mark one with an arrow key.");

    // The info in copy still says Bridge although the job is now called Copy, and the first job
    // really is called Bridge. The file name has to win, which shows in the first job being the
    // one left in use.
    EXPECT_TRUE(JobManagementControllerC::DeleteJob(&copy, CARD));
    EXPECT_EQ(system().GetMeasJobDbInfo().GetDatabaseName(), first.GetDatabaseName());
}

TEST_F(JobServicesTest, ChoiceBehindAnotherTabIsTheJobInUse)
{
    create(L"A");
    const auto job = create(L"Road");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&job, CARD, JM_Measurement));
    // Storing asks also for lines that were never on the screen.
    const JobComboLineC line;
    EXPECT_EQ(static_cast<JobComboBoxC*>(line.GetInputCtrl())->GetSelectedDbInfo()->GetJobName(), L"Road");
}

TEST_F(JobServicesTest, DataJobIsChosenBesideThatOfMeasurements)
{
    ASSERT_TRUE(system().GetMeasJobDatabase(false));
    create(L"Road");
    // The page holds both job lines, made by the same factory that builds them by their numbers.
    // The arrow key moves from the line for measurements to the one for data, so the choice of
    // Road belongs to the second.
    auto* const page = new GUI::StandardDialogC;
    for (const unsigned short line : {LINE_JOB, LINE_DATA_JOB})
        page->AddCtrl(ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(line));
    auto* const application = new GUI::SingleDialogAppC;
    application->SetDialog(page);
    GUI::AppMgntC::SetActiveApp(application);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.Type(L"Road");
    driver.F(1);
    // Hands the choices of the page on to the instrument. The line for measurements hands back
    // Default, which must stay as it is.
    EXPECT_TRUE(page->ActivateComboBoxDynCtrls());
    EXPECT_EQ(system().GetDataJobDbInfo().GetJobName(), L"Road");
    EXPECT_EQ(measJob(), L"Default");
}

TEST_F(JobServicesTest, ProgramChangesTheDescriptionOfTheJobInUse)
{
    const auto job = create(L"Road");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&job, CARD, JM_Measurement));
    const UTL::RefPtrC<JobModelC> model(new JobModelC);
    model->SetDbInfo(job);
    model->GetJob()->SetClient(L"Town");
    // A limit is set along with the client to show the border: EditJob carries descriptions into
    // the job in use but leaves its limits alone. The record is read from the open database and
    // not from the model, which would just return what was put in.
    model->GetJob()->SetAvgLimitPos(1);
    EXPECT_TRUE(JobManagementControllerC::EditJob(model.get()));
    const auto* record = system().GetMeasJobDatabase(true)->GetJobObject();
    EXPECT_EQ(record->GetClient(), L"Town");
    EXPECT_FLOAT_EQ(record->GetAvgLimitPos(), 0.05F) << "that is no description";
}

TEST_F(JobServicesTest, ProgramGivesABareJobTheUsualSettings)
{
    ODM::DbDatabaseInfoC bare;
    bare.SetDatabaseName("Bare");
    // The database is made through the connection and not through CreateNewJob, so it starts
    // without the usual settings. SetDbDefaultValues has to add them, including a job name, which
    // is Default here because the info has none.
    JobManagementControllerC::CreateConnection(CARD, ODM::DbJobC::JK_Job)->CreateDatabase(bare);
    JobManagementControllerC::SetDbDefaultValues(&bare, CARD);
    JobHelperC job;
    ASSERT_TRUE(job.Open(bare, CARD, ODM::DbJobC::JK_Job));
    const auto* record = job.GetDatabase()->GetJobObject();
    EXPECT_EQ(record->GetName(), L"Default");
    EXPECT_FLOAT_EQ(record->GetAvgLimitPos(), 0.05F);
    EXPECT_FLOAT_EQ(record->GetAvgLimitHgt(), 0.075F);
    EXPECT_FLOAT_EQ(record->GetAbsDiffLimitHeight(), 0.07F);
    EXPECT_EQ(FirstRecordByName<SystemC>(job.GetDatabase())->GetName(), L"WGS84");
}

TEST_F(JobServicesTest, NewJobGetsWhatItsPagesSay)
{
    ASSERT_TRUE(system().GetMeasJobDatabase(false));
    open(new JobManagementControllerC(nullptr, false, JM_Measurement));
    driver.F(2);
    // The blanks around the name must be gone when the job is listed below, or Search for the
    // plain name would fail.
    driver.Type(L" Straße ");
    for (int page = 0; page < 3; ++page)
        driver.F(6);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    // A limit of 0 is refused when the page is to be stored, and the page stays open with its
    // message. The second F(1), with 0.02, makes the job. The list then has exactly one Straße, so
    // the refused attempt left nothing behind.
    driver.Type(L"0");
    driver.F(1);
    EXPECT_NE(driver.Screen().pageMessage.Find(L"Limit position"), -1) << "a limit of 0 is none";
    driver.Type(L"0.02");
    driver.F(1);
    ASSERT_EQ(jobs(), (std::vector<StringC>{L"Default", L"Straße"}));

    const UTL::RefPtrC<DatabaseListIteratorC> list(
        new DatabaseListIteratorC(CARD, ODM::DbJobC::JK_Job, ODM::DbJobC::JSK_Ordinary));
    ASSERT_TRUE(list->Search(L"Straße"));
    EXPECT_FALSE(JobManagementControllerC::IsAverageWeightingEnabled(list->GetDbDatabaseInfo(), CARD));
}

// A new job takes codes from the job marked in the list. Codes that were typed in or came with a
// point are left out, unless they have attributes, and none are taken where a codelist can supply
// them.
TEST_F(JobServicesTest, ANewJobHasTheCodesMadeInTheMarkedOneButNoneOfACodelist)
{
    using CodeT = ODM::DbCodeDescriptorC;
    TransactionManagerC::Write([] {
        // The first entry is written as a pair because the type of the list is deduced from it;
        // the others in braces follow. GAUGE has the same status as IMPORTED and differs just by
        // the attribute it gets below, which is why it is kept and IMPORTED is not.
        for (const auto& [id, status] : {std::pair(L"WALL", 0UL),
                                         {L"typed", CodeT::ST_TypedIn},
                                         {L"IMPORTED", CodeT::ST_CameWithPoint},
                                         {L"GAUGE", CodeT::ST_CameWithPoint}}) {
            auto* const code = CodeT::CreateCodeDescriptor(system().GetMeasJobDatabase(false));
            code->SetCodeId(id);
            code->SetIntendedUse(CodeT::IUK_PointCode);
            // A time other than 0 lets the check in codesOfNew show that the copy of a code starts
            // as unused.
            code->SetLastUsageTime(40000);
            code->ModifyStatus(status, 0);
            if (code->GetCodeId() == L"GAUGE")
                ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(
                    system().GetMeasJobDatabase(false))
                    ->SetCodeDescriptor(code);
        }
    });
    open(new JobManagementControllerC(nullptr, false, JM_Measurement));
    // Makes a job from the marked row and returns its codes as one string, each followed by a
    // blank. The new job is then the marked one, so each call builds on the job of the call
    // before.
    const auto codesOfNew = [this](const wchar_t* name, const wchar_t* codelist) {
        driver.F(2);
        driver.Type(name);
        driver.F(1);
        const UTL::RefPtrC<DatabaseListIteratorC> list(
            new DatabaseListIteratorC(CARD, ODM::DbJobC::JK_Job, ODM::DbJobC::JSK_Ordinary));
        EXPECT_TRUE(list->Search(name));
        JobHelperC job;
        EXPECT_TRUE(job.Open(*list->GetDbDatabaseInfo(), CARD, ODM::DbJobC::JK_Job));
        std::string codes;
        ODM::DbCodeDescriptorIteratorC code;
        const ODM::DbCodeDescriptorExtentC all(job.GetDatabase());
        for (all.SetupIterator(code); code.Not_done(); code.Advance()) {
            codes += code.GetElement()->GetCodeId().ToNarrow() + " ";
            EXPECT_EQ(code.GetElement()->GetLastUsageTime(), 0);
        }
        // The codelist is entered after the codes have been read, so it matters for the next call:
        // Tuesday still gets its codes, is then given City, and Wednesday, made from Tuesday, gets
        // none.
        TransactionManagerC::Write([&] { job.GetDatabase()->GetJobObject()->SetCodelistName(codelist); });
        return codes;
    };
    EXPECT_EQ(codesOfNew(L"Monday", L""), "WALL GAUGE ") << "fields are added by hand";
    EXPECT_EQ(codesOfNew(L"Tuesday", L"City"), "WALL GAUGE ");
    EXPECT_EQ(codesOfNew(L"Wednesday", L""), "") << "codes come from the codelist, where they may be newer";
    ODM::DbDatabaseInfoC codelist;
    codelist.SetDatabaseName("Register");
    codelist.SetKind(ODM::DbJobC::JK_Codelist);
    JobManagementControllerC::CreateConnection(AppSystemInfoC::MEM_System, ODM::DbJobC::JK_Codelist)
        ->CreateDatabase(codelist);
    // A fresh page marks the job in use again, which has the codes and names no codelist.
    // Wednesday would prove nothing, as it has no codes to pass on. What keeps Thursday empty is
    // that a codelist now exists in the system memory.
    open(new JobManagementControllerC(nullptr, false, JM_Measurement));
    EXPECT_EQ(codesOfNew(L"Thursday", L""), "") << "the user may still choose the codelist";
}

// File names are built from the job name and a number. A second Bridge gets a further ending
// because Bridge_0001 is taken, separators and dots do not get into the file name, and Straßenbau
// adds nothing of itself, which leaves the number alone. The list still shows the names as they
// were given.
TEST_F(JobServicesTest, NamesBecomeSafeAndUniqueFiles)
{
    EXPECT_EQ(create(L"Bridge").GetDatabaseName(), "Bridge_0001");
    EXPECT_EQ(create(L"Bridge").GetDatabaseName(), "Bridge_0001_1");
    EXPECT_EQ(create(L"..\\..\\System").GetDatabaseName().find_first_of("\\/."), std::string::npos);
    EXPECT_EQ(create(L"Straßenbau").GetDatabaseName(), "0001");
    EXPECT_EQ(jobs(), (std::vector<StringC>{L"..\\..\\System", L"Bridge", L"Bridge", L"Straßenbau"}));
}

// Case and umlauts do not count and numbers go by their value. By plain character codes the order
// would be Mill 10, Mill 9, Zoo, alpha, Äcker.
TEST_F(JobServicesTest, NamesStandAsPeopleLookForThem)
{
    for (const wchar_t* name : {L"Zoo", L"alpha", L"Äcker", L"Mill 10", L"Mill 9"})
        create(name);
    EXPECT_EQ(jobs(), (std::vector<StringC>{L"Äcker", L"alpha", L"Mill 9", L"Mill 10", L"Zoo"}));
}

TEST_F(JobServicesTest, ActivatedJobHasEverySettingThatWorkNeeds)
{
    ASSERT_TRUE(system().GetMeasJobDatabase(false));
    const auto job = create(L"Job");
    JobHelperC helper;
    ASSERT_TRUE(helper.Open(job, CARD, ODM::DbJobC::JK_Job));
    TransactionManagerC::Write([&] {
        // A limit of 0 is unusable and gets the usual 0.05 when the job is activated. The other
        // limit is small but valid, so it must survive; otherwise activating a job would undo what
        // the user has set.
        helper.GetDatabase()->GetJobObject()->SetAvgLimitPos(0);
        helper.GetDatabase()->GetJobObject()->SetAvgLimitHgt(0.001F);
        DMPointFilterAccessorC filter(FilterAccessorC::CreateFilterSettings(helper.GetDatabase()));
        filter.SetPointFilter(FilterChoicesC::PF_Area);
        filter.SetPointIdWildcard(L"A*");
    });
    helper.Close();
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&job, CARD, JM_Measurement));
    const auto* record = system().GetMeasJobDatabase(true)->GetJobObject();
    EXPECT_FLOAT_EQ(record->GetAvgLimitPos(), 0.05F);
    EXPECT_FLOAT_EQ(record->GetAvgLimitHgt(), 0.001F);

    // New jobs list their points as this one does, but not the points of its area.
    const auto next = create(L"Next");
    ASSERT_TRUE(helper.Open(next, CARD, ODM::DbJobC::JK_Job));
    const DMPointFilterAccessorC filter(const_cast<const ODM::DbDatabaseC*>(helper.GetDatabase()));
    EXPECT_EQ(filter.GetPointFilter(), FilterChoicesC::PF_None);
    EXPECT_EQ(filter.GetPointIdWildcard(), L"A*");
}

TEST_F(JobServicesTest, CoordinateSystemBelongsToTheJob)
{
    const auto first = create(L"First");
    const auto second = create(L"Second");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&first, CARD, JM_Measurement));
    const SystemC city = addSystem(L"City", 6'378'000);
    // Puts the system in force and also writes it into the database of the job in use. That is why
    // it comes back when First is chosen again, while Second still has WGS84.
    system().SetCurrentTransformationSet(&city, true);
    EXPECT_EQ(systemOfJob(), L"City");

    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&second, CARD, JM_Measurement));
    EXPECT_EQ(system().GetCurrentTransformationSet()->GetName(), L"WGS84");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&first, CARD, JM_Measurement));
    EXPECT_EQ(system().GetCurrentTransformationSet()->GetName(), L"City");
    // The name shown and the system used for calculating are held in different places, so the axis
    // is checked as well as the name.
    EXPECT_EQ(CVT::ActiveCoordSysC().GetReferenceEllipsoid()->GetSemiMajorAxis(), 6'378'000);

    // As another program may have made it
    ODM::DbDatabaseInfoC bare;
    bare.SetDatabaseName("Bare");
    bare.SetJobName(L"Bare");
    JobManagementControllerC::CreateConnection(CARD, ODM::DbJobC::JK_Job)->CreateDatabase(bare);
    open(new JobManagementControllerC(nullptr, false, JM_Measurement));
    // The page for First, whose system is City, is opened and left without storing. When Bare is
    // then edited and stored, nothing of City may be left over in the page and end up in Bare.
    driver.F(3);
    driver.Esc();
    driver.Type(L"Bare");
    driver.F(3);
    driver.F(1);
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&bare, CARD, JM_Measurement));
    EXPECT_EQ(systemOfJob().ToNarrow(), "WGS84") << "not that of the job edited before";
}

// Jobs keep copies of their system, so one name can mean different values in a job and in the
// instrument. When such a job comes into use, the instrument's own system of that name is
// numbered, not overwritten, and gets its name back afterwards.
TEST_F(JobServicesTest, SystemOfAJobReplacesNoneOfTheInstrument)
{
    using EllipsoidC = ODM::DbEllipsoidC;
    auto* systems = system().GetCoordSysDatabase();
    const auto old = create(L"Old");
    const auto current = create(L"Current");
    const auto use = [&](const ODM::DbDatabaseInfoC& job) {
        // A failed ASSERT leaves just this lambda; the test goes on after the call.
        ASSERT_TRUE(JobManagementControllerC::SetDatabase(&job, CARD, JM_Measurement));
    };
    // Lists the systems by name with the axis cut to whole metres, as in "City=6378000 ", so one
    // comparison covers names, values and number of systems.
    const auto names = [&] {
        std::string all;
        for (const auto& set : AllRecordsByName<SystemC>(systems)) {
            const auto axis = std::to_string(long(set->GetReferenceEllipsoid()->GetSemiMajorAxis()));
            all += set->GetName().ToNarrow() + "=" + axis + " ";
        }
        return all;
    };
    const auto axisInForce = [] {
        return CVT::ActiveCoordSysC().GetReferenceEllipsoid()->GetSemiMajorAxis();
    };
    use(old);
    const SystemC city = addSystem(L"City", 6'378'000);
    system().SetCurrentTransformationSet(&city, true);
    use(current);
    TransactionManagerC::Write([&] {
        // The instrument's City moves to 6378500 while the job Old keeps its copy with 6378000.
        // Town uses the same ellipsoid record, so it would be changed too if the copy of Old were
        // written over that record.
        auto ellipsoid = FindRecordByName<EllipsoidC>(systems, L"City");
        ellipsoid->SetSemiMajorAxis(6'378'500);
        SystemC::CreateTransformationSet(
            systems, SystemC(SystemC::TSK_Classic3D, L"Town", 0, {}, 0, SystemC::RDK_None))
            ->SetReferenceEllipsoid(ellipsoid);
    });
    const auto improved = FindRecordByName<SystemC>(systems, L"City");
    system().SetCurrentTransformationSet(improved.Ptr(), true);

    // Old brings City with 6378000, so the improved one steps aside as City(1); Current turns this
    // round. The second round shows that going back and forth ends in the same two names, without
    // a City(2) or a changed Town.
    for (int round = 0; round < 2; ++round) {
        use(old);
        EXPECT_EQ(names(), "City=6378000 City(1)=6378500 Town=6378500 WGS84=6378137 ");
        EXPECT_EQ(axisInForce(), 6'378'000);
        use(current);
        EXPECT_EQ(names(), "City=6378500 City(1)=6378000 Town=6378500 WGS84=6378137 ");
        EXPECT_EQ(axisInForce(), 6'378'500);
    }
    // As the begin panel does when the user looks at the systems for another job.
    const std::string before = names();
    JobHelperC lookedAt;
    ASSERT_TRUE(lookedAt.Open(old, CARD, ODM::DbJobC::JK_Job));
    lookedAt.TransferJobTrfSetToGlobal(true, false);
    EXPECT_NE(names(), before);
    system().ResetCurrentTransformationSet();
    EXPECT_EQ(axisInForce(), 6'378'500) << "the job in use has nothing to do with it";
    JobHelperC::ReturnSystemName();
    EXPECT_EQ(names(), before);

    // This time the visiting system gets a new name before the instrument returns to its job. City
    // is then free, so the numbered system goes back to that name and the visitor stays as Old
    // city.
    lookedAt.TransferJobTrfSetToGlobal(true, false);
    TransactionManagerC::Write([&] { FindRecordByName<SystemC>(systems, L"City")->SetName(L"Old city"); });
    system().ResetCurrentTransformationSet();
    EXPECT_EQ(names(), "City=6378500 Old city=6378000 Town=6378500 WGS84=6378137 ");
    EXPECT_EQ(axisInForce(), 6'378'500);

    // The job in use has the numbered one of two; another job comes with the same system under its old name.
    const auto numbered = addSystem(L"Town(1)", 6'377'000);
    system().SetCurrentTransformationSet(&numbered, true);
    TransactionManagerC::Write([&] {
        // The job Old now holds a system called Town with the axis 6377000, the same as Town(1) in
        // the instrument, which also has a different Town with 6378500. The names change during
        // the visit, but the job in use must go on calculating with 6377000 and afterwards find
        // its Town(1) again.
        FirstRecordByName<SystemC>(lookedAt.GetDatabase())->SetName(L"Town");
        FirstRecordByName<EllipsoidC>(lookedAt.GetDatabase())->SetSemiMajorAxis(6'377'000);
    });
    const std::string two = names();
    lookedAt.TransferJobTrfSetToGlobal(true, false);
    EXPECT_NE(names(), two);
    system().ResetCurrentTransformationSet();
    EXPECT_EQ(axisInForce(), 6'377'000);
    JobHelperC::ReturnSystemName();
    EXPECT_EQ(names(), two);
    system().SetCurrentTransformationSet(FindRecordByName<SystemC>(systems, L"City").Ptr(), true);
    // Gives Old its system with 6378000 back, while Current is on City with 6378500. The axis at
    // the end therefore tells which of the two jobs the new one was made from.
    lookedAt.TransferGlobalTrfSetToJob(L"Old city", true, false);

    // A new job takes over that of the job selected.
    open(new JobManagementControllerC(nullptr, false, JM_Measurement));
    driver.Type(L"Old");
    driver.F(2);
    driver.Type(L"New");
    driver.F(1);
    // The first F(1) stores the new job, and this one chooses it as the job of measurements.
    driver.F(1);
    EXPECT_EQ(measJob(), L"New");
    EXPECT_EQ(axisInForce(), 6'378'000);
}

TEST_F(JobServicesTest, MissingGeoidFileLeavesTheJobItsSystem)
{
    const auto job = create(L"Job");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&job, CARD, JM_Measurement));
    const SystemC plain = addSystem(L"Plain", 6'378'000);
    system().SetCurrentTransformationSet(&plain, true);
    const SystemC geoid = addSystem(L"Geoid", 6'378'001, "missing.gem");
    unsigned long number = 0;
    answer(1, &number);
    // The geoid file does not exist, so the system cannot be put in force. After the message the
    // instrument falls back to WGS84, but the job must not be rewritten with either: it keeps
    // Plain.
    system().SetCurrentTransformationSet(&geoid, true);
    OBS::Settle();
    EXPECT_EQ(number, 1701UL);
    EXPECT_EQ(system().GetCurrentTransformationSet()->GetName(), L"WGS84");
    EXPECT_EQ(systemOfJob(), L"Plain");
}

TEST_F(JobServicesTest, OnlyWhatTheJobHasTakenIsInForceAndItFollowsItsRecord)
{
    const auto job = create(L"Job");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&job, CARD, JM_Measurement));
    const SystemC city = addSystem(L"City", 6'378'000);
    system().SetCurrentTransformationSet(&city, true);
    const auto axis = [](const SystemC& of) { return of.GetReferenceEllipsoid()->GetSemiMajorAxis(); };
    TransactionManagerC::Write([&] {
        FindRecordByName<ODM::DbEllipsoidC>(system().GetCoordSysDatabase(), L"City")
            ->SetSemiMajorAxis(6'379'000);
    });
    // The ellipsoid has changed in the instrument's database alone. The reset must bring the new
    // axis both into force and into the job's own copy, or the job would go on with 6378000.
    system().ResetCurrentTransformationSet();
    EXPECT_EQ(CVT::ActiveCoordSysC().GetReferenceEllipsoid()->GetSemiMajorAxis(), 6'379'000);
    EXPECT_EQ(axis(*FirstRecordByName<SystemC>(system().GetMeasJobDatabase(true))), 6'379'000);

    // This system exists just as an object here and has no record in the instrument's database.
    // The job cannot take it, so City has to stay both in force and in the job.
    const SystemC lost(SystemC::TSK_Classic3D, L"Lost", 0, {}, 0, SystemC::RDK_None);
    system().SetCurrentTransformationSet(&lost, true);
    EXPECT_EQ(system().GetCurrentTransformationSet()->GetName(), L"City") << "the job cannot take the other";
    EXPECT_EQ(systemOfJob(), L"City");
}

TEST_F(JobServicesTest, OtherJobsCanBeLookedAtWhileTheSystemInForceIsDamaged)
{
    ASSERT_TRUE(system().GetMeasJobDatabase(false));
    addSystem(L"City", 6'378'000);
    const auto city = FindRecordByName<SystemC>(system().GetCoordSysDatabase(), L"City");
    TransactionManagerC::Write([&] {
        // The projection has a name found nowhere else, so the pages that hold it can be located
        // in the job file and destroyed without touching the rest of the system.
        city->SetProjection(ODM::DbProjectionC::CreateProjection(
            system().GetCoordSysDatabase(), ODM::DbProjectionC(L"Ruined", 0, 0, ODM::DbMercatorPrjParamC())));
    });
    system().SetCurrentTransformationSet(city.Ptr(), true);
    const std::string folder = AppSystemInfoC::GetDatabasePath(CARD, ODM::DbJobC::JK_Job);
    const std::string job =
        UTL::HostPath(PathOfDatabase(folder, system().GetMeasJobDbInfo().GetDatabaseName()));
    // Made before the damage, Other takes over City from the job in use and keeps a sound copy of
    // it.
    const auto other = create(L"Other");
    AppSystemInfoC::Cleanup();

    // The pages that hold the word are gone.
    const auto destroy = [&job](const char* word) {
        constexpr std::size_t PAGE = 4096;
        std::fstream file(job, std::ios::binary | std::ios::in | std::ios::out);
        const std::string bytes{std::istreambuf_iterator<char>(file), {}};
        std::size_t place = bytes.find(word);
        ASSERT_NE(place, std::string::npos);
        // Clears the page of each hit and goes on at the start of the next page. A hit at 5000
        // lies in page 1, so bytes 4096 to 8191 are cleared and the search continues at 8192.
        for (; place != std::string::npos; place = bytes.find(word, (place / PAGE + 1) * PAGE)) {
            // Besides finding the page, the seek is required by a file stream when it changes from
            // reading to writing.
            file.seekp(std::streamoff(place / PAGE * PAGE));
            file << std::string(PAGE, '\0');
        }
    };
    destroy("Ruined");

    const auto axis = [] { return CVT::ActiveCoordSysC().GetReferenceEllipsoid()->GetSemiMajorAxis(); };
    told(2, [] { system().GetMeasJobDatabase(false); });
    {
        JobHelperC helper;
        // Puts the system of Other in force for this block. It is declared after helper and so is
        // destroyed first, while the database is still open. Afterwards WGS84 applies again, since
        // the job's own system cannot be read.
        const SystemOfJobC inOther(helper.Open(other, CARD, ODM::DbJobC::JK_Job));
        EXPECT_EQ(axis(), 6'378'000);
    }
    EXPECT_EQ(axis(), 6'378'137);

    const ODM::DbDatabaseInfoC damaged = system().GetMeasJobDbInfo();
    // First the projection alone is unreadable, then the system itself as well. Each round starts
    // from Other with the axis 6378000, so a system that was wrongly left in force would show up
    // as that number and not as 6378137.
    for (const bool isWholeSystemGone : {false, true}) {
        ASSERT_TRUE(JobManagementControllerC::SetDatabase(&other, CARD, JM_Measurement));
        EXPECT_EQ(axis(), 6'378'000);
        if (isWholeSystemGone)
            destroy("City");
        told(2, [&] { EXPECT_TRUE(JobManagementControllerC::SetDatabase(&damaged, CARD, JM_Measurement)); });
        EXPECT_EQ(axis(), 6'378'137) << "that of the job before must not stay";
        EXPECT_EQ(system().GetCurrentTransformationSet()->GetName(), L"WGS84")
            << "nor may the page name another";
    }
}

// Both memories have an ellipsoid called Part, with different axes, and West depends on the one
// already there. Bringing East across must add its Part as a separate record, or West would
// quietly change its axis.
TEST_F(JobServicesTest, SystemFromAnotherMemoryBringsItsPartsAndChangesNoOther)
{
    using EllipsoidC = ODM::DbEllipsoidC;
    ODM::DbDatabaseC* const own = system().GetCoordSysDatabase();
    ODM::DbDatabaseC* const other = system().GetDfltCrdSysDatabase();
    const auto add = [](ODM::DbDatabaseC* to, const wchar_t* name, double axis) {
        TransactionManagerC::Write([&] {
            auto* ellipsoid = EllipsoidC::CreateEllipsoid(to, EllipsoidC(L"Part", axis, 1 / 300.0, 0, 0));
            SystemC::CreateTransformationSet(
                to, SystemC(SystemC::TSK_Classic3D, name, 0, {}, 0, SystemC::RDK_None))
                ->SetReferenceEllipsoid(ellipsoid);
        });
    };
    const auto axisOf = [&](const wchar_t* name) {
        return FindRecordByName<SystemC>(own, name)->GetReferenceEllipsoid()->GetSemiMajorAxis();
    };
    add(own, L"West", 6'377'009);
    add(other, L"East", 6'377'015);
    SystemC east;
    east.SetName(L"East");
    StringC name;
    const auto copy = [&](bool overwrite) {
        return TransferC(other, own, false)
            .TransferTransformationSet({}, name, {}, 1, overwrite, false, true, &east);
    };
    // The source is changed by 1 for the second round, so the copy must follow. The number of
    // ellipsoids stays at 3 because the one brought before is replaced and not added again.
    for (const double axis : {6'377'015, 6'377'016}) {
        TransactionManagerC::Write(
            [&] { FindRecordByName<EllipsoidC>(other, L"Part")->SetSemiMajorAxis(axis); });
        EXPECT_EQ(copy(true), RC_OK);
        EXPECT_EQ(axisOf(L"East"), axis);
        EXPECT_EQ(axisOf(L"West"), 6'377'009);
        EXPECT_EQ(AllRecordsByName<EllipsoidC>(own).size(), 3U) << "one more, and it is replaced";
    }
    // East is already there, so without leave to overwrite the transfer has to fail.
    EXPECT_EQ(copy(false), CPI::RCE::RC_FATAL);

    TransactionManagerC::Write([&] { FindRecordByName<EllipsoidC>(other, L"Part")->SetSemiMajorAxis(1); });
    EXPECT_TRUE(TransferC(other, own, false).TransferTransformationSet(true, false, nullptr));
    EXPECT_EQ(axisOf(L"East"), 1) << "defaults that come back";
    EXPECT_EQ(axisOf(L"West"), 6'377'009);
}

TEST_F(JobServicesTest, NoKeepsWhatATransferWouldReplace)
{
    const auto job = create(L"Job");
    JobHelperC helper;
    ASSERT_TRUE(helper.Open(job, CARD, ODM::DbJobC::JK_Job));
    auto* systems = system().GetCoordSysDatabase();
    const SystemC city = addSystem(L"City", 6'378'000);
    ASSERT_TRUE(
        TransferC(systems, helper.GetDatabase(), false).TransferTransformationSet(true, false, &city));
    // The job already holds City with 6378000. Changing the source to 1 makes the two differ, so
    // the axis read from the job tells whether it was replaced.
    TransactionManagerC::Write(
        [&] { FindRecordByName<ODM::DbEllipsoidC>(systems, L"City")->SetSemiMajorAxis(1); });

    const auto axis = [&] {
        return FirstRecordByName<SystemC>(helper.GetDatabase())->GetReferenceEllipsoid()->GetSemiMajorAxis();
    };
    answer(6);
    // Here the user is asked and says no, so the job keeps its system. The next call replaces it
    // without asking.
    TransferC(systems, helper.GetDatabase(), false).TransferTransformationSet(false, true, &city);
    EXPECT_EQ(axis(), 6'378'000);
    TransferC(systems, helper.GetDatabase(), false).TransferTransformationSet(true, false, &city);
    EXPECT_EQ(axis(), 1);
}

// Reading any row of this table fails with damage. The list must still be drawn with its three
// rows, and the message must not come again each time it is drawn.
TEST_F(JobServicesTest, DamageBehindAListIsToldOnceAndWhenTheListIsDrawn)
{
    struct RowsC : GUI::PlaceIteratorC {
        const StringC& GetElementStr() override { return m_sText; }
        size_t GetCount() const override { return 3; }
        StringC m_sText;
    };
    struct TableC : GUI::ListDynCtrlC {
        using ListDynCtrlC::ListDynCtrlC;
        void InitTable() override
        {
            GUI::ListConfigColsC view;
            view.AddCol(GUI::ListConfigColsC::CW_AUTO, GUI::ListConfigColsC::AL_LEFT, 1);
            AddColStr(L"Name", 1);
            AddColConfig(view, true);
        }
        bool GetRow(GUI::ListIteratorC*, GUI::RowC*) override
        {
            // ReadForList has to catch the exception, as it would otherwise break off the drawing
            // of the whole list.
            return ReadForList([]() -> bool { throw ODM::DbErrorC(ODM::DbErrorC::EK_Damaged, "damaged"); });
        }
    };
    auto* const page = new GUI::TableDialogC;
    page->AddTable(new TableC(new RowsC));
    auto* const application = new GUI::SingleDialogAppC;
    application->SetDialog(page);
    unsigned long message = 0;
    // Set before the page becomes active, since the message can come as soon as the rows are
    // drawn.
    answer(1, &message);
    GUI::AppMgntC::SetActiveApp(application);
    for (int i = 0; i < 3; ++i) {
        OBS::Settle();
        EXPECT_EQ(driver.Screen().list->rows.size(), 3u);
    }
    EXPECT_EQ(message, MSG_OTHER);
}

TEST_F(JobServicesTest, WriteProtectedJobIsReadWithoutAWordUntilTheUserWantsToMeasureIntoIt)
{
    namespace fs = std::filesystem;
    const auto road = create(L"Road");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&road, CARD, JM_Measurement));
    // The job is let go before the permissions change, so that it is opened anew as a protected
    // file.
    EndUseOfJobs();
    const fs::path card = folder.path() + "/Card";
    // Read and search rights stay with 0555, so the folders can still be gone through. The folders
    // themselves are included, since the right to create or remove a file comes from its folder.
    const auto protect = [&](fs::perms permissions) {
        fs::permissions(folder.path(), permissions);
        fs::permissions(card, permissions);
        for (const auto& entry : fs::recursive_directory_iterator(card))
            fs::permissions(entry, permissions);
    };
    protect(fs::perms(0555));
    // Nothing is write-protected for the super-user.
    const uid_t user = geteuid();
    // The test gives up the rights of the super-user for a while; under any other user the id
    // stays as it is.
    ASSERT_EQ(user == 0 ? seteuid(65534) : 0, 0);
    // Pages ask for the job again and again. None of these calls may bring a message, as reading
    // the job works.
    for (int page = 0; page < 3; ++page) {
        EXPECT_TRUE(system().GetMeasJobDatabase(false));
        EXPECT_TRUE(system().GetDataJobDatabase(false));
    }
    EXPECT_EQ(measJob(), L"Road");
    EXPECT_EQ(GUI::DesktopC::Instance()->GetMessageText().Find(L"Road"), -1);
    // Its points can be sorted and filtered all the same.
    auto* const database = system().GetMeasJobDatabase(false);
    FilterAccessorC::Change(database, [](ODM::DbGenericResultC* values) {
        DMPointFilterAccessorC(values).SetPointFilter(FilterChoicesC::PF_IdWildcard);
    });
    EXPECT_EQ(DMPointFilterAccessorC(static_cast<const ODM::DbDatabaseC*>(database)).GetPointFilter(),
              FilterChoicesC::PF_IdWildcard);
    unsigned long number = 0;
    answer(1, &number);
    // The same job is refused here because choosing it means measuring into it. This is the moment
    // for the message, and deleting has a message of its own.
    EXPECT_FALSE(JobManagementControllerC::SetDatabase(&road, CARD, JM_Measurement));
    EXPECT_EQ(number, 9971UL);
    answer(1, &number);
    EXPECT_FALSE(JobManagementControllerC::DeleteJob(&road, CARD));
    EXPECT_EQ(number, 9996UL) << "told once";
    // The former user has to be back before the permissions are restored, as another user may not
    // change files that are not his own.
    ASSERT_EQ(seteuid(user), 0);
    protect(fs::perms(0755));
    EndUseOfJobs();
    EXPECT_TRUE(JobManagementControllerC::SetDatabase(&road, CARD, JM_Measurement));
}

// addSystem writes in a transaction of its own inside the outer one. The exception must pass
// through to the caller and also undo that inner work, although it had already finished.
TEST_F(JobServicesTest, WorkThatAnExceptionEndsLeavesNothing)
{
    const auto work = [] {
        addSystem(L"City", 6378000);
        throw std::runtime_error("of a program");
    };
    EXPECT_THROW(TransactionManagerC::Write(work), std::runtime_error);
    EXPECT_TRUE(FindRecordByName<SystemC>(system().GetCoordSysDatabase(), L"City").IsNull());
}

TEST_F(JobServicesTest, JobOnAFullDeviceStaysUsable)
{
    const auto road = create(L"Road");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&road, CARD, JM_Measurement));
    AppSystemInfoC::Cleanup();
    // The space is set to 0 when Road has already been made and chosen. Opening it again needs no
    // room and must still work.
    instrument.memory().setSpace(BSS::HAL::MEM_CARD, 0);
    ASSERT_TRUE(system().GetMeasJobDatabase(false));
    EXPECT_EQ(measJob(), L"Road");

    open(new JobManagementControllerC(nullptr, false, JM_Measurement));
    answer(4);
    driver.F(4);
    // After Road is deleted the list is empty, which jobs() gives as one empty name. No Default
    // job is made in its place, as there is no room, and the attempt to make one by hand below
    // ends with a message.
    ASSERT_TRUE(jobs() == std::vector<StringC>{StringC()}) << "no room for a first job";
    unsigned long number = 0;
    answer(1, &number);
    driver.F(2);
    EXPECT_EQ(number, 1150UL);
}
