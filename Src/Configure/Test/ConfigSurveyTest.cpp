/*
 * Checks the survey settings: point occupation with its stop criteria, quality control and the
 * logging of raw data. A test first fixes the real-time mode where the page depends on it, then
 * makes its choices, confirms with F1 and compares the stored item. On the occupation page F3
 * opens the limits of the chosen criterion, and F1 closes them before a further F1 stores the
 * page. Some tests go past the pages and work with the models or with a replaced command.
 */
#include "../../Settings/Test/ConfigTest.h"

#include "Configure/FWK_ConfigLogging.h"
#include "Configure/FWK_ConfigQualityControl.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Settings/FWK_ConfigGpsQualityControl.h"
#include "Settings/FWK_ConfigWizardCmd.h"
#include "Settings/FWK_RealTimeModel.h"

#include "GUI_BaseCtrl.h"

namespace FWK {

namespace {

class SmallSurveyConfigTest : public ConfigTest {
protected:
    SmallSurveyConfigTest() : ConfigTest(SIM::EDITION_SMALL_GNSS) {}
};

// Reads into a new item, so the result is what was stored and not what a page holds. EXPECT is
// used because a fatal assertion cannot return from a function with a value.
template <class Item>
Item stored()
{
    Item item;
    EXPECT_EQ(item.get(), RC_OK);
    return item;
}

void setRealTimeMode(RealTimeModeT mode)
{
    ConfigRealTimeModeModelC model;
    // Loaded first, so that storing changes the mode and keeps the other values.
    model.LoadConfigData();
    model.SetRealTimeMode(mode);
    ASSERT_TRUE(model.StoreConfigData());
}

TEST_F(ConfigTest, StopCriteriaBelongToTheAutomaticStopAndComeBackWithIt)
{
    setRealTimeMode(RTM_Rover);
    start(CMD_CONFIG_POINT_OCCUPATION);
    choose(L"Auto stop", L"Yes");
    choose(L"Stop when", L"Positions");
    driver.F(3);
    EXPECT_EQ(value(L"Positions at least"), L"5");
    type(L"30");
    driver.F(1);
    // Without the automatic stop the line is called "Progress by" and shows None. Turning the stop
    // on again must bring back Positions, and the 30 entered before.
    choose(L"Auto stop", L"No");
    EXPECT_EQ(value(L"Progress by"), L"None");
    choose(L"Auto stop", L"Yes");
    EXPECT_EQ(value(L"Stop when"), L"Positions");
    driver.F(1);

    const auto settings = stored<CCF::OccupationConfigC>();
    EXPECT_EQ(settings.autoStop, 1);
    // In rover mode the choice goes to the real-time criterion; the one for post-processing stays
    // at NO_INDICATOR.
    EXPECT_EQ(settings.realTimeStopCriterion, CCF::NUM_POS_INDICATOR);
    EXPECT_EQ(settings.postProcessingStopCriterion, CCF::NO_INDICATOR);
    EXPECT_EQ(settings.numberOfPositions, 30);
}

TEST_F(ConfigTest, EachStopCriterionHasLimitsOfItsOwn)
{
    struct CaseT {
        RealTimeModeT mode;
        const wchar_t* criterion;
        const wchar_t* label;
        const wchar_t* entered;
    };
    // Accuracy is chosen as a rover, time and observations without real time. The rounds share one
    // stored item, so the checks after the loop also show that no round overwrites the limit of
    // another.
    for (const auto& [mode, criterion, label, entered] :
         {CaseT{RTM_Rover, L"Accuracy", L"Position quality under", L"0.020"},
          {RTM_None, L"Time", L"Time on the point", L"7.0"},
          {RTM_None, L"Observations", L"Observations", L"3"}}) {
        setRealTimeMode(mode);
        start(CMD_CONFIG_POINT_OCCUPATION);
        choose(L"Auto stop", L"Yes");
        choose(L"Stop when", criterion);
        driver.F(3);
        EXPECT_TRUE(line(label).focus);
        type(entered);
        driver.F(1);
        // The limits are opened a second time to see that the entry came back as it was typed.
        driver.F(3);
        EXPECT_EQ(value(label), entered);
        driver.F(1);
        driver.F(1);
    }
    const auto settings = stored<CCF::OccupationConfigC>();
    EXPECT_EQ(settings.positionQuality, 0.02);
    // 7.0 minutes are stored as 7 * 60,000 = 420,000 milliseconds.
    EXPECT_EQ(settings.timeStop, 7 * 60'000U);
    EXPECT_EQ(settings.numberOfObservations, 3U);
}

TEST_F(ConfigTest, InstantOccupationNeitherStartsNorStopsByItself)
{
    start(CMD_CONFIG_POINT_OCCUPATION);
    choose(L"Auto start", L"Yes");
    choose(L"Auto stop", L"Yes");
    // Chosen last on purpose: both automatics are on by now, and this has to switch them off and
    // disable the stop line and F3.
    choose(L"Occupation", L"At once");
    EXPECT_EQ(line(L"Auto stop").state, GUI::BaseCtrlC::CS_Disabled);
    EXPECT_FALSE(driver.Screen().keys[KEY_F3].enabled);
    driver.F(1);
    const auto settings = stored<CCF::OccupationConfigC>();
    EXPECT_EQ(settings.pointOccupation, CCF::OccupationConfigC::INSTANTANEOUS_OCCUPATION);
    EXPECT_EQ(settings.autoOccupy, 0);
    EXPECT_EQ(settings.autoStop, 0);
}

TEST_F(ConfigTest, TimesBySatellitesAreEnteredInMinutes)
{
    setRealTimeMode(RTM_None);
    start(CMD_CONFIG_POINT_OCCUPATION);
    choose(L"Auto stop", L"Yes");
    choose(L"Stop when", L"Satellites");
    driver.F(3);
    type(L"1.5");
    // This F1 is refused and the limits stay open with 1.5. After the 7, one F1 closes them and
    // the next stores the page.
    driver.F(1);
    EXPECT_EQ(value(L"8 or more satellites"), L"1.5") << "the line has whole minutes";
    type(L"7");
    driver.F(1);
    driver.F(1);
    const auto settings = stored<CCF::OccupationConfigC>();
    // The line for 8 or more satellites is the entry at index 4. Index 0 was not touched and keeps
    // 20 * 60,000 = 1,200,000.
    EXPECT_EQ(settings.satellitesTime[4], 7 * 60'000U);
    EXPECT_EQ(settings.satellitesTime[0], 20 * 60'000U);
}

TEST_F(SmallSurveyConfigTest, SmallInstrumentsHaveFixedOccupationSettings)
{
    start(CMD_CONFIG_POINT_OCCUPATION);
    // The line for the kind of occupation is missing here, but the automatic storing can still be
    // chosen and kept.
    EXPECT_FALSE(isShown(L"Occupation"));
    choose(L"Auto store", L"Yes");
    driver.F(1);
    EXPECT_EQ(stored<CCF::OccupationConfigC>().autoStore, 1);
}

// Answers the question for the real-time mode with "reference station", so a page can be tested in
// that mode without storing it.
struct ReferenceStationC : UTL::CommandI {
    long Execute() override { return RTM_Reference; }
};

TEST_F(ConfigTest, ReferenceStationHasNothingToChoose)
{
    const auto before = stored<CCF::OccupationConfigC>();
    const CommandFactoryC<ReferenceStationC, CMD_ASK_REAL_TIME_MODE> mode;
    start(CMD_CONFIG_POINT_OCCUPATION);
    // The page shows a fixed value in a disabled line. F1 must not write it: the stored endSurvey
    // has to equal the one read at the start.
    EXPECT_EQ(value(L"End of survey"), L"After the point");
    for (const auto& each : driver.Screen().lines)
        EXPECT_EQ(each.state, GUI::BaseCtrlC::CS_Disabled) << each.label.ToNarrow();
    driver.F(1);
    EXPECT_EQ(stored<CCF::OccupationConfigC>().endSurvey, before.endSurvey);
    start(CMD_CONFIG_QUALITY_CONTROL);
    EXPECT_EQ(line(L"Check quality").state, GUI::BaseCtrlC::CS_Disabled);
}

TEST_F(ConfigTest, QualityOfAnotherSetLeavesTheSurveyAsItIs)
{
    start(CMD_CONFIG_QUALITY_CONTROL);
    EXPECT_EQ(line(L"Ask above").state, GUI::BaseCtrlC::CS_Disabled);
    choose(L"Check quality", L"Height");
    driver.F(1);
    const auto* const active = ConfigGpsQualityControlC::Instance();
    EXPECT_EQ(active->GetCQControl(), ConfigGpsQualityControlC::CQ_Height);

    // The second model works on a set of its own. Switching the check off there is stored, but the
    // settings in use have to stay at Height.
    CCF::ConfigSetProxyPtrT set;
    ASSERT_EQ(configurator().createConfigSetProxy(set), RC_OK);
    QualityControlModelC other;
    other.SetConfigSetProxy(set);
    ASSERT_TRUE(other.LoadConfigData());
    other.m_oQuality.SetCQControl(ConfigGpsQualityControlC::CQ_Off);
    ASSERT_TRUE(other.StoreConfigData());
    OBS::Settle();
    EXPECT_EQ(active->GetCQControl(), ConfigGpsQualityControlC::CQ_Height);
}

TEST_F(ConfigTest, RawDataRateServesStandingAndMoving)
{
    setRealTimeMode(RTM_Rover);
    start(CMD_CONFIG_RAW_DATA_LOGGING);
    choose(L"Log raw data", L"While standing");
    choose(L"Every", L"0.05s");
    driver.F(1);
    const auto settings = stored<CCF::RawDataLogConfigC>();
    EXPECT_EQ(settings.loggingMode, 1);
    // 0.05 seconds become 50 milliseconds, and the command that asks for the rate has to give the
    // same number.
    EXPECT_EQ(settings.loggingRate, 50U);
    EXPECT_EQ(AskConfigSet(CMD_ASK_RAW_DATA_RATE, {}, 0), 50);
    EXPECT_EQ(AskConfigSet(CMD_ASK_RAW_DATA_LOGGING, {}, 0), 1);
}

TEST_F(ConfigTest, NeitherCorrectionsNorRawDataIsAskedAbout)
{
    setRealTimeMode(RTM_None);
    start(CMD_CONFIG_RAW_DATA_LOGGING);
    unsigned long asked = 0;
    // Answer 6 keeps the page open, so the user can still choose to log; "Always" is stored as
    // mode 2 without a second question.
    answer(6, &asked);
    driver.F(1);
    EXPECT_EQ(asked, MSG_NEITHER_LOGGING_NOR_CORRECTIONS);
    choose(L"Log raw data", L"Always");
    driver.F(1);
    EXPECT_EQ(stored<CCF::RawDataLogConfigC>().loggingMode, 2);
}

TEST_F(ConfigTest, LoggingRatesOutOfRangeBecomeTheUsualOne)
{
    // 40 is read back as 5,000. 300,000 is the last value accepted at the upper end; one more
    // gives 5,000 again.
    for (const auto& [rate, read] : {std::pair(40U, 5'000U), {300'000U, 300'000U}, {300'001U, 5'000U}}) {
        CCF::RawDataLogConfigC settings;
        settings.loggingRate = rate;
        ASSERT_EQ(settings.activate(true), RC_OK);
        ConfLogModelC model;
        ASSERT_TRUE(model.LoadConfigData());
        EXPECT_EQ(model.m_oSettings.loggingRate, read);
    }
}

}  // namespace

}  // namespace FWK
