/*
 * Checks that measured points turn, move and scale when the setup they were measured from gets its
 * orientation later. The fixture builds a station whose backsight has no coordinates and some
 * points taken from it; a test then supplies the backsight, answers the question that follows, and
 * compares the new coordinates with values worked out by hand. Further stations, averages,
 * levelled points and offset points hang on that first setup and have to follow it. The helpers
 * work on the current setup, so the order in which a test calls them decides which station a
 * measurement belongs to.
 */
#include "PointTest.h"

#include "Framework/FWK_ChildrenCommand.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_MeasResults.h"
#include "Points/FWK_SetupFeatureUpdate.h"
#include "Points/FWK_SetupUpdateHelper.h"
#include "Points/FWK_UnknownBsPoint.h"

#include "GUI_Edit.h"
#include "UTL_Files.h"

#include <cmath>
#include <numbers>

namespace FWK {

namespace {

// Angles are in radians, clockwise from north: 2 * EAST is south and 4 * EAST a full circle.
constexpr double EAST = std::numbers::pi / 2;
constexpr unsigned long TPS_SURVEY = 10002;
constexpr unsigned long SETUP_PROGRAM = 10070;

/** The total station as its own applications would answer for it. */
struct InstrumentT {
    ODM::DbOptoInstrumentSetupRefC setup;
    SDI::OptoSetupDataC data;
} s_instrument;

class TotalStationC : public ChildrenCommandC {
public:
    long Execute() override { return 0; }
    ODM::DbOptoInstrumentSetupRefC GetOptoInstrumentSetupRef() override { return s_instrument.setup; }
    SDI::OptoSetupDataC GetSystemRamSetupData() override { return s_instrument.data; }
    // Writes back to the shared data, so a test can see whether a correction has reached the
    // instrument and not just the job.
    void SetSystemRamSetupData(const SDI::OptoSetupDataC& data) override { s_instrument.data = data; }
};

}  // namespace

/**
 * The instrument stands at 100, 100 and has aimed at "B" with the circle at 0, when nobody knew where "B" is.
 * From there it has measured "M1" and "M2" ahead, as if the circle showed north.
 */
class SetupTest : public PointTest {
protected:
    SetupTest() : PointTest(SIM::EDITION_TOTAL_STATION)
    {
        const auto station = addPoint(L"S", grid(100, 100), PositionC::CLASS_CONTROL);
        write([&] {
            SDI::OptoSetupDataC data;
            // This method marks the setup as one whose orientation is still open.
            data.SetSetupMethod(SDI::OptoSetupDataC::SETUP_UNKNOWN_BACKSIGHT);
            setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(job);
            setup->SetOptoSetupData(data);
            setup->SetStationTechPoint(station);
            s_instrument = {setup, data};
            // Has to come after the setup is created, because run() ties the application to the
            // current one.
            survey = run(TPS_SURVEY);
        });
        // "B" gets an empty position and distance 0, so just a direction is known. It belongs to a
        // setup program, not to the survey that holds the other points.
        backsight = measure(addPoint(L"B", {}), 0, run(SETUP_PROGRAM));
        write([this] { backsight->ModifyStatus(ODM::DbTechnicalPointC::ST_UnknownBacksight, 0); });
        first = measure(addPoint(L"M1", grid(110, 100)), 10, survey);
        second = measure(addPoint(L"M2", grid(120, 100)), 20, survey);
        // Two metres to the right of the way from one to the other.
        PositionC beside = grid(120, 102);
        beside.SetCoordinateSourcePos(PositionC::SOURCE_TPS_OFFSET_1);
        offset = addPoint(L"M2R", beside);
        write([this] {
            // The offset point has no measurement of its own. This result ties it to the survey
            // application, and through that to the setup.
            auto* result = ODM::DbPointResultC::CreatePointResult(job);
            result->SetTechnicalPoint(offset);
            result->SetApplication(survey);
        });
    }
    ~SetupTest() override
    {
        // The references are static and would otherwise outlive the fixture's job.
        s_instrument = {};
        UnknownBsPointCheckManagerC::CleanUp();
    }

    // Belongs to the setup that is current at the time of the call, so after moveOn() a new
    // application is needed for the new station.
    ODM::DbApplicationRefC run(unsigned long number)
    {
        ODM::DbApplicationRefC application;
        write([&] {
            application = ODM::DbApplicationC::CreateApplication(job, L"", 0, number);
            application->SetInstrumentSetup(setup);
        });
        return application;
    }

    /** The point is what the measurement from the setup gave. */
    ODM::DbTechnicalPointRefC measure(const ODM::DbTechnicalPointRefC& point, double distance,
                                      const ODM::DbApplicationRefC& application)
    {
        write([&] {
            SDI::OptoMeasDataC data;
            data.SetHorizontalDistance(distance);
            if (distance > 0) {
                data.SetMeasurementStatus(SDI::OptoMeasDataC::HAS_HORIZONTAL_DISTANCE |
                                          SDI::OptoMeasDataC::HAS_HEIGHT_DIFF);
            } else {
                // The same direction in the second face
                data.SetFaceKind(SDI::OptoMeasDataC::FACE_2);
                // Half a circle in the second face is the same direction as 0 in the first, so
                // code that ignores the face would turn everything the wrong way round.
                data.SetHorizontalAngle(2 * EAST);
            }
            auto* measurement = ODM::DbOptoMeasurementC::CreateOptoMeasurement(job);
            measurement->SetOptoMeasData(data);
            measurement->SetApplication(application);
            measurement->SetOptoInstrumentSetup(setup);
            measurement->SetResultTechPoint(point);
            point->SetCreatorApplication(application);
        });
        return point;
    }

    /** One more point of the id. */
    ODM::DbTechnicalPointRefC repeat(const ODM::DbTechnicalPointRefC& point, const PositionC& position)
    {
        ODM::DbTechnicalPointRefC further;
        write([&] {
            further = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            further->SetAbstractPoint(point->GetAbstractPoint());
            further->SetPosition(position);
            further->SetCoordinateClass(PositionC::CLASS_MEASURED);
        });
        return further;
    }

    /** The next station of a traverse. */
    void moveOn(const ODM::DbTechnicalPointRefC& station, const ODM::DbTechnicalPointRefC& back,
                double azimuth)
    {
        write([&] {
            SDI::OptoSetupDataC data;
            data.SetDeltaAzimuthCorrection(azimuth);
            setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(job);
            setup->SetOptoSetupData(data);
            setup->SetStationTechPoint(station);
            setup->SetBackSideTechPoint(back);
        });
    }

    /** "B" gets its coordinates, and the check is due. */
    void locateBacksight(const PositionC& position)
    {
        DBCommonFunctionsC::CheckUnknownBacksightPoint(job, repeat(backsight, position), false);
    }
    void locateBacksight(const PositionC& position, int key)
    {
        // The reply is laid ready before the check that asks for it; Settle() then lets the
        // pending work finish before the test looks at the points.
        answer(key);
        locateBacksight(position);
        OBS::Settle();
    }

    static void expectAt(const ODM::DbTechnicalPointRefC& point, double north, double east,
                         double height = 100)
    {
        // Ord1 is north, Ord2 east and Ord3 the height.
        const PositionC position = point->GetPosition();
        EXPECT_NEAR(position.GetOrd1(), north, 1e-6) << point->GetAbstractPoint()->GetPointId().ToNarrow();
        EXPECT_NEAR(position.GetOrd2(), east, 1e-6) << point->GetAbstractPoint()->GetPointId().ToNarrow();
        EXPECT_NEAR(position.GetOrd3(), height, 1e-6);
    }

    static constexpr int YES = 4;
    static constexpr int SHOW = 5;
    static constexpr int NO = 6;

    // A member, so that it exists before the constructor body runs and as long as the fixture
    // does.
    const CommandFactoryC<TotalStationC, CMD_CHILDREN, 0, 65535, 65535> m_oFactory;
    ODM::DbOptoInstrumentSetupRefC setup;
    ODM::DbApplicationRefC survey;
    ODM::DbTechnicalPointRefC backsight;
    ODM::DbTechnicalPointRefC first;
    ODM::DbTechnicalPointRefC second;
    ODM::DbTechnicalPointRefC offset;
};

TEST_F(SetupTest, KnownBacksightTurnsAllThatWasMeasured)
{
    // Its points were chosen later, from the list.
    const auto chosen = addLine(L"Chosen");
    LinesAreasManagerC::AddPointToLine(first, chosen, job, false);
    LinesAreasManagerC::AddPointToLine(second, chosen, job, false);
    // Exists from here on, so "Chosen" got its points without it and "Kerb" gets them with it.
    // Both must follow the turn.
    const SetupFeatureUpdateHelperC marks;
    const auto line = addLine(L"Kerb");
    open().OpenLine(line);
    LinesAreasManagerC::AddPointToLine(first, line, job, false);
    LinesAreasManagerC::AddPointToLine(second, line, job, false);
    // A second measurement of "M1" at the same place gives the average two points to be formed
    // from. It has to turn with them.
    measure(repeat(first, first->GetPosition()), 10, survey);
    AverageHelperC average;
    average.SetDatabase(job);
    average.SetPointId(L"M1");
    average.UpdateAverage();

    // Towards the east, and once more after a better measurement of "B": towards the south.
    locateBacksight(grid(100, 500), YES);
    // "M2" was 20 m north of the station and is now 20 m east of it. Right of an eastward way is
    // south, so the offset point goes to 98.
    expectAt(second, 100, 120);
    expectAt(offset, 98, 120);
    // The points already face east, so this must turn them by a further quarter and not by the
    // full half circle. Right of a southward way is west, hence 98 for the east of the offset
    // point.
    locateBacksight(grid(-300, 100), YES);
    expectAt(first, 90, 100);
    expectAt(second, 80, 100);
    expectAt(offset, 80, 98);
    expectAt(average.GetAveragePoint(), 90, 100);
    for (const auto& feature : {line, chosen})
        EXPECT_NEAR(feature->GetGeometry()->vertices().back().GetY(), 80, 1e-6)
            << feature->GetFeatureId().ToNarrow();
    // The job and the instrument must hold the same correction, or the next measurement would be
    // oriented differently from the stored ones.
    EXPECT_NEAR(setup->GetOptoSetupData().GetDeltaAzimuthCorrection(), 2 * EAST, 1e-9);
    EXPECT_NEAR(s_instrument.data.GetDeltaAzimuthCorrection(), 2 * EAST, 1e-9);
}

TEST_F(SetupTest, AllSetupsOfABacksightAreOrientedOrNone)
{
    const auto earlier = setup;
    write([&] {
        // A second setup on the same station, with a sighting of "B" of its own that waits for
        // coordinates as well.
        setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(job);
        setup->SetOptoSetupData(earlier->GetOptoSetupData());
        setup->SetStationTechPoint(earlier->GetStationTechPoint());
    });
    const auto again = measure(repeat(backsight, {}), 0, run(SETUP_PROGRAM));
    write([&] { again->ModifyStatus(ODM::DbTechnicalPointC::ST_UnknownBacksight, 0); });
    const auto known = repeat(backsight, grid(100, 500));
    const auto correctionOf = [](const ODM::DbOptoInstrumentSetupRefC& oriented) {
        return oriented->GetOptoSetupData().GetDeltaAzimuthCorrection();
    };
    refuseEachWrite([&] {
        answer(YES);
        answer(1);
        DBCommonFunctionsC::CheckUnknownBacksightPoint(job, known, false);
        OBS::Settle();
        // Whichever write was refused, both setups must agree: either both have the correction or
        // neither has. One turned without the other would leave the job half oriented.
        ASSERT_EQ(correctionOf(setup), correctionOf(earlier));
    });
    // In the end the correction has to get through, so refusing it for good would not pass.
    EXPECT_NEAR(correctionOf(setup), EAST, 1e-9);
}

TEST_F(SetupTest, TraverseFollowsItsFirstSetup)
{
    // Each one looks back and measures a point on the way.
    const auto station = setup->GetStationTechPoint();
    // From "M2" the first station lies south, so circle 0 means 2 * EAST here, and 15 m that way
    // leads from 120 to 105.
    moveOn(second, station, 2 * EAST);
    const auto third = measure(addPoint(L"T", grid(105, 100)), 15, run(TPS_SURVEY));
    // From "T" the way back to "M2" is north, so the correction is 0 and 7 m lead from 105 to 112.
    moveOn(third, second, 0);
    const auto fourth = measure(addPoint(L"U", grid(112, 100)), 7, run(TPS_SURVEY));

    // The second round gives the same coordinates for "B" again and must change nothing:
    // corrections may not add up.
    for (const bool again : {false, true}) {
        SCOPED_TRACE(again);
        locateBacksight(grid(100, 500), YES);
        expectAt(second, 100, 120);
        expectAt(third, 100, 105);
        expectAt(fourth, 100, 112);
    }
    // Compared modulo a full circle, since a correction of EAST plus 4 * EAST is the same
    // direction.
    EXPECT_NEAR(std::remainder(setup->GetOptoSetupData().GetDeltaAzimuthCorrection() - EAST, 4 * EAST), 0,
                1e-9);
}

TEST_F(SetupTest, LongTraverseFollowsAtOnce)
{
    constexpr int STATIONS = 25;
    auto back = setup->GetStationTechPoint();
    auto station = second;
    for (int i = 1; i <= STATIONS; ++i) {
        // Each station looks back to the one before, so the last point is right only if the turn
        // passes through all 25 setups in order.
        moveOn(station, back, 0);
        back = station;
        station = measure(addPoint(StringC().Format(L"T%d", i), grid(120 + 5 * i, 100)), 5, run(TPS_SURVEY));
    }
    locateBacksight(grid(100, 500), YES);
    // The last point lay at 120 + 5 * 25 = 245 north and must now lie at 245 east, after a single
    // check.
    expectAt(station, 100, 120 + 5 * STATIONS);
}

TEST_F(SetupTest, SetupTurnsToABacksightThatWasMeasuredLater)
{
    const auto start = setup->GetStationTechPoint();
    moveOn(second, start, 0);
    const auto turning = setup;
    const auto ahead = measure(addPoint(L"T", grid(130, 100)), 10, run(TPS_SURVEY));
    moveOn(start, second, 0);
    const auto late = measure(addPoint(L"U", grid(140, 100)), 40, run(TPS_SURVEY));
    // The earlier setup now depends on a point measured from a later one. Going through the setups
    // in order of creation would turn "T" by a backsight that has not moved yet.
    write([&] { turning->SetBackSideTechPoint(late); });
    locateBacksight(grid(100, 500), YES);
    // "U" is 40 m from the first station, and "T" 10 m beyond "M2", which itself goes to 120 east.
    expectAt(late, 100, 140);
    expectAt(ahead, 100, 130);
}

TEST_F(SetupTest, TraverseFollowsThroughADeletedMeasurement)
{
    // The backsight was measured again from the setup that it orients.
    moveOn(setup->GetStationTechPoint(), second, 0);
    const auto again = measure(repeat(second, second->GetPosition()), 20, run(TPS_SURVEY));
    const auto last = measure(addPoint(L"T", grid(130, 100)), 30, run(TPS_SURVEY));
    // What is left of "M2" was measured from the very setup that looks back to it. The turn must
    // still get past this circle and reach the points taken there.
    EXPECT_EQ(DBCommonFunctionsC::DeleteTechPoint(job, second, false), DBCommonFunctionsC::OD_Deleted);
    locateBacksight(grid(100, 500), YES);
    expectAt(again, 100, 120);
    expectAt(last, 100, 130);
}

TEST_F(SetupTest, InstrumentOnAMeanStandsOnTheMeasurementThatIsLeft)
{
    // Gives the id two measurements, so that there is an average to stand on.
    const auto wrong = repeat(first, first->GetPosition());
    AverageHelperC average;
    average.SetDatabase(job);
    average.SetPointId(L"M1");
    average.UpdateAverage();
    write([&] {
        setup->SetStationTechPoint(average.GetAveragePoint());
        setup->SetBackSideTechPoint(average.GetAveragePoint());
        // Only marks the measurement as deleted. The average goes in the update that follows, and
        // the setup must not be left pointing to it.
        wrong->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
    });
    average.UpdateAverage();
    EXPECT_TRUE(average.GetAveragePoint().IsNull());
    // With one measurement left there is no average, yet the setup stays in force and both of its
    // references go over to that measurement.
    EXPECT_EQ(SetupInForce(job), setup);
    EXPECT_EQ(setup->GetStationTechPoint(), first);
    EXPECT_EQ(setup->GetBackSideTechPoint(), first);
}

TEST_F(SetupTest, InstrumentOnALevelledPointKeepsItsPlace)
{
    // Tried once with the levelled point as station, on "M1", and once as backsight, on "M2".
    for (const bool isStation : {true, false}) {
        const auto measured = isStation ? first : second;
        ODM::DbTechnicalPointRefC levelled;
        write([&] {
            // Starts with plan coordinates 0, 0; LetHeightFollow() takes them from the measured
            // point of the same id, which gives 110 or 120 north.
            levelled = repeat(measured, {{4, 1, 2}, {0, 0, 100}});
            levelled->SetCoordinateClass(PositionC::CLASS_CONTROL);
            LetHeightFollow(levelled, job);
        });
        moveOn(isStation ? levelled : second, isStation ? second : levelled, 0);
        EXPECT_EQ(DBCommonFunctionsC::DeleteTechPoint(job, measured, false), DBCommonFunctionsC::OD_Deleted);
        // Its source is deleted, but a point that a setup uses must keep the plan coordinates it
        // had.
        expectAt(levelled, isStation ? 110 : 120, 100);
    }
}

TEST_F(SetupTest, ALevelledStationStaysWhereItIsWhateverIsMeasuredFromIt)
{
    ODM::DbTechnicalPointRefC levelled;
    // Captures the reference variable itself, so it can be defined before the levelled point
    // exists.
    const auto follow = [&] { write([&] { LetHeightFollow(levelled, job); }); };
    levelled = repeat(first, {{4, 1, 2}, {0, 0, 100}});
    write([&] { levelled->SetCoordinateClass(PositionC::CLASS_CONTROL); });
    follow();
    moveOn(levelled, second, 0);
    // The next point is stored under its id, by a slip.
    measure(repeat(first, grid(160, 100)), 50, run(TPS_SURVEY));
    follow();
    expectAt(levelled, 110, 100);
    // Nothing ties this one to the levelled station, so it counts as a newer place and the station
    // follows it by 1 cm.
    repeat(first, grid(110.01, 100));
    follow();
    expectAt(levelled, 110.01, 100);
}

TEST_F(SetupTest, ALevelledBacksightLiesWhereItIsMeasuredLater)
{
    const auto levelled = repeat(backsight, {{4, 1, 2}, {0, 0, 100}});
    // The id now has two other points, the sighting without coordinates and this one. The levelled
    // point has to take its place from this one.
    repeat(backsight, grid(100, 500));
    write([&] {
        levelled->SetCoordinateClass(PositionC::CLASS_CONTROL);
        LetHeightFollow(levelled, job);
    });
    expectAt(levelled, 100, 500);
}

TEST_F(SetupTest, CoordinatesTypedAtTheBacksightItselfCount)
{
    // Also when its distance was measured, which would place it elsewhere.
    measure(backsight, 300, run(SETUP_PROGRAM));
    write([this] { backsight->SetPosition(grid(100, 500)); });
    answer(YES);
    // Called directly, because locateBacksight() would add a further point of the id instead of
    // using the one that was edited.
    DBCommonFunctionsC::CheckUnknownBacksightPoint(job, backsight, false);
    OBS::Settle();
    expectAt(first, 100, 110);
    expectAt(backsight, 100, 500);
}

TEST_F(SetupTest, OffsetPointTurnsWithASinglePoint)
{
    write([this] {
        const ODM::DbOptoMeasTechPointFilterC ofFirst(first);
        // Detaches "M1" from its measurement, so "M2" is the one measured point left in the
        // survey. The offset point must turn by that point alone.
        ODM::DbOptoMeasurementExtentC(job).SelectElement(&ofFirst)->SetResultTechPoint({});
    });
    locateBacksight(grid(100, 500), YES);
    expectAt(second, 100, 120);
    expectAt(offset, 98, 120);
}

TEST_F(SetupTest, SetupsCanBeSeenBeforeTheyAreCorrected)
{
    // After a refusal the points stay put and the setup goes on waiting, so the next call can ask
    // again.
    locateBacksight(grid(100, 500), NO);
    expectAt(first, 110, 100);

    locateBacksight(grid(100, 500), SHOW);
    ASSERT_TRUE(driver.Screen().list);
    EXPECT_EQ(driver.Screen().list->rows.size(), 1U);
    EXPECT_EQ(driver.Screen().list->rows[0].cells[0].text, L"S");

    // On the map an arrow leads to the point, and a dashed one where the circle says it is.
    driver.F(6);
    const auto map = driver.Screen().drawings;
    ASSERT_EQ(map.size(), 1U);
    int dashed = 0;
    int solid = 0;
    std::set<StringC> texts;
    for (const auto& stroke : map[0].strokes) {
        constexpr size_t SHAFT = 2;
        // A line of exactly two points counts as the shaft of an arrow; strokes with more points
        // are left out of the count.
        if (stroke.kind == GUI::ScreenT::StrokeT::LINE && stroke.points.size() == SHAFT)
            ++(stroke.pattern ? dashed : solid);
        else if (stroke.kind == GUI::ScreenT::StrokeT::TEXT)
            texts.insert(stroke.text);
    }
    EXPECT_EQ(dashed, 1);
    EXPECT_EQ(solid, 1);
    EXPECT_TRUE(texts.contains(L"S") && texts.contains(L"B"));
    driver.F(6);
    // Laid ready before the key that starts the correction, since the question comes while that
    // key is handled.
    answer(YES);
    driver.F(1);
    expectAt(first, 100, 110);
    EXPECT_FALSE(driver.Screen().list);
}

TEST_F(SetupTest, StoredPointsBelongToTheSetupAndOrientIt)
{
    const UTL::RefPtrC<SurveyModelC> model(new SurveyModelC);
    MeasResultsC results;
    results.SetModel(model.get());
    model->SetPointId(L"P");
    model->SetPosition(grid(130, 100));
    // No application is given, so the stored point has to find its way to the current setup by
    // itself.
    ASSERT_TRUE(results.Store());
    EXPECT_TRUE(results.GetTechPointRef()->GetStatus() & 0x200) << "it waits for the backsight, too";

    model->SetPointId(L"B");
    PositionC position = grid(100, 500);
    position.SetCoordinateClass(PositionC::CLASS_MEASURED);
    model->SetPosition(position);
    answer(YES);
    // Storing "B" with coordinates is enough to bring the check; nothing here calls it directly.
    EXPECT_TRUE(results.Store());
    OBS::Settle();
    expectAt(first, 100, 110);
}

TEST_F(SetupTest, BacksightIsNoPlaceUntilAnotherMeasurementGivesOne)
{
    write([this] {
        job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits);
        // 500 m north of the station, which is where the circle puts "B" while it is taken to show
        // north. This place follows from the missing orientation and cannot supply it.
        PositionC place = grid(600, 100);
        place.SetCoordinateClass(PositionC::CLASS_MEASURED);
        backsight->SetPosition(place);
    });
    const auto store = [](const ODM::DbApplicationRefC& application, const PositionC& measured) {
        const UTL::RefPtrC<SurveyModelC> model(new SurveyModelC);
        MeasResultsC results;
        results.SetModel(model.get());
        results.SetPointAveragingAllowed(true);
        results.SetApplication(application);
        model->SetPointId(L"B");
        // Copied, because the class has to be set and the argument is constant.
        PositionC position = measured;
        position.SetCoordinateClass(PositionC::CLASS_MEASURED);
        model->SetPosition(position);
        EXPECT_TRUE(results.Store());
        OBS::Settle();
    };
    // The same place from the same setup says nothing new about the direction, so no question may
    // come.
    EXPECT_TRUE(told(0, [&] { store(survey, grid(600, 100)); }).empty()) << "once more from the same setup";
    answer(YES);
    // Without that application the coordinates count as independent, and the survey turns to the
    // east.
    store({}, grid(100, 500));
    expectAt(first, 100, 110);
}

TEST_F(SetupTest, CheckWaitsForTheLastLock)
{
    UnknownBsPointCheckLockC editing;
    UnknownBsPointCheckLockC measuring;
    editing.Activate();
    measuring.Activate();
    locateBacksight(grid(100, 500));
    // One lock is still active, so the check must stay quiet. No reply is laid ready yet either.
    editing.Deactivate();
    OBS::Settle();
    unsigned long question = 0;
    // Laid ready only now, so the number it notes belongs to a question asked after the second
    // lock was released.
    answer(NO, &question);
    measuring.Deactivate();
    OBS::Settle();
    EXPECT_EQ(question, 1100U);
}

TEST_F(SetupTest, IdForWhichSetupsWaitIsTakenOnlyWhenTheUserSaysSo)
{
    // "M1" has coordinates, so the answer is yes without a question. For "B" the result is
    // whatever the user chose.
    EXPECT_TRUE(UnknownBsPointControllerC::CheckUnknownBsPointExists(L"M1"));
    for (const bool says : {false, true}) {
        unsigned long question = 0;
        answer(says ? YES : NO, &question);
        EXPECT_EQ(UnknownBsPointControllerC::CheckUnknownBsPointExists(L"B"), says);
        EXPECT_EQ(question, MSG_POINT_EXISTS_GO_ON);
    }
}

TEST_F(SetupTest, ResectionScalesAndTurns)
{
    // What setup programs measure keeps its angle.
    constexpr unsigned long TARGETS_OF_SETUP = 10071;
    measure(addPoint(L"T", grid(250, 100)), 150, run(TARGETS_OF_SETUP));
    SDI::OptoCorrectionDataC corrections;
    // The three parts add up to 700 + 400 - 100 = 1000 ppm, so 10 m become 10.01 m and 20 m become
    // 20.02 m.
    corrections.SetIndividualPPM(700);
    corrections.SetProjectionPPM(400);
    corrections.SetHeightReductionPPM(-100);
    ResectionUpdaterC updater(job, setup);
    PositionC station = grid(200, 100);
    // Raises the station from 100 to 103, so the points measured from it must rise by 3 as well.
    station.SetCoords({200, 100, 103});
    updater.SetUpdateParameter(station, EAST);
    // The corrections are not stored in the job yet. The update refuses to run and leaves the
    // points where they are.
    EXPECT_EQ(updater.UpdateSetup({}, corrections), SetupUpdateHelperC::RES_Failed) << "not on record";
    expectAt(first, 110, 100);

    constexpr float WARM = 12;
    SDI::OptoCorrectionDataC air;
    air.SetAtmoshericPPM(WARM);
    write([&] {
        ODM::DbOptoCorrectionC::CreateOptoCorrection(job)->SetOptoCorrectionData(corrections);
        auto* former = ODM::DbOptoCorrectionC::CreateOptoCorrection(job);
        former->SetOptoCorrectionData(air);
        ODM::DbOptoMeasurementIteratorC measurement;
        const ODM::DbOptoMeasurementExtentC all(job);
        // Every measurement gets the former correction, whose air value has to survive the update.
        for (all.SetupIterator(measurement); measurement.Not_done(); measurement.Advance())
            measurement.GetElement()->SetOptoCorrection(former);
    });
    // With the storage full the update cannot be written, so it must fail as a whole and move
    // nothing. The same updater then succeeds once there is room again.
    UTL::SetStorageState([](const std::string&, std::uint64_t) { return UTL::STORAGE_FULL; });
    answer(1);
    EXPECT_EQ(updater.UpdateSetup({}, corrections), SetupUpdateHelperC::RES_Failed);
    UTL::SetStorageState(nullptr);
    expectAt(first, 110, 100);
    EXPECT_EQ(updater.UpdateSetup({}, corrections), SetupUpdateHelperC::RES_Updated);
    expectAt(first, 200, 110.01, 103);
    expectAt(second, 200, 120.02, 103);
    // The 2 m to the right are scaled too: 200 - 2.002 = 197.998.
    expectAt(offset, 197.998, 120.02, 103);
    ODM::DbOptoMeasurementIteratorC measurement;
    ODM::DbOptoMeasurementExtentC(job).SetupIterator(measurement);
    // The update has to merge the two corrections: the new scale parts come in, while the air
    // value of the measurement remains.
    const auto now = measurement.GetElement()->GetOptoCorrection()->GetOptoCorrectionData();
    EXPECT_EQ(now.GetIndividualPPM(), 700);
    EXPECT_EQ(now.GetAtmoshericPPM(), WARM) << "the air is that in which it was measured";
}

}  // namespace FWK
