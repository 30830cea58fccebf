/*
 * Checks that names of display masks and the update rate are kept by the page until its own F1
 * stores them, and that Esc drops them. Names are read from the stored masks, so they show the old
 * state as long as the page is open. Other editions show how the page differs with two sensors or
 * a single mask.
 */
#include "../../Settings/Test/ConfigTest.h"

#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Programs/FWK_ConfigMask.h"

#include "CCF_Items.h"
#include "Tokens/Configure.h"

namespace FWK {

namespace {

class DisplayTest : public ConfigTest {
protected:
    explicit DisplayTest(SIM::EditionT edition = SIM::EDITION_GNSS) : ConfigTest(edition)
    {
        // The page is opened from this menu, to which the last test returns.
        run(1);
        start(CMD_CONFIG_DISPLAY);
    }

    void rename(const StringC& name)
    {
        // F3 opens the marked mask, and F1 closes only the mask, not the display page.
        driver.F(3);
        type(name);
        driver.F(1);
    }

    static std::wstring maskName(int mask, GUI::SensorPlatformT sensor = GUI::SubSystemC::GetPlatform())
    {
        return DisplayMaskDialogC::GetMaskName(mask, 0, sensor).Str();
    }
};

TEST_F(DisplayTest, EditedMasksAreStoredWithThePage)
{
    rename(L"Road");
    EXPECT_EQ(maskName(0), L"Survey");
    choose(StringC(0, MASK_CHOICE_TOK), L"Page 2");
    unsigned long message = 0;
    answer(1, &message);
    rename(L"Road");
    EXPECT_EQ(message, MSG_NR_ALREADY_EXISTS) << "the other one is not stored yet";
    driver.Esc();
    choose(StringC(0, UPDATE_RATE_TOK), L"0.2s");
    // Leaving a mask by Esc must not undo the earlier renaming or the new rate.
    driver.F(3);
    driver.Esc();
    driver.F(1);
    EXPECT_EQ(maskName(0), L"Road");
    EXPECT_EQ(maskName(1), L"Code");
    CCF::PositionConfigC position;
    position.get();
    // The rate is kept in milliseconds: 0.2 s is 200.
    EXPECT_EQ(position.updateRate, 200U);

    start(CMD_CONFIG_DISPLAY);
    rename(L"Lost");
    driver.Esc();
    EXPECT_EQ(maskName(0), L"Road");
}

/** An add-on tells that positions come over Bluetooth. */
struct BluetoothC : UTL::CommandI {
    long Execute() override { return 1; }
};

TEST_F(DisplayTest, BluetoothLimitsTheUpdateRate)
{
    const auto stored = [&](const wchar_t* rate) {
        choose(StringC(0, UPDATE_RATE_TOK), rate);
        driver.F(1);
        start(CMD_CONFIG_DISPLAY);
        CCF::PositionConfigC position;
        position.get();
        return position.updateRate;
    };
    EXPECT_EQ(stored(L"0.05s"), 50U);
    // Exists only from here on, so 0.05 s was stored as 50 without a limit. Now 0.1 s becomes 200,
    // while 0.5 s is slow enough and stays 500.
    const CommandFactoryC<BluetoothC, CMD_ASK_BLUETOOTH_LIMIT> addOn;
    EXPECT_EQ(stored(L"0.1s"), 200U);
    EXPECT_EQ(stored(L"0.5s"), 500U);
}

struct TwoSensorsTest : DisplayTest {
    TwoSensorsTest() : DisplayTest(SIM::EDITION_TOTAL_STATION) {}
};

TEST_F(TwoSensorsTest, EachSensorHasItsMasks)
{
    rename(L"Wall");
    // F6 changes to the masks of the other sensor; one F1 stores both.
    driver.F(6);
    rename(L"Road");
    driver.F(1);
    EXPECT_EQ(maskName(0, GUI::SP_TPS), L"Wall");
    EXPECT_EQ(maskName(0, GUI::SP_GPS), L"Road");
}

struct SmallReceiverTest : DisplayTest {
    SmallReceiverTest() : DisplayTest(SIM::EDITION_SMALL_GNSS) {}
};

TEST_F(SmallReceiverTest, TheOnlyMaskIsEditedAtOnce)
{
    // No F3 is needed: the command opens the mask itself.
    type(L"Road");
    driver.F(1);
    EXPECT_EQ(maskName(0), L"Road");
    EXPECT_TRUE(GUI::AppMgntC::IsAppActive(1)) << "back in the menu";
}

}  // namespace

}  // namespace FWK
