/*
 * Checks the page for units and formats, the commands that toggle units, and the clock that is set
 * on the same page. Most tests confirm with F1 and then ask ConfigC::Instance(), which holds what
 * the screen uses; others store through UnitsFormatsModelC to start from a value the page would
 * not give. Shifted F6 leaves the page without keeping anything. F6 pressed twice leads to the
 * page with date and time.
 */
#include "../../Settings/Test/ConfigTest.h"

#include "Configure/FWK_ConfigSets.h"
#include "Configure/FWK_ConfigUnitsFormats.h"
#include "Framework/FWK_CommandIds.h"

#include "BSS_Time.h"

namespace FWK {

namespace {

using GUI::ConfigC;

class TotalStationConfigTest : public ConfigTest {
protected:
    TotalStationConfigTest() : ConfigTest(SIM::EDITION_TOTAL_STATION) {}
};

class SecondBrandConfigTest : public ConfigTest {
protected:
    SecondBrandConfigTest() : ConfigTest(SIM::EDITION_SECOND_BRAND) {}
};

TEST_F(ConfigTest, NewUnitsShowEverywhereAtOnce)
{
    start(CMD_CONFIG_UNITS_FORMATS);
    choose(L"Distance", L"US foot");
    choose(L"Angle", L"Degree ° ' \"");
    choose(L"Angle decimals", L"10\"");
    driver.F(1);
    EXPECT_EQ(ConfigC::Instance()->GetUnitDistance(), ConfigC::UD_USFoot);
    EXPECT_EQ(ConfigC::Instance()->GetUnitAngle(), ConfigC::UA_DMS);
    EXPECT_EQ(ConfigC::Instance()->GetResolutionAngle(), ConfigC::RA_10Seconds);
}

TEST_F(ConfigTest, DecimalsComeBackWithAUnitThatHasSome)
{
    start(CMD_CONFIG_UNITS_FORMATS);
    // These decimals are the ones to be remembered. The unit of feet and inches has none and shows
    // 0, so they must come from somewhere else when metres return.
    choose(L"Distance decimals", L"0.00");
    choose(L"Angle decimals", L"0.00000");
    driver.F(1);

    start(CMD_CONFIG_UNITS_FORMATS);
    EXPECT_EQ(value(L"Angle decimals"), L"0.00000") << "the most there are";
    choose(L"Distance", L"Int. foot, inch");
    choose(L"Angle", L"Degree ° ' \"");
    EXPECT_EQ(value(L"Distance decimals"), L"0");
    driver.F(1);

    start(CMD_CONFIG_UNITS_FORMATS);
    choose(L"Distance", L"Metre (m)");
    choose(L"Angle", L"Gon");
    EXPECT_EQ(value(L"Distance decimals"), L"0.00");
    EXPECT_EQ(value(L"Angle decimals"), L"0.00000");
    // Quitting leaves feet and inches as the stored unit. The toggle below therefore starts from a
    // unit without decimals, goes to metres and has to fetch the 2 decimals itself.
    driver.F(6, true);

    ToggleMetreUsFt();
    EXPECT_EQ(ConfigC::Instance()->GetUnitDistance(), ConfigC::UD_Metre);
    EXPECT_EQ(ConfigC::Instance()->GetDecimalPlacesDistance(), 2);
}

TEST_F(TotalStationConfigTest, AUnitThatIsNotOfferedStaysUntilAnotherIsChosen)
{
    UnitsFormatsModelC units;
    // Stored through the model, past the page's list. The first round confirms kilometres
    // unchanged, the second finds them still there and replaces them with metres.
    units.SetUnitDistance(ConfigC::UD_Kilometre);
    ASSERT_TRUE(units.StoreConfigData());
    for (const wchar_t* const next : {L"Kilometre (km)", L"Metre (m)"}) {
        start(CMD_CONFIG_UNITS_FORMATS);
        EXPECT_EQ(value(L"Distance"), L"Kilometre (km)");
        choose(L"Distance", next);
        driver.F(1);
    }
    EXPECT_EQ(ConfigC::Instance()->GetUnitDistance(), ConfigC::UD_Metre);
}

TEST_F(SecondBrandConfigTest, WorksInDegreesFromTheBeginning)
{
    ASSERT_TRUE(ConfigC::Instance()->Load());
    EXPECT_EQ(ConfigC::Instance()->GetUnitAngle(), ConfigC::UA_DMS);
    UnitsFormatsModelC units;
    // Gon is put in place of the degrees this edition starts with. The page has to show it, and F1
    // must not turn it back into degrees.
    units.SetUnitAngle(ConfigC::UA_Gon);
    ASSERT_TRUE(units.StoreConfigData());
    start(CMD_CONFIG_UNITS_FORMATS);
    EXPECT_EQ(value(L"Angle"), L"Gon") << "from an older set";
    driver.F(1);
    EXPECT_EQ(ConfigC::Instance()->GetUnitAngle(), ConfigC::UA_Gon);
}

TEST_F(ConfigTest, DateFormatThatWasOnlyTriedOutGoes)
{
    start(CMD_CONFIG_UNITS_FORMATS);
    driver.F(6);
    driver.F(6);
    choose(L"Date", L"Year/month/day");
    // The format is in force as soon as it is chosen, before F1; quitting has to bring back day,
    // month, year.
    EXPECT_EQ(ConfigC::Instance()->GetFormatDate(), ConfigC::FD_YearMonthDay);
    driver.F(6, true);
    EXPECT_EQ(ConfigC::Instance()->GetFormatDate(), ConfigC::FD_DayMonthYear);
}

TEST_F(ConfigTest, UnitsOfAnotherSetLeaveTheScreenAsItIs)
{
    ConfigSetModelC active;
    CCF::InfoConfigC other;
    std::wcscpy(other.m_szConfigName, L"Other");
    ASSERT_EQ(configurator().copyUserConfig(active.GetSelectedInfoConfig(), other, false), RC_OK);
    // Selects the copy in this model alone. The units go to its proxy, so the screen keeps metres
    // although US feet were stored.
    ASSERT_TRUE(active.SetSelectedInfoConfig(L"Other"));

    UnitsFormatsModelC units;
    units.SetConfigSetProxy(active.GetSelectedConfigSet());
    ASSERT_TRUE(units.LoadConfigData());
    units.SetUnitDistance(ConfigC::UD_USFoot);
    ASSERT_TRUE(units.StoreConfigData());
    EXPECT_EQ(ConfigC::Instance()->GetUnitDistance(), ConfigC::UD_Metre);
}

TEST_F(ConfigTest, EntriesStayWhenTheUnitsChange)
{
    start(CMD_CONFIG_ANTENNA);
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"1.5");
    // The page is open with an unconfirmed 1.5 metres, which have to be shown as 1.5 / 0.3048 =
    // 4.921 feet. The second toggle leaves metres behind.
    ToggleMetreIntFt();
    EXPECT_EQ(value(L"Antenna height"), L"4.921");
    ToggleMetreIntFt();
}

TEST_F(ConfigTest, TogglesChangeUnitsAndSayWhatComesNext)
{
    const auto text = [](unsigned long command) {
        return StringC(0, CommandFactoryContainerC::Instance()->GetMenuTok(command));
    };
    struct {
        unsigned long command;
        const wchar_t* first;
        const wchar_t* second;
    } const cases[] = {
        {CMD_TOGGLE_METRE_US_FOOT, L"Distances in US feet", L"Distances in metres"},
        {CMD_TOGGLE_METRE_INT_FOOT, L"Distances in int. feet", L"Distances in metres"},
        {CMD_TOGGLE_DIRECTION_REFERENCE, L"Directions as bearings", L"Directions as azimuths"},
    };
    // The message after a start is the text the menu had before it. Each command is started twice
    // and so ends where it began, which the second case needs: it expects metres, as the first
    // does.
    for (const auto& [command, first, second] : cases) {
        EXPECT_EQ(text(command), first);
        start(command);
        EXPECT_EQ(driver.Screen().message, first);
        EXPECT_EQ(text(command), second);
        start(command);
        EXPECT_EQ(text(command), first);
    }
}

TEST_F(TotalStationConfigTest, ClockGoesOnFromTheTimeEntered)
{
    start(CMD_CONFIG_UNITS_FORMATS);
    driver.F(6);
    driver.F(6);
    enter(L"Local time", L"07:05:00");
    // 10,000 milliseconds pass between entry and F1. The clock has to run on from 07:05:00, and F1
    // stores 07:05:10, not the time as typed.
    driver.Wait(10'000);
    EXPECT_EQ(value(L"Local time"), L"07:05:10");
    driver.F(1);
    BSS::TIM::YmdhmsC now;
    now.getCurrentTime();
    EXPECT_EQ(now.getHour(), 7);
    EXPECT_EQ(now.getMinute(), 5);
    EXPECT_EQ(now.getSecond(), 10);
}

TEST_F(TotalStationConfigTest, ARefusedTimeLeavesTheClockAlone)
{
    const double before = GUI::EditTimeCtrlC::GetActualTime();
    start(CMD_CONFIG_UNITS_FORMATS);
    driver.F(6);
    driver.F(6);
    // The entries are an hour of 25, the 31st of February 2026, and the first day of 1900, which
    // exists but is refused too.
    constexpr struct {
        const wchar_t *name, *bad;
    } ENTRIES[] = {{L"Local time", L"2575"}, {L"Local date", L"31022026"}, {L"Local date", L"01011900"}};
    for (const auto& [name, bad] : ENTRIES) {
        const StringC good = value(name);
        enter(name, bad);
        driver.Wait(1000);
        EXPECT_EQ(value(name), bad);
        // Set up before F1, since it acts on the message which that key opens.
        driver.AtModal([this] { driver.F(1); });
        driver.F(1);
        EXPECT_EQ(value(name), bad) << "the page stays";
        // The good value goes back in, or the page would still refuse the next round because of
        // this entry.
        enter(name, good.c_str());
    }
    driver.F(1);
    // The time counts in days, so 10.0 / 86400 is ten seconds. The three waits of one second fit
    // into that.
    EXPECT_NEAR(GUI::EditTimeCtrlC::GetActualTime(), before, 10.0 / 86400);
}

}  // namespace

}  // namespace FWK
