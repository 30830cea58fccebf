/*
 * Opens the real-time mode page and the pages reached from it, and checks which lines and keys
 * each choice allows and what F1 stores. Choices depend on each other: the mode decides whether a
 * format is shown, the format decides about antenna, port and options, and the port decides which
 * device has settings. Other settings are touched too, such as the automatic stop of occupations.
 * Results are read back through a newly loaded model, apart from the page's own.
 */
#include "../../Settings/Test/ConfigTest.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_SensorManager.h"
#include "Interfaces/FWK_ConfigRTDevices.h"
#include "Receiver/FWK_ConfigHalo.h"
#include "Receiver/FWK_ConfigRealTimeMode.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

class RealTimePageTest : public ConfigTest {
protected:
    using ConfigTest::ConfigTest;

    RealTimePageTest()
    {
        // With GPS alone every format will do.
        CCF::SatSettingsConfigC satellites;
        // The mask holds the systems tracked besides GPS, one bit each, so 0 leaves GPS alone. A
        // test that needs more adds a bit, as the one with Galileo does.
        satellites.trackedSystems = 0;
        EXPECT_EQ(satellites.activate(true), RC_OK);
    }

    void openPage() { open(ControllerFactoryContainerC::Instance()->CreateController(CTL_CONFIG_REAL_TIME)); }

    // Loads a new model on each call, so that a check sees the stored configuration and not the
    // choices still pending on an open page.
    static ConfigRealTimeModeModelC stored()
    {
        ConfigRealTimeModeModelC model;
        EXPECT_TRUE(model.LoadConfigData());
        return model;
    }
};

TEST_F(RealTimePageTest, OtherModeEndsTheAutomaticStopOfOccupations)
{
    CCF::OccupationConfigC occupation;
    occupation.autoStop = 1;
    occupation.postProcessingStopCriterion = CCF::TIME_INDICATOR;
    ASSERT_EQ(occupation.activate(true), RC_OK);
    openPage();
    // Without a mode there is no format to choose, hence the mode has to be chosen first.
    EXPECT_FALSE(isShown(L"Format"));
    choose(L"Mode", L"Rover");
    choose(L"Format", L"CMR/CMR+");
    choose(L"Reference receiver", L"Wren+");
    driver.F(1);
    EXPECT_EQ(driver.Screen().message, L"Auto stop is off now. Choose it again under Point occupation.");
    EXPECT_EQ(stored().GetRealTimeMode(), RTM_Rover);
    EXPECT_EQ(stored().GetRealTimeData(), RTD_CmrCmrPlus);
    EXPECT_EQ(stored().GetRefSensor(), CCF::RtmeInConfigItemC::WrenP);
    // The object still holds the values activated above; without reading it again the checks would
    // compare those.
    ASSERT_EQ(occupation.get(), RC_OK);
    EXPECT_EQ(occupation.autoStop, 0);
    EXPECT_EQ(occupation.postProcessingStopCriterion, CCF::NO_INDICATOR);

    openPage();
    choose(L"Mode", L"None");
    driver.F(1);
    EXPECT_EQ(stored().GetRealTimeMode(), RTM_None);
}

TEST_F(RealTimePageTest, AutomaticStopEndsAlsoWhenTheCasterWasAskedBefore)
{
    CCF::OccupationConfigC occupation;
    occupation.autoStop = 1;
    ASSERT_EQ(occupation.activate(true), RC_OK);
    openPage();
    choose(L"Mode", L"Rover");
    driver.F(2);
    driver.F(6);
    choose(L"Use NTRIP", L"Yes");
    for (int i = 0; i < 2; ++i) {
        driver.Key(GUI::KEYCODE_DOWN);
        type(L"rover");
    }
    // The caster is asked before the page is stored. The last F1 must still notice that the mode
    // has changed from None to Rover and end the automatic stop.
    driver.F(5);
    ASSERT_TRUE(driver.Screen().list);
    // The first F1 takes the mountpoint from the list, the second closes the options and returns
    // to the mode page.
    for (int page = 0; page < 2; ++page)
        driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"NTRIP needs a NET port.");
    driver.F(1);
    EXPECT_EQ(GUI::AppMgntC::GetActiveApp(), nullptr);
    ASSERT_EQ(occupation.get(), RC_OK);
    EXPECT_EQ(occupation.autoStop, 0);
}

TEST_F(RealTimePageTest, OptionsBelongToTheFormat)
{
    openPage();
    choose(L"Mode", L"Rover");
    EXPECT_TRUE(driver.Screen().keys[KEY_SHIFT_F4].enabled);
    choose(L"Format", L"RTCM 1,2 v2");
    EXPECT_EQ(line(L"Reference antenna").state, GUI::BaseCtrlC::CS_Disabled);
    EXPECT_FALSE(driver.Screen().keys[KEY_SHIFT_F4].enabled);
    driver.F(2);
    EXPECT_TRUE(isShown(L"RTCM version"));
    // Coming back from the options must not reset the format that was chosen but not stored yet.
    driver.F(1);
    EXPECT_EQ(value(L"Format"), L"RTCM 1,2 v2");

    // MSAS has to be chosen as the SBAS system before the format of that name is selected. Its
    // corrections come from satellites, so the port no longer matters.
    driver.F(5, true);
    choose(L"SBAS", L"MSAS");
    driver.F(1);
    choose(L"Format", L"MSAS");
    EXPECT_EQ(line(L"Port").state, GUI::BaseCtrlC::CS_Disabled);
    driver.F(5, true);
    choose(L"SBAS", L"None");
    driver.F(1);
    // With SBAS off the chosen format is gone, and the page falls back to Talvex.
    EXPECT_EQ(value(L"Format"), L"Talvex");
}

TEST_F(RealTimePageTest, SurveyThatLocksTheLoginIsNamed)
{
    openPage();
    choose(L"Mode", L"Rover");
    // The rover is stored before the survey starts, because the lock would prevent it afterwards.
    driver.F(1);
    // The lock lasts as long as this object is active, here until the end of the test, so both
    // pages opened below meet it.
    SensorManagerC survey(GUI::SP_GPS);
    survey.Activate();
    const StringC reason(0, LOCKED_BY_SURVEY_TOK);
    openPage();
    EXPECT_EQ(line(L"Port").state, GUI::BaseCtrlC::CS_Disabled);
    EXPECT_EQ(driver.Screen().pageMessage, reason);
    driver.F(2);
    driver.F(6);
    EXPECT_EQ(line(L"Use NTRIP").state, GUI::BaseCtrlC::CS_Disabled);
    EXPECT_EQ(driver.Screen().pageMessage, reason);
}

TEST_F(RealTimePageTest, UnknownBaseAntennaCannotBeEdited)
{
    openPage();
    choose(L"Mode", L"Rover");
    while (!line(L"Reference antenna").focus)
        driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    // The list opens on the entry for the unknown antenna, which has nothing to edit. One line
    // further down is a real antenna, and F3 works.
    EXPECT_FALSE(driver.Screen().keys[KEY_F3].enabled);
    driver.Key(GUI::KEYCODE_DOWN);
    EXPECT_TRUE(driver.Screen().keys[KEY_F3].enabled);
}

TEST_F(RealTimePageTest, FormatWithoutTheTrackedSignalsIsToldAndKept)
{
    CCF::SatSettingsConfigC satellites;
    satellites.trackedSystems |= CCF::SatSettingsConfigC::GALILEO;
    ASSERT_EQ(satellites.activate(true), RC_OK);
    openPage();
    choose(L"Mode", L"Rover");
    // The message comes twice, on choosing the format and again on storing it. It only informs:
    // the format is stored all the same.
    EXPECT_EQ(told(1, [this] { choose(L"Format", L"CMR/CMR+"); }), MessagesT{MSG_FORMAT_LACKS_SIGNALS});
    EXPECT_EQ(told(1, [this] { driver.F(1); }), MessagesT{MSG_FORMAT_LACKS_SIGNALS});
    EXPECT_EQ(stored().GetRealTimeData(), RTD_CmrCmrPlus);
}

TEST_F(RealTimePageTest, HaloAntennaIsUsedOnItsPort)
{
    open(new ConfigHaloAntennaControllerC);
    EXPECT_EQ(line(L"Port").state, GUI::BaseCtrlC::CS_Disabled);
    choose(L"Use antenna", L"Yes");
    driver.F(1);
    CCF::HaloAntennaConfigC halo;
    ASSERT_EQ(halo.get(), RC_OK);
    // Both flags must be set: one says that the device is used, the other that it has been
    // configured.
    EXPECT_EQ(halo.items.front().useDevice, 1);
    EXPECT_EQ(halo.items.front().configured, 1);
}

TEST_F(RealTimePageTest, SettingsOfItsDeviceAreOpenedForARover)
{
    // No rover is stored yet, so there is no device whose settings could be opened.
    EXPECT_FALSE(ConfigRTDeviceControllerC().CanExecute());
    openPage();
    choose(L"Mode", L"Rover");
    driver.F(1);
    // The phone of a new instrument, then the serial line of the other port.
    open(new ConfigRTDeviceControllerC);
    EXPECT_FALSE(driver.Screen().lines.empty());
    driver.F(6, true);
    EXPECT_EQ(GUI::AppMgntC::GetActiveApp(), nullptr);

    openPage();
    choose(L"Port", L"Port 1");
    driver.F(1);
    EXPECT_TRUE(ConfigRoverExecuteTesterC().CanExecute());
    open(new ConfigRTDeviceControllerC);
    EXPECT_EQ(value(L"Device"), L"RS232");
    driver.F(1);
    EXPECT_EQ(GUI::AppMgntC::GetActiveApp(), nullptr);
}

TEST_F(RealTimePageTest, DeviceThatOffersSettingsHasThem)
{
    openPage();
    choose(L"Mode", L"Rover");
    driver.F(1);
    CCF::ITF::DeviceProxyIteratorC all(configurator().getDeviceCollection());
    for (auto device = all.first(); device; device = all.next()) {
        CCF::PortDeviceConfigC ports;
        ports.get();
        // Port 4 is freed from its present device first, then given to the one under test.
        ports.setDeviceInactive(ports.getDeviceOnPort(4));
        ports.setDeviceActiveOnPort(device, 4);
        ASSERT_EQ(ports.activate(true), RC_OK);
        open(new ConfigRTDeviceControllerC);
        // The page must have lines exactly when the command is offered. Lines without the command,
        // or the command with an empty page, make both sides equal and fail.
        EXPECT_NE(driver.Screen().lines.empty(), ConfigRTDeviceControllerC().CanExecute())
            << device->getName().ToNarrow();
        driver.F(6, true);
    }
}

}  // namespace

}  // namespace FWK
