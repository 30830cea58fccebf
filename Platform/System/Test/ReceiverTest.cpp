/*
 * Plays survey scenarios on a simulated satellite receiver and checks what the system reports
 * back. The tests move the simulated clock themselves: they activate settings, change the sky, the
 * walk or the corrections through receiver(), advance the time, then read the status and survey
 * controllers. Events are gathered in shared vectors by listen(), whose connections live as long
 * as the fixture. Occupations have to be attached to the survey controller before they start, and
 * occupy() keeps that order. Many expected numbers are counts of one-second epochs, so an added or
 * dropped Advance() shifts the results that follow it.
 */
#include "CCF_Configurator.h"
#include "CCF_Gateways.h"
#include "CCF_Items.h"
#include "CDV_Scan.h"
#include "CMN_Accessor.h"
#include "CPI_IdTemplates.h"
#include "CPI_Sensor.h"
#include "CSC_Status.h"
#include "CSC_Survey.h"
#include "OS.h"
#include "SIM_Instrument.h"
#include "SIM_Memory.h"
#include "SIM_Receiver.h"
#include "SIM_Test.h"

#include <numbers>

using namespace CSC::SVY;

namespace {

// The clock counts milliseconds, so 20 * SECOND moves it by 20'000.
constexpr int SECOND = 1000;
/** A device on it needs no connection. */
constexpr int SERIAL_PORT = 1;

// Holds the two controllers that the tests question, together with steps that several of them
// share.
class ReceiverTest : public SIM::TestC {
protected:
    ReceiverTest()
    {
        // A fixed start keeps the tests independent of the time of day on the machine that runs
        // them.
        UTL::ClockC::Set(1'700'000'000'000);
        auto* controller = CMN::CommonSystemAccessorC::getCommonSystemController();
        m_poStatus = controller->getCommonStatusController();
        m_poSurvey = controller->getSurveyController();
    }

    SIM::ReceiverC& receiver() { return instrument().receiver(); }

    /** The events of a subject from now on. */
    std::shared_ptr<std::vector<int>> listen(BSS::TSK::SubjectC* subject)
    {
        // Caller and callback share the vector. The connection outlives the test body, so an event
        // that comes late still finds the vector alive when the caller's pointer is gone.
        auto events = std::make_shared<std::vector<int>>();
        // Kept in the fixture, because the caller gets just the vector and has nowhere to hold the
        // connection.
        m_aConnections.push_back(
            subject->connect([events](unsigned short event, unsigned long) { events->push_back(event); }));
        return events;
    }

    /** Corrections are wanted, in the format of the station nearby. */
    void switchOnCorrections(std::uint8_t port = SERIAL_PORT)
    {
        // The current settings are read first, so that activate() writes back the fields not
        // touched here as they were. ASSERT_EQ leaves this helper alone, not the test that called
        // it, and it needs a function that returns void.
        CCF::RtmeInConfigC configuration;
        configuration.get();
        configuration.items[0].useDevice = 1;
        configuration.items[0].port = port;
        ASSERT_EQ(configuration.activate(true), RC_OK);
    }

    SDI::PositionC lastPosition()
    {
        // The handle is asked for at each call, so the result follows the clock. The return code
        // of getPosition() is not passed on; leaveFourSatellites() therefore compares the handle
        // with NO_POSITION before it calls this.
        SDI::PositionC position;
        m_poStatus->getPosition(m_poStatus->getPositionHandleLast(1), &position, nullptr);
        return position;
    }

    /** So many seconds on a point. */
    void occupy(OccupationC& occupation, const std::function<void()>& surroundings, int seconds = 10)
    {
        // An occupation that is not attached refuses to start, so attaching comes first.
        ASSERT_EQ(m_poSurvey->attachOccupation(&occupation), RC_OK);
        ASSERT_EQ(occupation.start(), RC_OK);
        UTL::ClockC::Advance(seconds * SECOND);
        // Runs after the given seconds but while the point is still occupied. Time that the
        // callback lets pass adds to the occupation: 10 seconds and a callback of 20 make 30.
        surroundings();
        // With true the stop succeeds even where no epoch came; with false it would fail there, as
        // OccupationWithoutAnEpochHasNoPosition shows.
        occupation.stop(true);
        // The controller takes one occupation at a time, so the next attachOccupation() would fail
        // without this. Callers also keep their occupations on the stack.
        m_poSurvey->detachOccupation(&occupation);
    }

    /** Only the highest four satellites are seen. */
    void leaveFourSatellites()
    {
        // Raises the horizon by one degree a second, beginning at 10, until the position has two
        // dimensions or is gone. The handle is checked first, since without a position there are
        // no dimensions to ask for.
        for (int degrees = 10;
             m_poStatus->getPositionHandleLast(1) != CSC::CommonStatusControllerC::NO_POSITION &&
             lastPosition().GetNumOfDimensions() > 2;
             ++degrees) {
            // Opens the sky before it is blocked anew, so that one block with the latest elevation
            // is in force and not a pile of them.
            receiver().openSky();
            receiver().blockSky(0, 2 * std::numbers::pi, degrees * std::numbers::pi / 180);
            // The receiver needs an epoch under the new sky before the loop condition can see its
            // effect.
            UTL::ClockC::Advance(SECOND);
        }
    }

    int solution() { return lastPosition().GetCoordinateSubClass(); }

    CSC::CommonStatusControllerC* m_poStatus;
    SurveyControllerC* m_poSurvey;
    // Subscriptions made during a test. Handlers that capture locals of the test by reference must
    // not be called once its body has ended.
    std::vector<BSS::TSK::ConnectionT> m_aConnections;
};

// Whatever scatter the simulation puts on positions may depend on the time and the steps, but not
// on the run. The other tests compare with narrow bounds and rely on that.
TEST_F(ReceiverTest, SameStepsGiveTheSamePositions)
{
    const auto walk = [&] {
        // Set inside the walk, because the first one has already moved the clock by 20 seconds and
        // the second has to begin at the same instant.
        UTL::ClockC::Set(1'700'000'000'000);
        receiver().walk(1.5, 0.3);
        UTL::ClockC::Advance(20 * SECOND);
        return lastPosition();
    };
    const SDI::PositionC first = walk();
    EXPECT_EQ(first.GetCoordinateClass(), SDI::PositionC::CLASS_NAVIGATED);
    EXPECT_EQ(first.GetQuality().GetStatus(), SDI::CoordinateQualityC::QUALITY_FULL);
    // The second walk starts from a fresh instrument, so nothing the first one left behind can
    // make the positions agree.
    restart();
    EXPECT_EQ(walk(), first);
}

// Follows the events while the sky closes for one second and opens again, four seconds in all.
TEST_F(ReceiverTest, BlockedSkyTakesThePositionAway)
{
    const auto positions = listen(m_poStatus->getUserPositionSubject());
    const auto types = listen(m_poStatus->getPositionTypeSubject());
    const auto few = listen(m_poSurvey->getLessFiveSatTrackedSubject());
    UTL::ClockC::Advance(2 * SECOND);
    // The event number is the handle of the position: 0 after the first second, 1 after the
    // second.
    EXPECT_EQ(*positions, (std::vector{0, 1}));
    EXPECT_GT(m_poStatus->getNumSatsTracked(0, 0, false), 4);

    // A horizon at 80 degrees all around leaves a cap of 10 degrees about the zenith, too little
    // for a position.
    receiver().blockSky(0, 2 * std::numbers::pi, 80 * std::numbers::pi / 180);
    UTL::ClockC::Advance(SECOND);
    EXPECT_EQ(positions->back(), CSC::CommonStatusControllerC::NO_POSITION);
    EXPECT_EQ(m_poStatus->getPositionHandleLast(1), CSC::CommonStatusControllerC::NO_POSITION);
    receiver().openSky();
    UTL::ClockC::Advance(SECOND);
    // The second without a position used up no handle, so counting goes on with 2 after 1.
    EXPECT_EQ(positions->back(), 2);
    // One event for each of the four seconds, also when the type stays the same: 3 and 3 at first,
    // 0 while the sky is blocked, 3 again afterwards.
    EXPECT_EQ(*types, (std::vector{3, 3, 0, 3}));
    // In contrast this subject speaks on a change: nothing in the first two seconds, 0 when the
    // satellites go, 1 when they are back.
    EXPECT_EQ(*few, (std::vector{0, 1}));
}

// The solution climbs with the age of the corrections: code after 1 second, float after 1 + 5 = 6,
// fixed after 6 + 10 = 16. Other tests choose their waiting times by these steps.
TEST_F(ReceiverTest, CorrectionsImproveThePositionUntilTheyStayAway)
{
    const auto down = listen(m_poStatus->getRefLinkDownSubject());
    switchOnCorrections();
    UTL::ClockC::Advance(SECOND);
    EXPECT_EQ(solution(), SDI::PositionC::SUBCLASS_GNSS_CODE);
    UTL::ClockC::Advance(5 * SECOND);
    EXPECT_EQ(solution(), SDI::PositionC::SUBCLASS_GNSS_FLOAT);
    UTL::ClockC::Advance(10 * SECOND);
    EXPECT_EQ(solution(), SDI::PositionC::SUBCLASS_GNSS_FIXED);
    // Compares with the true place of the simulated receiver, in the plane alone; the height is
    // left out.
    EXPECT_LT(SIM::Distance(receiver().place(), {lastPosition().GetOrd1(), lastPosition().GetOrd2()}), 0.05);

    // Without the link the fixed solution is held for 9 seconds and nobody is told. The tenth
    // second ends both: the position falls back to a navigated one and the link is reported down
    // once.
    receiver().corrections().link = false;
    UTL::ClockC::Advance(9 * SECOND);
    EXPECT_EQ(solution(), SDI::PositionC::SUBCLASS_GNSS_FIXED);
    EXPECT_TRUE(down->empty());
    UTL::ClockC::Advance(SECOND);
    EXPECT_EQ(lastPosition().GetCoordinateClass(), SDI::PositionC::CLASS_NAVIGATED);
    EXPECT_EQ(*down, std::vector{0});
}

// The occupation ends by itself after five positions; no stop() is called here.
TEST_F(ReceiverTest, OccupationStopsAfterItsPositions)
{
    m_poSurvey->activateSurvey();
    switchOnCorrections();
    // After 16 seconds the solution is fixed, so the occupation begins with good positions.
    UTL::ClockC::Advance(16 * SECOND);
    CCF::OccupationConfigC configuration;
    configuration.realTimeStopCriterion = CCF::NUM_POS_INDICATOR;
    configuration.autoStop = 1;
    NormalOccupationC occupation;
    occupation.initNormalOccupation(configuration);
    // Not attached yet, so the start is refused. The same call succeeds three steps later.
    EXPECT_NE(occupation.start(), RC_OK);
    ASSERT_EQ(m_poSurvey->attachOccupation(&occupation), RC_OK);
    const auto done = listen(occupation.getDoneSubject());
    ASSERT_EQ(occupation.start(), RC_OK);
    // The static flag is up while the point is occupied and drops with the automatic end, without
    // a call from here.
    EXPECT_TRUE(m_poStatus->getStaticFlag());

    std::vector<int> percents;
    // Runs two seconds longer than the five positions need, to see that the indicator stays at 100
    // and that the end is reported once.
    for (int second = 0; second < 7; ++second) {
        float percent = 0, value = 0;
        UTL::ClockC::Advance(SECOND);
        m_poSurvey->getOccupationIndicatorStatus(percent, value);
        percents.push_back(percent);
    }
    // Five positions are wanted, so each second adds 20 percent.
    EXPECT_EQ(percents, (std::vector{20, 40, 60, 80, 100, 100, 100}));
    EXPECT_EQ(*done, std::vector<int>{OccupationC::DONE_FINISHED});
    EXPECT_FALSE(m_poStatus->getStaticFlag());

    SDI::PositionC position;
    SDI::GPSMeasDataC data;
    ASSERT_EQ(occupation.getPosition(position, data), RC_OK);
    float mean = 0, single = 0;
    position.CalculateCQ(SDI::PositionC::CQ_POSITION, mean);
    lastPosition().CalculateCQ(SDI::PositionC::CQ_POSITION, single);
    // The point is a mean of five epochs, and its quality figure has to be smaller, hence better,
    // than that of one epoch.
    EXPECT_LT(mean, single);
    EXPECT_EQ(data.GetStaticEpochs(), 5u);
    // Five epochs one second apart span four intervals, so the time is 4000 milliseconds and not
    // 5000.
    EXPECT_EQ(data.GetOccupationTime().GetTotal(), 4000);
}

// Goes through four logging modes and looks at each in three situations: before the solution is
// fixed, after it, and on an occupied point.
TEST_F(ReceiverTest, RawDataAreLoggedWhenTheSettingsWantThem)
{
    // The order matters: the enumerators are written to loggingMode as the numbers 0 to 3.
    enum { NEVER, STANDING, ALWAYS, WHILE_NOT_FIXED };
    m_poSurvey->activateSurvey();
    switchOnCorrections();
    for (const auto& [mode, whileNotFixed, whileFixed, whileStanding] :
         {std::tuple{NEVER, false, false, false},
          {STANDING, false, false, true},
          {ALWAYS, true, true, true},
          {WHILE_NOT_FIXED, true, false, false}}) {
        CCF::RawDataLogConfigC settings;
        settings.loggingMode = mode;
        settings.loggingRate = settings.staticLoggingRate = SECOND;
        ASSERT_EQ(settings.activate(true), RC_OK);
        // The round before ended with a fixed solution. Starting the ambiguities anew gives this
        // round its time without one.
        m_poSurvey->restartKinematicAmbInit();
        // Compares the observation counters over two seconds. The flag of the controller has to
        // agree with what the counters do: it says logging exactly if their sum has grown.
        const auto logs = [this] {
            unsigned long standing = 0, moving = 0, before = 0;
            m_poSurvey->getAllObservationCounters(standing, moving);
            before = standing + moving;
            UTL::ClockC::Advance(2 * SECOND);
            m_poSurvey->getAllObservationCounters(standing, moving);
            EXPECT_EQ(m_poSurvey->isLoggingRawData(), standing + moving > before);
            return m_poSurvey->isLoggingRawData();
        };
        UTL::ClockC::Advance(SECOND);
        EXPECT_EQ(logs(), whileNotFixed) << mode;
        // Long enough for the solution to become fixed again.
        UTL::ClockC::Advance(20 * SECOND);
        EXPECT_EQ(logs(), whileFixed) << mode;
        NormalOccupationC occupation;
        // The check runs ten seconds into the occupation. In the mode WHILE_NOT_FIXED nothing is
        // logged here, because the solution is still fixed.
        occupy(occupation, [&] { EXPECT_EQ(logs(), whileStanding) << mode; });
    }
}

// A recorded point takes its worth from the best positions of the occupation, so worse ones before
// or after must not spoil it. Movement during the occupation, however, has to show in the quality.
TEST_F(ReceiverTest, PointIsWorthWhatItsBestPositionsAre)
{
    m_poSurvey->activateSurvey();
    switchOnCorrections();
    const struct {
        // Printed with a failed expectation, to tell which row it was.
        const char* what;
        /** Seconds since the corrections came. */
        int begins;
        // Handed to occupy(), so it runs after the first ten seconds on the point and before the
        // stop.
        std::function<void()> surroundings;
        // Bounds for the quality of the point, both included. Standing still gives 0.005 to 0.03,
        // walking 5 to 15.
        double least, most;
    } cases[] = {
        {"it stands", 20, [] {}, 0.005, 0.03},
        {"float at first, then fixed", 8, [] { UTL::ClockC::Advance(10 * SECOND); }, 0.005, 0.03},
        {"the corrections stay away", 20,
         [this] {
             // The fixed solution is held for some seconds after the link has gone, then navigated
             // positions follow. Those must not pull the point down.
             receiver().corrections().link = false;
             UTL::ClockC::Advance(20 * SECOND);
         },
         0.005, 0.03},
        {"few satellites at last", 20,
         [this] {
             // Ends with positions of two dimensions, and three more seconds add some of them to
             // the occupation.
             leaveFourSatellites();
             EXPECT_EQ(lastPosition().GetNumOfDimensions(), 2);
             UTL::ClockC::Advance(3 * SECOND);
         },
         0.005, 0.03},
        {"on the way", 20,
         [this] {
             // Twenty seconds at 1.4 lead about 28 away from where the occupation began. The
             // positions are fixed and good one by one, but they do not belong to one point.
             receiver().walk(1.4, 0);
             UTL::ClockC::Advance(20 * SECOND);
         },
         5, 15},
    };
    for (const auto& each : cases) {
        // Undoes what the row before changed in the surroundings: sky, walk and link.
        receiver().openSky();
        receiver().walk(0, 0);
        receiver().corrections().link = false;
        // Twenty seconds without a link are more than the solution is held for, so it has to begin
        // again when the link returns.
        UTL::ClockC::Advance(20 * SECOND);
        receiver().corrections().link = true;
        // With 8 the solution is still a float one. The ten seconds of occupy() bring it to 18,
        // past the 16 at which it is fixed, and the callback of that row adds ten more.
        UTL::ClockC::Advance(each.begins * SECOND);
        NormalOccupationC occupation;
        occupy(occupation, each.surroundings);
        SDI::PositionC position;
        SDI::GPSMeasDataC data;
        ASSERT_EQ(occupation.getPosition(position, data), RC_OK) << each.what;
        EXPECT_EQ(position.GetCoordinateSubClass(), SDI::PositionC::SUBCLASS_GNSS_FIXED) << each.what;
        EXPECT_GE(position.GetCQ(SDI::PositionC::CQ_BOTH), each.least) << each.what;
        EXPECT_LE(position.GetCQ(SDI::PositionC::CQ_BOTH), each.most) << each.what;
    }
}

// The time on a point advances while satellites are received and rests while the sky is blocked.
TEST_F(ReceiverTest, OnlyTimeWithSatellitesCounts)
{
    m_poSurvey->activateSurvey();
    NormalOccupationC occupation;
    occupation.setIndicatorTime(60 * SECOND);
    occupation.setAutoStop(true);
    float percent = 0, value = 0;
    // The indicator has to be read while the point is still occupied, which is why it is done in
    // the callback.
    occupy(occupation, [&] { m_poSurvey->getOccupationIndicatorStatus(percent, value); });
    // The receiver's first epoch comes one second after the start, so 9 of the 60 seconds count:
    // 15 percent.
    EXPECT_FLOAT_EQ(percent, 15) << "since the first epoch of the receiver";
    const auto block = [&] {
        receiver().blockSky(0, 2 * std::numbers::pi, 80 * std::numbers::pi / 180);
        // Longer than the 60 seconds that are wanted. If blocked time counted, the occupation
        // would be complete and would have stopped.
        UTL::ClockC::Advance(70 * SECOND);
        receiver().openSky();
        UTL::ClockC::Advance(5 * SECOND);
        m_poSurvey->getOccupationIndicatorStatus(percent, value);
    };
    occupy(occupation, block);
    // The receiver is running by now, so all ten seconds before the block count, and the five
    // after it: 15 of 60 are 25 percent. The 70 seconds between are left out.
    EXPECT_FLOAT_EQ(percent, 25);

    // An instant has no time to wait for them.
    InstantOccupationC instant;
    receiver().blockSky(0, 2 * std::numbers::pi, 80 * std::numbers::pi / 180);
    ASSERT_EQ(m_poSurvey->attachOccupation(&instant), RC_OK);
    const auto done = listen(instant.getDoneSubject());
    ASSERT_EQ(instant.start(), RC_OK);
    UTL::ClockC::Advance(SECOND);
    // It ends after one second although no satellite was seen. It reports its end once, has no
    // position to give, and cannot be started a second time.
    EXPECT_EQ(done->size(), 1U);
    SDI::PositionC position;
    SDI::GPSMeasDataC data;
    EXPECT_NE(instant.getPosition(position, data), RC_OK);
    EXPECT_NE(instant.start(), RC_OK);
}

// Standing on a point whose coordinates are known fixes the solution early, provided that
// corrections come and the coordinates are right.
TEST_F(ReceiverTest, KnownPointSolvesTheAmbiguities)
{
    m_poSurvey->activateSurvey();
    UTL::ClockC::Advance(2 * SECOND);
    // Occupies the given place for one second and returns the outcome. Each call therefore also
    // moves the clock by a second.
    const auto initialise = [this](const SIM::PlaceT& known) {
        KnownAmbInitOccupationC occupation;
        occupation.setKnownPosition(SIM::ToPosition(known), 0, false, "", 0);
        occupy(
            occupation, [] {}, 1);
        return occupation.getInitResult();
    };
    const SIM::PlaceT here = receiver().place();
    EXPECT_EQ(initialise(here), KnownAmbInitOccupationC::INIT_FAILED) << "without corrections";
    switchOnCorrections();
    // At 7 seconds the solution is a float one, the stage from which the known point is to lift
    // it.
    UTL::ClockC::Advance(7 * SECOND);
    // Five metres beside the true place. The attempt has to fail and leave the float solution as
    // it is.
    EXPECT_EQ(initialise(SIM::Shift(here, 5, 0, 0)), KnownAmbInitOccupationC::INIT_FAILED);
    EXPECT_EQ(solution(), SDI::PositionC::SUBCLASS_GNSS_FLOAT);
    EXPECT_EQ(initialise(here), KnownAmbInitOccupationC::INIT_DONE);
    UTL::ClockC::Advance(SECOND);
    // Ten seconds since the corrections came: 7, two attempts of 1, and 1 more. The waiting alone
    // was shown to give a fixed solution at 16.
    EXPECT_EQ(solution(), SDI::PositionC::SUBCLASS_GNSS_FIXED);
}

// Follows the antenna height into the reported positions, first on the move, then on a point, then
// with the tandem antenna.
TEST_F(ReceiverTest, PositionsAreThoseOfTheGroundBelowTheAntenna)
{
    // Tolerance of the height comparisons: eight centimetres, room for the scatter of a fixed
    // solution.
    constexpr double CENTIMETRES = 0.08;
    // How far the reported height lies below the true height of the antenna.
    const auto ground = [this] { return receiver().place().height - lastPosition().GetOrd3(); };
    CCF::AntennaConfigC antenna;
    antenna.antennaName = L"Halo Tripod";
    antenna.movingAntennaHeight = 2;
    antenna.defaultAntennaHeight = 1.5;
    antenna.activate(true);
    switchOnCorrections();
    UTL::ClockC::Advance(20 * SECOND);
    // The height of 2 for the moving antenna plus 0.36 from this antenna itself.
    EXPECT_NEAR(ground(), 2.36, CENTIMETRES) << "the height that was measured, and from there to the antenna";

    m_poSurvey->activateSurvey();
    NormalOccupationC occupation;
    m_poSurvey->attachOccupation(&occupation);
    occupation.start();
    UTL::ClockC::Advance(5 * SECOND);
    // On an occupied point the default height takes the place of the moving one: 1.5 + 0.36 =
    // 1.86.
    EXPECT_NEAR(ground(), 1.86, CENTIMETRES);
    // Changed in the middle of the occupation. The point still has to be recorded with the 1.5 it
    // began with.
    antenna.defaultAntennaHeight = 0;
    antenna.activate(true);
    UTL::ClockC::Advance(5 * SECOND);
    ASSERT_EQ(occupation.stop(false), RC_OK);
    SDI::PositionC position;
    SDI::GPSMeasDataC data;
    SDI::GPSAntHeightC recorded;
    ASSERT_TRUE(occupation.getPosition(position, data) == RC_OK && data.GetAntHeight(recorded));
    EXPECT_FLOAT_EQ(recorded.GetVertAntHeight(), 1.5);
    EXPECT_NEAR(receiver().place().height - position.GetOrd3(), 1.86, CENTIMETRES) << "as it is recorded";

    CCF::TandemAntennaConfigC tandem;
    tandem.movingAntennaHeight = 0.5;
    tandem.activate(true);
    UTL::ClockC::Advance(SECOND);
    // The tandem antenna now decides, and nothing is added to its 0.5.
    EXPECT_NEAR(ground(), 0.5, CENTIMETRES);
}

// Covers occupations that end before a position came, and one that is destroyed by the handler of
// its own end.
TEST_F(ReceiverTest, OccupationWithoutAnEpochHasNoPosition)
{
    SDI::PositionC position;
    SDI::GPSMeasDataC data;
    m_poSurvey->activateSurvey();
    auto occupation = std::make_unique<NormalOccupationC>();
    m_poSurvey->attachOccupation(occupation.get());
    NormalOccupationC second;
    // One occupation at a time: a second is refused while the first is attached.
    EXPECT_NE(m_poSurvey->attachOccupation(&second), RC_OK);
    occupation->start();
    // The clock has not moved since the start, so there is no epoch. A plain stop is refused then;
    // stop(true) gives up the occupation, and no position remains.
    EXPECT_NE(occupation->stop(false), RC_OK);
    EXPECT_EQ(occupation->stop(true), RC_OK);
    EXPECT_EQ(occupation->getPosition(position, data), CPI::RC_NA);

    // The handler of its end destroys it.
    int ends = 0;
    // The subject belongs to the occupation that is destroyed in here, so the sender must not
    // touch it after the call. Connected after the first stop, the handler counts just the second
    // end.
    m_aConnections.push_back(occupation->getDoneSubject()->connect([&](unsigned short, unsigned long) {
        ++ends;
        occupation.reset();
    }));
    occupation->start();
    UTL::ClockC::Advance(2 * SECOND);
    // Ending the survey ends the running occupation too. The two seconds afterwards would bring to
    // light a second event or a call into the destroyed object.
    m_poSurvey->deactivateSurvey();
    UTL::ClockC::Advance(2 * SECOND);
    EXPECT_EQ(ends, 1);
    m_poSurvey->activateSurvey();
    // The place is free again although detachOccupation() was not called.
    EXPECT_EQ(m_poSurvey->attachOccupation(&second), RC_OK);
}

// The recorder stores points by distance while the receiver moves, and numbers them from the
// running id.
TEST_F(ReceiverTest, RecorderStoresPointsOnItsWay)
{
    m_poSurvey->activateSurvey();
    // The job has to be named before the recorder starts: the points end up in a file called after
    // it.
    m_poSurvey->setSurveyInfoData({"Site.xcf", "Site", "", "", "", 1});
    CCF::RawDataAutoLogConfigC configuration;
    configuration.distance = 10;
    configuration.cqLimit = 20;
    configuration.activate(true);
    const auto beeps = listen(m_poSurvey->getSubjectAutoLoggingBeep(MDB_RECORDER_CONFIG));
    ASSERT_EQ(m_poSurvey->startAutoLogging(MDB_RECORDER_CONFIG), RC_OK);
    // A hundred a second is far more than the distance of 10, so each epoch yields one point: four
    // in four seconds.
    receiver().walk(100, 0);
    UTL::ClockC::Advance(4 * SECOND);
    m_poSurvey->stopAutoLogging(MDB_RECORDER_CONFIG);
    // Four more seconds of walking after the stop; the count must stay at four.
    UTL::ClockC::Advance(4 * SECOND);

    unsigned long points = 0;
    m_poSurvey->getAutoLoggingStatus(MDB_RECORDER_CONFIG, points);
    EXPECT_EQ(points, 4u);
    // One beep with the number 1 for each stored point.
    EXPECT_EQ(*beeps, (std::vector{1, 1, 1, 1}));
    char line[200] = "";
    std::FILE* file = OS::openFile("\\Card\\Gps\\Site.mdb.txt", "r");
    ASSERT_TRUE(file);
    std::fgets(line, sizeof line, file);
    std::fclose(file);
    EXPECT_TRUE(std::string(line).find("\tauto\tAuto0001\t") != std::string::npos) << line;

    // After a restart its ids go on.
    CPI::IdTemplateGeneratorC restarted(CPI::ID_TEMPLATE_AUTO_POINTS);
    wchar_t id[18] = L"";
    restarted.GetCurrentRunningId(id);
    // Auto0001 to Auto0004 are used up. A generator made afresh has to find that out from what was
    // stored.
    EXPECT_EQ(StringC(id), L"Auto0005");
}

// In this mode the recorder stores a point when the receiver comes to rest, not again and again
// while it stands.
TEST_F(ReceiverTest, RecorderStoresOnePointWhereItStands)
{
    constexpr int STOP_AND_GO = 4;
    m_poSurvey->activateSurvey();
    m_poSurvey->setSurveyInfoData({"Site.xcf", "Site", "", "", "", 1});
    CCF::RawDataAutoLogConfigC configuration;
    configuration.condition = STOP_AND_GO;
    configuration.stationaryLimit = 3;
    configuration.cqLimit = 20;
    configuration.activate(true);
    m_poSurvey->startAutoLogging(MDB_RECORDER_CONFIG);
    unsigned long points = 0;
    // A whole minute at one place, far beyond the limit of 3, and still one point.
    UTL::ClockC::Advance(60 * SECOND);
    m_poSurvey->getAutoLoggingStatus(MDB_RECORDER_CONFIG, points);
    EXPECT_EQ(points, 1u);
    // The ten seconds on the way add nothing; the second point comes from the next rest.
    receiver().walk(10, 0);
    UTL::ClockC::Advance(10 * SECOND);
    receiver().walk(0, 0);
    UTL::ClockC::Advance(60 * SECOND);
    m_poSurvey->getAutoLoggingStatus(MDB_RECORDER_CONFIG, points);
    EXPECT_EQ(points, 2u);
}

// The recorder runs faster than the usual one position a second, and both have to get along.
TEST_F(ReceiverTest, RecorderStoresMorePointsThanThePagesShowPositions)
{
    constexpr int TIME = 0;
    m_poSurvey->activateSurvey();
    m_poSurvey->setSurveyInfoData({"Site.xcf", "Site", "", "", "", 1});
    CCF::RawDataAutoLogConfigC configuration;
    configuration.condition = TIME;
    // One point every 200 milliseconds makes 50 in ten seconds. The expectation of more than 45
    // leaves room for the start.
    configuration.time = 200;
    configuration.cqLimit = 20;
    configuration.activate(true);
    m_poSurvey->startAutoLogging(MDB_RECORDER_CONFIG);
    UTL::ClockC::Advance(10 * SECOND);
    unsigned long points = 0;
    m_poSurvey->getAutoLoggingStatus(MDB_RECORDER_CONFIG, points);
    EXPECT_GT(points, 45u);
    // Whoever occupies a point meanwhile gets as many positions as ever.
    NormalOccupationC occupation;
    occupy(occupation, [] {});
    SDI::PositionC position;
    SDI::GPSMeasDataC data;
    EXPECT_EQ(occupation.getPosition(position, data), RC_OK);
    // The recorder is still running at five a second, yet ten seconds of occupation hold at most
    // 11 epochs: one a second and one at the start.
    EXPECT_LE(data.GetStaticEpochs(), 11u);
}

// A full card must be heard at once, and the point that could not be written must not be counted.
TEST_F(ReceiverTest, RecorderTellsWhenItCannotWrite)
{
    m_poSurvey->activateSurvey();
    m_poSurvey->setSurveyInfoData({"Site.xcf", "Site", "", "", "", 1});
    CCF::RawDataAutoLogConfigC configuration;
    configuration.monitorCQ = false;
    configuration.activate(true);
    instrument().memory().setSpace(BSS::HAL::MEM_CARD, 0);
    const auto beeps = listen(m_poSurvey->getSubjectAutoLoggingBeep(MDB_RECORDER_CONFIG));
    m_poSurvey->startAutoLogging(MDB_RECORDER_CONFIG);
    UTL::ClockC::Advance(SECOND);
    // Stops the test here if nothing was heard, since front() of an empty vector is undefined.
    ASSERT_FALSE(beeps->empty());
    // The beep is 3 here, where a stored point gives 1.
    EXPECT_EQ(beeps->front(), 3);
    unsigned long points = 0;
    m_poSurvey->getAutoLoggingStatus(MDB_RECORDER_CONFIG, points);
    EXPECT_EQ(points, 0u);
}

// Ids end at sixteen characters. This one has that length, and after 99 its number would need a
// third digit. The walk gives an occasion for a point each second: two are stored, then the beep
// changes from 1 to 4.
TEST_F(ReceiverTest, RecorderStoresNothingWithoutAnIdOfItsOwn)
{
    m_poSurvey->activateSurvey();
    m_poSurvey->setSurveyInfoData({"Site.xcf", "Site", "", "", "", 1});
    CCF::RawDataAutoLogConfigC configuration;
    configuration.monitorCQ = false;
    configuration.activate(true);
    CPI::Sensor()
        ->GetTemplateCategories()
        ->GetIdTemplateGenerator(CPI::ID_TEMPLATE_AUTO_POINTS)
        ->SetNewId(L"ABCDEFGHIJKLMN98");
    const auto beeps = listen(m_poSurvey->getSubjectAutoLoggingBeep(MDB_RECORDER_CONFIG));
    m_poSurvey->startAutoLogging(MDB_RECORDER_CONFIG);
    receiver().walk(100, 0);
    UTL::ClockC::Advance(4 * SECOND);
    EXPECT_EQ(*beeps, (std::vector{1, 1, 4, 4}));
}

// Follows the data, the messages and the observations of the reference station from before the
// corrections until the sky above the rover is closed.
TEST_F(ReceiverTest, StationTellsOfItselfWhileItsCorrectionsCome)
{
    CDV::REL::RefStationDataT data;
    SDI::PositionC position;
    // Filled beforehand, so that the later check can tell an emptied buffer from an untouched one.
    char message[20] = "old";
    EXPECT_EQ(m_poStatus->getRefStationData(position, data), CPI::RC_NA);
    const auto stations = listen(m_poStatus->getRefStationDataSubject());
    switchOnCorrections();
    UTL::ClockC::Advance(3 * SECOND);
    // One event in three seconds: the data are announced when they are new, not with each
    // correction.
    EXPECT_EQ(*stations, std::vector{0});
    ASSERT_EQ(m_poStatus->getRefStationData(position, data), RC_OK);
    EXPECT_EQ(data.id, 12);
    // The coordinates are counted from the centre of the Earth, so their length is about its
    // radius, give or take two kilometres.
    EXPECT_NEAR(std::hypot(data.x, data.y, data.z), 6.366e6, 2e3);
    // Set up anew under its old number.
    receiver().corrections().stations[0].place.height += 1;
    UTL::ClockC::Advance(3 * SECOND);
    EXPECT_EQ(*stations, (std::vector{0, 0}));

    EXPECT_EQ(m_poStatus->getRtmeInInformationMessage(message, sizeof message), CPI::RC_NA);
    EXPECT_STREQ(message, "");
    std::vector<std::string> heard;
    // The message is fetched inside the handler. Two are sent in a row, and each has to be
    // readable when its own event arrives.
    const auto connection = m_poStatus->getRtkInfoMsgSubject()->connect([&](auto...) {
        EXPECT_EQ(m_poStatus->getRtmeInInformationMessage(message, sizeof message), RC_OK);
        heard.push_back(message);
    });
    receiver().corrections().send("Maintenance from 12:00 to 13:00");
    receiver().corrections().send("Back at 13:00");
    // No time passes; the call just lets the waiting events be delivered.
    UTL::ClockC::Advance(0);
    // The buffer has 20 characters, so 19 of the first message and the terminator fit. The cut is
    // not an error: the call still returns RC_OK.
    EXPECT_EQ(heard, (std::vector<std::string>{"Maintenance from 12", "Back at 13:00"}));

    CDV::REL::RtmeInObservationDataT observations;
    ASSERT_EQ(m_poStatus->getCurrentRtmeInObservation(observations), RC_OK);
    EXPECT_EQ(observations.counts[0], m_poStatus->getNumSatsUsedFreqGroup(0, 0));
    // The last used satellite serves as the example for the rest of the test.
    const CDV::REL::RtmeObservationT& last = observations.gps[observations.counts[0] - 1];
    ASSERT_NE(last.satellite, 0);

    // What hides the satellites here does not hide them there.
    receiver().blockSky(0, 2 * std::numbers::pi, std::numbers::pi / 2);
    UTL::ClockC::Advance(SECOND);
    CSC::SatelliteStatusT status;
    ASSERT_EQ(m_poStatus->getSatelliteStatus(status), RC_OK);
    EXPECT_EQ(status.GetSatStat(0, last.satellite, 0)->rover[0], 0);
    // The station's own signal is still there while that of the rover is 0, so the two must be
    // kept apart in the status.
    EXPECT_GT(status.GetSatStat(0, last.satellite, 0)->reference[0], 0);
    ASSERT_EQ(m_poStatus->getCurrentRtmeInObservation(observations), RC_OK);
    EXPECT_GT(observations.counts[0], 0);
}

// Two sources tell which satellites are used, the status and the measurement data of a position.
// They have to agree for each of the 32 numbers.
TEST_F(ReceiverTest, SatelliteStatusShowsWhatIsUsed)
{
    UTL::ClockC::Advance(SECOND);
    CSC::SatelliteStatusT status;
    POS::PositionC position;
    POS::GPSMeasDataC data;
    ASSERT_EQ(m_poStatus->getSatelliteStatus(status), RC_OK);
    ASSERT_EQ(m_poStatus->getPosition(m_poStatus->getPositionHandleLast(0), position, data), RC_OK);
    for (int number = 1; number <= 32; ++number) {
        const CSC::SatStatT* satellite = status.GetSatStat(0, number, 0);
        const bool used = satellite->flags & CSC::SatStatT::USED;
        // Bit n stands for satellite n, so bit 0 is skipped. The shift binds before the &, which
        // leaves 0 or 1 to compare with the flag.
        EXPECT_EQ(data.GetBitFieldUsedSats(0, 0) >> number & 1, used) << number;
        EXPECT_EQ(satellite->rover[0] > 0, used) << number;
    }
    // There is no such entry for system 3, and the answer is a null pointer, so callers with an
    // open choice of system have to check it.
    EXPECT_EQ(status.GetSatStat(3, 1, 0), nullptr);
}

// After the step back the last corrections seem to lie an hour ahead. An age reckoned from them is
// negative until new ones come, and that must not stop the solution.
TEST_F(ReceiverTest, CorrectionsGoOnAfterTheClockWasSetBack)
{
    switchOnCorrections();
    UTL::ClockC::Advance(30 * SECOND);
    EXPECT_EQ(lastPosition().GetCoordinateSubClass(), SDI::PositionC::SUBCLASS_GNSS_FIXED);
    UTL::ClockC::Set(UTL::ClockC::Now() - 3600 * SECOND);
    // Thirty seconds would be enough to fix the solution from the beginning, so it may start again
    // but must not stay away.
    UTL::ClockC::Advance(30 * SECOND);
    EXPECT_EQ(lastPosition().GetCoordinateSubClass(), SDI::PositionC::SUBCLASS_GNSS_FIXED);
}

// Checks which of several stations is listened to, by acceptance mode and chosen number.
TEST_F(ReceiverTest, OnlyTheChosenStationOrTheFirstHeardIsTaken)
{
    using ItemT = CCF::RtmeInConfigItemC;
    switchOnCorrections();
    auto& corrections = receiver().corrections();
    // Activates a mode and a number, waits, and returns the id of the station in use, or 0 for
    // none.
    const auto take = [&](int acceptance, int chosen) {
        CCF::RtmeInConfigC input;
        input.get();
        input.items[0].referenceAcceptance = std::uint8_t(acceptance);
        input.items[0].stationId16 = std::uint16_t(chosen);
        input.activate(true);
        // Longer than the ten seconds for which a solution outlasts its corrections.
        UTL::ClockC::Advance(12 * SECOND);
        return corrections.station() ? corrections.station()->id : 0;
    };
    EXPECT_EQ(take(ItemT::ACCEPT_USERDEF, 999), 0);
    // In this mode the chosen number plays no part: 999 is set and station 12 is taken.
    EXPECT_EQ(take(ItemT::ACCEPT_1ST, 999), 12);
    SIM::ReferenceStationT other = corrections.stations.front();
    other.id = 999;
    // Placed in front of station 12. The next step still expects 12: the station that was heard
    // first is kept, wherever it stands in the list.
    corrections.stations.insert(corrections.stations.begin(), other);
    EXPECT_EQ(take(ItemT::ACCEPT_1ST, 999), 12);
    EXPECT_EQ(take(ItemT::ACCEPT_USERDEF, 999), 999);
    EXPECT_EQ(take(ItemT::ACCEPT_USERDEF, 12), 12);
}

// First asks a caster without the password, then with it. Without it neither the table nor
// corrections may come.
TEST_F(ReceiverTest, CasterGivesItsTableAndCorrectionsOnlyToItsUsers)
{
    auto* configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    std::vector<CDV::REL::NtripSourceT> sources;
    CCF::NetConfigC network;
    network.get();
    network.ports[0].hostName = L"Host";
    network.activate(true);
    const auto net = configurator->getDeviceCollection()->getNetPortDevice(1);
    // Connects and waits six seconds, time for the connection and for the first corrections.
    const auto connect = [&] {
        EXPECT_EQ(dynamic_cast<CCF::ITF::CnnctDevProxyC&>(*net).connect(), RC_OK);
        UTL::ClockC::Advance(6 * SECOND);
    };
    const auto port = std::uint8_t(net->getPortNum());
    switchOnCorrections(port);
    CCF::NtripConfigC casters;
    // The access data are filed under the port number, the same one that the corrections are
    // switched on for. The reference points into casters, so later edits go out with its next
    // activate().
    CCF::NtripConfigItemC& access = casters[port];
    access.casterType = CCF::NtripConfigItemC::CASTER_CLIENT;
    std::strcpy(access.userId, "rover");
    std::strcpy(access.mountpoint, "BASE");
    casters.activate(true);
    EXPECT_NE(configurator->requestNtripSourceTable(sources), RC_OK);
    connect();
    // Connected but not let in: the position is still without corrections.
    EXPECT_EQ(solution(), SDI::PositionC::SUBCLASS_NONE);

    std::strcpy(access.password, "rover");
    casters.activate(true);
    ASSERT_EQ(configurator->requestNtripSourceTable(sources), RC_OK);
    ASSERT_EQ(sources.size(), 1u);
    EXPECT_STREQ(sources[0].mountpoint, "BASE");
    EXPECT_EQ(sources[0].authentication, 'B');
    connect();
    // With the password the same steps lead to a code solution.
    EXPECT_EQ(solution(), SDI::PositionC::SUBCLASS_GNSS_CODE);
}

// The caster settings on this port have no user and no mount point. The port needs no connection,
// so they must not hold the corrections back.
TEST_F(ReceiverTest, RadioGivesCorrectionsAlsoWhereACasterWouldNot)
{
    CCF::NtripConfigC casters;
    casters[SERIAL_PORT].casterType = CCF::NtripConfigItemC::CASTER_CLIENT;
    casters.activate(true);
    switchOnCorrections();
    UTL::ClockC::Advance(SECOND);
    EXPECT_EQ(solution(), SDI::PositionC::SUBCLASS_GNSS_CODE);
}

TEST_F(ReceiverTest, SourceTableOfAStrangerStaysWithinItsFields)
{
    // Mixes line ends, an entry of another kind, a field of 5000 characters and an entry with
    // nothing in it.
    const auto sources =
        CDV::REL::ReadSourceTable("CAS;x\r\nSTR;" + std::string(5000, 'm') + ";id\nSTR;\nENDSOURCETABLE");
    // The two STR lines count, the empty one included; the CAS line and the end mark do not.
    ASSERT_EQ(sources.size(), 2u);
    // Cut to 36 characters. The identifier after it is still read properly, so the rest of the
    // long field did not spill into it.
    EXPECT_EQ(sources[0].mountpoint, std::string(36, 'm'));
    EXPECT_STREQ(sources[0].identifier, "id");
    // The line ends before this field, which then has its default.
    EXPECT_EQ(sources[0].fee, 'N');
}

// Scans for one second and expects one entry for each of the two stations.
TEST_F(ReceiverTest, ScanHearsTheStationsNearby)
{
    auto* configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    const auto heard = listen(configurator->getRtmeScanController()->getRtmeInScanInfoSubject());
    receiver().corrections().stations.resize(2);
    configurator->startRealtimeScanController(SERIAL_PORT);
    UTL::ClockC::Advance(SECOND);
    configurator->stopRealtimeScanController();
    // One more second after the stop, in which no further station may be announced.
    UTL::ClockC::Advance(SECOND);
    EXPECT_EQ(*heard, (std::vector{0, 1}));
    // The call is given no length, so the array needs room for the greatest number of stations.
    CDV::REL::RtmeInScanInfoT list[CDV::REL::ScanControllerC::STATIONS_MAX];
    std::uint8_t count = 0;
    configurator->getRtmeScanController()->getRtmeInScanInfoList(list, count);
    EXPECT_EQ(count, 2);
    EXPECT_EQ(list[0].stationId, 12);
}

}  // namespace
