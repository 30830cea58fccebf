/*
 * Opens the satellite pages on a simulated instrument and compares what they show with the
 * simulated sky and with the stored settings. Apart from the last test, which asks the skyplot for
 * places directly, the tests read the screen again for each check. Settings are activated before
 * the controller opens, except for the health of a satellite, which changes while its page is in
 * sight. The waits give the receiver and the pages time to follow.
 */
#include "StatusTest.h"

#include "Status/FWK_GpsSkyplot.h"
#include "Status/FWK_GpsStatusTabbed.h"

#include <numbers>

namespace FWK {

namespace {

class SatelliteTest : public StatusTest {
protected:
    using RowsT = std::map<std::wstring, std::vector<StringC>>;

    /** The rows of the table in sight by satellite, their texts without blanks. */
    RowsT satellites() const
    {
        // Each row is filed under its first text, the name of the satellite, so a page without a
        // list or a row without cells can't be read here.
        RowsT rows;
        const GUI::ScreenT screen = driver.Screen();
        for (const auto& row : screen.list->rows) {
            std::vector<StringC> texts;
            for (const auto& cell : row.cells) {
                std::wstring text = cell.text.Str();
                // The texts may be padded with figure spaces or blanks; with these left in, the
                // comparison with plain numbers would fail.
                std::erase_if(text, [](wchar_t c) { return c == L'\u2007' || c == L' '; });
                texts.emplace_back(text);
            }
            rows[texts.front().Str()] = texts;
        }
        return rows;
    }

    // Takes the names from the first drawing: texts of three characters that begin with a capital
    // letter. "G05" counts, a single letter or a number does not.
    std::vector<std::wstring> namesInTheSky() const
    {
        std::vector<std::wstring> names;
        const GUI::ScreenT screen = driver.Screen();
        for (const auto& stroke : screen.drawings.at(0).strokes)
            if (stroke.kind == GUI::ScreenT::StrokeT::TEXT && stroke.text.GetLength() == 3 &&
                std::iswupper(static_cast<wint_t>(stroke.text.Str()[0])))
                names.push_back(stroke.text.Str());
        return names;
    }

    // Replaces the whole mask, whereas trackGalileo() adds to it. GPS has no part in this: with 0
    // it is the only system left.
    static void trackOnly(std::uint8_t systems)
    {
        CCF::SatSettingsConfigC settings;
        settings.get();
        settings.trackedSystems = systems;
        settings.activate(true);
    }
};

}  // namespace

TEST_F(SatelliteTest, TableFollowsTheSky)
{
    trackOnly(0);
    driver.Wait(3000);
    open(new GPSSatelliteControllerC);
    const auto nameOf = [](int number) { return StringC().Format("G%02d", number).Str(); };
    // The highest one of those in sight.
    const auto highest = std::ranges::max(instrument.receiver().sky(), {}, [&](const auto& satellite) {
        const bool isShown =
            satellite.system == SIM::SYSTEM_GPS && satellites().contains(nameOf(satellite.number));
        return isShown ? satellite.elevation : -1;
    });
    const std::wstring name = nameOf(highest.number);
    // The table shows whole degrees, rounded: 0.5 radians are 28.6 degrees and give "29".
    const auto degrees = [](double angle) {
        return StringC().Format("%d", static_cast<int>(std::lround(angle * 180 / std::numbers::pi)));
    };
    EXPECT_EQ(satellites()[name][1], degrees(highest.elevation));
    EXPECT_EQ(satellites()[name][2], degrees(highest.azimuth));
    // The text must begin with a digit here: std::stoi would throw at the bracket that is expected
    // further down.
    EXPECT_GT(std::stoi(satellites()[name][3].Str()), 30);

    // Three satellites give no position: they are heard, but not in use.
    instrument.receiver().blockSky(0, 2 * std::numbers::pi, highest.elevation - 0.01);
    driver.Wait(2000);
    // The sky is blocked all around up to 0.01 radians below this satellite, so it is still in the
    // table, and the bracket marks it as not in use.
    EXPECT_EQ(satellites()[name][3].Str().front(), L'(');
    instrument.receiver().openSky();
    driver.Wait(2000);
    EXPECT_NE(satellites()[name][3].Str().front(), L'(');
}

TEST_F(SatelliteTest, HealthOfTheSatellites)
{
    constexpr unsigned long BELOW = 1;
    // Something must run below the satellite pages, so that the end of the test can see where QUIT
    // leads.
    run(BELOW);
    driver.Wait(3000);
    open(new GPSSatelliteControllerC);
    const std::wstring name = satellites().begin()->first;
    CCF::SatSettingsConfigC settings;
    settings.get();
    settings.healthMode = true;
    // The number is what follows the letter: "G05" gives 5. The name has to be that of a GPS
    // satellite, as the system is fixed here.
    settings.SetSatHealth(SIM::SYSTEM_GPS, std::uint8_t(std::stoi(name.substr(1))),
                          CCF::SatSettingsConfigC::SAT_HEALTH_UNHEALTHY);
    settings.activate(true);
    driver.Wait(2000);
    EXPECT_EQ(satellites()[name].at(1).Str().front(), L'!');
    driver.F(4);
    EXPECT_EQ(value(L"Unhealthy  1"), name);
    // The others follow each other in lines without a label.
    std::wstring others;
    for (const auto& line : driver.Screen().lines)
        others += line.value.Str() + L" ";
    // Takes out the one place where the name is expected. If it were missing, erase() would throw;
    // if it stood in a second list, the next check would find it.
    others.erase(others.find(name), name.size());
    EXPECT_EQ(others.find(name), std::wstring::npos);
    // With the unhealthy one taken out, 31 of the 32 GPS satellites remain, each listed once.
    EXPECT_EQ(std::ranges::count(others, L'G'), 31);
    driver.F(6, true);
    EXPECT_TRUE(GUI::AppMgntC::IsAppActive(BELOW)) << "QUIT leaves all pages of the satellites";
}

TEST_F(SatelliteTest, SystemsThatAreNotTrackedHaveNoPages)
{
    trackOnly(CCF::SatSettingsConfigC::GALILEO);
    open(new GPSSatelliteControllerC);
    // ASSERT ends the test here if tabs are missing, since the next line reads the second one.
    ASSERT_EQ(tabs().size(), 4u);
    EXPECT_EQ(driver.Screen().tabs[1].text, L"Galileo");
    EXPECT_EQ(driver.Screen().keys[KEY_F3].text, L"") << "there are no corrections";
}

TEST_F(SatelliteTest, TablesOfTheReferenceStation)
{
    trackGalileo();
    CCF::RtmeInConfigC input;
    input.get();
    input.items[0].useDevice = 1;
    input.items[0].referenceNetwork = CCF::SERVICE_NEAREST;
    input.activate(true);
    open(new GPSSatelliteControllerC);
    driver.F(6);
    driver.F(3);
    EXPECT_EQ(tabs().size(), 3u);
    EXPECT_EQ(driver.Screen().title, L"Satellites : Nearest");
    EXPECT_EQ(satellites().begin()->second[1], L"--") << "elevations are those of the rover";
    EXPECT_EQ(driver.Screen().keys[KEY_F4].text, L"");
    // The same key leads back to the tables of the rover, which have two tabs more.
    driver.F(3);
    ASSERT_EQ(tabs().size(), 5u);
    EXPECT_EQ(driver.Screen().tabs[4].text, L"Almanac");
}

TEST_F(SatelliteTest, SkyShowsTheSystemsThatAreWanted)
{
    trackGalileo();
    driver.Wait(3000);
    open(new GPSSatelliteControllerC)->SelectPage(3);
    driver.Wait(1000);
    const auto names = namesInTheSky();
    // Each satellite above the horizon must have its name in the drawing, whatever its system.
    EXPECT_EQ(std::ranges::count_if(instrument.receiver().sky(),
                                    [](const auto& satellite) { return satellite.elevation > 0; }),
              std::ssize(names));
    driver.F(2);
    const auto others = namesInTheSky();
    EXPECT_LT(others.size(), names.size());
    EXPECT_TRUE(std::ranges::none_of(others, [](const auto& name) { return name[0] == L'G'; }));
    driver.F(2);
    // The second press brings GPS back; the names must even come in the same order.
    EXPECT_EQ(namesInTheSky(), names);
}

TEST_F(SatelliteTest, PlacesInTheSky)
{
    SkyplotDrawC sky(new GPSSatModelC);
    sky.SetSize(200, 200);
    constexpr double DEGREE = std::numbers::pi / 180;
    // The centre is at 100, the horizon 97 from it, and the distance shrinks evenly with
    // elevation. At 30 degrees it is 97 * 60 / 90 = 64.7, which to the east gives x = 165.
    EXPECT_EQ(sky.CalcSkyPos(90 * DEGREE, 30 * DEGREE), (GUI::PointT{165, 100}));
    EXPECT_EQ(sky.CalcSkyPos(225 * DEGREE, 45 * DEGREE), (GUI::PointT{66, 134}));
    EXPECT_EQ(sky.CalcSkyPos(0, 0), (GUI::PointT{100, 3}));
}

}  // namespace FWK
