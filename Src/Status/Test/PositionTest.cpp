/*
 * Checks the pages for position, baseline, speed and real-time corrections against the simulated
 * receiver. The tests steer it through its corrections, its sky and its movement, wait until the
 * page has caught up, and compare the lines with values computed from the same simulation. Pages
 * for received data get a model from loadedModel, while the page of a reference station finds its
 * model through a controller factory. Blocking the sky or cutting the link shows which lines have
 * to become empty.
 */
#include "StatusTest.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_SystemState.h"
#include "Status/FWK_GpsStatusPosition.h"
#include "Status/FWK_GpsStatusSurveyRealTime.h"

#include "CCF_Ports.h"

#include <numbers>

namespace FWK {

namespace {

// The model holds the settings as they are stored at the time of the call, so a test has to store
// or switch on its corrections first. The plain pointer goes straight on to the controller of the
// page.
ConfigRealTimeModeModelC* loadedModel()
{
    auto* const model = new ConfigRealTimeModeModelC;
    model->LoadConfigData();
    return model;
}

/** A library for reference stations brings its own model, with a link on a cable and one on the internet. */
class ReferenceModelC : public ConfigRealTimeModeModelC {
public:
    RealTimeModeT GetRealTimeMode() const override { return RTM_Reference; }
    RealTimeDataT GetRealTimeData() const override { return RTD_Rtcm3; }
    // The link selected by SetRefNo decides the port: 1 for the first link, the first network port
    // for the other. Changing the link therefore also changes which kind of device page is due.
    unsigned int GetPort() const override { return m_eLink == REFERENCE_1 ? 1 : CCF::ITF::NET_PORT_1; }
    ReferenceNumberT GetRefNo() const override { return m_eLink; }
    void SetRefNo(ReferenceNumberT link) override { m_eLink = link; }
    bool IsRefActive(ReferenceNumberT) const override { return true; }

private:
    ReferenceNumberT m_eLink = REFERENCE_1;
};

// Exists only to carry the model. LoadRealTimeModel creates the page registered for
// CTL_CONFIG_REAL_TIME and takes its model, which passes the cast there because ReferenceModelC
// derives from ConfigRealTimeModeModelC.
struct ReferencePageC : GUI::ControllerC {
    ReferencePageC() { SetModel(new ReferenceModelC); }
};

}  // namespace

TEST_F(StatusTest, PositionTellsItsQualityOnceItIsCorrected)
{
    switchOnCorrections();
    // Corrections are configured but do not arrive, so the position stays uncorrected and the page
    // shows the DOP values in place of a quality.
    instrument.receiver().corrections().link = false;
    driver.Wait(2000);
    open(new GPSStatusPositionControllerC);
    // std::stod throws on an empty text, so a missing value fails the test as well.
    EXPECT_LT(std::stod(value(L"HDOP").Str()), std::stod(value(L"VDOP").Str())) << "as everywhere";
    EXPECT_FALSE(isShown(L"Quality 2D"));

    instrument.receiver().corrections().link = true;
    driver.Wait(20'000);
    EXPECT_FALSE(isShown(L"HDOP"));
    EXPECT_LT(std::stod(value(L"Quality 2D").Str()), 0.05);
    EXPECT_LT(std::stod(value(L"Latency").Str()), 3) << "seconds";

    // Covers the whole sky up to the zenith; without a position the lines have to be empty instead
    // of keeping their last values.
    instrument.receiver().blockSky(0, 2 * std::numbers::pi, std::numbers::pi / 2);
    driver.Wait(2000);
    EXPECT_EQ(value(L"Local time"), L"");
    EXPECT_EQ(value(L"WGS84 height"), L"");
}

TEST_F(StatusTest, BaselineLeadsFromTheReferenceStation)
{
    switchOnCorrections();
    driver.Wait(20'000);
    open(new GPSStatusPositionControllerC);
    driver.F(6);
    const SIM::PlaceT& station = instrument.receiver().corrections().stations[0].place;
    const auto from = SIM::ToCartesian(station);
    const auto to = SIM::ToCartesian(instrument.receiver().place());
    // In Cartesian coordinates the baseline is a straight line: the root of the three squared
    // differences.
    const double length = std::hypot(from[0] - to[0], from[1] - to[1], from[2] - to[2]);
    EXPECT_NEAR(std::stod(value(L"Length").Str()), length, 0.1);

    // Four satellites give no height.
    const auto elevations = [this] {
        std::vector<double> tracked;
        for (const auto& satellite : instrument.receiver().sky())
            if (satellite.tracked)
                tracked.push_back(satellite.elevation);
        // Sorted from the highest down, so index 3 is the fourth highest satellite and index 4 the
        // fifth.
        std::ranges::sort(tracked, std::greater());
        return tracked;
    };
    // The fifth must not rise above the limit meanwhile: the sky is that of the hour.
    constexpr double APART = 0.002;
    // Waits in steps of ten seconds until the two elevations are at least 0.002 radians apart,
    // about 0.11 degrees. A closer pair could change places with the limit before the checks are
    // done.
    while (elevations().at(3) - elevations().at(4) < APART)
        driver.Wait(10'000);
    // The limit lies halfway between the fourth and the fifth: with 0.62 and 0.60 it is 0.61,
    // which leaves exactly four satellites.
    instrument.receiver().blockSky(0, 2 * std::numbers::pi, (elevations().at(3) + elevations().at(4)) / 2);
    driver.Wait(2000);
    EXPECT_NE(value(L"Quality 2D"), L"");
    EXPECT_EQ(value(L"Length"), L"");
    EXPECT_NE(value(L"Δ WGS84 latitude"), L"");
    EXPECT_EQ(value(L"Δ WGS84 height"), L"");
    driver.F(2);
    EXPECT_EQ(value(L"Δ WGS84 X"), L"") << "depends on the height";
    instrument.receiver().openSky();
    driver.Wait(2000);
    // The difference is rover minus station, because the baseline starts at the station; the other
    // way round the sign would be wrong.
    EXPECT_NEAR(std::stod(value(L"Δ WGS84 X").Str()), to[0] - from[0], 0.1);
}

TEST_F(StatusTest, WayOfTheRoverEndsWithItsPosition)
{
    switchOnCorrections();
    driver.Wait(3000);
    auto* const controller = open(new GPSStatusPositionControllerC);
    EXPECT_EQ(tabs().back(), L"Map");
    driver.Wait(2000);
    const TrackLayerC& tracks = *controller->GetMapModel()->GetTrackLayer();
    EXPECT_EQ(tracks.GetTrackedObjectCount(), 1u);
    instrument.receiver().blockSky(0, 2 * std::numbers::pi, std::numbers::pi / 2);
    driver.Wait(2000);
    // Losing the position ends the track, and the count goes to 0. Once the sky is open again one
    // track is counted, not two.
    EXPECT_EQ(tracks.GetTrackedObjectCount(), 0u);
    instrument.receiver().openSky();
    driver.Wait(2000);
    EXPECT_EQ(tracks.GetTrackedObjectCount(), 1u);
}

TEST_F(StatusTest, SpeedOfAWalk)
{
    // A speed of 1.5 m/s is 1.5 * 3.6 = 5.4 km/h. The direction of a quarter circle is 100 of 400
    // gon.
    instrument.receiver().walk(1.5, std::numbers::pi / 2);
    driver.Wait(3000);
    open(new GPSStatusPositionControllerC)->GetDialog(0);
    driver.F(6);
    EXPECT_EQ(value(L"Horizontal"), L"5.4") << "km/h";
    EXPECT_NEAR(std::stod(value(L"Direction, true").Str()), 100, 0.5) << "gon";
    GUI::ConfigC::Instance()->SetNorthDirectionBase(GUI::ConfigC::NDB_Magnetic);
    // The declination is 0.75 * 200 = 150 gon. Taken from the direction it gives 100 - 150 = -50,
    // which has to be shown as -50 + 400 = 350.
    GUI::ConfigC::Instance()->SetDeclinationMagnetic(0.75 * std::numbers::pi);
    driver.Wait(1000);
    EXPECT_NEAR(std::stod(value(L"Direction, true").Str()), 350, 0.5) << "never negative";
}

TEST_F(StatusTest, RealTimePagesEndWithTheCorrections)
{
    switchOnCorrections(CCF::SERVICE_NEAREST);
    open(new StatusRealTimeCtrlC);
    // The third tab carries the name of the network service chosen in the line above.
    EXPECT_EQ(tabs(), (std::vector<std::wstring>{L"General", L"Device", L"Nearest"}));
    driver.F(4);
    EXPECT_EQ(driver.Screen().title, L"Data received");
    driver.F(1);
    EXPECT_EQ(tabs().size(), 3u);
    driver.F(6);
    EXPECT_EQ(driver.Screen().keys[KEY_F4].text, L"") << "only the first page leads to the data";

    CCF::RtmeInConfigC input;
    input.get();
    // Switches the corrections off while their page is open. After the notification the page has
    // to close by itself, which leaves no tabs.
    input.items[0].useDevice = 0;
    input.activate(true);
    driver.Wait(0);
    GetConfigSubject()->NotifySync(0, 2115);
    OBS::Settle();
    EXPECT_EQ(tabs().size(), 0u);
}

TEST_F(StatusTest, BothLinksOfAReferenceStation)
{
    // Has to stand before the page is opened, since it brings in ReferencePageC as the page for
    // CTL_CONFIG_REAL_TIME.
    const ControllerFactoryC<ReferencePageC, CTL_CONFIG_REAL_TIME> factory;
    open(new StatusRealTimeCtrlC);
    EXPECT_EQ(driver.Screen().title, L"Corrections sent, link 1");
    EXPECT_EQ(value(L"Data format"), L"RTCM v3.1");
    driver.F(6);
    EXPECT_EQ(value(L"Port"), L"Port 1");
    // F5 goes over to the other link, here from the device tab; F6 then shows the device of that
    // link. The second F5 returns to link 1.
    driver.F(5);
    EXPECT_EQ(driver.Screen().title, L"Corrections sent, link 2");
    driver.F(6);
    EXPECT_EQ(value(L"Name"), L"NET 1");
    driver.F(5);
    EXPECT_EQ(driver.Screen().title, L"Corrections sent, link 1");
}

TEST_F(StatusTest, SatellitesOfTheCorrections)
{
    switchOnCorrections(CCF::SERVICE_VRS);
    driver.Wait(3000);
    open(new StatusRTGeneralCtrlC(loadedModel()));
    EXPECT_EQ(value(L"Data format"), L"RTCM v3.1");
    EXPECT_EQ(value(L"Network"), L"VRS");
    EXPECT_EQ(value(L"Corrections arrived"), L"100");
    EXPECT_NE(value(L"GPS L1/L2").Left(2), L"00");
    // They grow old, then nothing is known of them any more.
    instrument.receiver().corrections().link = false;
    // After five seconds without corrections the age is above 4. After fifteen seconds in all, age
    // and satellites are empty, not zero.
    driver.Wait(5000);
    EXPECT_GT(std::stod(value(L"Age").Str()), 4);
    driver.Wait(10'000);
    EXPECT_EQ(value(L"Age"), L"");
    EXPECT_EQ(value(L"GPS L1/L2"), L"");
}

TEST_F(StatusTest, ReferenceStationOfTheCorrections)
{
    switchOnCorrections();
    SIM::ReferenceStationT& station = instrument.receiver().corrections().stations[0];
    station.name = "Hill";
    driver.Wait(3000);
    open(new StatusRTReferenceCtrlC(loadedModel()));
    EXPECT_EQ(value(L"Station"), L"Hill");
    EXPECT_EQ(value(L"Station id"), L"12");
    // Number 54 falls into a gap of SENSOR_NAMES and gives "unknown", while 47 has an entry.
    EXPECT_EQ(StatusRTReferenceDlgC::translateSensorTypeInString(CDV::REL::eRefSensorType(54)), L"unknown");
    EXPECT_EQ(StatusRTReferenceDlgC::translateSensorTypeInString(CDV::REL::eRefSensorType(47)),
              L"Bittern GNSS");
}

TEST_F(StatusTest, ObservationsSatelliteBySatellite)
{
    ConfigRealTimeModeModelC settings;
    settings.LoadConfigData();
    settings.SetRealTimeMode(RTM_Rover);
    settings.SetPort(1);
    settings.SetRealTimeData(RTD_Talvex_4G);
    settings.StoreConfigData();
    // The station is switched to the same format as the rover was above; the two are set
    // separately.
    instrument.receiver().corrections().stations[0].format = CDV::REL::RTME_OWN_4G;
    driver.Wait(3000);
    open(new StatusRTDataCtrlC(loadedModel()));
    // The page begins with the first satellite, so there is none before it to go back to.
    EXPECT_FALSE(driver.Screen().keys[KEY_F2].enabled);
    // Every satellite in use comes once, each under the letter of its system.
    std::multiset<StringC> expected;
    for (const auto& satellite : instrument.receiver().sky())
        if (satellite.used)
            expected.insert(StringC().Format("%c%02d", "GRE"[satellite.system], satellite.number));
    // A multiset keeps duplicates, so a satellite that the page shows twice spoils the comparison;
    // a set would hide it. The first satellite is taken here because the loop only adds those
    // reached with F3.
    std::multiset<StringC> shown{value(L"Satellite")};
    while (driver.Screen().keys[KEY_F3].enabled) {
        driver.F(3);
        shown.insert(value(L"Satellite"));
        EXPECT_EQ(isShown(L"Phase E5ab"), value(L"Satellite")[0] == L'E');
    }
    EXPECT_EQ(shown, expected);
}

TEST_F(StatusTest, CorrectionsOfTheCodeSatelliteBySatellite)
{
    ConfigRealTimeModeModelC settings;
    settings.LoadConfigData();
    settings.SetRealTimeMode(RTM_Rover);
    settings.SetPort(1);
    settings.SetRealTimeData(RTD_Rtcm9_2);
    settings.StoreConfigData();
    instrument.receiver().corrections().stations[0].format = CDV::REL::RTME_RTCM_9_2;
    driver.Wait(3000);
    open(new StatusRTDataCtrlC(loadedModel()));
    // Goes through the sky in its own order and expects the page to show the GPS satellites in use
    // in that same order.
    for (const auto& satellite : instrument.receiver().sky()) {
        if (!satellite.used || satellite.system != SIM::SYSTEM_GPS)
            continue;
        EXPECT_EQ(value(L"Satellite"), StringC().Format("G%02d", satellite.number));
        // The expected correction grows towards the horizon: -5 at the zenith, -5 / 0.5 = -10 at
        // an elevation of 30 degrees.
        EXPECT_NEAR(std::stod(value(L"Correction").Str()), -5 / std::sin(satellite.elevation), 0.001);
        EXPECT_EQ(value(L"Data issue"), L"1");
        driver.F(3);
    }
    // The loop also pressed F3 on the last satellite, where the key has nowhere left to go.
    EXPECT_FALSE(driver.Screen().keys[KEY_F3].enabled);
    instrument.receiver().corrections().link = false;
    driver.Wait(15'000);
    EXPECT_EQ(value(L"Correction"), L"");
}

TEST_F(StatusTest, ObservationsOfOneSignalMoreHaveNoLineInOtherFormats)
{
    switchOnCorrections();
    // Cut before any time passes, so no observation arrives. Which lines are there is then decided
    // by the format alone: L2 has one, L5 has none.
    instrument.receiver().corrections().link = false;
    open(new StatusRTDataCtrlC(loadedModel()));
    EXPECT_EQ(value(L"Satellite"), L"");
    EXPECT_TRUE(isShown(L"Phase L2"));
    EXPECT_FALSE(isShown(L"Phase L5"));
}

}  // namespace FWK
