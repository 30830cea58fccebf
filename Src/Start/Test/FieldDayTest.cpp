/*
 * Plays one working day on the simulated instrument as a single long test: jobs are made on the
 * card, points stored, batteries drained, the card pulled and filled up, and at last the power
 * cut. A small survey of its own is registered under CMD_SURVEY, so that the autostart and the
 * restart after a power cut open a page that does nothing but store points. The parts of the test
 * build on one another: current job, number of points and free space at the end of one are the
 * start of the next. What has survived is seen by dropping the system and building it again on the
 * same folder.
 */
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Autostart.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_CommandListing.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/DatabaseErrors.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_JobModels.h"
#include "Jobs/FWK_TransactionManager.h"

#include "../../Framework/Test/InstrumentTest.h"
#include "BSS_Hardware.h"
#include "CPI_Archive.h"
#include "ODM/Points.h"
#include "RunningSystem.h"
#include "SDI_Position.h"
#include "SIM_Memory.h"
#include "SIM_Power.h"

namespace FWK {

namespace {

using BSS::HAL::MEM_CARD;

/** Works on the measurement job for as long as it is open; F1 stores a point. */
class SurveyPageC : public GUI::DialogC {
public:
    SurveyPageC()
    {
        m_oJob.Open(JobHelperC::JUT_MeasJob);
        SetFunctionKey(KEY_F1, FKDef(StringC(L"STORE"), this));
    }

    void OnF1Pressed() override { Store(); }

    // Returns whether the point was written. The test calls this in a loop until it gives false,
    // so a failed write must come back as a result and not leave the page.
    bool Store()
    {
        using SystemT = SDI::CoordinateReferenceSystemC;
        const SDI::PositionC position(
            {SystemT::SYSTEM_ELLIPSOIDAL, SystemT::DATUM_WGS84, SystemT::HEIGHT_ELLIPSOIDAL},
            {0.87, 0.24, 300});
        // The id follows from the number of points: an empty job gives P1, a job with four points
        // P5. This relies on points not being deleted.
        const auto number = ODM::DbTechnicalPointExtentC(m_oJob.GetDatabase()).Cardinality() + 1;
        const StringC id = L"P" + std::to_wstring(number);
        // Point and measurement are made in one write, so that the count of points grows by one
        // for a call that gives true and not at all for one that fails.
        const bool stored = TransactionManagerC::Write([&] {
            auto* point = ODM::DbAbstractPointC::CreateAbstractPoint(m_oJob.GetDatabase());
            point->SetPointId(id);
            auto* measured = ODM::DbTechnicalPointC::CreateTechnicalPoint(m_oJob.GetDatabase());
            measured->SetAbstractPoint(point);
            measured->SetPosition(position);
            measured->SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
        });
        // Only after the write has succeeded, or the archive would name a point that is not in the
        // job.
        if (stored) {
            CPI::SystemArchiveC last(0, SYS_LAST_POINT_ID);
            last << id;
            last.Store();
        }
        return stored;
    }

private:
    JobHelperC m_oJob;
};

/** Notes, as the survey does, that it runs. */
class SurveyAppC : public GUI::SingleDialogAppC {
public:
    SurveyAppC()
    {
        // Set before the page exists and taken back in the destructor. If the power goes in
        // between, the record stays true, and the next start can tell that a survey was running.
        NoteRunning(true);
        SetDialog(new SurveyPageC);
    }
    ~SurveyAppC() override { NoteRunning(false); }

    // Static, so that the test can write the record without an application.
    static void NoteRunning(bool running)
    {
        CPI::SystemArchiveC archive(0, SYS_SURVEY_RUNNING);
        archive << running;
        archive.Store();
    }
};

class StartSurveyC : public UTL::CommandI {
public:
    long Execute() override
    {
        auto* application = new SurveyAppC;
        // The type is the command id, by which IsAppActive(CMD_SURVEY) finds the application.
        application->SetType(CMD_SURVEY);
        GUI::AppMgntC::SetActiveApp(application);
        return 0;
    }
};

/** Out of the registry for as long as this lives. */
class WithoutSurveyC {
public:
    // The member initializer below has run by now, so the factory was fetched before it is taken
    // out. The other way round there would be nothing left to put back.
    WithoutSurveyC() { CommandFactoryContainerC::UnRegisterFactory(CMD_SURVEY); }
    WithoutSurveyC(const WithoutSurveyC&) = delete;
    WithoutSurveyC& operator=(const WithoutSurveyC&) = delete;
    ~WithoutSurveyC()
    {
        // Null if nothing was registered under the id; then there is nothing to restore.
        if (m_poSurvey)
            CommandFactoryContainerC::Instance()->RegisterFactory(CMD_SURVEY, m_poSurvey);
    }

private:
    CommandFactoryI* m_poSurvey = CommandFactoryContainerC::Instance()->GetFactory(CMD_SURVEY);
};

class FieldDayTest : public InstrumentTest {
protected:
    static SIM::InstrumentC& now() { return SIM::InstrumentC::Instance(); }

    // Starts the instrument again on the same folder and with the same edition. The free space is
    // set before the tasks start, so that the start already meets it. Reset system before a second
    // call: make_unique builds the new one before the assignment drops the old one. The default is
    // 400 MiB, 419,430,400 bytes.
    void switchOn(std::uint64_t freeOnCard = 400 << 20)
    {
        SIM::InstrumentC::start(now().edition(), folder.path());
        now().memory().setSpace(MEM_CARD, freeOnCard);
        system = std::make_unique<RunningSystemC>();
    }

    static ODM::DbDatabaseInfoC create(const StringC& name)
    {
        const UTL::RefPtrC<JobModelC> model(new JobModelC);
        model->GetDbInfo().SetJobName(name);
        model->SetDevice(AppSystemInfoC::MEM_Card);
        EXPECT_TRUE(JobManagementControllerC::CreateNewJob(model.get(), true));
        return model->GetDbInfo();
    }

    static StringC job() { return AppSystemInfoC::Instance()->GetMeasJobDbInfo().GetJobName(); }

    // Gives -1 if no job can be opened, so that a missing job is not taken for an empty one. The
    // helper holds the job only during the call.
    static long points()
    {
        JobHelperC helper;
        const auto* database = helper.Open(JobHelperC::JUT_MeasJob);
        return database ? long(ODM::DbTechnicalPointExtentC(database).Cardinality()) : -1;
    }

    /** Takes the place of the survey itself. */
    const WithoutSurveyC withoutSurvey;
    // The order of these members counts. The survey's own factory is out before this one takes the
    // id; at the end the system goes first, then this factory, and the old one comes back last.
    CommandFactoryC<StartSurveyC, CMD_SURVEY, COMMANDS_PROGRAMS, 0, 0> survey;
    std::unique_ptr<RunningSystemC> system;
};

TEST_F(FieldDayTest, NothingIsLostAndEveryMessageComesOnce)
{
    switchOn();
    ASSERT_TRUE(AutostartC::SetCommandId(CMD_SURVEY));
    const auto field = create(L"Field");
    const auto road = create(L"Road");
    // Field is chosen explicitly, although Road was created after it.
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&field, AppSystemInfoC::MEM_Card, JM_Measurement));
    system.reset();

    // In the morning job and survey are back.
    switchOn();
    EXPECT_EQ(job(), L"Field");
    ASSERT_TRUE(GUI::AppMgntC::IsAppActive(CMD_SURVEY));
    driver.F(1);
    EXPECT_EQ(points(), 1);

    // Sets all batteries, so that no fuller one is left to run on.
    const auto discharge = [](int percent) {
        for (int battery = 0; battery < int(now().power().batteries().size()); ++battery)
            now().power().setCharge(battery, percent);
    };
    // Two steps, 10 and 9 percent, but one message: the second lies on a level already told.
    EXPECT_EQ(told(1, [&] { discharge(10), discharge(9); }), MessagesT{MSG_BATTERY_LOW});
    EXPECT_EQ(told(1, [&] { discharge(3); }), MessagesT{MSG_BATTERY_VERY_LOW});
    EXPECT_TRUE(SubSystemC::Instance()->GetBatteryIsExtremlyLow());
    EXPECT_EQ(told(0, [&] { discharge(100); }), MessagesT{});
    EXPECT_FALSE(SubSystemC::Instance()->GetBatteryIsExtremlyLow());

    // The card goes with the job open on it, and comes back.
    EXPECT_EQ(told(1, [] { now().memory().pullCard(); }), MessagesT{MSG_CARD_REMOVED});
    EXPECT_EQ(driver.Screen().title, L"Main menu");
    // The result is 0 and not -1: a job is open, but an empty one.
    EXPECT_EQ(points(), 0) << "another job stands in";
    EXPECT_NE(job(), L"Field");
    EXPECT_EQ(told(0, [] { now().memory().insertCard(); }), MessagesT{});
    EXPECT_EQ(points(), 1);
    EXPECT_EQ(job(), L"Field");
    for (const auto& each : {road, field}) {
        EXPECT_TRUE(JobManagementControllerC::SetDatabase(&each, AppSystemInfoC::MEM_Card, JM_Measurement));
        EXPECT_EQ(job(), each.GetJobName());
    }
    EXPECT_EQ(points(), 1);

    // The card fills up, at last with points.
    StartSurveyC().Execute();
    OBS::Settle();
    // Rounded down and then one more, so that a multiple lies just above the wanted share: with
    // 1,000,050 bytes this gives 10,001, and 19 of them are 190,019, a little more than 19
    // percent.
    const std::uint64_t percent = now().memory().size(MEM_CARD) / 100 + 1;
    EXPECT_EQ(told(1, [&] { now().memory().setSpace(MEM_CARD, 19 * percent); }), MessagesT{MSG_MEMORY_LOW});
    EXPECT_EQ(told(0, [&] { now().memory().setSpace(MEM_CARD, 18 * percent); }), MessagesT{});
    EXPECT_EQ(told(1, [&] { now().memory().setSpace(MEM_CARD, percent); }), MessagesT{MSG_MEMORY_LOW});
    EXPECT_EQ(told(0, [&] { now().memory().setSpace(MEM_CARD, 40'000); }), MessagesT{});
    long stored = points();
    // ASSERT_TRUE needs a function without a result and leaves only this lambda; the test itself
    // would go on.
    const auto fill = [&] {
        auto* page = dynamic_cast<SurveyPageC*>(GUI::AppMgntC::GetActiveApp()->GetActiveDialog());
        ASSERT_TRUE(page);
        // The call that fails is not counted, so stored stays the number of points that were
        // really written.
        while (page->Store())
            ++stored;
    };
    EXPECT_EQ(told(1, fill), MessagesT{MSG_OTHER});
    EXPECT_GT(stored, 1);
    EXPECT_EQ(points(), stored);
    EXPECT_EQ(told(1, [] { now().memory().setSpace(MEM_CARD, 0); }), MessagesT{MSG_MEMORY_FULL});

    // The power is cut in the survey: it goes on where it was.
    now().power().cut();
    system.reset();
    // Taking the system down in order also ends the survey, whose destructor notes false. A real
    // power cut would not get that far, so the record is set again by hand.
    SurveyAppC::NoteRunning(true);
    // With no autostart program, only the record of the running survey can bring it back.
    AutostartC::SetCommandId(CMD_NOTHING);
    EXPECT_EQ(told(1, [this] { switchOn(0); }), MessagesT{MSG_MEMORY_FULL});
    EXPECT_TRUE(GUI::AppMgntC::IsAppActive(CMD_SURVEY));
    EXPECT_EQ(job(), L"Field");
    EXPECT_EQ(points(), stored);
    now().memory().setSpace(MEM_CARD, 400 << 20);
    driver.F(1);
    EXPECT_EQ(points(), stored + 1);
}

}  // namespace

}  // namespace FWK
