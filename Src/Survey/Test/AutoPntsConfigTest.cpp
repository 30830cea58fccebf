/*
 * Operates the auto points page and the mask editor by key presses, then checks both the lines on
 * the display and what was stored. Tests that need other settings store them through a model of
 * their own before show() opens the page on the shared model. Key presses carry no line name, so
 * the number of Down keys before chooseHere() or type() decides which line is changed.
 */
#include "Survey/FWK_AutoPntsConfig.h"

#include "../../Framework/Test/InstrumentTest.h"

#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_TabbedDialog.h"
#include "Survey/FWK_EditAutoMask.h"
#include "Tokens/Survey.h"

using namespace FWK;

namespace {

using ConfigT = AutoPntsConfigModelC;

class AutoPntsConfigTest : public InstrumentTest {
protected:
    /** The page as the only one of a panel. */
    void show()
    {
        auto* const panel = new GUI::TabbedControllerC;
        panel->AddPage(new GPM::AutoPntsConfigPageControllerC(settings.get()), 0, TT_AUTO_POINTS_TOK);
        open(panel);
    }

    // Built before the test body runs, so values that a test stores must be picked up when the
    // page opens or later.
    const UTL::RefPtrC<ConfigT> settings{new ConfigT};
};

}  // namespace

TEST_F(AutoPntsConfigTest, ValuesGoWithTheCondition)
{
    show();
    EXPECT_EQ(value(L"Distance"), L"2.300");
    driver.Key(GUI::KEYCODE_DOWN);
    chooseHere(L"Distance or");
    EXPECT_TRUE(isShown(L"Distance") && isShown(L"Height difference"));
    chooseHere(L"Stop");
    EXPECT_FALSE(isShown(L"Distance") || isShown(L"Height difference"));
    EXPECT_EQ(value(L"Standing within"), L"0.050");
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    // Typed in seconds but kept in milliseconds: 3 becomes the 3000 checked at the end.
    type(L"3");

    struct ListenerC : OBS::CommandC {
        void OnChange(unsigned short change, unsigned long) { changes.push_back(change); }
        std::vector<unsigned short> changes;
    } listener;
    // Attached only after the edits, so the list holds just what closing the page reports. Two
    // values have changed by then, yet exactly one notice is expected.
    OBS::ObserverC observer(&listener, &ListenerC::OnChange);
    observer.Attach(settings->GetSubject());
    GUI::DesktopC::Instance()->GetCurrentController()->Close(EC_KEY_CONT);
    OBS::Settle();
    EXPECT_EQ(listener.changes, std::vector<unsigned short>{ConfigT::NC_ON_AUTO_LOG_CONDITION_CHANGED});
    // A fresh model that loads its data proves that the values were stored and not merely held by
    // the page's model.
    ConfigT stored;
    stored.LoadConfigData();
    EXPECT_EQ(stored.GetAutoLogCondition(), ConfigT::ALC_StopAndGo);
    EXPECT_EQ(stored.GetSettings().stationaryTime, 3000u);
}

TEST_F(AutoPntsConfigTest, OnlyTheReceiverStoresSeveralPointsASecond)
{
    ConfigT fast;
    fast.SetAutoLogCondition(ConfigT::ALC_Time);
    fast.SetAutoLogTimeDiff(500);
    fast.SetAutoLogStoreKind(ConfigT::SK_Receiver);
    ASSERT_TRUE(fast.StoreConfigData());
    show();
    EXPECT_EQ(value(L"Every"), L"0.5 s");
    for (int i = 0; i < 3; ++i)
        driver.Key(GUI::KEYCODE_DOWN);
    // Half a second is too short an interval for the job, so this choice alone raises it to 1 s.
    chooseHere(L"Job");
    EXPECT_EQ(value(L"Every"), L"1 s");
}

TEST_F(AutoPntsConfigTest, WithoutALimitNothingBeepsForQuality)
{
    ConfigT quality;
    quality.SetBeepBehaviour(ConfigT::BB_QualityExceeded);
    ASSERT_TRUE(quality.StoreConfigData());
    show();
    EXPECT_EQ(value(L"Beep"), L"Quality exceeded");
    for (int i = 0; i < 5; ++i)
        driver.Key(GUI::KEYCODE_DOWN);
    // Taking away the limit also resets the beep that depended on it, and leaves the limit's line
    // visible but disabled.
    chooseHere(L"No");
    EXPECT_EQ(value(L"Beep"), L"Never");
    EXPECT_EQ(line(L"Quality 3D limit").state, GUI::BaseCtrlC::CS_Disabled);
}

TEST_F(AutoPntsConfigTest, SmallInstrumentsAlwaysOfferThem)
{
    instrument.setProperty(CPI::PROP_REDUCED_GNSS, true);
    // Stores the feature as unavailable, so that opening the page has something to correct; auto
    // start must stay off all the same.
    ConfigT::SettingsT off;
    off.available = false;
    ASSERT_EQ(off.activate(true), RC_OK);
    show();
    EXPECT_FALSE(isShown(L"Log auto points"));
    EXPECT_TRUE(settings->IsAutoLogAvailable() && !settings->IsAutoStartEnabled());
}

TEST_F(AutoPntsConfigTest, MaskOfThePageIsStoredWithCont)
{
    constexpr unsigned long RECORD = 114;
    // Builds a new mask on each call, so that it reflects what is stored and not what an editor
    // still holds.
    const auto lineInSecondPlace = [] { return ConfigMaskC(0, RECORD, GUI::SP_GPS, true).GetComboLineId(1); };
    const auto before = lineInSecondPlace();
    // The pass that discards comes first. After the storing pass the mask differs from before, and
    // a discarding pass would then fail.
    for (const bool stored : {false, true}) {
        open(new EditAutoMaskControllerC(GUI::SP_GPS));
        driver.Key(GUI::KEYCODE_DOWN);
        chooseHere(L"Auto points");
        stored ? driver.F(1) : driver.F(6, true);
        EXPECT_EQ(lineInSecondPlace() != before, stored);
    }
}
