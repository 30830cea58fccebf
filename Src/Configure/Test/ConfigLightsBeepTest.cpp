/*
 * Checks the page for lights, beeps and keyboard, and the commands that toggle the screen light
 * and the touch screen. A test makes its choices by label, confirms with F1 or quits with shifted
 * F6, and then reads the stored item afresh through display(). The small fixtures differ only in
 * the edition of the instrument they start.
 */
#include "../../Settings/Test/ConfigTest.h"

#include "Configure/FWK_ConfigLightsBeep.h"
#include "Framework/FWK_CommandIds.h"

#include <filesystem>

namespace FWK {

namespace {

class StationLightTest : public ConfigTest {
protected:
    StationLightTest() : ConfigTest(SIM::EDITION_TOTAL_STATION) {}
};

class SmallConfigTest : public ConfigTest {
protected:
    SmallConfigTest() : ConfigTest(SIM::EDITION_SMALL_GNSS) {}
};

CCF::KeyboardDisplayConfigC display()
{
    CCF::KeyboardDisplayConfigC item;
    item.get();
    return item;
}

TEST_F(ConfigTest, LightChangesAtOnceAndQuitTakesItBack)
{
    start(CMD_CONFIG_LIGHTS_BEEPS);
    // The write-ahead log of the database grows with what is written to it, so an equal size
    // afterwards shows that trying out a light and quitting stored nothing.
    const auto written = [this] { return std::filesystem::file_size(folder.path() + "/settings.db-wal"); };
    const auto before = written();
    choose(L"Screen light", L"For 2 minutes");
    EXPECT_EQ(display().screenIllumination, 3U);
    driver.F(6, true);
    EXPECT_EQ(display().screenIllumination, 1U);
    EXPECT_EQ(written(), before) << "nothing to keep, and nothing that could fail";
}

TEST_F(StationLightTest, OneKeySwitchesItAndItsMenuSaysWhatComesNext)
{
    // The light is on at first. The first start gives 0 and a menu that offers "on", the second
    // gives 1 and offers "off".
    for (const auto& [light, next] : {std::pair(0U, "Screen light on"), {1U, "Screen light off"}}) {
        start(CMD_TOGGLE_SCREEN_LIGHT);
        EXPECT_EQ(display().screenIllumination, light);
        EXPECT_EQ(StringC(0, CommandFactoryContainerC::Instance()->GetMenuTok(CMD_TOGGLE_SCREEN_LIGHT)),
                  next);
    }
}

TEST_F(ConfigTest, HeatingIsSwitchedOnOnlyWhenTheUserKnowsItsPrice)
{
    // Key 6 declines and heating stays 0; key 4 agrees and it becomes 1. Declining comes first,
    // while the stored value is still 0.
    for (const auto& [key, heating] : {std::pair(6, 0U), std::pair(4, 1U)}) {
        start(CMD_CONFIG_LIGHTS_BEEPS);
        choose(L"Heating", L"Automatic");
        unsigned long message = 0;
        answer(key, &message);
        driver.F(1);
        EXPECT_EQ(message, 962UL);
        EXPECT_EQ(display().heating, heating);
    }
}

TEST_F(ConfigTest, AWrongEntryBehindAnotherTabIsNamedBeforeAnythingIsAsked)
{
    start(CMD_CONFIG_LIGHTS_BEEPS);
    choose(L"Heating", L"Automatic");
    // F6 turns to the next tab. The 7 is left behind there, and F1 has to come back to it; no
    // answer is prepared for the heating question.
    driver.F(6);
    type(L"7");
    driver.F(6);
    driver.F(1);
    EXPECT_TRUE(isShown(L"Letters by")) << "the page with the entry";
}

TEST_F(ConfigTest, KeysWriteAsTheUserWants)
{
    start(CMD_CONFIG_LIGHTS_BEEPS);
    driver.F(6);
    // An entry of 0.3 is stored as 300.
    type(L"0.3");
    choose(L"Letters by", L"Function keys");
    choose(L"Begin with", L"abc");
    driver.F(1);
    EXPECT_EQ(display().keyRepeatDelay, 300);
    EXPECT_EQ(display().alphaMode, CCF::KeyboardTextT::ALPHA_FUNCTION_KEYS);
    EXPECT_EQ(display().defaultLayer, 1);
}

TEST_F(SmallConfigTest, RemoteKeyboardHasSettingsOfItsOwn)
{
    start(CMD_CONFIG_LIGHTS_BEEPS);
    driver.F(6);
    choose(L"Keys", L"Soft");
    driver.F(1);
    // The toggle reaches only the remote keyboard's item; the item behind display() keeps its
    // touch screen on.
    start(CMD_TOGGLE_TOUCH_SCREEN);
    CCF::RemoteKeyboardDisplayConfigC item;
    item.get();
    EXPECT_EQ(item.beep1, 1U);
    EXPECT_FALSE(item.touchScreenOn);
    EXPECT_TRUE(display().touchScreenOn);
    EXPECT_EQ(StringC(0, CommandFactoryContainerC::Instance()->GetMenuTok(CMD_TOGGLE_TOUCH_SCREEN)),
              L"Touch screen on");
    EXPECT_EQ(driver.Screen().message, L"Touch screen off");
}

}  // namespace

}  // namespace FWK
