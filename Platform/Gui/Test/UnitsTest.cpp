/*
 * Checks the functions that turn metres, radians, days and other base values into shown text, and
 * typed text back into values. Tables of cases compare the text; where a shown text is read back,
 * the tolerance allows for what the rounding took away. The lambdas fold a refused entry into a
 * value that no good case has. Many cases sit at the edges of a format: carries, signs, units that
 * nearly agree and the order of marks.
 */
#include "Config/Units.h"

#include "UTL_Test.h"
#include "UTL_Text.h"

#include <fstream>
#include <numbers>

namespace GUI {
namespace {

using UnitsTest = UTL::TestC;
using namespace Units;

constexpr double DEGREE = std::numbers::pi / 180;

TEST_F(UnitsTest, DistancesShowAndReadInEveryUnit)
{
    // The negative cases watch the sign and the carry: -0.4 mm rounds to zero at three decimals
    // and must lose its minus, and 11.99999 inches must become 1' 0" rather than 0' 12".
    struct {
        double metres;
        ConfigC::UnitDistanceT unit;
        int decimals;
        const wchar_t* text;
    } const cases[] = {
        {-0.0004, ConfigC::UD_Metre, 3, L"0.000 m"},
        {4331297.038, ConfigC::UD_Metre, 3, L"4331297.038 m"},
        {0.3048, ConfigC::UD_IntFoot, 4, L"1.0000 ft"},
        {1200.0, ConfigC::UD_USFoot, 2, L"3937.00 ft"},
        {0.3048 * (5 + 7.375 / 12), ConfigC::UD_IntFootInch, 0, L"5' 7 3/8\""},
        {-0.3048 * 11.99999 / 12, ConfigC::UD_IntFootInch, 0, L"-1' 0\""},
        {1609.347219, ConfigC::UD_USMile, 3, L"1.000 mi"},
        {12345, ConfigC::UD_Kilometre, 1, L"12.3 km"},
    };
    for (const auto& c : cases) {
        const ShownT shown = distanceText(c.metres, c.unit, c.decimals);
        EXPECT_EQ(joined(shown).Str(), c.text);
        // The text is rounded, so reading it back may miss by up to one unit of the last digit:
        // 12345 m shows as 12.3 km, which reads as 12300 m, within the step of 100 m. For inches,
        // 0.002 m is just above half of an eighth of an inch, 1.6 mm.
        const double step = hasInches(c.unit) ? 0.002 : distance(c.unit).read(std::pow(10.0, -c.decimals));
        EXPECT_NEAR(readDistance(shown.text, c.unit).value(), c.metres, step);
    }
}

TEST_F(UnitsTest, EveryUnitIsAsLargeAsItsNameSays)
{
    // The two acres differ by about 4 millionths, so a single acre would show as 1.000 in either;
    // at 1000 acres the third decimal tells them apart. Two temperatures are needed since
    // Fahrenheit has both a factor and an offset: -40 is where the scales meet.
    struct {
        double value;
        LinearT unit;
        const wchar_t* text;
    } const cases[] = {
        {10, velocity(ConfigC::UVE_KilometrePerHour), L"36.000 km/h"},
        {0.44704, velocity(ConfigC::UVE_MilePerHour), L"1.000 mph"},
        {1852 / 3600.0, velocity(ConfigC::UVE_Knot), L"1.000 kn"},
        {0.3048 * 0.3048, area(ConfigC::UAR_SquareIntFoot), L"1.000 ft²"},
        {4046872.6, area(ConfigC::UAR_USAcre), L"1000.000 ac"},
        {10'000, area(ConfigC::UAR_Hectare), L"1.000 ha"},
        {4046856.4, area(ConfigC::UAR_IntAcre), L"1000.000 ac"},
        {1013.25, pressure(ConfigC::UP_MillimetreMercury), L"760.000 mmHg"},
        {1013.25, pressure(ConfigC::UP_InchMercury), L"29.921 inHg"},
        {1013.25, pressure(ConfigC::UP_Psi), L"14.696 psi"},
        {-40, temperature(ConfigC::UT_Fahrenheit), L"-40.000 °F"},
        {100, temperature(ConfigC::UT_Fahrenheit), L"212.000 °F"},
    };
    for (const auto& [value, unit, text] : cases) {
        EXPECT_EQ(joined(linearText(value, unit, 3)).Str(), text);
        EXPECT_NEAR(unit.read(unit.show(value)), value, 1e-6);
    }
}

TEST_F(UnitsTest, AnglesNeverShowSixtyNorAFullTurn)
{
    const AngleFormatT gon{ConfigC::UA_Gon, ConfigC::RA_1Second, 4};
    const AngleFormatT dms{ConfigC::UA_DMS, ConfigC::RA_1Second, 0};
    // angleText keeps the sign and a full turn, while fullTurnText brings the angle into one turn,
    // allowing for the rounding: 359.99999° is 0.036" short of the turn, so it shows as 360°00'00"
    // and 0°00'00". Likewise 29'59.97" at tenths of a second carries into 30'00.0", and -800 mil
    // becomes 5600 of 6400.
    struct {
        double degrees;
        AngleFormatT format;
        const wchar_t* angle;
        const wchar_t* turn;
    } const cases[] = {
        {-90, gon, L"-100.0000 gon", L"300.0000 gon"},
        {359.99999, gon, L"400.0000 gon", L"0.0000 gon"},
        {359.99999, dms, L"360°00'00\"", L"0°00'00\""},
        {12 + 30.0 / 60 + 44.6 / 3600, dms, L"12°30'45\"", L"12°30'45\""},
        {12.51, {ConfigC::UA_DMS, ConfigC::RA_1Minute, 0}, L"12°31'", L"12°31'"},
        {12 + 29.0 / 60 + 59.97 / 3600,
         {ConfigC::UA_DMS, ConfigC::RA_TenthSecond, 0},
         L"12°30'00.0\"",
         L"12°30'00.0\""},
        {-45, {ConfigC::UA_Mil, ConfigC::RA_1Second, 1}, L"-800.0 mil", L"5600.0 mil"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(joined(angleText(c.degrees * DEGREE, c.format)).Str(), c.angle);
        EXPECT_EQ(joined(fullTurnText(c.degrees * DEGREE, c.format)).Str(), c.turn);
    }
}

TEST_F(UnitsTest, TypedValuesAreReadInTheWaysPeopleWriteThem)
{
    const auto degrees = [](const wchar_t* text) {
        return readAngle(text, ConfigC::UA_DMS).value_or(1000 * DEGREE) / DEGREE;
    };
    // After the point come two digits of minutes and then the seconds: 12.3045 is 12°30'45", or
    // 12.5125 degrees, and 12.5 is 12°50'. That is why 12.75 is refused below, having 75 minutes.
    EXPECT_NEAR(degrees(L"12.3045"), 12.5125, 1e-12);
    EXPECT_NEAR(degrees(L"-12 30 45"), -12.5125, 1e-12);
    EXPECT_NEAR(degrees(L"12.5"), 12 + 50 / 60.0, 1e-12);
    EXPECT_NEAR(degrees(L"47-30-15"), 47 + 30 / 60.0 + 15 / 3600.0, 1e-12) << "only a first dash is a sign";
    EXPECT_NEAR(degrees(L"-12°45\""), -12.0125, 1e-12) << "a mark says what its number is";
    for (const wchar_t* bad : {L"12.75", L"47..30", L"7.5.3", L"12 7x", L"12' 3°", L"12.5 30"})
        EXPECT_NEAR(degrees(bad), 1000, 1e-9) << StringC(bad).ToNarrow();

    const auto feet = [](const wchar_t* text) {
        return readDistance(text, ConfigC::UD_IntFootInch).value_or(NAN) / 0.3048;
    };
    EXPECT_NEAR(feet(L"5 7 3/8"), 5 + 7.375 / 12, 1e-12);
    EXPECT_NEAR(feet(L"5.5"), 5.5, 1e-12);
    EXPECT_NEAR(feet(L"6-7"), 6 + 7 / 12.0, 1e-12);
    EXPECT_NEAR(feet(L"5\""), 5 / 12.0, 1e-12);
    EXPECT_NEAR(feet(L"-6 1/2\""), -6.5 / 12, 1e-12);
    EXPECT_NEAR(feet(L"5' 3/8\""), 5 + 0.375 / 12, 1e-12);
    // Inches stay below 12, a fraction stays below one and has a denominator other than zero, and
    // feet come before inches.
    for (const wchar_t* bad : {L"", L"'", L"5 12", L"5 7 8/8", L"1 2 3 4", L"5 7 3/0", L"5\" 7'"})
        EXPECT_TRUE(std::isnan(feet(bad))) << StringC(bad).ToNarrow();

    for (const wchar_t* bad : {L"", L"-", L"1,5", L"1.2.3", L"nan", L"inf", L"1e999", L"2E1", L"+-1"})
        EXPECT_FALSE(readNumber(bad)) << StringC(bad).ToNarrow();
}

TEST_F(UnitsTest, WordsOfTheLanguageCountAndTheUsualOnes)
{
    const UTL::TemporaryFolderC folder;
    // The stream is a temporary, so the file is written out and closed at the end of the
    // statement, before SetLanguage reads the folder.
    std::ofstream(folder.path() + "/common.txt") << "0\t20235\tDIRECTION_WEST_TOK\tO\n"
                                                    "0\t20230\tTIME_AM_TOK\tvorm.\n"
                                                    "0\t20231\tTIME_PM_TOK\tnachm.\n";
    ASSERT_TRUE(UTL::TextsC::SetLanguage(folder.path()));
    constexpr struct {
        const wchar_t* typed;
        WordsT words;
        int word;
        const wchar_t* left;
    } CASES[] = {{L"2.2 o", EAST_WEST, 1, L"2.2"},    {L"2.2 W", EAST_WEST, 1, L"2.2"},
                 {L"E 2.2", EAST_WEST, 0, L"2.2"},    {L"2.2", EAST_WEST, -1, L"2.2"},
                 {L"0230 Nachm.", AM_PM, 1, L"0230"}, {L"2:30pm", AM_PM, 1, L"2:30"},
                 {L"48 S", NORTH_SOUTH, 1, L"48"},    {L"48 O", NORTH_SOUTH, -1, L"48 O"}};
    for (const auto& [typed, words, word, left] : CASES) {
        // takeWord cuts the word out of its argument, hence the copy. It answers the place in the
        // pair, here 1 for west by the O of the file, or -1 with the text left as it was.
        StringC text = typed;
        EXPECT_EQ(takeWord(text, words), word) << StringC(typed).ToNarrow();
        EXPECT_EQ(text.Str(), left);
    }
    EXPECT_FALSE(readAngle(L"48 O", ConfigC::UA_DMS)) << "what is not understood is refused";
    UTL::TextsC::SetLanguage("");
}

TEST_F(UnitsTest, TimesAndDates)
{
    constexpr double NOON = 61396.5;
    EXPECT_EQ(timeText(NOON).Str(), L"12:00:00");
    constexpr double SECOND = 1.0 / 86400;
    // Seconds are cut, not rounded: 23:59:59.7 stays on the 22nd. An error as small as 1e-10 days,
    // about 9 microseconds, is taken for midnight, and date and time then move on together.
    for (const auto& [days, text] : {std::pair(NOON + 0.5 - 0.3 * SECOND, L"22.12.2026 23:59:59"),
                                     std::pair(NOON + 0.5 - 1e-10, L"23.12.2026 00:00:00"),
                                     std::pair(NOON + 0.9 * SECOND, L"22.12.2026 12:00:00")})
        EXPECT_EQ((dateText(days, ConfigC::FD_DayMonthYear) + L" " + timeText(days)).Str(), text);
    EXPECT_EQ(timeOfDayText(NOON, ConfigC::FT_12Hours, 0).Str(), L"12:00:00 PM");
    EXPECT_EQ(timeOfDayText(0.02, ConfigC::FT_12Hours, 0).Str(), L"12:28:48 AM");
    EXPECT_EQ(elapsedText(1.5, 1).Str(), L"36:00:00.0");

    // lround takes away the error of counting in fractions of a day; a refused text gives -86400,
    // which no time of day can be.
    const auto seconds = [](const wchar_t* text, bool elapsed = false) {
        return std::lround(readTime(text, elapsed).value_or(-1) * 86400);
    };
    EXPECT_EQ(seconds(L"07:05:09"), 7 * 3600 + 5 * 60 + 9);
    EXPECT_EQ(seconds(L"0705"), 7 * 3600 + 5 * 60);
    EXPECT_EQ(seconds(L"12:28:48 am"), 28 * 60 + 48);
    EXPECT_EQ(seconds(L"1:00 PM"), 13 * 3600);
    EXPECT_EQ(seconds(L"36:00", true), 36 * 3600);
    EXPECT_EQ(seconds(L"12.30"), seconds(L"12:30"));
    EXPECT_EQ(seconds(L"9.30.15"), seconds(L"09:30:15"));
    EXPECT_EQ(seconds(L"9;30-15"), seconds(L"09:30:15")) << "on some keyboards a colon without SHIFT";
    // With 1 as the last argument, 0215 without AM or PM falls into the afternoon, but hour 0 is
    // no 12-hour time and stays after midnight.
    EXPECT_EQ(std::lround(readTime(L"0215", false, 1).value() * 24 * 60), 14 * 60 + 15);
    EXPECT_EQ(std::lround(readTime(L"0015", false, 1).value() * 24 * 60), 15);
    for (const wchar_t* bad : {L"24:00", L"12:60", L"13:00 PM", L"12:00 XM", L""})
        EXPECT_EQ(seconds(bad), -86400);

    struct {
        ConfigC::FormatDateT format;
        const wchar_t* text;
        const wchar_t* typed;
    } const dates[] = {{ConfigC::FD_DayMonthYear, L"22.12.2026", L"221226"},
                       {ConfigC::FD_MonthDayYear, L"12/22/2026", L"12-22-26"},
                       {ConfigC::FD_YearMonthDay, L"2026/12/22", L"20261222"}};
    for (const auto& date : dates) {
        EXPECT_EQ(dateText(NOON, date.format).Str(), date.text);
        EXPECT_EQ(readDate(date.text, date.format), 61396);
        EXPECT_EQ(readDate(date.typed, date.format), 61396);
    }
    EXPECT_FALSE(readDate(L"29.02.2027", ConfigC::FD_DayMonthYear));
}

}  // namespace
}  // namespace GUI
