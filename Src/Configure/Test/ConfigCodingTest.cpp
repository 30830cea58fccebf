/*
 * Operates the coding and start-up pages by keys and then checks what was really stored. The
 * stored settings are loaded into a fresh model each time, so values that only the page holds
 * cannot pass for stored ones. States that the pages do not offer, such as records of older
 * versions or a program that is not loaded, are written directly before the test begins.
 */
#include "../../Settings/Test/ConfigTest.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Autostart.h"
#include "Framework/FWK_CommandIds.h"
#include "Settings/FWK_ConfigCoding.h"

#include "CMN_Pin.h"
#include "CPI_Archive.h"
#include "GUI_BaseCtrl.h"

namespace FWK {

namespace {

class SmallCodingTest : public ConfigTest {
protected:
    SmallCodingTest() : ConfigTest(SIM::EDITION_SMALL_GNSS) {}
};

ConfigCodingModelC stored()
{
    ConfigCodingModelC settings;
    settings.LoadData();
    return settings;
}

TEST_F(ConfigTest, LinesOfQuickCodingAndLineworkOpenWithThem)
{
    start(CMD_CONFIG_CODING);
    // Both lines start locked. Choosing Off for quick coding is enough to open Digits, while
    // String attribute waits for linework to be On.
    EXPECT_EQ(line(L"Digits").state, GUI::BaseCtrlC::CS_Disabled);
    EXPECT_EQ(line(L"String attribute").state, GUI::BaseCtrlC::CS_Disabled);
    choose(L"Quick coding", L"Off");
    choose(L"Digits", L"2");
    choose(L"Linework", L"On");
    choose(L"String attribute", L"3");
    // F6 turns to the flags of linework, and F1 then stores the settings of both pages.
    driver.F(6);
    EXPECT_EQ(value(L"Begin line"), L"BL");
    driver.F(1);
    EXPECT_EQ(stored().GetQuickCodeSetting(), CQC_Off);
    EXPECT_EQ(stored().GetDigits(), 2U);
    EXPECT_EQ(stored().GetStringAttrib(), 3U);
    EXPECT_EQ(stored().GetBeginLineFlag(), L"BL");
}

TEST_F(ConfigTest, QuickCodingIsSwitchedWhereTheSetHasItAndAllowsIt)
{
    struct CaseT {
        ConfigCodingQuickCodeT before;
        bool allowed;
        ConfigCodingQuickCodeT after;
    };
    // Never stays Never, Off and On change places, and Off stays when the set does not allow quick
    // coding. The user gets a message in every case, also when nothing was switched.
    for (const auto& [before, allowed, after] :
         {CaseT{CQC_Never, true, CQC_Never}, CaseT{CQC_Off, true, CQC_On}, CaseT{CQC_On, true, CQC_Off},
          CaseT{CQC_Off, false, CQC_Off}}) {
        ConfigCodingModelC settings;
        settings.SetQuickCodeSetting(before);
        settings.EnableQuickCoding(allowed);
        ASSERT_TRUE(settings.SaveData());
        start(CMD_TOGGLE_QUICK_CODE);
        EXPECT_EQ(stored().GetQuickCodeSetting(), after) << before << allowed;
        EXPECT_FALSE(driver.Screen().message.IsEmpty());
    }
}

TEST_F(ConfigTest, CodingOfOlderSetsIsReadAsFarAsItGoes)
{
    // Both records hold the same eight numbers and begin with On. Version 1 still gives Never for
    // quick coding, while version 3 gives On; linework is Off after both.
    for (const auto& [version, quickCoding] : {std::pair(1, CQC_Never), std::pair(3, CQC_On)}) {
        CPI::ConfigSetArchiveC record(0, SET_CODING);
        record.SetVersionNumber(version);
        record << short(CQC_On);
        for (int field = 1; field < 8; ++field)
            record << short(1);
        ASSERT_TRUE(record.Store());
        EXPECT_EQ(stored().GetQuickCodeSetting(), quickCoding);
        EXPECT_EQ(stored().GetLinework(), CL_Off);
    }
}

TEST_F(SmallCodingTest, SmallEditionHasNoQuickCoding)
{
    start(CMD_CONFIG_CODING);
    EXPECT_FALSE(isShown(L"Quick coding"));
    choose(L"Codes are", L"Typed");
    driver.F(1);
    EXPECT_EQ(stored().GetCodingMethod(), CCM_Typed);
    EXPECT_FALSE(stored().IsQuickCodingAllowed());
}

TEST_F(ConfigTest, StartUpPageKeepsProgramAndPin)
{
    start(CMD_CONFIG_START_UP);
    choose(L"Begin with", L"Programs");
    driver.F(6);
    choose(L"Ask for a PIN", L"Yes");
    enter(L"New PIN", L"4711");
    driver.F(1);
    EXPECT_EQ(AutostartC::GetCommandId(), AutostartC::PROGRAMS_MENU);
    CMN::PIN_DATA_T pin;
    // The controller is asked, not the page, to show that the PIN has taken effect.
    CMN::CommonSystemAccessorC::getCommonSystemController()->getPinController()->getStatus(pin);
    EXPECT_NE(pin.status, CMN::PIN_DATA_T::NO_PIN);
}

/** It may come back with its card: only the user's choice replaces it. */
TEST_F(ConfigTest, ProgramThatIsNotLoadedStaysChosen)
{
    ASSERT_TRUE(AutostartC::SetCommandId(59999));
    // The page is confirmed without any change, which must not replace the unknown command by one
    // from the list.
    start(CMD_CONFIG_START_UP);
    driver.F(1);
    EXPECT_EQ(AutostartC::GetCommandId(), 59999U);
}

}  // namespace

}  // namespace FWK
