/*
 * Drives a begin panel by key presses and compares what the screen shows with the jobs and the
 * coordinate system that are in use. The fixture makes three jobs and puts Area in use; open()
 * then starts an application around the panel. A choice first lives in the panel and reaches the
 * system with F1, so tests read both sides before and after that key. To open the panel again they
 * activate controller 0 and let the events settle.
 */
#include "Programs/FWK_BeginPanel.h"

#include "../../Jobs/Test/JobTest.h"

#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"

#include "CCF_Items.h"
#include "CPI_Results.h"
#include "ODM/CoordinateSystem.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

constexpr unsigned long APPLICATION = 12600;

struct SettingsC : AppConfigControllerC {
    SettingsC() : AppConfigControllerC(APPLICATION)
    {
        // The log page is built from GetModel(), so the model has to be set before the page is
        // added.
        SetModel(new AppConfigModelC);
        GetTabbedDialog()->AddPage(new AppConfigLogPageC(GetModel()), 65535);
    }
    // Answers from a plain flag, so a test can switch the terrain model on while the panel is
    // already open.
    bool IsDtmJobUsed() override { return dtm; }
    bool dtm = false;
};

struct PanelC : BeginPanelControllerC {
    explicit PanelC(unsigned long items)
    {
        ModifyConfig(items, 0);
        AddDialog(0, new BeginPanelDialogBaseC(this), true);
        settings = new SettingsC;
        AddConfigPanelController(settings);
    }
    void OnF1Pressed() override
    {
        // The base class handles the key first. The panel then closes with EC_KEY_CONT only when
        // Activate() succeeds, so choices that cannot be put in use leave it open.
        BeginPanelControllerC::OnF1Pressed();
        if (Activate())
            Close(EC_KEY_CONT);
    }
    SettingsC* settings;
};

/** An application that stays when its panel has closed. */
struct ApplicationC : GUI::ApplicationC {
    explicit ApplicationC(unsigned long items) : panel(new PanelC(items))
    {
        SetType(APPLICATION);
        AddDialog(0, new GUI::DialogC, true);
        // The panel is controller 0 of the application; SetActiveController(0) in the tests refers
        // to this number.
        AddController(0, panel, true);
    }
    PanelC* panel;
};

class BeginPanelTest : public JobTest {
protected:
    /** The job of the fixture is the one in use. */
    BeginPanelTest()
    {
        // The info is kept because Area is put in use only after the other jobs have been made.
        const auto info = createJob("Area");
        createJob("Points");
        createJob("Ground", ODM::DbJobC::JSK_Dtm);
        JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Measurement);
    }

    // The returned panel can still be read after it has closed, because the application stays. The
    // first test relies on this when it asks for the last stakeout job after CONT.
    PanelC& open(unsigned long items = 0)
    {
        auto* const application = new ApplicationC(items);
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
        return *application->panel;
    }
};

TEST_F(BeginPanelTest, ChosenJobsAreInUseAfterCont)
{
    PanelC& panel = open(BeginPanelControllerC::CI_StakeoutJob);
    EXPECT_TRUE(BeginPanelControllerC::IsBeginPanelActive());
    EXPECT_EQ(value(BeginPanelDialogC::LINE_MEAS_JOB), L"Area");
    // The page message follows the difference between choice and use: Field is announced, and
    // going back to Area, which is in use, empties the text.
    chooseRow(BeginPanelDialogC::LINE_MEAS_JOB, L"Field");
    EXPECT_EQ(driver.Screen().pageMessage, L"CONT opens Field.");
    chooseRow(BeginPanelDialogC::LINE_MEAS_JOB, L"Area");
    EXPECT_EQ(driver.Screen().pageMessage, L"") << "in use";
    chooseRow(BeginPanelDialogC::LINE_MEAS_JOB, L"Field");
    chooseRow(BeginPanelDialogC::LINE_STAKEOUT_JOB, L"Points");
    EXPECT_EQ(panel.GetMeasJobInfo()->GetJobName(), L"Field");
    auto& system = *AppSystemInfoC::Instance();
    EXPECT_EQ(system.GetMeasJobDbInfo().GetJobName(), L"Area") << "only chosen";
    // Each pass leaves with Esc while Field is chosen but not in use. With the shutdown flag set
    // there is no message, without it the message names Area. The order matters: the last pass
    // leaves the flag false for the rest of the test.
    for (const bool isCardGone : {true, false}) {
        SystemStateC::Instance()->SetApplShutDownActive(isCardGone);
        driver.Esc();
        EXPECT_EQ(driver.Screen().message, isCardGone ? L"" : L"Measurements still go into Area.");
        GUI::AppMgntC::GetActiveApp()->SetActiveController(0);
        OBS::Settle();
        // Reopening starts from the job in use, so Field is chosen again to give the next pass,
        // and F1 after the loop, something to act on.
        chooseRow(BeginPanelDialogC::LINE_MEAS_JOB, L"Field");
    }
    chooseRow(BeginPanelDialogC::LINE_STAKEOUT_JOB, L"Points");

    driver.F(1);
    EXPECT_FALSE(BeginPanelControllerC::IsBeginPanelActive());
    EXPECT_EQ(system.GetMeasJobDbInfo().GetJobName(), L"Field");
    EXPECT_EQ(system.GetDataJobDbInfo().GetJobName(), L"Points");
    EXPECT_EQ(panel.GetStakeoutJobLastUsed(), L"Points");
}

TEST_F(BeginPanelTest, WhoMakesAJobAndGoesBackReadsWhereHeMeasuresAsLongAsItIsTrue)
{
    open();
    // Makes a job from the list of the job line, goes back with Esc and returns the page message.
    // The shutdown flag is set for the Esc key alone, so one call does not affect the next.
    const auto makeAndGoBack = [this](const wchar_t* name, bool isCardGone) {
        openLine(BeginPanelDialogC::LINE_MEAS_JOB);
        driver.F(2);
        driver.Type(name);
        driver.F(1);
        SystemStateC::Instance()->SetApplShutDownActive(isCardGone);
        driver.Esc();
        SystemStateC::Instance()->SetApplShutDownActive(false);
        EXPECT_EQ(driver.Screen().message, L"") << "it would stay on the page of another job";
        return driver.Screen().pageMessage;
    };
    EXPECT_EQ(makeAndGoBack(L"One", true), L"");
    EXPECT_EQ(makeAndGoBack(L"Two", false), L"Measurements still go into Area.");
    chooseRow(BeginPanelDialogC::LINE_MEAS_JOB, L"Two");
    EXPECT_EQ(driver.Screen().pageMessage, L"CONT opens Two.");
    // A pending choice decides the text: with Two chosen, going back from making Three announces
    // Two, not Area.
    EXPECT_EQ(makeAndGoBack(L"Three", false), L"CONT opens Two.");
}

TEST_F(BeginPanelTest, JobsUsedLastAreProposedAgainWhileTheyAreThere)
{
    PanelC& panel = open(BeginPanelControllerC::CI_StakeoutJob | BeginPanelControllerC::CI_DtmJob);
    // The flag changes after the panel has opened, so the settings are opened with F2 and closed
    // with F1 to make the panel ask again.
    panel.settings->dtm = true;
    driver.F(2);
    driver.F(1);
    chooseRow(BeginPanelDialogC::LINE_STAKEOUT_JOB, L"Points");
    chooseRow(BeginPanelDialogC::LINE_DTM_JOB, L"Ground");
    EXPECT_EQ(panel.GetStakeoutJobInfo()->GetJobName(), L"Points");
    driver.F(1);
    // Makes the measurement job the data job too, then reopens the panel. Points is then no longer
    // in use as data job, so when it is proposed, it comes from the name used last.
    const auto proposed = [&] {
        const auto info = AppSystemInfoC::Instance()->GetMeasJobDbInfo();
        JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Data);
        GUI::AppMgntC::GetActiveApp()->SetActiveController(0);
        OBS::Settle();
        return value(BeginPanelDialogC::LINE_STAKEOUT_JOB) + L", " + value(BeginPanelDialogC::LINE_DTM_JOB);
    };
    panel.SetStartFocus(BeginPanelDialogC::LINE_DTM_JOB);
    EXPECT_EQ(proposed(), L"Points, Ground");
    EXPECT_TRUE(line(BeginPanelDialogC::LINE_DTM_JOB).focus);
    driver.Esc();
    // Set after Esc, because leaving the panel records the terrain model job as the last used one
    // and would replace the name. No job is called Gone, so the proposals fall back on the jobs in
    // use.
    panel.SetStakeoutJobLastUsed(L"Gone");
    panel.SetDtmJobLastUsed(L"Gone");
    EXPECT_EQ(proposed(), L"Area, Ground") << "the job that is measured, and the model in use";
}

TEST_F(BeginPanelTest, ChosenCoordinateSystemBecomesThatOfTheJob)
{
    auto& system = *AppSystemInfoC::Instance();
    write([&] {
        auto* const hills = ODM::DbTransformationSetC::CreateTransformationSet(system.GetCoordSysDatabase());
        hills->SetName(L"Hills");
        hills->SetKind(ODM::DbTransformationSetC::TSK_Classic3D);
    });
    open();
    // Leaving the list with Esc keeps WGS84; only typing a name and pressing F1 changes the line.
    // The second F1 then closes the panel and applies the choice.
    driver.F(6);
    driver.Esc();
    EXPECT_EQ(value(BeginPanelDialogC::LINE_COORD_SYSTEM), L"WGS84");
    driver.F(6);
    driver.Type(L"Hills");
    driver.F(1);
    EXPECT_EQ(value(BeginPanelDialogC::LINE_COORD_SYSTEM), L"Hills");
    EXPECT_EQ(system.GetCurrentTransformationSet()->GetName(), L"WGS84") << "only chosen";
    driver.F(1);
    EXPECT_EQ(system.GetCurrentTransformationSet()->GetName(), L"Hills");
    JobHelperC job;
    // Reads the set from the job itself, since the current set of the system alone would not show
    // that the job has it.
    ASSERT_TRUE(job.Open(JobHelperC::JUT_MeasJob));
    ODM::DbTransformationSetC ofJob;
    EXPECT_TRUE(job.GetJobTrfSet(ofJob));
    EXPECT_EQ(ofJob.GetName(), L"Hills");
}

TEST_F(BeginPanelTest, ReceivedCoordinateSystemsLeaveNoChoice)
{
    CCF::RtmeInConfigC input;
    ASSERT_EQ(input.get(), CPI::RCE::RC_OK);
    // Exactly one input item is left, whatever get() delivered, and it is activated before the
    // panel opens.
    input.items.resize(1);
    input.items[0].formatKind = CCF::RtmeInConfigItemC::FORMAT_RTCM3;
    input.items[0].useDevice = true;
    input.items[0].automaticCoordinateSystem = true;
    ASSERT_EQ(input.activate({}, true), CPI::RCE::RC_OK);
    open();
    EXPECT_EQ(driver.Screen().message, StringC(0, SYSTEMS_ARE_RECEIVED_TOK));
    EXPECT_FALSE(driver.Screen().keys[KEY_F6].enabled);
    EXPECT_EQ(line(BeginPanelDialogC::LINE_COORD_SYSTEM).state, GUI::BaseCtrlC::CS_Disabled);
}

TEST_F(BeginPanelTest, JobWithCodesKeepsThem)
{
    // A code that came with a copied point is no codelist.
    write([&] {
        addCode(L"BM", ODM::DbCodeDescriptorC::IUK_PointCode)
            ->ModifyStatus(ODM::DbCodeDescriptorC::ST_CameWithPoint, 0);
    });
    open();
    chooseRow(BeginPanelDialogC::LINE_MEAS_JOB, L"Field");
    EXPECT_EQ(value(BeginPanelDialogC::LINE_CODELIST_CHOICE), L"<None>");
    driver.F(1);
    // Field is in use since F1, so this code makes it a job with codes. The choice then gives way
    // to an info line that reads <Field>, and choosing Area brings the choice back.
    write([&] { addCode(L"TREE", ODM::DbCodeDescriptorC::IUK_PointCode); });
    GUI::AppMgntC::GetActiveApp()->SetActiveController(0);
    OBS::Settle();
    EXPECT_FALSE(isShown(BeginPanelDialogC::LINE_CODELIST_CHOICE));
    EXPECT_EQ(value(BeginPanelDialogC::LINE_CODELIST_INFO), L"<Field>");
    chooseRow(BeginPanelDialogC::LINE_MEAS_JOB, L"Area");
    EXPECT_EQ(value(BeginPanelDialogC::LINE_CODELIST_CHOICE), L"<None>");
    EXPECT_FALSE(isShown(BeginPanelDialogC::LINE_CODELIST_INFO));
}

TEST_F(BeginPanelTest, SettingsSayWhetherATerrainModelIsUsed)
{
    PanelC& panel = open(BeginPanelControllerC::CI_DtmJob);
    EXPECT_FALSE(isShown(BeginPanelDialogC::LINE_DTM_JOB));
    driver.F(2);
    EXPECT_EQ(driver.Screen().title, L"Settings");
    panel.settings->dtm = true;
    driver.F(1);
    EXPECT_EQ(value(BeginPanelDialogC::LINE_DTM_JOB), L"<None>");
    chooseRow(BeginPanelDialogC::LINE_DTM_JOB, L"Ground");
    // Choosing alone does not record the job as last used; leaving does, even with Esc.
    EXPECT_EQ(panel.GetDtmJobLastUsed(), L"");
    driver.Esc();
    EXPECT_EQ(panel.GetDtmJobLastUsed(), L"Ground");
    EXPECT_FALSE(BeginPanelControllerC::IsBeginPanelActive());
}

}  // namespace

}  // namespace FWK
