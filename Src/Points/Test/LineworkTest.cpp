/*
 * Stores measurements with linework flags and checks which corners, curves and splines the lines
 * and areas of the job get from them. A test opens or begins a feature, stores points by id,
 * north, east and flag, and compares the feature's corners as text: "A-B" is a straight piece,
 * "B(C)D" a bend from B through C to D, and an area repeats its first id at the end. The steps of
 * a test build on one another through the shared job, the open features and the running time
 * stamp. Many tests then measure an id again, delete or rename a point, or type coordinates, and
 * check that the corners keep their order. Loops put a letter or digit into the ids, so that
 * rounds in the same job do not meet each other's points.
 */
#include "StoreTest.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_PointSources.h"
#include "Points/FWK_FeatureVertices.h"
#include "Points/FWK_LineworkHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FeaturesOnPoints.h"

#include "GUI_ComboLine.h"
#include "GUI_Desktop.h"

namespace FWK {

namespace {

using LineworkTest = StoreTest;

// Walks one line and one area through their flags and compares both after each point, so a flag
// meant for one of them must leave the other as it was.
TEST_F(LineworkTest, FlagsBuildLinesAndAreas)
{
    struct StepT {
        const wchar_t* id;
        double north;
        double east;
        LineworkFlagT flag;
        // The shapes expected once this step is stored, not before it; "none" stands for a feature
        // that does not exist yet.
        const char* line;
        const char* area;
    };
    // A feature with a single corner names it twice, as in "B-B". A bend shows from its third
    // point on: C begins the curve, D still gives the straight "B-C-D", and E turns it into
    // "B-C(D)E". The spline from H does the same at J and then takes in K, while L closes the area
    // with a straight piece.
    constexpr StepT STEPS[] = {
        {L"A", 0, 0, LWF_None, "none", "none"},
        {L"B", 0, 10, LWF_BeginLine, "B-B", "none"},
        {L"C", 0, 20, LWF_ThreePointCurve, "B-C", "none"},
        {L"D", 5, 25, LWF_Continue, "B-C-D", "none"},
        {L"E", 10, 20, LWF_EndLine, "B-C(D)E", "none"},
        {L"F", 20, 20, LWF_None, "B-C(D)E", "none"},
        {L"G", 30, 0, LWF_BeginArea, "B-C(D)E", "G-G-G"},
        {L"H", 30, 10, LWF_BeginSpline, "B-C(D)E", "G-H-G"},
        {L"I", 33, 15, LWF_ContinueSpline, "B-C(D)E", "G-H-I-G"},
        {L"J", 39, 12, LWF_ContinueSpline, "B-C(D)E", "G-H(I)J-G"},
        {L"K", 42, 5, LWF_EndSpline, "B-C(D)E", "G-H(I)(J)K-G"},
        {L"L", 40, 0, LWF_CloseArea, "B-C(D)E", "G-H(I)(J)K-L-G"},
        {L"M", 50, 0, LWF_ReopenLastLine, "B-C(D)E-M", "G-H(I)(J)K-L-G"},
    };
    for (const StepT& step : STEPS) {
        SCOPED_TRACE(StringC(step.id).ToNarrow());
        EXPECT_TRUE(store(step.id, step.north, step.east, step.flag));
        EXPECT_EQ(shapeOf(L"Line0001"), step.line);
        EXPECT_EQ(shapeOf(L"Area0001"), step.area);
    }
    // M has opened the finished line again, so it counts as open, while L has closed the area for
    // good.
    EXPECT_EQ(open().GetOpenLinesCount(), 1);
    EXPECT_EQ(open().GetOpenAreasCount(), 0);
}

// B already has a control point before it is measured. Its corner must still get a position from
// the measurement, since an empty vertex would break the line although the ids read correctly.
TEST_F(LineworkTest, ACornerStaysWhereItWasMeasuredWhenTheIdHasOnlyAHeight)
{
    addPoint(L"B", PositionC({4, 1, 2}, {0, 0, 312}), PositionC::CLASS_CONTROL);
    open().OpenLine(addLine(L"Wall"));
    for (const wchar_t* id : {L"A", L"B", L"C"}) {
        // The coordinates given here do not matter, because the position in the model is replaced
        // before it is stored. The character code in the first ordinate keeps the three places
        // apart: A is 65 and gives 0.800065, B gives 0.800066.
        measure(id, 0, 0);
        // No projection leads from there to a grid.
        PositionC place({2, 0, 1}, {0.8 + 1e-6 * *id, 0.2, 300});
        place.SetCoordinateClass(PositionC::CLASS_MEASURED);
        model->SetPosition(place);
        results.SetTimeStamp(++time);
        EXPECT_TRUE(results.Store());
    }
    EXPECT_EQ(shapeOf(L"Wall"), "A-B-C");
    for (const auto& vertex : feature(L"Wall")->GetGeometry()->vertices())
        EXPECT_FALSE(vertex.IsEmpty());
}

// The first point carries the curve flag although the line was opened without any corner, so the
// curve has no straight piece before it.
TEST_F(LineworkTest, CurvesBeginWithTheirLine)
{
    open().OpenLine(addLine(L"Curve"));
    store(L"A", 0, 0, LWF_ThreePointCurve);
    store(L"B", 5, 5, LWF_Continue);
    store(L"C", 0, 10, LWF_Continue);
    EXPECT_EQ(shapeOf(L"Curve"), "A(B)C");
}

// The second measurement of the first point carries the flag that goes on with the bend. It must
// not count as the middle of it, whether the job averages the two or not.
TEST_F(LineworkTest, CurvesAndSplinesBeginAtPointsMeasuredTwice)
{
    using JobT = ODM::DbJobC;
    for (const auto& [mode, first, next, line] :
         {std::tuple(JobT::AM_Limits, LWF_ThreePointCurve, LWF_Continue, L"Curve"),
          std::tuple(JobT::AM_Limits, LWF_BeginSpline, LWF_ContinueSpline, L"Spline"),
          std::tuple(JobT::AM_None, LWF_ThreePointCurve, LWF_Continue, L"Kerb"),
          std::tuple(JobT::AM_None, LWF_BeginSpline, LWF_ContinueSpline, L"Path")}) {
        write([this, mode] { job->GetJobObject()->SetAveragingMode(mode); });
        open().CloseAllLines();
        open().OpenLine(addLine(line));
        // Ids begin with the first letter of the line, so "Curve" gets C1, C2 and C3. The four
        // names need different first letters, or a round would measure the points of an earlier
        // one again.
        const auto id = [&](const wchar_t* name) { return StringC(line).Left(1) + name; };
        store(id(L"1"), 0, 0, first);
        // Just 0.01 away from the first measurement. If it became a corner of its own, the bend
        // would be complete one point too early.
        store(id(L"1"), 0, 0.01, next);
        store(id(L"2"), 5, 5, next);
        store(id(L"3"), 0, 10, next);
        EXPECT_EQ(shapeOf(line), (StringC(line).Left(1) + L"1(" + id(L"2") + L")" + id(L"3")).ToNarrow());
    }
}

// A typed control point for the id at which the bend begins may exist beforehand or arrive in the
// middle of the work. In both cases the bend must go on from that corner.
TEST_F(LineworkTest, CurvesAndSplinesGoOnWhereACornerHasTypedCoordinates)
{
    // Puts a second point under the id, at the place where the tests measure it, and then lets the
    // features with that id follow through RunThroughShown, all within one write.
    const auto addTyped = [this](const StringC& id) {
        write([&] {
            auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            point->SetAbstractPoint(NamedPoint(job, id));
            point->SetPosition(grid(0, 0));
            point->SetCoordinateClass(PositionC::CLASS_CONTROL);
            RunThroughShown(id, job);
        });
    };
    int count = 0;
    for (const auto& [first, next] :
         {std::pair(LWF_ThreePointCurve, LWF_Continue), {LWF_BeginSpline, LWF_ContinueSpline}}) {
        // Typed beforehand, the point is also the end of another line, so the id has a history
        // that must not be mixed up with the bend beginning there. Typed afterwards, it arrives
        // between the first and the second corner of the open bend.
        for (const bool isTypedBefore : {true, false}) {
            const StringC name = StringC().Format(L"%d", ++count);
            if (isTypedBefore) {
                addTyped(L"A" + name);
                // Another line ends there.
                open().OpenLine(addLine(L"Other" + name));
                store(L"A" + name, 0, 0, LWF_EndLine);
            }
            open().CloseAllLines();
            open().OpenLine(addLine(name));
            store(L"A" + name, 0, 0, first);
            if (!isTypedBefore)
                addTyped(L"A" + name);
            store(L"B" + name, 5, 5, next);
            store(L"C" + name, 0, 10, next);
            // The digit of the round is in each id, as in "A3(B3)C3". Taking it out leaves one
            // expected text for the four rounds.
            std::string shape = shapeOf(name);
            std::erase(shape, static_cast<char>(name.Str()[0]));
            EXPECT_EQ(shape, "A(B)C") << name.ToNarrow();
        }
    }
    // The user ends a spline when he measures its last corner again.
    addTyped(L"C");
    open().CloseAllLines();
    open().OpenLine(addLine(L"Ended"));
    store(L"A", 20, 0, LWF_BeginSpline);
    store(L"B", 25, 5, LWF_ContinueSpline);
    store(L"C", 0, 0, LWF_ContinueSpline);
    // The repeated corner adds nothing to the shape, but its flag still has to count: D follows
    // straight, where a spline left open would have given "A(B)(C)D".
    store(L"C", 0, 0, LWF_EndSpline);
    store(L"D", 70, 5, LWF_Continue);
    EXPECT_EQ(shapeOf(L"Ended"), "A(B)C-D");
}

// The third point completes the curve, and measuring it again must neither add a corner nor
// flatten the curve. The job forms no means here, so the two measurements of the end stay separate
// points.
TEST_F(LineworkTest, ACurveStaysWhenItsEndIsMeasuredAgain)
{
    write([this] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); });
    addPoint(L"C2", grid(0, 10), PositionC::CLASS_CONTROL);
    // The end is an ordinary measurement in the first round, has a control point of the same id in
    // the second, which is why C2 was added above, and is a navigated position in the third.
    for (const auto& [name, coordinateClass] : {std::pair(L"1", PositionC::CLASS_MEASURED),
                                                {L"2", PositionC::CLASS_MEASURED},
                                                {L"3", PositionC::CLASS_NAVIGATED}}) {
        open().CloseAllLines();
        open().OpenLine(addLine(name));
        store(StringC(L"A") + name, 0, 0, LWF_ThreePointCurve);
        store(StringC(L"B") + name, 5, 5, LWF_Continue);
        for (const double east : {10.0, 10.01}) {
            measure(StringC(L"C") + name, 0, east, LWF_Continue);
            PositionC position = model->GetPosition();
            // The class has to be set between measuring and storing, because Store takes the
            // position from the model as it then stands. That is why the steps are written out
            // here.
            position.SetCoordinateClass(coordinateClass);
            model->SetPosition(position);
            results.SetTimeStamp(++time);
            EXPECT_TRUE(results.Store());
        }
        std::string shape = shapeOf(name);
        std::erase(shape, static_cast<char>(*name));
        EXPECT_EQ(shape, "A(B)C") << name;
    }
}

// The points have no abstract point and so no id to compare. Three of them must give three corners
// and not be taken for one point measured three times.
TEST_F(LineworkTest, PointsWithoutAnIdAreCornersOfTheirOwn)
{
    open().OpenLine(addLine(L"Wall"));
    write([this] {
        for (const double east : {0, 10, 20}) {
            auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            point->SetPosition(grid(0, east));
            MeasResultsC::AddPointToOpenLines(point, job, true);
        }
    });
    EXPECT_EQ(feature(L"Wall")->GetGeometry()->vertices().size(), 3u);
}

// A carries the mark that began the first line. When the spline of the second line reaches it,
// this mark must not end or restart the spline, so A becomes its middle: "B-C(A)D".
TEST_F(LineworkTest, SplinesGoOnThroughTheBeginningOfAnotherLine)
{
    store(L"A", 0, 0, LWF_BeginLine);
    store(L"B", 9, 0, LWF_BeginLine);
    store(L"C", 9, 5, LWF_BeginSpline);
    store(L"A", 0, 0, LWF_ContinueSpline);
    store(L"D", 0, 9, LWF_ContinueSpline);
    EXPECT_EQ(shapeOf(L"Line0002"), "B-C(A)D");
}

// A corner put in by hand splits the spline into two bends with straight pieces to the new corner.
// Points measured later must continue the part at the end of the line.
TEST_F(LineworkTest, APointPutIntoASplinePartsIt)
{
    store(L"A", 0, 0, LWF_BeginLine);
    store(L"B", 9, 0, LWF_BeginSpline);
    for (const auto& [id, east] : {std::pair(L"C", 5), {L"D", 9}, {L"E", 14}, {L"F", 20}, {L"G", 25}})
        store(id, 9, east, LWF_ContinueSpline);
    ASSERT_EQ(shapeOf(L"Line0001"), "A-B(C)(D)(E)(F)G");
    // Copies the corners of the line into a working list, puts the point in at the given place and
    // writes the list back. Without StoreIn the line would keep its old corners.
    const auto putIn = [this](const wchar_t* place, const ODM::DbTechnicalPointRefC& added) {
        write([&] {
            FeatureVerticesC vertices(DMF_Lines, job);
            vertices.Follow(*feature(L"Line0001"));
            vertices.SearchUnique(place);
            EXPECT_TRUE(vertices.InsertPoint(added));
            vertices.StoreIn(*feature(L"Line0001"));
        });
    };
    // The place counts from 0, so 3 is D in A, B, C, D and X lands behind it.
    putIn(L"3", addPoint(L"X", grid(12, 12)));
    store(L"H", 9, 30, LWF_ContinueSpline);
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B(C)D-X-E(F)(G)H");
    // With X in the line, place 8 is H, the last corner. Y therefore becomes the end of the line,
    // and the spline goes on from Y and no longer from H.
    putIn(L"8", addPoint(L"Y", grid(12, 35)));
    store(L"I", 9, 40, LWF_ContinueSpline);
    store(L"J", 5, 45, LWF_ContinueSpline);
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B(C)D-X-E(F)(G)H-Y(I)J");
}

// Without the slip just B and C remain of the spline, too few to show a bend. The line must still
// know that a spline is under way, so that D completes "B(C)D".
TEST_F(LineworkTest, ASplineGoesOnWhenItsThirdPointIsTakenBack)
{
    store(L"A", 0, 0, LWF_BeginLine);
    store(L"B", 9, 0, LWF_BeginSpline);
    store(L"C", 9, 5, LWF_ContinueSpline);
    store(L"slip", 0, 5, LWF_ContinueSpline);
    DBCommonFunctionsC::DeleteTechPoint(job, results.GetTechPointRef(), false);
    store(L"D", 0, 9, LWF_ContinueSpline);
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B(C)D");
}

// After D has finished the bend, a slip is stored, the user returns to D and the slip is deleted.
// Going back must not leave a second D behind or dissolve the bend.
TEST_F(LineworkTest, ABendStaysWhenTheUserGoesBackToItsEndAndDeletesASlip)
{
    // A curve ends by itself with its third point and needs no flag of its own for that, while a
    // spline goes on until it is ended.
    for (const auto& [line, begin, end] :
         {std::tuple(L"1", LWF_ThreePointCurve, LWF_Continue), {L"2", LWF_BeginSpline, LWF_EndSpline}}) {
        const auto id = [line = line](const wchar_t* name) { return name + StringC(line); };
        store(id(L"A"), 0, 0, LWF_BeginLine);
        store(id(L"B"), 9, 0, begin);
        store(id(L"C"), 9, 5, LWF_Continue);
        store(id(L"D"), 0, 9, end);
        store(id(L"slip"), 5, 20, LWF_Continue);
        const auto slip = results.GetTechPointRef();
        // Measuring D again brings up a question, so the key that answers it has to be arranged
        // before the store that waits for it.
        driver.AtModal([this] { driver.F(4); });
        store(id(L"D"), 0, 9, LWF_Continue);
        DBCommonFunctionsC::DeleteTechPoint(job, slip, false);
        store(id(L"E"), 0, 20, LWF_Continue);
        std::string shape = shapeOf(L"Line000" + StringC(line));
        std::erase(shape, static_cast<char>(*line));
        EXPECT_EQ(shape, "A-B(C)D-E");
    }
}

// The page must offer the flag that fits what is left of the line after the deletion, and the next
// two points must then follow that offer.
TEST_F(LineworkTest, ThePageSaysHowTheLineGoesOnWhenAPointIsDeleted)
{
    const std::unique_ptr<GUI::ComboLineCtrlC> page(
        ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(LINE_LINEWORK, model.get()));
    auto& choice = *page->GetComboBoxInputCtrl();
    // The second point begins the spline.
    struct CaseT {
        int points;
        int deleted;
        LineworkFlagT says;
        const char* line;
    };
    // The spline needs two points left to go on. With three points, deleting 2 leaves 3 alone, so
    // the page returns to LWF_Continue and 8 and 9 follow straight. With four, 3 and 4 are left, 3
    // takes over the beginning and the result is "1-3(4)(8)9".
    constexpr CaseT CASES[] = {
        {2, 2, LWF_Continue, "1-8-9"},
        {3, 2, LWF_Continue, "1-3-8-9"},
        {4, 2, LWF_ContinueSpline, "1-3(4)(8)9"},
        {4, 3, LWF_ContinueSpline, "1-2(4)(8)9"},
        {4, 4, LWF_ContinueSpline, "1-2(3)(8)9"},
    };
    char line = 'A';
    for (const CaseT& one : CASES) {
        SCOPED_TRACE(one.line);
        // Odd numbers lie at north 5 and even ones at 0, so the points zigzag: 1 is at (5, 10), 2
        // at (0, 20), 3 at (5, 30).
        const auto storeNext = [&](int number) {
            EXPECT_TRUE(store(StringC().Format(L"%c%d", line, number), 5 * (number % 2), 10 * number));
            OBS::Settle();
            return results.GetTechPointRef();
        };
        ODM::DbTechnicalPointRefC deleted;
        // The choice is set by hand for the first two points alone. From the third on, the page
        // itself has to have moved to the flag that goes on with the spline.
        for (int number = 1; number <= one.points; ++number) {
            if (number <= 2)
                choice.SetSelectedId(number == 1 ? LWF_BeginLine : LWF_BeginSpline);
            if (const auto point = storeNext(number); number == one.deleted)
                deleted = point;
        }
        DBCommonFunctionsC::DeleteTechPoint(job, deleted, false);
        OBS::Settle();
        EXPECT_EQ(choice.GetSelectedId(), one.says);
        storeNext(8);
        storeNext(9);
        std::string shape = shapeOf(StringC().Format(L"Line%04d", line - 'A' + 1));
        // Takes the letter of this line out of the ids and moves on to the next letter. The name
        // of the line is formed from the letter above, so the step must come after it: 'A' gives
        // Line0001, 'B' Line0002.
        std::erase(shape, line++);
        EXPECT_EQ(shape, one.line);
    }
}

// Two points of the line under test also begin bends of other lines. Those marks belong to the
// other lines, so this one must run straight through both points, even after it has been closed
// and opened again.
TEST_F(LineworkTest, LinesGoStraightThroughTheBeginningOfAnotherCurve)
{
    // Three lines are begun in each round, and the one under test is the second of them: Line0002
    // in the first round, Line0005 in the next. Its name also serves as the id of the shared
    // point.
    for (const auto& [bend, line] :
         {std::pair(LWF_ThreePointCurve, L"Line0002"), {LWF_BeginSpline, L"Line0005"}}) {
        store(line, 0, 0, LWF_BeginLine);
        store(line, 0, 0, bend);
        store(L"A", 9, 0, LWF_BeginLine);
        store(line, 0, 0, LWF_Continue);
        store(L"D", 0, 9, LWF_Continue);
        // Another one begins where this one has come to.
        store(L"X", 9, 9, LWF_BeginLine);
        store(L"D", 0, 9, bend);
        open().CloseAllLines();
        open().OpenLine(feature(line));
        store(L"E", 5, 9, LWF_Continue);
        store(L"F", 9, 5, LWF_Continue);
        EXPECT_EQ(shapeOf(line), "A-" + StringC(line).ToNarrow() + "-D-E-F");
        open().CloseAllLines();
    }
}

// Once the status of the line is cleared, the bend can be recognised just from the flags stored
// with its points, and D must still complete "B(C)D".
TEST_F(LineworkTest, BendsOfLinesWithoutNotesGoOnByTheMarksOfTheirPoints)
{
    for (const auto& [line, first, next] :
         {std::tuple(L"1", LWF_ThreePointCurve, LWF_Continue), {L"2", LWF_BeginSpline, LWF_ContinueSpline}}) {
        open().CloseAllLines();
        open().OpenLine(addLine(line));
        const auto id = [&](const wchar_t* name) { return name + StringC(line); };
        store(id(L"A"), 0, 0, LWF_Continue);
        store(id(L"B"), 0, 5, first);
        store(id(L"C"), 5, 5, next);
        // Sets no status bit and clears all of them, in the middle of the bend, when B and C are
        // its two corners so far.
        write([&] { feature(line)->ModifyStatus(0, ~0UL); });
        store(id(L"D"), 0, 10, next);
        // E and F are put in by hand and carry no flag from a measurement, so the bend ends at D.
        // G has to follow straight although it is stored with the flag that goes on with a spline.
        for (const wchar_t* name : {L"E", L"F"})
            LinesAreasManagerC::AddPointToLine(addPoint(id(name), grid(9, *name)), feature(line), job, true);
        store(id(L"G"), 0, 90, next);
        std::string shape = shapeOf(line);
        std::erase(shape, static_cast<char>(*line));
        EXPECT_EQ(shape, "A-B(C)D-E-F-G");
    }
}

// Which line was used last depends on the order in which corners were added, not on time stamps,
// and measuring an existing corner again does not count as work on its line.
TEST_F(LineworkTest, TheLastLineIsTheOneThatGotAPointLast)
{
    store(L"A", 0, 0, LWF_BeginLine);
    store(L"B", 0, 10, LWF_EndLine);
    // The local time goes back.
    time -= 100;
    store(L"C", 10, 0, LWF_BeginLine);
    store(L"D", 10, 10, LWF_EndLine);
    EXPECT_EQ(GetLastUsedFeature(DMF_Lines), feature(L"Line0002"));
    // Neither a check of the first line is work on it, nor a height that is typed for its end.
    store(L"A", 0, 0.01, LWF_None);
    EXPECT_EQ(GetLastUsedFeature(DMF_Lines), feature(L"Line0002"));
    write([this] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); });
    store(L"A", 0, 0.02, LWF_None);
    EXPECT_EQ(GetLastUsedFeature(DMF_Lines), feature(L"Line0002")) << "without means";
    write([this] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits); });
    // The point is created under another id and then renamed to B, so that B, the end of the first
    // line, gets a control point without any new corner being added.
    const auto typed = addPoint(L"typed", grid(0, 10), PositionC::CLASS_CONTROL);
    write([&] {
        typed->SetAbstractPoint(NamedPoint(job, L"B"));
        RunThroughShown(L"B", job);
    });
    EXPECT_EQ(GetLastUsedFeature(DMF_Lines), feature(L"Line0002"));
    open().OpenLine(feature(L"Line0001"));
    store(L"E", 0, 20, LWF_None);
    EXPECT_EQ(GetLastUsedFeature(DMF_Lines), feature(L"Line0001"));
    // The line is open and E is its last corner, so this is the case in which a repeated point
    // could most easily be appended a second time.
    store(L"E", 0, 20.01, LWF_None);
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B-E") << "a mean stands there once";
}

// In none of these cases may the corner move to a mean: either the job forms none, or the position
// is a navigated one. The later measurement decides where it lies.
TEST_F(LineworkTest, ACornerMeasuredAgainLiesWhereListsShowIt)
{
    using JobT = ODM::DbJobC;
    for (const auto& [corner, mode, coordinateClass] :
         {std::tuple(L"A", JobT::AM_None, PositionC::CLASS_MEASURED),
          {L"B", JobT::AM_None, PositionC::CLASS_NAVIGATED},
          {L"C", JobT::AM_Limits, PositionC::CLASS_NAVIGATED}}) {
        write([&] { job->GetJobObject()->SetAveragingMode(mode); });
        measure(corner, 0, 0, LWF_BeginLine);
        PositionC position = model->GetPosition();
        position.SetCoordinateClass(coordinateClass);
        model->SetPosition(position);
        results.SetTimeStamp(++time);
        ASSERT_TRUE(results.Store());
        store(corner + StringC(L"1"), 0, 10, LWF_EndLine);
        store(corner, 0, 4);
        const auto shape = GetLastUsedFeature(DMF_Lines)->GetGeometry();
        // The corner has gone from east 0 to 4 and the other end is at 10, which leaves 6. A mean
        // at 2 would give 8, and a corner that stayed put 10.
        EXPECT_NEAR(dynamic_cast<const GMP::SegmentCollectionC&>(*shape).GetLength(), 6, 1e-6) << corner;
    }
}

// Goes through the mistakes that a repeated id can hide in an area: a plain check of a corner, a
// new corner with an old id, and an old corner with the id of a later one. Renaming must bring
// each point to the place that its measuring order gives it.
TEST_F(LineworkTest, ACornerOfAnAreaKeepsItsPlaceWhenItIsMeasuredAgain)
{
    const auto rename = [this](const ODM::DbTechnicalPointRefC& point, const StringC& id) {
        write([&] {
            // The former id has to be read before the point gets its new one, because the corners
            // and the average are looked up by it afterwards.
            const StringC former = point->GetAbstractPoint()->GetPointId();
            point->SetAbstractPoint(NamedPoint(job, id));
            TakeCornersAlong(point, former, job);
            AverageHelperC::UpdateAverageOf(former, job);
        });
    };
    // Without corrections no job forms means.
    for (const auto& [run, mode, coordinateClass] :
         {std::tuple(StringC(L""), ODM::DbJobC::AM_None, PositionC::CLASS_MEASURED),
          {L"'", ODM::DbJobC::AM_Limits, PositionC::CLASS_MEASURED},
          {L"''", ODM::DbJobC::AM_Limits, PositionC::CLASS_NAVIGATED}}) {
        write([&] { job->GetJobObject()->SetAveragingMode(mode); });
        // Takes the place of the fixture's function of the same name within the loop, so that the
        // points of a round get the coordinate class of that round.
        const auto store = [&](const StringC& id, double north, double east, LineworkFlagT flag = LWF_None) {
            measure(id, north, east, flag);
            PositionC position = model->GetPosition();
            position.SetCoordinateClass(coordinateClass);
            model->SetPosition(position);
            results.SetTimeStamp(++time);
            EXPECT_TRUE(results.Store());
        };
        const auto shape = [&] {
            std::string ids = PointTest::shapeOf(GetLastUsedFeature(DMF_Areas));
            std::erase(ids, '\'');
            return ids;
        };
        store(L"A" + run, 0, 0, LWF_BeginArea);
        store(L"B" + run, 0, 14);
        const auto wrong = results.GetTechPointRef();
        store(L"C" + run, 14, 14);
        store(L"D" + run, 14, 0);
        for (const wchar_t* again : {L"A", L"C"})
            store(again + run, *again == L'A' ? 0 : 14, *again == L'A' ? 0.02 : 14.02);
        EXPECT_EQ(shape(), "A-B-C-D-A");

        // The next corner got the id of an earlier one by mistake, which is seen one point later.
        store(L"C" + run, 20, -5);
        const auto slip = results.GetTechPointRef();
        store(L"F" + run, 5, -5);
        EXPECT_EQ(shape(), "A-B-C-D-F-A");
        // The slip was measured between D and F but left no corner, as C already had one. Under
        // its own id it must appear exactly there, not at the end.
        rename(slip, L"E" + run);
        EXPECT_EQ(shape(), "A-B-C-D-E-F-A");

        // The corner measured first had the id of the one measured later.
        store(L"B" + run, 2, -5);
        // Two points share the id B: the wrong one between A and C, the right one after F. Renamed
        // to X, the former keeps the early place, and B gets the corner at which it was really
        // measured.
        rename(wrong, L"X" + run);
        EXPECT_EQ(shape(), "A-X-C-D-E-F-B-A");
        // D is a corner already, so without a flag this would be a mere check. The flag that
        // begins a curve tells that the outline comes through D again, and it is added a second
        // time.
        store(L"D" + run, 14, 0, LWF_ThreePointCurve);
        EXPECT_EQ(shape(), "A-X-C-D-E-F-B-D-A") << "a curve begins there";
    }
}

// Deleting the wrong measurements must hand the corner over to the right one. B was measured last,
// after D, but must keep its place between A and C and not appear there again.
TEST_F(LineworkTest, ACornerPutRightStandsInItsAreaOnce)
{
    write([&] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits); });
    store(L"A", 0, 0, LWF_BeginArea);
    store(L"B", 0, 24);
    const auto wrong = results.GetTechPointRef();
    store(L"B", 0, 24.01);
    const auto wrongAgain = results.GetTechPointRef();
    store(L"C", 14, 14);
    store(L"D", 14, 0);
    store(L"B", 0, 14);
    // The shape is compared before each deletion and once more after the loop, so it is checked
    // with three, two and one measurement of B.
    for (const auto& one : {wrong, wrongAgain}) {
        EXPECT_EQ(PointTest::shapeOf(GetLastUsedFeature(DMF_Areas)), "A-B-C-D-A");
        DBCommonFunctionsC::DeleteTechPoint(job, one, false);
    }
    EXPECT_EQ(PointTest::shapeOf(GetLastUsedFeature(DMF_Areas)), "A-B-C-D-A");

    // A round bed: the curve leads back to the first corner.
    open().CloseAllAreas();
    store(L"E", 0, 0, LWF_BeginArea);
    const auto first = results.GetTechPointRef();
    store(L"F", 0, 24);
    store(L"G", 14, 14, LWF_ThreePointCurve);
    store(L"H", 14, 0);
    store(L"E", 2, 2);
    DBCommonFunctionsC::DeleteTechPoint(job, first, false);
    // The remaining E stands for both the first corner and the end of the curve, so the deletion
    // must not take either of them away. The last E is the closing one.
    EXPECT_EQ(PointTest::shapeOf(GetLastUsedFeature(DMF_Areas)), "E-F-G(H)E-E");
}

TEST_F(LineworkTest, ACornerWaitsAtItsEstimatedPlaceUntilItIsMeasured)
{
    write([&] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits); });
    for (const auto& [id, east] : {std::pair(L"A", 0), {L"B", 10}, {L"C", 20}})
        addPoint(id, grid(2, east), PositionC::CLASS_ESTIMATED);
    // The first ordinate is north, which tells the estimated place at 2 from the measured ones at
    // 0 and 1.
    const auto placeOfB = [this] { return DBCommonFunctionsC::GetMain(L"B", job)->GetPosition().GetOrd1(); };
    store(L"A", 0, 0, LWF_BeginLine);
    store(L"B", 0, 10);
    const auto askew = results.GetTechPointRef();
    store(L"C", 0, 20);
    DBCommonFunctionsC::DeleteTechPoint(job, askew, false);
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B-C");
    // With its measurement gone, B falls back to the estimated point and stays a corner.
    EXPECT_EQ(placeOfB(), 2);
    store(L"B", 1, 10);
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B-C") << "it does not run back";
    EXPECT_EQ(placeOfB(), 1);
    store(L"D", 0, 30);
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B-C-D");
}

/** The earlier point of the id was wrong: the later one had been measured on the open lines, or puts right
 * the corner of a lawn. */
TEST_F(LineworkTest, APointMeasuredElsewhereGetsItsCornersOnceTheOtherOneIsPutRight)
{
    write([&] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits); });
    const auto remove = [this](const ODM::DbTechnicalPointRefC& point) {
        DBCommonFunctionsC::DeleteTechPoint(job, point, false);
    };
    // Keeps the point in the job but bars it from the average. Unlike the deletion above, the
    // change of status has to be followed by an explicit update of the average, and the same holds
    // for the move below.
    const auto leaveOut = [this](const ODM::DbTechnicalPointRefC& point) {
        write([&] {
            point->ModifyAveragingStatus(ODM::DbTechnicalPointC::AS_Never, 0);
            AverageHelperC::UpdateAverageOf(DBCommonFunctionsC::GetPointId(point), job);
        });
    };
    const auto move = [this](const ODM::DbTechnicalPointRefC& point) {
        write([&] {
            point->SetPosition(grid(0, 30));
            AverageHelperC::UpdateAverageOf(DBCommonFunctionsC::GetPointId(point), job);
        });
    };
    using WorkT = std::function<void(const ODM::DbTechnicalPointRefC&)>;
    // WorkT gives the three lambdas, which have different types, a common one, so that they fit
    // into one list of tuples.
    for (const auto& [name, putRight, isOfLawn] : {std::tuple(L"deleted", WorkT(remove), false),
                                                   {L"measured twice", WorkT(remove), false},
                                                   {L"left out", WorkT(leaveOut), false},
                                                   {L"moved", WorkT(move), false},
                                                   {L"of a lawn", WorkT(remove), true}}) {
        const StringC known = name;
        SCOPED_TRACE(known.ToNarrow());
        store(known, 90, 0, isOfLawn ? LWF_BeginArea : LWF_None);
        const auto wrong = results.GetTechPointRef();
        open().CloseAllAreas();
        store(L"A", 0, 0, LWF_BeginLine);
        const auto line = GetLastUsedFeature(DMF_Lines);
        store(L"B", 10, 0, LWF_BeginLine);
        const auto other = GetLastUsedFeature(DMF_Lines);
        // Beginning the second line is followed by opening the first one again, so that both are
        // open and the points to come belong to both.
        open().OpenLine(line);
        store(known, 0, 30);
        store(L"C", 0, 40);
        if (known == L"measured twice")
            store(known, 0, 30.01);
        // The known point lies at north 90 and the new one at (0, 30). They contradict each other,
        // so the lines leave the id out until one of them is put right.
        EXPECT_EQ(PointTest::shapeOf(line), "A-C");
        putRight(wrong);
        // In the case of the lawn, the later point replaces the deleted corner of the lawn. It
        // then belongs there and must not be added to the lines, nor may the message announce it.
        const std::string corner = isOfLawn ? "" : "-" + known.ToNarrow();
        EXPECT_EQ(PointTest::shapeOf(line), "A" + corner + "-C");
        EXPECT_EQ(PointTest::shapeOf(other), "B" + corner + "-C");
        const StringC told = GUI::DesktopC::Instance()->GetMessageText();
        EXPECT_EQ(told.Find(known + L" is now a corner of ") >= 0, !isOfLawn) << told.ToNarrow();
        open().CloseAllLines();
    }

    store(L"D", 50, 0, LWF_BeginLine);
    store(L"E", 60, 0);
    store(L"F", 60, 10);
    // This D is 3 away from the first one, but the flag says that the line ends here, so it
    // returns to D despite the difference.
    store(L"D", 50, 3, LWF_EndLine);
    EXPECT_EQ(PointTest::shapeOf(GetLastUsedFeature(DMF_Lines)), "D-E-F-D")
        << "the fence is said to end there";
}

/** All points have coordinates from the office, those with small letters wrong ones: the line leaves them out
 * until these are deleted. */
TEST_F(LineworkTest, AfterARestartAMissedPointComesBackToItsPlaceInTheLine)
{
    // Measurements are known by their time, and the other tests began with the same.
    time += 4000;
    write([&] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits); });
    int count = 0;
    // The points in the order of measuring: | begins the line, ! is a visit that it does not run to, + is put
    // in by hand and never measured, = is typed in Data while the line is open.
    for (const auto& [measured, type, wanted] : {std::tuple("|ABxCD", DMF_Lines, "A-B-x-C-D"),
                                                 {"|ABx", DMF_Lines, "A-B-x"},
                                                 {"|AxyBzC", DMF_Lines, "A-x-y-B-z-C"},
                                                 {"|ABxCA", DMF_Lines, "A-B-x-C-A"},
                                                 {"!D!C|ABxCD!B!A", DMF_Lines, "A-B-x-C-D"},
                                                 {"|ABxC+D", DMF_Lines, "A-B-x-C-D"},
                                                 {"|ABx+C", DMF_Lines, "A-B-C"},
                                                 {"|AB+DxC", DMF_Lines, "A-B-D-x-C"},
                                                 {"|A=TxB!T", DMF_Lines, "A-T-x-B"},
                                                 {"!C|ABxyCD!B", DMF_Areas, "A-B-x-y-C-D-A"}}) {
        SCOPED_TRACE(measured);
        const StringC run = StringC().Format(L"%d", ++count);
        const auto idOfLetter = [&](char letter) { return StringC(std::wstring(1, letter)) + run; };
        // The north of a point is ten times its character code, so A is at 650 and x at 1200. The
        // office points with small letters lie 5 to the east of where they are measured, which
        // makes them wrong.
        std::map<char, ODM::DbTechnicalPointRefC> office;
        for (const char letter : std::string("ABCDxyz"))
            office[letter] = addPoint(idOfLetter(letter), grid(10 * letter, letter >= 'a' ? 5 : 0),
                                      PositionC::CLASS_CONTROL);
        ODM::DbFeatureRefC line;
        const auto add = [&](const ODM::DbTechnicalPointRefC& point) {
            write([&] {
                if (type == DMF_Areas)
                    LinesAreasManagerC::AddPointToArea(point, line, job, false);
                else
                    LinesAreasManagerC::AddPointToLine(point, line, job, false);
            });
        };
        char before = 0;
        for (const char step : std::string(measured)) {
            // Keeps the sign before the current one, since a letter is read according to it. The
            // signs !, + and = do nothing by themselves: they match no branch and take effect with
            // the letter that follows.
            const char how = std::exchange(before, step);
            if (step == '|') {
                line = addFeature(run, type);
            } else if (how == '+') {
                add(office[step]);
            } else if (how == '=') {
                PositionC typed = grid(10 * step, 0);
                typed.SetCoordinateSourcePos(SOURCE_TYPED);
                add(addPoint(idOfLetter(step), typed, PositionC::CLASS_CONTROL));
            } else if (std::isalpha(step)) {
                // A small letter is stored while the feature is open and is left out because of
                // its wrong office point. A capital one is stored with nothing open and is then
                // added by hand, unless it is a mere visit.
                const bool isMissed = step >= 'a';
                if (isMissed && type == DMF_Areas)
                    open().OpenArea(line);
                else if (isMissed)
                    open().OpenLine(line);
                ASSERT_TRUE(store(idOfLetter(step), 10 * step, 0));
                open().CloseAllLines();
                open().CloseAllAreas();
                if (!isMissed && how != '!') {
                    add(results.GetTechPointRef());
                    write([&] { RunThroughShown(idOfLetter(step), job); });
                }
            }
        }
        // The order differs from that of measuring on purpose: in "|AxyBzC" y comes back first,
        // and x must still find its place before it.
        for (const char letter : std::string("yxz"))
            DBCommonFunctionsC::DeleteTechPoint(job, office[letter], false);
        std::string shape = PointTest::shapeOf(line);
        std::erase_if(shape, [](char one) { return std::isdigit(one); });
        EXPECT_EQ(shape, wanted);
        // This holds for "|ABx+C" alone: C was never measured, so nothing tells whether x came
        // before or after it. The point then stays out, and the message has to say so.
        const bool isLeftOut = std::string(wanted).find('x') == std::string::npos;
        EXPECT_EQ(GUI::DesktopC::Instance()->GetMessageText().Find(L"x" + run + L" stays out of " + run) >= 0,
                  isLeftOut);
    }
}

// A feature whose geometry is a group of points has no run of corners. Measuring a member again
// must not rebuild it as a line.
TEST_F(LineworkTest, PointsGroupedByAProgramStayAGroupWhenOneIsMeasuredAgain)
{
    EXPECT_TRUE(store(L"A", 10, 10));
    GMP::Point3DC member;
    EXPECT_TRUE(DBCommonFunctionsC::MapTechPoint2GeoPoint(DBCommonFunctionsC::GetMain(L"A", job), member));
    GMP::MultipointC group;
    group.AddPoint(member);
    const auto feature = addLine(L"Targets");
    write([&] { feature->SetGeometry(&group); });
    EXPECT_TRUE(store(L"A", 10.01, 10));
    EXPECT_EQ(feature->GetGeometryType(), GMP::GeometryBaseC::GT_MULTIPOINT);
}

TEST_F(LineworkTest, ThereMustBeALineToOpen)
{
    // Besides the message, the store has to fail as a whole: without a line to open, the point
    // itself is not kept either.
    EXPECT_EQ(told(1, [this] { EXPECT_FALSE(store(L"A", 0, 0, LWF_ReopenLastLine)); }),
              MessagesT{MSG_NO_LINE_TO_OPEN});
    EXPECT_EQ(countPoints(), 0u);
}

TEST_F(LineworkTest, ChosenLineIsOpenedAgain)
{
    const auto first = addLine(L"First");
    addLine(L"Second");
    // Picks the line that was added first, so a store that simply opened the latest one would fail
    // the test.
    driver.AtModal([this] {
        driver.Type(L"First");
        driver.F(1);
    });
    EXPECT_TRUE(store(L"A", 0, 0, LWF_ReopenChosenLine));
    EXPECT_TRUE(open().IsLineOpen(first));
    EXPECT_EQ(shapeOf(L"First"), "A-A");

    // The user leaves the list.
    driver.AtModal([this] { driver.Esc(); });
    // Leaving the list cancels the store: no second point is kept, and the line opened before
    // stays open.
    EXPECT_FALSE(store(L"B", 0, 0, LWF_ReopenChosenLine));
    EXPECT_EQ(countPoints(), 1u);
    EXPECT_TRUE(open().IsLineOpen(first));
}

// The choice of an area may use the job for a while but must give it back, so the count of jobs in
// use has to be the same before and after.
TEST_F(LineworkTest, WhoHasChosenAnAreaLetsGoOfItsJob)
{
    addArea(L"Yard");
    const auto& system = *AppSystemInfoC::Instance();
    const auto before = system.GetMeasJobCount();
    driver.AtModal([this] { driver.F(1); });
    EXPECT_TRUE(store(L"A", 0, 0, LWF_ReopenChosenArea));
    EXPECT_EQ(system.GetMeasJobCount(), before);
}

TEST_F(LineworkTest, UserNamesTheLineWhenNoTemplateDoes)
{
    useTemplate(CCF::IDG::HANDLE_NONE);
    unsigned long number = 0;
    // The answer and the typed name have to be prepared before the store, which asks for them
    // while it runs. The number of the message is kept to check which question it was.
    answer(1, &number);
    driver.AtModal([this] {
        type(L"Kerb");
        driver.F(1);
    });
    EXPECT_TRUE(store(L"A", 0, 0, LWF_BeginLine));
    EXPECT_EQ(number, MSG_NR_NO_PARAMETER_ENTERED);
    EXPECT_EQ(shapeOf(L"Kerb"), "A-A");
}

}  // namespace

}  // namespace FWK
