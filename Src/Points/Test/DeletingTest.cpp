/*
 * Checks what goes along when a point, a line or a free code is deleted from a job, what stays,
 * and what the user is asked before. A test writes its objects inside write(), calls a Delete
 * function of DBCommonFunctionsC and compares the result with what is left in the job. Where a box
 * is expected, its answer is arranged before the call, since the box opens and closes inside it.
 * The third argument of DeleteTechPoint() decides whether the user is asked. Tests that need an
 * instrument in use register TotalStationC, which hands out the setup held in s_setup.
 */
#include "../../Jobs/Test/JobTest.h"

#include "Framework/FWK_ChildrenCommand.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Points/FWK_AverageHelper.h"

#include "UTL_Files.h"

namespace FWK {

namespace {

using DB = DBCommonFunctionsC;
using PositionT = SDI::PositionC;

// Numbers of the function keys, passed to driver.F() and answer(). A box that merely informs is
// answered with 1 instead.
constexpr int YES = 4;
constexpr int NO = 6;

/** The setup of the instrument, as a sensor application would hand it out. */
ODM::DbOptoInstrumentSetupRefC s_setup;

// Takes the place of the sensor command while a test keeps a CommandFactoryC for CMD_CHILDREN in
// scope. It reads s_setup at the time of the call, so a test may fill s_setup after it has made
// the factory.
class TotalStationC : public ChildrenCommandC {
public:
    long Execute() override { return 0; }
    ODM::DbOptoInstrumentSetupRefC GetOptoInstrumentSetupRef() override { return s_setup; }
};

// Adds the steps that the deleting tests share to the job fixture. Those that create objects are
// called inside write().
class DeletingTest : public JobTest {
protected:
    // s_setup outlives the fixture. Without this the next test would begin with a reference into
    // the job of the last one.
    ~DeletingTest() override { s_setup.Clear(); }

    bool exists(const StringC& id) const
    {
        // Points of all classes count, so the result stays true while one measurement, mean or
        // control point of the id is left.
        return DB::CheckIfTechPointExists(id, DB::ALL_CLASSES, &job, false);
    }

    // Counts the code instances of the whole job, whoever owns them. A test therefore compares
    // totals, such as 2 for one coded line and one coded free code.
    unsigned long countCodes() const { return ODM::DbCodeInstanceExtentC(&job).Cardinality(); }

    // Creates a new instance of the code TREE for the owner. For points the owner is the abstract
    // point, which the points of one id share, so the code belongs to the id and not to a single
    // measurement.
    void code(const ODM::DbRefAnyC& owner, ODM::DbCodeInstanceC::CodeOwnerTypeT type)
    {
        addCode(L"TREE", ODM::DbCodeDescriptorC::IUK_PointCode)->CreateCodeInstance()->SetOwner(owner, type);
    }

    /** A setup over a new point "S", with one measured point "M". */
    ODM::DbTechnicalPointRefC addStation()
    {
        PositionT position = grid(1, 2, 3);
        // The instrument group tells a station of the total station from a GNSS reference.
        // ReferencesInUseStay expects a different message for each of the two.
        position.SetInstrumentGroup(PositionT::GROUP_TPS);
        const auto station = addPoint(L"S", PositionT::CLASS_REFERENCE, position);
        auto* application = ODM::DbApplicationC::CreateApplication(&job, L"Setup", 0, 1);
        auto* setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(&job);
        setup->SetStationTechPoint(station);
        application->SetInstrumentSetup(setup);
        // These links are what ties M to S: the measurement knows its application and its setup,
        // the setup knows the station. Without them M would be an unrelated point and would
        // outlive S.
        auto* measurement = ODM::DbOptoMeasurementC::CreateOptoMeasurement(&job);
        measurement->SetApplication(application);
        measurement->SetOptoInstrumentSetup(setup);
        measurement->SetResultTechPoint(addPoint(L"M", PositionT::CLASS_MEASURED));
        return station;
    }
};

// The code hangs on the id: of two points P the first may go and the count stays 1, and the
// deletion of the second brings it to 0.
TEST_F(DeletingTest, CodeGoesWithTheLastPointOfTheId)
{
    ODM::DbTechnicalPointRefC first;
    ODM::DbTechnicalPointRefC second;
    write([&] {
        first = addPoint(L"P", PositionT::CLASS_MEASURED);
        second = addPoint(L"P", PositionT::CLASS_MEASURED);
        code(points[L"P"], ODM::DbCodeInstanceC::COT_AbstractPoint);
    });
    EXPECT_EQ(DB::DeleteTechPoint(&job, first, false), DB::OD_Deleted);
    EXPECT_EQ(countCodes(), 1u);

    // A declined question must leave the point and its code as they were, so that the same
    // reference can be deleted right after it.
    answer(NO);
    EXPECT_EQ(DB::DeleteTechPoint(&job, second, true), DB::OD_Declined);
    EXPECT_TRUE(exists(L"P"));
    answer(YES);
    EXPECT_EQ(DB::DeleteTechPoint(&job, second, true), DB::OD_Deleted);
    EXPECT_FALSE(exists(L"P"));
    EXPECT_EQ(countCodes(), 0u);

    // M is not passed to the deletion itself. Its code has to go all the same, because M goes with
    // its station.
    ODM::DbTechnicalPointRefC station;
    write([&] {
        station = addStation();
        code(points[L"M"], ODM::DbCodeInstanceC::COT_AbstractPoint);
    });
    EXPECT_EQ(DB::DeleteTechPoint(&job, station, false), DB::OD_Deleted);
    EXPECT_EQ(countCodes(), 0u) << "what was measured from a station goes with it";
}

// Deletes the main point of P again and again until nothing is left, and compares the question of
// each step.
TEST_F(DeletingTest, QuestionTellsWhetherTheWholePointGoes)
{
    write([&] {
        // Without means the four points are deleted one at a time. A mean would take its
        // measurements along in one step.
        job.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None);
        addPoint(L"P", PositionT::CLASS_NAVIGATED);
        addPoint(L"P", PositionT::CLASS_NAVIGATED);
        addPoint(L"P", PositionT::CLASS_MEASURED);
        addPoint(L"P", PositionT::CLASS_CONTROL);
    });
    // Deletes whatever is the main point of P at that moment and returns the text of the box. The
    // handler runs inside DeleteTechPoint(), so it is set up first, and the text is complete when
    // the call returns.
    const auto deleteShown = [this] {
        StringC question;
        driver.AtModal([&] {
            question = driver.Screen().box->text;
            driver.F(YES);
        });
        EXPECT_EQ(DB::DeleteTechPoint(&job, DB::GetMain(L"P", &job), true), DB::OD_Deleted);
        return question;
    };
    // The control point is the main one and goes first, then the measured one. That leaves two
    // navigated points, hence the words about the missing fix. The third step removes one of these
    // two, and the fourth removes the last point, so the question is about P as a whole.
    for (const wchar_t* expected :
         {L"Delete the control coordinates of P?",
          L"Delete one measurement of P? P then lies where it was measured without a fix.",
          L"Delete one measurement of P?", L"Delete point P?"})
        EXPECT_EQ(deleteShown(), expected);
    // P is gone by now, so this is its sole point. The status still changes the question: a
    // direction is deleted here, not a point with a place.
    write([this] {
        addPoint(L"P", PositionT::CLASS_MEASURED)
            ->ModifyStatus(ODM::DbTechnicalPointC::ST_UnknownBacksight, 0);
    });
    EXPECT_EQ(deleteShown(), L"Delete the direction that orients a setup towards P?");
}

// Asks for a deletion in jobs with different points of one id and declines it. The question has to
// mention a move of P if there is a notable one, with its direction in time and its distance.
TEST_F(DeletingTest, QuestionTellsWhereThePointGoes)
{
    using enum PositionT::CoordinateClassEnumT;
    using enum ODM::DbJobC::AveragingModeEnumT;
    // A point of P to be added. The east ordinate is 0 throughout, so the distance between two
    // places is the difference of their norths.
    struct PlaceT {
        PositionT::CoordinateClassEnumT kind;
        double north;
    };
    // Places are listed in the order in which they are added, which makes the last one the latest.
    // Deleting the latest of 0 and 42 moves P back by 42 m, while deleting the older one moves
    // nothing. A step of 0.5 m is not mentioned. With means the distance counts from the mean: P
    // at 21 goes to the 0 that is left, 21 m away. If 42 is deleted and 20 and 22 stay, their mean
    // is 21 again and P does not move.
    const struct {
        ODM::DbJobC::AveragingModeEnumT mode;
        std::vector<PlaceT> places;
        bool deletesFirst;  // otherwise the last one
        const wchar_t* question;
    } CASES[] = {
        {AM_None,
         {{CLASS_MEASURED, 0}, {CLASS_MEASURED, 42}},
         false,
         L"Delete one measurement of P? P goes back to an earlier place, 42.000 m away."},
        {AM_None, {{CLASS_MEASURED, 0}, {CLASS_MEASURED, 42}}, true, L"Delete one measurement of P?"},
        {AM_None, {{CLASS_MEASURED, 0}, {CLASS_MEASURED, 0.5}}, false, L"Delete one measurement of P?"},
        {AM_None,
         {{CLASS_MEASURED, 0}, {CLASS_NAVIGATED, 42}},
         true,
         L"Delete one measurement of P? P goes to a later place, 42.000 m away."},
        {AM_None, {{CLASS_MEASURED, 0}, {CLASS_NAVIGATED, 42}}, false, L"Delete one measurement of P?"},
        {AM_None,
         {{CLASS_CONTROL, 0}, {CLASS_NAVIGATED, 0.5}},
         true,
         L"Delete the control coordinates of P? P then lies where it was measured without a fix."},
        // A job that forms no means any more still has those of before.
        {AM_None,
         {{CLASS_CONTROL, 0}, {CLASS_MEASURED, 40}, {CLASS_MEASURED, 44}, {CLASS_AVERAGED, 42}},
         true,
         L"Delete the control coordinates of P? P goes to a later place, 44.000 m away."},
        {AM_Limits,
         {{CLASS_CONTROL, 0}, {CLASS_MEASURED, 40}, {CLASS_MEASURED, 44}, {CLASS_AVERAGED, 42}},
         true,
         L"Delete the control coordinates of P? P goes to a later place, 42.000 m away."},
        {AM_Limits,
         {{CLASS_AVERAGED, 21}, {CLASS_MEASURED, 0}, {CLASS_MEASURED, 42}},
         false,
         L"Delete one measurement of P? P goes back to an earlier place, 21.000 m away."},
        {AM_Limits,
         {{CLASS_AVERAGED, 21}, {CLASS_MEASURED, 20}, {CLASS_MEASURED, 22}, {CLASS_MEASURED, 42}},
         false,
         L"Delete one measurement of P?"},
    };
    for (const auto& [mode, places, deletesFirst, question] : CASES) {
        std::vector<ODM::DbTechnicalPointRefC> all;
        write([&] {
            job.GetJobObject()->SetAveragingMode(mode);
            for (const auto& [kind, north] : places)
                all.push_back(addPoint(L"P", kind, grid(north, 0)));
        });
        // The answer is NO, so the case tests the question alone and the points stay as they were
        // listed.
        driver.AtModal([&] {
            EXPECT_EQ(driver.Screen().box->text, question);
            driver.F(NO);
        });
        EXPECT_EQ(DB::DeleteTechPoint(&job, deletesFirst ? all.front() : all.back(), true), DB::OD_Declined);
        // The next case uses the id P again, so the points of this one are marked as deleted
        // first.
        write([&] {
            for (auto& point : all)
                point->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
        });
    }
}

// The mean is formed anew from what is left: 10, 20 and 30 give 20, without the 10 it is 25, and
// with the 30 alone there is no mean any more.
TEST_F(DeletingTest, MeanFollowsTheMeasurementsThatAreLeft)
{
    std::vector<ODM::DbTechnicalPointRefC> measured;
    write([&] {
        // Limits wide enough for measurements that lie 20 m apart to share one mean.
        job.GetJobObject()->SetAvgLimitPos(100);
        job.GetJobObject()->SetAvgLimitHgt(100);
        addPoint(L"P", PositionT::CLASS_AVERAGED, grid(20, 0));
        for (const double north : {10, 20, 30})
            measured.push_back(addPoint(L"P", PositionT::CLASS_MEASURED, grid(north, 0)));
    });
    // Looked up anew at each call, because a deletion may remove the mean and the result is then
    // null.
    const auto mean = [this] { return DB::CheckIfTechPointExistsRef(L"P", 16, &job, false); };
    EXPECT_EQ(DB::DeleteTechPoint(&job, measured[0], false), DB::OD_Deleted);
    ASSERT_FALSE(mean().IsNull());
    EXPECT_EQ(mean()->GetPosition().GetOrd1(), 25);
    EXPECT_EQ(DB::DeleteTechPoint(&job, measured[1], false), DB::OD_Deleted);
    EXPECT_TRUE(mean().IsNull()) << "one measurement needs none";
    EXPECT_TRUE(exists(L"P"));
}

// A control point that has just a height takes its place from the measurements of its id. When one
// of them is deleted, the place has to follow, and the height of 5 must stay.
TEST_F(DeletingTest, ALevelledPointLeavesTheMeasurementThatIsDeleted)
{
    for (const auto mode : {ODM::DbJobC::AM_None, ODM::DbJobC::AM_Limits}) {
        // Each mode gets an id of its own, so the points of the first round do not count in the
        // second.
        const StringC id = StringC().Format(L"P%d", mode);
        std::vector<ODM::DbTechnicalPointRefC> measured;
        ODM::DbTechnicalPointRefC levelled;
        write([&] {
            job.GetJobObject()->SetAveragingMode(mode);
            job.GetJobObject()->SetAvgLimitPos(100);
            job.GetJobObject()->SetAvgLimitHgt(100);
            for (const double north : {10, 20, 60})
                measured.push_back(addPoint(id, PositionT::CLASS_MEASURED, grid(north, 0)));
            levelled = addPoint(id, PositionT::CLASS_CONTROL, {{4, 1, 2}, {0, 0, 5}});
        });
        // Gives the levelled point its first place. From 10, 20 and 60 this is the mean, 30, or
        // without means the latest measurement, 60. After the 60 is deleted it is 15 or 20.
        AverageHelperC::UpdateAverageOf(id, &job);
        const bool averages = mode != ODM::DbJobC::AM_None;
        EXPECT_EQ(levelled->GetPosition().GetOrd1(), averages ? 30 : 60);
        EXPECT_EQ(DB::DeleteTechPoint(&job, measured[2], false), DB::OD_Deleted);
        EXPECT_EQ(levelled->GetPosition().GetOrd1(), averages ? 15 : 20);
        EXPECT_EQ(levelled->GetPosition().GetOrd3(), 5);
        if (averages) {
            // The mean takes its measurements along. Nothing is left to lend the levelled point a
            // place, and one dimension remains, its height.
            EXPECT_EQ(DB::DeleteTechPoint(&job, DB::CheckIfTechPointExistsRef(id, 16, &job, false), false),
                      DB::OD_Deleted);
            EXPECT_EQ(levelled->GetPosition().GetNumOfDimensions(), 1) << "nobody knows its place";
        }
    }
}

/** Each vertex by its north ordinate. */
std::string PlacesOf(const ODM::DbFeatureRefC& line)
{
    // Rounded to whole metres and joined with a space behind each number, so a whole line compares
    // as one text, such as "0 20 50 ".
    std::string places;
    for (const GMP::VertexC& vertex : line->GetGeometry()->vertices())
        places += std::to_string(std::lround(vertex.GetY())) + " ";
    return places;
}

// A corner belongs to the id rather than to the one point that was added to the line. It moves
// with the mean, then to the last measurement, and leaves the line with the last point.
TEST_F(DeletingTest, LinesRunThroughWhatIsLeft)
{
    // Made active before the line is built. The expected vertices are the very norths that the
    // points get from grid().
    CVT::TransformationSetC none;
    none.SetKind(1);
    CVT::ActiveCoordSysC::SetActiveCoordinateSystem(none);
    std::vector<ODM::DbTechnicalPointRefC> measured;
    ODM::DbFeatureRefC line;
    write([&] {
        job.GetJobObject()->SetAvgLimitPos(100);
        job.GetJobObject()->SetAvgLimitHgt(100);
        line = addLine(L"Kerb");
        const auto mean = addPoint(L"P", PositionT::CLASS_AVERAGED, grid(20, 0));
        for (const double north : {10, 20, 30})
            measured.push_back(addPoint(L"P", PositionT::CLASS_MEASURED, grid(north, 0)));
        for (const auto& point : {addPoint(L"A", PositionT::CLASS_CONTROL, grid(0, 0)), mean,
                                  addPoint(L"B", PositionT::CLASS_CONTROL, grid(50, 0))})
            LinesAreasManagerC::AddPointToLine(point, line, &job, false);
    });
    ASSERT_EQ(PlacesOf(line), "0 20 50 ");
    // Without the 10 the mean of 20 and 30 puts the corner at 25. Without the 20 there is no mean
    // and the corner lies on the measurement at 30. Without that one P is gone, and the line runs
    // straight from 0 to 50.
    for (const char* const left : {"0 25 50 ", "0 30 50 ", "0 50 "}) {
        EXPECT_EQ(DB::DeleteTechPoint(&job, measured.front(), false), DB::OD_Deleted);
        // Keeps the next measurement to delete at the front.
        measured.erase(measured.begin());
        EXPECT_EQ(PlacesOf(line), left);
    }
}

// The question warns of a lost corner when nothing of P is left to hold it. Each case then answers
// YES and compares the line with what the question said.
TEST_F(DeletingTest, QuestionNamesTheLineThatLosesACorner)
{
    CVT::TransformationSetC none;
    none.SetKind(1);
    CVT::ActiveCoordSysC::SetActiveCoordinateSystem(none);
    using enum PositionT::CoordinateClassEnumT;
    // Points of one id, the first of which is a corner of the lines and is to be deleted.
    const struct {
        std::vector<PositionT::CoordinateClassEnumT> points;
        int lines;
        const wchar_t* question;
    } CASES[] = {
        {{CLASS_MEASURED}, 0, L"Delete point P?"},
        {{CLASS_MEASURED}, 1, L"Delete point P? Kerb loses a corner. To correct it, measure it again first."},
        {{CLASS_CONTROL}, 0, L"Delete point P? It has not been measured in this job."},
        {{CLASS_CONTROL}, 2, L"Delete point P? 2 lines or areas lose a corner."},
        {{CLASS_MEASURED, CLASS_MEASURED}, 1, L"Delete one measurement of P?"},
        {{CLASS_CONTROL, CLASS_MEASURED}, 1, L"Delete the control coordinates of P?"},
        {{CLASS_AVERAGED, CLASS_MEASURED, CLASS_MEASURED},
         1,
         L"Delete all measurements of P? Kerb loses a corner. To correct it, delete only the wrong one under "
         L"EDIT."},
        {{CLASS_AVERAGED, CLASS_MEASURED, CLASS_MEASURED, CLASS_CONTROL},
         1,
         L"Delete all measurements of P?"}};
    for (const auto& [classes, lines, question] : CASES) {
        std::vector<ODM::DbTechnicalPointRefC> all;
        std::vector<ODM::DbFeatureRefC> through;
        write([&] {
            for (const auto each : classes)
                all.push_back(addPoint(L"P", each));
            for (int i = 0; i < lines; ++i) {
                through.push_back(addLine(L"Kerb"));
                for (const auto& point : {addPoint(L"A", CLASS_CONTROL, grid(0, 0)), all.front(),
                                          addPoint(L"B", CLASS_CONTROL, grid(50, 0))})
                    LinesAreasManagerC::AddPointToLine(point, through.back(), &job, false);
            }
        });
        driver.AtModal([&] {
            EXPECT_EQ(driver.Screen().box->text, question);
            driver.F(YES);
        });
        EXPECT_EQ(DB::DeleteTechPoint(&job, all.front(), true), DB::OD_Deleted);
        // The expected text itself tells which geometry to expect. "lose" is found in "loses a
        // corner" as well as in "lose a corner", and without it the corner must still be at 10.
        const bool isLost = StringC(question).Find(L"lose") >= 0;
        for (auto& line : through) {
            EXPECT_EQ(PlacesOf(line), isLost ? "0 50 " : "0 10 50 ") << "the question was true";
            // The next case counts the lines through its own point, so those of this one have to
            // go.
            write([&] { line.DeleteObject(); });
        }
        write([&] {
            for (auto& point : all)
                point->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
        });
    }

    // A control point without measurements would be called not measured in this job. As the
    // backsight of a setup it has been aimed at, so that sentence must be missing.
    ODM::DbTechnicalPointRefC backsight;
    write([&] {
        backsight = addPoint(L"P", CLASS_CONTROL);
        ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(&job)->SetBackSideTechPoint(backsight);
    });
    driver.AtModal([&] {
        EXPECT_EQ(driver.Screen().box->text, L"Delete point P?") << "the total station has aimed at it";
        driver.F(YES);
    });
    EXPECT_EQ(DB::DeleteTechPoint(&job, backsight, true), DB::OD_Deleted);

    // P is the last corner of a line that is still open. The warning stays, but the advice to
    // measure again first is left out.
    ODM::DbFeatureRefC open;
    ODM::DbTechnicalPointRefC last;
    write([&] {
        open = addLine(L"Kerb");
        last = addPoint(L"P", CLASS_MEASURED);
        for (const auto& point : {addPoint(L"A", CLASS_CONTROL, grid(0, 0)), last})
            LinesAreasManagerC::AddPointToLine(point, open, &job, false);
    });
    LinesAreasManagerC::Instance()->OpenLine(open);
    driver.AtModal([&] {
        EXPECT_EQ(driver.Screen().box->text, L"Delete point P? Kerb loses a corner.")
            << "measured after this, the last corner comes back to its place";
        driver.F(YES);
    });
    EXPECT_EQ(DB::DeleteTechPoint(&job, last, true), DB::OD_Deleted);
    // The open line is held by the manager, not by the fixture, so it is closed before the test
    // ends.
    LinesAreasManagerC::Instance()->CloseAllLines();
}

// Deleting the mean deletes the measurements it was formed from. The control point has no part in
// it and keeps the id alive.
TEST_F(DeletingTest, MeasurementsGoWithTheirMean)
{
    ODM::DbTechnicalPointRefC mean;
    write([&] {
        mean = addPoint(L"P", PositionT::CLASS_AVERAGED);
        addPoint(L"P", PositionT::CLASS_MEASURED);
        addPoint(L"P", PositionT::CLASS_CONTROL);
    });
    driver.AtModal([this] {
        EXPECT_EQ(driver.Screen().box->text, L"Delete all measurements of P?");
        driver.F(YES);
    });
    EXPECT_EQ(DB::DeleteTechPoint(&job, mean, true), DB::OD_Deleted);
    EXPECT_TRUE(DB::CheckIfTechPointExistsRef(L"P", 32, &job, false).IsNull());
    EXPECT_TRUE(exists(L"P")) << "the control point";
}

TEST_F(DeletingTest, StationGoesWithWhatWasMeasuredFromIt)
{
    ODM::DbTechnicalPointRefC station;
    write([&] { station = addStation(); });
    // Filled by answer() with the id of the message that was shown, so the test can tell which
    // question was declined.
    unsigned long message = 0;
    answer(NO, &message);
    EXPECT_EQ(DB::DeleteTechPoint(&job, station, true), DB::OD_Declined);
    EXPECT_EQ(message, MSG_DELETE_STATION);
    EXPECT_TRUE(exists(L"M"));

    // Without a question the same deletion runs through, and takes the measurement record and the
    // setup along with both points.
    EXPECT_EQ(DB::DeleteTechPoint(&job, station, false), DB::OD_Deleted);
    EXPECT_FALSE(exists(L"S"));
    EXPECT_FALSE(exists(L"M"));
    EXPECT_TRUE(ODM::DbOptoMeasurementExtentC(&job).IsEmpty());
    EXPECT_FALSE(DB::HasOptoInstrumentSetup(&job));
}

TEST_F(DeletingTest, ThePointUnderTheInstrumentStaysWithoutItsStation)
{
    // Has to stay in scope until the deletion is done, as it makes TotalStationC available.
    const CommandFactoryC<TotalStationC, CMD_CHILDREN, 0, 65535, 65535> factory;
    ODM::DbTechnicalPointRefC station;
    write([&] {
        station = addStation();
        // M was measured from S and would go with it, but the setup now in use stands on M. That
        // alone has to keep M.
        s_setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(&job);
        s_setup->SetStationTechPoint(DB::GetMain(L"M", &job));
    });
    EXPECT_EQ(DB::DeleteTechPoint(&job, station, false), DB::OD_Deleted);
    EXPECT_FALSE(exists(L"S"));
    EXPECT_TRUE(exists(L"M"));
}

TEST_F(DeletingTest, ReferencesInUseStay)
{
    const CommandFactoryC<TotalStationC, CMD_CHILDREN, 0, 65535, 65535> factory;
    ODM::DbTechnicalPointRefC station;
    ODM::DbTechnicalPointRefC received;
    write([&] {
        station = addStation();
        PositionT position = grid(1, 2, 3);
        position.SetInstrumentGroup(PositionT::GROUP_GNSS);
        received = addPoint(L"R", PositionT::CLASS_REFERENCE, position);
    });
    // addStation() has created the one setup of this job, so a selection without conditions finds
    // it. From here on the instrument stands on S.
    s_setup = ODM::DbOptoInstrumentSetupExtentC(&job).SelectElement(nullptr, nullptr);
    unsigned long message = 0;
    answer(1, &message);
    // Refused means that the program itself says no. The message leaves no choice, hence the
    // answer 1.
    EXPECT_EQ(DB::DeleteTechPoint(&job, station, true), DB::OD_Refused);
    EXPECT_EQ(message, MSG_STATION_STAYS);
    // The refusal must rest on the setup in use and not on the class of the point, so S is tried
    // as a control point and then under a mean.
    write([&] { station->SetCoordinateClass(PositionT::CLASS_CONTROL); });
    answer(1, &message);
    EXPECT_EQ(DB::DeleteTechPoint(&job, station, true), DB::OD_Refused)
        << "a known point, set up by a program";
    ODM::DbTechnicalPointRefC mean;
    write([&] {
        station->SetCoordinateClass(PositionT::CLASS_MEASURED);
        mean = addPoint(L"S", PositionT::CLASS_AVERAGED);
    });
    answer(1, &message);
    EXPECT_EQ(DB::DeleteTechPoint(&job, mean, true), DB::OD_Refused) << "its mean, which would take it along";
    answer(1, &message);
    EXPECT_EQ(DB::DeleteTechPoint(&job, received, true), DB::OD_Refused);
    EXPECT_EQ(message, MSG_NOT_DELETED_REFERENCE);
    EXPECT_TRUE(exists(L"S"));
    EXPECT_TRUE(exists(L"R"));
}

// A deletion that fails halfway must leave the line, its codes and its state as an open line
// unchanged.
TEST_F(DeletingTest, LinesAndFreeCodesGoWithTheirCodes)
{
    ODM::DbFeatureRefC line;
    ODM::DbFeatureRefC odd;
    ODM::DbFreeCodeRefC freeCode;
    write([&] {
        line = addLine(L"Kerb");
        code(line, ODM::DbCodeInstanceC::COT_Feature);
        odd = ODM::DbFeatureC::CreateFeature(&job);
        freeCode = ODM::DbFreeCodeC::CreateFreeCode(&job);
        code(freeCode, ODM::DbCodeInstanceC::COT_FreeCode);
    });
    EXPECT_EQ(DB::DeleteLineArea(&job, odd), DB::OD_Refused) << "without a question";
    answer(NO);
    EXPECT_EQ(DB::DeleteLineArea(&job, line), DB::OD_Declined);
    LinesAreasManagerC::Instance()->OpenLine(line);
    // From here on the storage reports to be gone. The user still confirms with YES, and the
    // second answer closes the message about the failure.
    UTL::SetStorageState([](const std::string&, std::uint64_t) { return UTL::STORAGE_GONE; });
    answer(YES);
    answer(1);
    EXPECT_EQ(DB::DeleteLineArea(&job, line), DB::OD_Refused);
    EXPECT_TRUE(LinesAreasManagerC::Instance()->IsLineOpen(line)) << "the next point belongs to it";
    // The storage state is set for the whole program, so it is put back before the deletion that
    // is to succeed.
    UTL::SetStorageState(nullptr);
    EXPECT_EQ(countCodes(), 2u);
    answer(YES);
    EXPECT_EQ(DB::DeleteLineArea(&job, line), DB::OD_Deleted);
    EXPECT_FALSE(LinesAreasManagerC::Instance()->IsLineOpen(line));
    answer(YES);
    EXPECT_EQ(DB::DeleteFreeCode(&job, freeCode), DB::OD_Deleted);
    EXPECT_EQ(countCodes(), 0u);
    EXPECT_FALSE(line.IsInDB());
    EXPECT_FALSE(freeCode.IsInDB());
}

}  // namespace

}  // namespace FWK
