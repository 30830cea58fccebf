/*
 * Checks the satellite page and the pages for SBAS and time zone: what they store, what they
 * refuse and what a change does to real-time corrections. The satellite page has the widest
 * effect, since tracking a further system can switch off corrections whose format does not serve
 * it. The two helpers read the stored satellite settings and set or read the real-time mode, so
 * that both sides of this link can be checked after each key.
 */
#include "../../Settings/Test/ConfigTest.h"

#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_SensorManager.h"
#include "Receiver/FWK_ConfigRealTimeMode.h"
#include "Receiver/FWK_ConfigSatSettings.h"
#include "Settings/FWK_RealTimeModel.h"

#include "BSS_Time.h"

namespace FWK {

namespace {

using SatelliteTest = ConfigTest;
using SettingsT = CCF::SatSettingsConfigC;

SettingsT stored()
{
    SettingsT settings;
    EXPECT_EQ(settings.get(), RC_OK);
    return settings;
}

// RTD_None only reads the stored mode. Any other format is stored for a rover first, so the same
// helper prepares a case and checks its result.
RealTimeModeT modeWith(RealTimeDataT data)
{
    ConfigRealTimeModeModelC model;
    model.LoadConfigData();
    if (data != RTD_None) {
        model.SetRealTimeMode(RTM_Rover);
        model.SetRealTimeData(data);
        EXPECT_TRUE(model.StoreConfigData());
    }
    return model.GetRealTimeMode();
}

TEST_F(SatelliteTest, CorrectionsThatNoLongerSuitAreSwitchedOffAndTheUserIsTold)
{
    SettingsT settings;
    settings.trackedSystems = 0;
    ASSERT_EQ(settings.activate(true), RC_OK);
    modeWith(RTD_Rtcm18_19);
    start(CMD_CONFIG_SATELLITES);
    choose(L"GLONASS", L"Yes");
    driver.F(1);
    // The format serves GLONASS too, so the rover stays on. Only Galileo below goes beyond it.
    EXPECT_EQ(modeWith(RTD_None), RTM_Rover);

    const std::uint8_t port = CCF::RtmeInConfigC().items.front().port;
    CCF::NtripConfigC access;
    access[port].casterType = CCF::NtripConfigItemC::CASTER_CLIENT;
    ASSERT_EQ(access.activate(true), RC_OK);
    start(CMD_CONFIG_SATELLITES);
    choose(L"Galileo", L"Yes");
    {
        // The survey lives in this block alone. While it runs, F1 is refused as a whole: neither
        // Galileo nor the mode is changed. After the block the same F1 succeeds on the page that
        // is still open.
        SensorManagerC survey(GUI::SP_GPS);
        survey.Activate();
        EXPECT_EQ(told(1, [this] { driver.F(1); }), MessagesT{MSG_FORMAT_LACKS_SIGNALS});
        EXPECT_EQ(stored().trackedSystems, SettingsT::GLONASS);
        EXPECT_EQ(modeWith(RTD_None), RTM_Rover) << "a survey could not switch them on again";
    }
    driver.F(1);
    EXPECT_EQ(stored().trackedSystems, SettingsT::GLONASS | SettingsT::GALILEO);
    EXPECT_EQ(modeWith(RTD_None), RTM_None);
    EXPECT_FALSE(driver.Screen().message.IsEmpty());
    // Storing the mode page while the corrections are off must not clear the caster either.
    open(new ConfigRealTimeModeControllerC);
    driver.F(1);
    access.get();
    EXPECT_EQ(access[port].casterType, CCF::NtripConfigItemC::CASTER_CLIENT)
        << "for when they are switched on again";

    // Satellites that send corrections serve no Galileo either.
    settings.trackedSystems = SettingsT::GLONASS;
    settings.sbasTracking = true;
    ASSERT_EQ(settings.activate(true), RC_OK);
    modeWith(RTD_WaasEgnosMsat);
    start(CMD_CONFIG_SATELLITES);
    choose(L"Galileo", L"Yes");
    driver.F(1);
    EXPECT_EQ(modeWith(RTD_None), RTM_None);

    // What did not suit before is the user's own decision.
    modeWith(RTD_Rtcm3);
    // Only the beep changes here, so the page has no reason to judge the format again.
    start(CMD_CONFIG_SATELLITES);
    choose(L"Loss of lock", L"No beep");
    driver.F(1);
    EXPECT_EQ(modeWith(RTD_None), RTM_Rover);
}

TEST_F(SatelliteTest, NewInstrumentTracksWhatItsCorrectionsServe)
{
    CDV::REL::eRtmeMsg message{};
    ASSERT_TRUE(ConfigRealTimeModeModelC::GetCDVRELRtmeMsgType(RoverInputModelC().GetStoredData(), message));
    // The tracked systems and the format an instrument starts with are set in different places and
    // have to match.
    EXPECT_TRUE(SettingsT().IsFullySupported(message));
}

TEST_F(SatelliteTest, HealthOfASatelliteIsTheUsersWish)
{
    SettingsT settings;
    // Satellite 2 is marked beforehand to show that editing satellite 1 keeps the other entries.
    settings.SetSatHealth(0, 2, SettingsT::SAT_HEALTH_UNHEALTHY);
    ASSERT_EQ(settings.activate(true), RC_OK);
    driver.Wait(3'000);
    start(CMD_CONFIG_SATELLITES);
    choose(L"Satellite health", L"By the user");
    driver.F(4);
    ASSERT_TRUE(driver.Screen().list);
    // Each F5 moves the selected satellite one step on, and two steps make it unhealthy. F1 then
    // returns to the page, which has stored nothing yet.
    driver.F(5);
    driver.F(5);
    driver.F(1);
    EXPECT_FALSE(stored().healthMode) << "QUIT leaves all as it was";
    driver.F(1);
    EXPECT_TRUE(stored().healthMode);
    EXPECT_EQ(stored().GetSatHealth(0, 1), SettingsT::SAT_HEALTH_UNHEALTHY);
    EXPECT_EQ(stored().GetSatHealth(0, 2), SettingsT::SAT_HEALTH_UNHEALTHY);
}

TEST_F(SatelliteTest, CutOffAngleHasWholeDegrees)
{
    start(CMD_CONFIG_SATELLITES);
    ASSERT_TRUE(isShown(L"Cut-off angle"));
    enter(L"Cut-off angle", L"1.5");
    driver.F(1);
    // 1.5 is refused, not rounded: the stored angle is still 10, and the line stays open for
    // another value.
    EXPECT_EQ(stored().getMinTrackElevAngle(), 10);
    type(L"2");
    driver.F(1);
    EXPECT_EQ(stored().getMinTrackElevAngle(), 2);
}

TEST_F(SatelliteTest, SbasIsSwitchedOffWithoutForgettingItsSystem)
{
    open(new ConfigSBAS_TrackingCtrlC);
    EXPECT_EQ(value(L"SBAS"), L"None");
    choose(L"SBAS", L"EGNOS");
    driver.F(1);
    EXPECT_TRUE(stored().sbasTracking);
    EXPECT_EQ(stored().sbasMode, SettingsT::WAAS_MODE_EGNOS);

    open(new ConfigSBAS_TrackingCtrlC);
    choose(L"SBAS", L"None");
    driver.F(1);
    EXPECT_FALSE(stored().sbasTracking);
    // Tracking and system are separate fields, so EGNOS is still known while tracking is off.
    EXPECT_EQ(stored().sbasMode, SettingsT::WAAS_MODE_EGNOS);
}

TEST_F(SatelliteTest, TimeZoneShowsItsTimeBeforeItIsStored)
{
    start(CMD_CONFIG_TIME_ZONE);
    const StringC before = value(L"Local time");
    choose(L"Time zone", L"+5:30");
    EXPECT_NE(value(L"Local time"), before);
    driver.F(6, true);
    // The current zone is an index, not an offset. Quitting must leave it unchanged although the
    // page has already shown the other time.
    EXPECT_EQ(BSS::TIM::TimeZoneC::getCurrent(), 17);

    start(CMD_CONFIG_TIME_ZONE);
    choose(L"Time zone", L"-4:30");
    driver.F(1);
    // The shift is in minutes and the sign covers both parts: -(4 * 60 + 30) = -270, not -210.
    EXPECT_EQ(BSS::TIM::TimeZoneC::getTimeShift(BSS::TIM::TimeZoneC::getCurrent()), -270);
}

}  // namespace

}  // namespace FWK
