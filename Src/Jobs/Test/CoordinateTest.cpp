/*
 * Drives the coordinate entry controls through simulated key presses and compares what the screen
 * shows with the position the control returns. Most tests put a projection in force, open a page
 * that holds one control, type or set a position, and then switch coordinate system with F2 or
 * kind of height with shifted F2. Later tests leave the screen and check that stored lines,
 * points, heights and the total station setup follow when a job gets another grid. The last ones
 * check the conversions themselves, with geoid and grid shift models and without a projection. The
 * coordinate system and the display formats are shared state outside the page, so the order of
 * useProjection(), open() and OBS::Settle() matters.
 */
#include "JobTest.h"

#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_EditCoordinateCtrl.h"
#include "Jobs/FWK_GridConverter.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_ModelFiles.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Tokens/Jobs.h"

#include "CPI_Results.h"
#include "GUI_StandardDialog.h"
#include "ODM/CoordinateSystem.h"
#include "ODM/Setups.h"
#include "ODM/TotalStation.h"
#include "UTL_Files.h"

#include <fstream>
#include <numbers>

namespace FWK {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;
using EditT = EditCoordinateCtrlC;
using SetT = ODM::DbTransformationSetC;

// Smallest dialog that can show a control. The control is a member, so it lives exactly as long as
// its page, even while its lines are removed from the dialog.
template <class Coordinates>
class PageC : public GUI::StandardDialogC {
public:
    // Members are constructed before this body runs, so the control is complete when it adds its
    // lines.
    PageC() { coordinates.AddToDialog(this); }

    Coordinates coordinates;
};

class CoordinateTest : public JobTest {
protected:
    explicit CoordinateTest(SIM::EditionT edition = SIM::EDITION_GNSS) : JobTest(edition) {}
    // The formats belong to the ConfigC singleton and outlive a test.
    // LinesFollowTheOrderOfCoordinates changes both, and other tests rely on the easting or
    // latitude being the first line, so they are put back here.
    ~CoordinateTest() override
    {
        GUI::ConfigC::Instance()->SetFormatGrid(GUI::ConfigC::FGR_Ordinate2First);
        GUI::ConfigC::Instance()->SetFormatGeod(GUI::ConfigC::FGE_LatitudeFirst);
        AppSystemInfoC::Cleanup();
    }

    // Shows a fresh page and returns the control inside it. The page is handed to the application
    // and the application to AppMgntC, so the reference is good for as long as that page exists.
    // Settling comes last, before a caller reads the screen or presses keys.
    template <class Coordinates = EditT>
    Coordinates& open()
    {
        auto* page = new PageC<Coordinates>;
        auto* application = new GUI::SingleDialogAppC;
        application->SetDialog(page);
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
        return page->coordinates;
    }

    /** Labels and values as the user sees them. */
    std::vector<std::pair<std::string, std::string>> lines() const
    {
        // Built anew from the screen at each call, so a result kept in a variable is a snapshot
        // that can be compared with a later state.
        std::vector<std::pair<std::string, std::string>> shown;
        for (const auto& line : driver.Screen().lines)
            shown.emplace_back(line.label.ToNarrow(), line.value.ToNarrow());
        return shown;
    }

    /** Then goes on to the next line. */
    void typeNext(const StringC& text)
    {
        // The text goes to the line that has the focus, so callers must know where the focus is.
        // Three calls in a row from the first line fill a whole position.
        type(text);
        driver.Key(GUI::KEYCODE_DOWN);
    }

    // Turns a token into its label in the same narrow form as lines(), so that the two can be
    // compared directly.
    static std::string text(unsigned short token) { return StringC(0, token).ToNarrow(); }
};

TEST_F(CoordinateTest, TypedPositionIsSeenInEveryTypeAndComesBack)
{
    useProjection();
    EditT& coordinates = open();
    // The kind of height is switched while the lines are still empty, so there is nothing to
    // convert yet.
    driver.F(2, true);
    typeNext(L"500000");
    typeNext(L"5540000");
    typeNext(L"320.5");
    const auto typed = lines();
    ASSERT_EQ(typed.size(), 3u);
    EXPECT_EQ(typed[0].first, text(EASTING_TOK));
    // The easting is typed first but is the second ordinate: the order of the lines is a matter of
    // display, while a grid position holds northing, easting, height.
    EXPECT_EQ(coordinates.GetPositionData().GetOrd2(), 500000);
    EXPECT_EQ(coordinates.Validate(), EditT::RES_Valid);

    // F2 goes round four views: grid, local geodetic, WGS84 geodetic, WGS84 cartesian. Three
    // presses are checked here, and the fourth below returns to the grid.
    for (const unsigned short first : {LOCAL_LATITUDE_TOK, P_WGS84_LAT_TOK, WGS84_X_TOK}) {
        driver.F(2);
        EXPECT_EQ(lines()[0].first, text(first));
        EXPECT_NE(lines()[1].second, "");
    }
    // The cartesian view is showing, so the third ordinate is Z and no longer the height. A
    // northing of 5540 km lies near 50 degrees of latitude, where Z is about 4864 km.
    EXPECT_NEAR(coordinates.GetPositionData().GetOrd3(), 4864000, 2000);
    driver.F(2);
    // The texts must match exactly: a full round of conversions may not change a digit that the
    // user sees.
    EXPECT_EQ(lines(), typed);
}

TEST_F(CoordinateTest, WhatIsMissingIsNamed)
{
    useProjection();
    EditT& coordinates = open();
    unsigned long message = 0;
    // The answer is prepared before the step that raises the message, and the message number is
    // stored in the variable for the check afterwards.
    answer(1, &message);
    EXPECT_EQ(coordinates.Validate(), EditT::RES_Invalid);
    EXPECT_EQ(message, MSG_NR_NO_PARAMETER_ENTERED);

    typeNext(L"500000");
    answer(1);
    EXPECT_EQ(coordinates.Validate(), EditT::RES_Invalid);
    // A failed validation puts the focus on the line that lacks its value, here the northing.
    EXPECT_TRUE(driver.Screen().lines[1].focus);
    EXPECT_EQ(coordinates.GetPositionData().GetCRS().GetSystemKind(), CrsT::SYSTEM_NONE);
    // Reset first, as the variable may still hold the same number from the earlier check, which
    // would let this one pass without a new message.
    message = 0;
    answer(1, &message);
    driver.F(2);
    EXPECT_EQ(message, MSG_NR_NO_PARAMETER_ENTERED) << "half a place is not converted";

    coordinates.SetEmpty();
    // The focus was left on the second line by the failed validation, so one step down reaches the
    // height.
    driver.Key(GUI::KEYCODE_DOWN);
    typeNext(L"320.5");
    EXPECT_EQ(coordinates.Validate(), EditT::RES_Valid) << "a height alone";
    EXPECT_EQ(coordinates.GetPositionData().GetCRS().GetSystemKind(), CrsT::SYSTEM_HEIGHT_ONLY);

    // From here a complete position loses its easting. Its height must then not be converted
    // either, because the geoid separation depends on the place.
    coordinates.SetPositionData(grid(5540000, 500000, 320.5), true);
    coordinates.SetFocus();
    // Deletes until the line is empty instead of counting characters, so the loop does not depend
    // on how the number is formatted.
    while (!lines()[0].second.empty())
        driver.Key(GUI::KEYCODE_BACKSPACE);
    driver.Enter();
    message = 0;
    answer(1, &message);
    driver.F(2, true);
    EXPECT_EQ(message, MSG_NR_NO_PARAMETER_ENTERED) << "nor is its height";
    // The label shows that the kind of height was not switched behind the message.
    EXPECT_EQ(lines()[2].first, text(ORTHOMETRIC_HEIGHT_TOK));
}

TEST_F(CoordinateTest, NoPlaceBeyondThePole)
{
    useProjection();
    EditT& coordinates = open();
    coordinates.SetViewType(EditT::VCS_WGS84Geodetic, CrsT::HEIGHT_ELLIPSOIDAL);
    // A latitude ends at 90 degrees, so 95 is refused with the same message as a missing value.
    typeNext(L"95");
    typeNext(L"9");
    unsigned long message = 0;
    answer(1, &message);
    EXPECT_EQ(coordinates.Validate(), EditT::RES_Invalid);
    EXPECT_EQ(message, MSG_NR_NO_PARAMETER_ENTERED);

    // What is no value is not converted to one.
    const auto typed = lines();
    // Plain F2 would change the system and shifted F2 the kind of height. Both need a valid place,
    // so both leave the lines as typed, and each round needs its own answer.
    for (const bool shift : {false, true}) {
        answer(1);
        driver.F(2, shift);
        EXPECT_EQ(lines(), typed);
    }
    // The text lands in the latitude line, where the refused value stands. The longitude of 9 is
    // kept, which completes the position.
    typeNext(L"50");
    EXPECT_EQ(coordinates.Validate(), EditT::RES_Valid);
}

TEST_F(CoordinateTest, NoPlaceWithinTheEarth)
{
    EditT& coordinates = open();
    coordinates.SetViewType(EditT::VCS_WGS84Cartesian, CrsT::HEIGHT_ELLIPSOIDAL);
    typeNext(L"3985842");
    typeNext(L"993782");
    // With Z = 486279 the point is about 4137 km from the centre of the earth, far below the
    // surface. With 4862793 it is about 6366 km, which fits an earth radius between 6357 and 6378
    // km.
    typeNext(L"486279");
    answer(1);
    EXPECT_EQ(coordinates.Validate(), EditT::RES_Invalid) << "a digit is missing";
    // Two steps down lead to Z, the one line that has to be typed again.
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    typeNext(L"4862793");
    EXPECT_EQ(coordinates.Validate(), EditT::RES_Valid);
}

TEST_F(CoordinateTest, HeightThatCannotBeConvertedStays)
{
    useProjection();
    EditT& coordinates = open();
    coordinates.SetPositionData(grid(5540000, 500000, 320.5), true);
    const auto shown = lines();
    unsigned long message = 0;
    answer(1, &message);
    // The position has an orthometric height, and turning it into an ellipsoidal one takes a geoid
    // model. Without one the switch is refused as a whole: number and label both stay.
    driver.F(2, true);
    EXPECT_EQ(lines(), shown);
    EXPECT_EQ(message, MSG_OUTSIDE_GEOID) << "there is no geoid model";

    coordinates.SetEmpty();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    // A height without a place has no geoid separation to look up. Switching its kind must keep
    // the number that was typed.
    typeNext(L"99");
    driver.F(2, true);
    EXPECT_EQ(coordinates.GetPositionData().GetOrd3(), 99);
}

TEST_F(CoordinateTest, HeightThatCannotBeShownStays)
{
    useProjection();
    EditT& coordinates = open();
    coordinates.SetPositionData(grid(5540000, 500000, 320.5), true);
    // Two presses lead from the grid over the local geodetic view to WGS84 geodetic.
    driver.F(2);
    driver.F(2);
    ASSERT_EQ(lines()[2].second, "") << "no WGS84 height without a geoid model";
    // The first round leaves the position untouched, the second types a new latitude. In both the
    // orthometric 320.5 must survive behind the blank line, so the position returned still carries
    // it and converts back to the grid without loss.
    for (const bool types : {false, true}) {
        if (types)
            typeNext(L"50");
        EXPECT_EQ(coordinates.GetChangedByUser(), types);
        SDI::PositionC back;
        CVT::ActiveCoordSysC().Convert2LocalGridPosition(coordinates.GetPositionData(), back);
        EXPECT_EQ(back.GetCRS().GetHeightKind(), CrsT::HEIGHT_ORTHOMETRIC);
        EXPECT_EQ(back.GetOrd3(), 320.5);
    }
    // Hands the control its own result, as happens when a position is stored and loaded again. The
    // height that could not be shown must not turn into a number on the way.
    coordinates.SetPositionData(coordinates.GetPositionData(), true);
    driver.F(2);
    driver.F(2);
    EXPECT_EQ(lines()[2].second, "") << "stored while WGS84 was shown";

    // Shown at first as the ellipsoidal height that it has not.
    coordinates.SetPositionData(grid(5540000, 500000, 320.5), true);
    coordinates.SetViewType(EditT::VCS_LocalGrid, CrsT::HEIGHT_ELLIPSOIDAL);
    ASSERT_EQ(lines()[2].second, "");
    // Switching to the orthometric kind asks for the height the position really has, so it appears
    // again without any conversion.
    driver.F(2, true);
    EXPECT_NE(lines()[2].second.find("320.500"), std::string::npos);

    // One that is typed takes its place.
    coordinates.SetViewType(EditT::VCS_LocalGrid, CrsT::HEIGHT_ELLIPSOIDAL);
    coordinates.SetFocus();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    // A typed height replaces the hidden one and takes the kind that the view shows, here
    // ellipsoidal. Keeping the old kind would give 99 a wrong meaning.
    typeNext(L"99");
    EXPECT_EQ(coordinates.GetPositionData().GetOrd3(), 99);
    EXPECT_EQ(coordinates.GetPositionData().GetCRS().GetHeightKind(), CrsT::HEIGHT_ELLIPSOIDAL);
}

TEST_F(CoordinateTest, ThePlaceStaysWhenAnotherSystemComesIntoForce)
{
    const CrsT wgs84(CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL);
    useProjection(32);
    EditT& coordinates = open();
    // Longitude 0.2 radians is about 11.5 degrees: east of the central meridian of zone 32 (9
    // degrees) and west of that of zone 33 (15 degrees). The easting therefore moves from above
    // 500 km to below it.
    coordinates.SetPositionData({wgs84, {0.87, 0.2, 300}}, true);
    const auto inZone32 = lines();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    // An edit made in the old zone must also survive the change, not just the position that was
    // set.
    typeNext(L"111");
    useProjection(33);
    // The control takes over the new system while pending work is settled, so its lines are read
    // after that.
    OBS::Settle();
    EXPECT_EQ(lines()[0].first, inZone32[0].first);
    EXPECT_NE(lines()[0].second, inZone32[0].second) << "another easting";
    const SDI::PositionC place = ConvertLike(coordinates.GetPositionData(), wgs84);
    // 1e-9 radians is about 6 mm on the ground, so the place is the same although its grid
    // coordinates are not.
    EXPECT_NEAR(place.GetOrd1(), 0.87, 1e-9);
    EXPECT_NEAR(place.GetOrd2(), 0.2, 1e-9);
    EXPECT_NEAR(place.GetOrd3(), 111, 1e-3);
}

TEST_F(CoordinateTest, OnlyMeasuredPositionsAreLocked)
{
    EditT& coordinates = open();
    SDI::PositionC position = grid(1, 2, 3);
    position.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
    coordinates.SetPositionData(position, true);
    // The line can still take the focus but not a new value, since a measured position is not to
    // be retyped.
    EXPECT_EQ(driver.Screen().lines[0].state, GUI::BaseCtrlC::CS_FocusUnable);
    position.SetCoordinateClass(SDI::PositionC::CLASS_CONTROL);
    coordinates.SetPositionData(position, true);
    EXPECT_EQ(driver.Screen().lines[0].state, GUI::BaseCtrlC::CS_ReadWrite);

    // With dimension 2 the two lines of the place are locked and the height stays open, although
    // the class of this position would leave them all writable.
    coordinates.SetCtrlStateDependDimension(position, 2);
    EXPECT_EQ(driver.Screen().lines[0].state, GUI::BaseCtrlC::CS_FocusUnable);
    EXPECT_EQ(driver.Screen().lines[2].state, GUI::BaseCtrlC::CS_ReadWrite);
}

TEST_F(CoordinateTest, LinesFollowTheOrderOfCoordinates)
{
    // Opens a page of its own for each kind of coordinates, changes the order while the page is
    // open, and expects the first two lines to trade places with label and value. The ordinates
    // differ from each other, so an exchange cannot go unnoticed.
    const auto expectExchanged = [this](const SDI::PositionC& position, const auto& changeOrder) {
        open().SetPositionData(position, true);
        const auto before = lines();
        changeOrder(*GUI::ConfigC::Instance());
        OBS::Settle();
        const auto after = lines();
        EXPECT_EQ(after[0], before[1]);
        EXPECT_EQ(after[1], before[0]);
        EXPECT_EQ(after[2], before[2]);
    };
    expectExchanged(grid(1, 2, 3),
                    [](auto& order) { order.SetFormatGrid(GUI::ConfigC::FGR_Ordinate1First); });
    expectExchanged({{2, 0, 1}, {0.87, 0.26, 455}},
                    [](auto& order) { order.SetFormatGeod(GUI::ConfigC::FGE_LongitudeFirst); });
}

TEST_F(CoordinateTest, LinesMoveFromThePageIntoItsFixedPart)
{
    EditT& coordinates = open();
    coordinates.SetPositionData(SDI::PositionC({2, 0, 1}, {0.87, 0.26, 455}), true);
    const auto shown = lines();
    EXPECT_TRUE(coordinates.HasFocus());
    EXPECT_TRUE(coordinates.RemoveFromDialog());
    // The second call has nothing left to remove and says so. The control itself still exists and
    // keeps its position, which the fixed part shows below.
    EXPECT_FALSE(coordinates.RemoveFromDialog());
    EXPECT_FALSE(coordinates.HasFocus());
    EXPECT_TRUE(lines().empty());

    auto* const page = GUI::AppMgntC::GetActiveApp()->GetActiveDialog();
    // The active dialog is the PageC made by open(), which derives from StandardDialogC, so the
    // downcast holds.
    coordinates.AddToDialogFix(static_cast<GUI::StandardDialogC*>(page));
    EXPECT_EQ(lines(), shown);
    EXPECT_TRUE(driver.Screen().lines.front().fixed);
    // Keys must reach the control in its new place too: from WGS84 geodetic one press leads to
    // cartesian.
    driver.F(2);
    EXPECT_EQ(lines()[0].first, text(WGS84_X_TOK));
}

TEST_F(CoordinateTest, DifferenceOfTwoPositions)
{
    useProjection();
    auto& difference = open<EditCoordDifferenceCtrlC>();
    // The second position is subtracted from the first: 500003 - 500000 = 3 and 320.5 - 320 = 0.5.
    difference.SetPositionsData(grid(5540000, 500003, 320.5), grid(5540000, 500000, 320), true);
    const auto shown = lines();
    EXPECT_EQ(shown[0], std::pair(text(EASTING_DIFFERENCE_TOK), std::string("3.000")));
    EXPECT_EQ(shown[1], std::pair(text(NORTHING_DIFFERENCE_TOK), std::string("0.000")));
    EXPECT_EQ(shown[2], std::pair(text(HEIGHT_DIFFERENCE_LINE_TOK), std::string("0.500")));
    // An ellipsoidal height minus an orthometric one would give 45.5, which mostly reflects the
    // geoid and not a difference in height. The line stays blank instead.
    SDI::PositionC aboveEllipsoid = grid(5540000, 500003, 365.5);
    aboveEllipsoid.SetCRS({CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ELLIPSOIDAL});
    difference.SetPositionsData(aboveEllipsoid, grid(5540000, 500000, 320), true);
    EXPECT_EQ(lines()[2].second, "") << "without a geoid nobody knows it";
    driver.F(2);
    EXPECT_EQ(lines()[0].first, text(LATITUDE_DIFFERENCE_TOK));

    const CrsT wgs84(CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL);
    // Taken plainly the longitudes differ by 6.28318, almost a full turn. Reduced by 2 pi
    // (6.2831853) this becomes -5.3e-6, the short way round.
    difference.SetPositionsData({wgs84, {0, 3.14159, 0}}, {wgs84, {0, -3.14159, 0}}, false);
    difference.SetViewType(EditT::VCS_WGS84Geodetic, CrsT::HEIGHT_ELLIPSOIDAL);
    EXPECT_NEAR(difference.GetDifferencePositionData().GetOrd2(), -5.3e-6, 1e-7) << "across the date line";
}

TEST_F(CoordinateTest, StoredLinesFollowTheirPoints)
{
    constexpr double DEGREE = std::numbers::pi / 180;
    ODM::DbDatabaseInfoC info;
    info.SetJobName(L"Field");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Measurement));
    useProjection(33);
    ODM::DbFeatureRefC line;
    // An ASSERT in this lambda leaves the lambda, not the test. The points A and B lie at 50 and
    // 51 degrees of latitude, both on the 15 degree meridian, and the line is drawn between them
    // in the grid of zone 33.
    write([&] {
        const auto reference = GMP::GetActiveCoordSysDef()->GetSpatialReference();
        GMP::Point3DC ends[2];
        for (const int index : {0, 1}) {
            const SDI::PositionC place({2, 0, 1}, {(50 + index) * DEGREE, 15 * DEGREE, 300});
            const auto point = addPoint(index ? L"B" : L"A", SDI::PositionC::CLASS_MEASURED, place);
            ASSERT_TRUE(DBCommonFunctionsC::MapTechPoint2GeoPoint(point, ends[index]));
            ASSERT_TRUE(GMP::SUCCEEDED(ends[index].Project(reference)));
        }
        const GMP::RefCountPtrC<GMP::LineC> segment(new GMP::LineC);
        segment->Create(ends[0], ends[1]);
        GMP::Polyline2DC shape;
        shape.SetSpatialReference(reference);
        shape.AddSegment(segment);
        line = addLine(L"Kerb");
        line->SetGeometry(&shape);
    });
    // Fetches the geometry from the line at every call, so it sees what is stored now, and rounds
    // metres to whole kilometres.
    const auto eastings = [&line] {
        const auto vertices = line->GetGeometry()->vertices();
        return std::pair(std::round(vertices[0].GetX() / 1000), std::round(vertices[1].GetX() / 1000));
    };
    // 15 degrees is the central meridian of zone 33, which has an easting of 500 km at every
    // latitude.
    EXPECT_EQ(eastings(), std::pair(500., 500.));
    useProjection(32);
    // Zone 32 is centred on 9 degrees, so the line now lies 6 degrees east of the centre.
    // Meridians converge northwards: 430 km at 50 degrees, but 421 km at 51.
    EXPECT_EQ(eastings(), std::pair(930., 921.));
    const ODM::DbTransformationSetC withoutGrid;
    AppSystemInfoC::Instance()->SetCurrentTransformationSet(&withoutGrid, false);
    // Without a grid the vertices are geographic in radians, with the longitude as X and the
    // latitude as Y.
    EXPECT_NEAR(line->GetGeometry()->vertices()[1].GetX(), 15 * DEGREE, 1e-9);
    EXPECT_NEAR(line->GetGeometry()->vertices()[1].GetY(), 51 * DEGREE, 1e-9);
    useProjection(34);
    // Zone 34 is centred on 21 degrees, so the line lies as far west as it lay east in zone 32:
    // 500 - 430 = 70 and 500 - 421 = 79.
    EXPECT_EQ(eastings(), std::pair(70., 79.)) << "it is as long as in the grid that the job has again";

    const ODM::DbDatabaseInfoC other = createJob("Other");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&other, AppSystemInfoC::MEM_Card, JM_Measurement));
    JobHelperC notInUse;
    ASSERT_TRUE(notInUse.Open("Field", AppSystemInfoC::MEM_Card, ODM::DbJobC::JK_Job));
    // The change goes to the job Field through its own helper while Other is in use. Its stored
    // line must be recomputed all the same.
    ASSERT_TRUE(notInUse.TransferGlobalTrfSetToJob(L"UTM 32", true, false));
    EXPECT_EQ(eastings(), std::pair(930., 921.)) << "also while another job is in use";
}

TEST_F(CoordinateTest, TheTotalStationIsSetUpAgainWhenItsJobGetsAnotherGrid)
{
    constexpr double DEGREE = std::numbers::pi / 180;
    ODM::DbDatabaseInfoC info;
    info.SetJobName(L"Field");
    const auto use = [](const ODM::DbDatabaseInfoC& used) {
        ASSERT_TRUE(JobManagementControllerC::SetDatabase(&used, AppSystemInfoC::MEM_Card, JM_Measurement));
    };
    // Reads the message first and then waits, so that a message of one step is gone before the
    // next step is checked.
    const auto isTold = [this] {
        OBS::Settle();
        const bool told =
            driver.Screen().message == L"Field has another grid. Set up the total station again.";
        driver.Wait(5'000);
        return told;
    };
    use(info);
    useProjection(33);
    open();
    ODM::DbOptoInstrumentSetupRefC setup;
    write([&] {
        setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(&job);
        // Station and backsight are control points given in grid coordinates, 100 m apart in
        // northing. Their numbers do not depend on the zone.
        setup->SetStationTechPoint(addPoint(L"S", SDI::PositionC::CLASS_CONTROL, grid(5540000, 500000)));
        setup->SetBackSideTechPoint(addPoint(L"B", SDI::PositionC::CLASS_CONTROL, grid(5540100, 500000)));
    });
    useProjection(32);
    EXPECT_FALSE(isTold()) << "typed coordinates are the same in every grid";
    write([&] {
        // The new station was measured in WGS84, so its grid coordinates, and with them the setup,
        // change with the zone.
        setup->SetStationTechPoint(
            addPoint(L"M", SDI::PositionC::CLASS_MEASURED, {{2, 0, 1}, {50 * DEGREE, 15 * DEGREE, 300}}));
    });
    useProjection(33);
    EXPECT_TRUE(isTold());

    const ODM::DbDatabaseInfoC other = createJob("Other");
    use(other);
    use(info);
    EXPECT_FALSE(isTold()) << "it comes back with its own system";
    // Field is given another grid while Other is in use. The message must appear even so, which is
    // why it names the job.
    use(other);
    JobHelperC notInUse;
    ASSERT_TRUE(notInUse.Open("Field", AppSystemInfoC::MEM_Card, ODM::DbJobC::JK_Job));
    ASSERT_TRUE(notInUse.TransferGlobalTrfSetToJob(L"UTM 32", true, false));
    EXPECT_TRUE(isTold());
}

TEST_F(CoordinateTest, AHeightLiesWhereItsPointWasMeasuredInEverySystem)
{
    constexpr double DEGREE = std::numbers::pi / 180;
    ODM::DbDatabaseInfoC info;
    info.SetJobName(L"Field");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Measurement));
    write([this] {
        // The same point gets a control height without a place and a measured place with another
        // height. Its main position combines them: the place comes from the measurement, the
        // height of 312 from the control.
        addPoint(L"A", SDI::PositionC::CLASS_CONTROL, {{CrsT::SYSTEM_HEIGHT_ONLY, 1, 2}, {0, 0, 312}});
        addPoint(L"A", SDI::PositionC::CLASS_MEASURED, {{2, 0, 1}, {50 * DEGREE, 15 * DEGREE, 300}});
    });
    // The easting follows the zone, 500 km on the central meridian and 930 km six degrees east of
    // it, while the height must stay exactly 312.
    for (const auto& [zone, easting] : {std::pair(33, 500.), std::pair(32, 930.)}) {
        useProjection(static_cast<unsigned short>(zone));
        const auto shown = DBCommonFunctionsC::GetMain(L"A", &job)->GetPosition();
        EXPECT_EQ(std::round(shown.GetOrd2() / 1000), easting);
        EXPECT_EQ(shown.GetOrd3(), 312);
    }

    // The job gets another system while one that has it already is in use.
    const ODM::DbDatabaseInfoC other = createJob("Other");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&other, AppSystemInfoC::MEM_Card, JM_Measurement));
    useProjection(34);
    JobHelperC notInUse;
    ASSERT_TRUE(notInUse.Open("Field", AppSystemInfoC::MEM_Card, ODM::DbJobC::JK_Job));
    // Zone 34 is already in force through Other, so this call changes Field but not the current
    // system. The point must still move to 70 km.
    ASSERT_TRUE(notInUse.TransferGlobalTrfSetToJob(L"UTM 34", true, false));
    const auto shown = DBCommonFunctionsC::GetMain(L"A", &job)->GetPosition();
    EXPECT_EQ(std::round(shown.GetOrd2() / 1000), 70);
}

TEST_F(CoordinateTest, PositionsOfAGridAreComputedInItWhateverSystemIsInForce)
{
    using SystemC = SDI::CoordinateReferenceSystemC;
    AppSystemInfoC::Instance()->GetCurrentTransformationSet();
    SDI::PositionC flat = grid(10, 0);
    // Without a height the position is purely plane, so the segment from A to B is 10 long and the
    // height of 100 at A does not count.
    flat.SetCRS({SystemC::SYSTEM_GRID, SystemC::DATUM_LOCAL, SystemC::HEIGHT_NONE});
    GMP::Polyline2DC shape;
    // Stores a control point and then tries to append it to the shared shape, so the order of the
    // calls is the order of the vertices.
    const auto add = [&](const wchar_t* id, const SDI::PositionC& position) {
        ODM::DbTechnicalPointRefC point;
        write([&] { point = addPoint(id, SDI::PositionC::CLASS_CONTROL, position); });
        return LinesAreasManagerC::AddPointToSegmentCollection(point, &job, &shape, DMF_Lines, false, false);
    };
    EXPECT_EQ(add(L"A", grid(0, 0, 100)), LinesAreasManagerC::AR_Added);
    EXPECT_EQ(add(L"B", flat), LinesAreasManagerC::AR_Added);
    EXPECT_EQ(shape.GetLength(), 10);
    const SDI::PositionC measured({2, 0, 1}, {0.87, 0.24, 300});
    EXPECT_EQ(add(L"C", measured), LinesAreasManagerC::AR_NotAdded) << "nothing connects it with the grid";

    GMP::Point3DC place;
    // Mapping works without a projection because the coordinates are merely taken over. The
    // failure comes with the projection to geographic coordinates, for which the system offers no
    // way.
    ASSERT_TRUE(DBCommonFunctionsC::MapPosition2GeoPoint(flat, place));
    EXPECT_TRUE(GMP::FAILED(place.Project(new GMP::GeographicCoordinateSystemC)));
    useProjection();
    ASSERT_TRUE(DBCommonFunctionsC::MapPosition2GeoPoint(grid(5540000, 500000), place));
    EXPECT_TRUE(GMP::SUCCEEDED(place.Project(new GMP::GeographicCoordinateSystemC)));
    // Latitude and longitude are no grid coordinates either.
    ASSERT_TRUE(DBCommonFunctionsC::MapPosition2GeoPoint({{2, 1, 1}, {0.87, 0.26, 300}}, place));
    ASSERT_TRUE(GMP::SUCCEEDED(place.Project(GMP::GetActiveCoordSysDef()->GetSpatialReference())));
    // A latitude of 0.87 radians has a northing of about 5500 km. Had the angle been taken for a
    // grid coordinate, Y would have stayed near 0.87.
    EXPECT_GT(place.GetY(), 5e6);
}

/** The same number everywhere. */
void WriteModel(const std::string& path, const std::string& header, int numbers, float number)
{
    // Binary mode keeps the raw floats free of newline translation. The header already ends with a
    // newline, so the one added here makes the blank line before the numbers.
    std::ofstream file(UTL::HostPath(path), std::ios::binary);
    file << "MODEL 1\nsize 2 2\n" << header << "\n";
    for (int i = 0; i < numbers; ++i)
        file.write(reinterpret_cast<const char*>(&number), sizeof number);
}

TEST_F(CoordinateTest, ASystemComputesWithItsModelsAndControlPoints)
{
    // A grid of 2 by 2 nodes needs four separations, all 45 m. The area covers latitudes 0.7 to
    // 0.9, so 0.87 lies inside and the 1.0 used further down outside.
    WriteModel(GetGeoidModelDirectory(MODEL_FILES_CARD) + "Flat.gem",
               "type geoid\nellipsoid WGS84\ncoordinates 1\narea 0.7 0.1 0.9 0.4\n", 4, 45);
    // Eight numbers for four nodes: two shifts each, all 10 m.
    WriteModel(GetCscsModelDirectory(MODEL_FILES_CARD) + "Land.csc",
               "type cscs\nmethod 4\narea 5000000 0 6000000 1000000\n", 8, 10);
    auto& instrument = *AppSystemInfoC::Instance();
    const SDI::PositionC measured({2, 0, 1}, {0.87, 0.26, 455});
    SDI::PositionC without, with;
    useProjection();
    // Converted before the system gets its models, as the baseline for the shifts measured below.
    CVT::ActiveCoordSysC().Convert2LocalGridPosition(measured, without);
    auto* systems = instrument.GetCoordSysDatabase();
    const auto system = FindRecordByName<SetT>(systems, L"UTM 33");
    write([&] {
        system->SetGeoidModel(ODM::DbGeoidModelC::CreateGeoidModel(
            systems, {L"Flat", "Flat.gem", CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, 0}));
        system->SetCSCSModel(ODM::DbCSCSModelC::CreateCSCSModel(
            systems, {L"Land", "Land.csc", "", ODM::DbCSCSModelC::CMK_Grid, 0}));
        // The transformation has no effect on coordinates, but the control point pair below is
        // attached to it, so it must be set before the pair is made.
        system->SetDatumTransformation(ODM::DbTransformationC::CreateTransformation(
            systems, {L"None", 0, 0, ODM::DbHelmert3dTrfParamC()}));
        system->SetResidualDistributionKind(SetT::RDK_InverseDistance);
        ODM::DbTransformationControlPointC town;
        town.SetCoordinateReferenceSystem(without.GetCRS());
        town.SetCoordinates(without.GetCoords());
        auto* pair = ODM::DbControlPointPairC::CreateControlPointPair(systems);
        pair->SetTransformation(system->GetDatumTransformation());
        pair->SetDestinationPoint(town);
        pair->SetDestinationResidual({0.05, -0.02, 0});
    });
    // The system is put in force again after the write, so that the next conversion uses its new
    // models.
    instrument.SetCurrentTransformationSet(system.Ptr(), true);
    CVT::ActiveCoordSysC().Convert2LocalGridPosition(measured, with);
    // Grid shift and residual add up: 10 + 0.05 = 10.05 and 10 - 0.02 = 9.98. With a single
    // control point its residual has the full weight.
    EXPECT_NEAR(with.GetOrd1() - without.GetOrd1(), 10.05, 1e-3);
    EXPECT_NEAR(with.GetOrd2() - without.GetOrd2(), 9.98, 1e-3);

    struct HeightsT {
        double orthometric, ellipsoidal;
        bool hasOrthometric, hasEllipsoidal;
        bool operator==(const HeightsT&) const = default;
    };
    // Inside the model 455 - 45 = 410. At latitude 1.0 there is no separation, so the orthometric
    // height is marked as absent while the ellipsoidal one remains.
    for (const auto& [latitude, expected] :
         {std::pair(0.87, HeightsT{410, 455, true, true}), {1.0, {0, 455, false, true}}}) {
        const SDI::PositionC position({2, 0, 1}, {latitude, 0.26, 455});
        HeightsT found{}, ofPoint{};
        DBCommonFunctionsC::GetHeightsOfPos(position, found.orthometric, found.hasOrthometric,
                                            found.ellipsoidal, found.hasEllipsoidal);
        EXPECT_EQ(found, expected) << latitude;
        // The same heights must result when the position takes the way over a geometry point.
        GMP::Point3DC point;
        ASSERT_TRUE(DBCommonFunctionsC::MapPosition2GeoPoint(position, point));
        DBCommonFunctionsC::GetHeightsOfGeoPoint(&point, ofPoint.orthometric, ofPoint.hasOrthometric,
                                                 ofPoint.ellipsoidal, ofPoint.hasEllipsoidal);
        EXPECT_EQ(ofPoint, expected) << latitude;
    }

    // Whoever types a height of WGS84 sees it above the sea in the grid.
    EditT& coordinates = open();
    coordinates.SetViewType(EditT::VCS_WGS84Geodetic, CrsT::HEIGHT_ELLIPSOIDAL);
    for (const auto* typed : {L"50", L"15", L"455"})
        typeNext(typed);
    // Two presses go from WGS84 geodetic over cartesian to the grid, and the shifted one asks for
    // the orthometric height: 455 - 45 = 410.
    driver.F(2);
    driver.F(2);
    driver.F(2, true);
    EXPECT_EQ(lines()[2].first, text(ORTHOMETRIC_HEIGHT_TOK));
    EXPECT_NEAR(coordinates.GetPositionData().GetOrd3(), 410, 1e-3);

    // Nobody knows where a projection without parameters leads.
    write([&] { system->SetProjection(ODM::DbProjectionC::CreateProjection(systems)); });
    instrument.SetCurrentTransformationSet(system.Ptr(), true);
    EXPECT_THROW(CVT::ActiveCoordSysC().Convert2LocalGridPosition(measured, with), CVT::ErrorC);
}

TEST_F(CoordinateTest, GridWithoutProjectionLiesAroundItsOrigin)
{
    AppSystemInfoC::Instance()->GetCurrentTransformationSet();
    SDI::PositionC origin({2, 0, 1}, {0.87, 0.24, 300});
    GridConverterC converter;
    SDI::PositionC position = origin;
    // Neither a projection nor an origin is known yet, so the converter refuses and leaves the
    // position as it was.
    EXPECT_FALSE(converter.Convert(position));
    EXPECT_EQ(position, origin);

    ASSERT_TRUE(converter.Initialize(origin));
    ASSERT_TRUE(converter.Convert(position));
    EXPECT_NEAR(position.GetOrd1(), 0, 1e-6);
    EXPECT_NEAR(position.GetOrd2(), 0, 1e-6);

    // The angle of a 100 m arc on the equatorial radius. The meridian is curved slightly
    // differently at this latitude and gives about 99.9 m, hence the tolerance of 1.
    const double step = 100 / 6378137.0;
    position = SDI::PositionC({2, 0, 1}, {0.87 + step, 0.24, 300});
    ASSERT_TRUE(converter.Convert(position));
    EXPECT_NEAR(position.GetOrd1(), 100, 1);

    // A vertex takes longitude before latitude, the reverse of a PositionC.
    GMP::Point3DC corner(GMP::VertexC(0.24, 0.87 + step, 300));
    EXPECT_FALSE(converter.Initialize(corner)) << "nobody knows what its coordinates mean";
    corner.SetSpatialReference(new GMP::GeographicCoordinateSystemC);
    ASSERT_TRUE(converter.Initialize(corner));
    position = origin;
    ASSERT_TRUE(converter.Convert(position));
    // The corner is the origin now and lies 100 m further north, so the former origin gets -100.
    EXPECT_NEAR(position.GetOrd1(), -100, 1);

    // Starts as true so that the false below must have been written by the call.
    bool leftHanded = true;
    EXPECT_EQ(converter.IsLeftHandSystem(leftHanded), CPI::RC_OK);
    EXPECT_FALSE(leftHanded);

    useProjection();
    GridConverterC ofSystem;
    // With a projection no origin has to be set, but the handedness is not available until a first
    // position has been converted.
    EXPECT_EQ(ofSystem.IsLeftHandSystem(leftHanded), CPI::RC_NA) << "a place tells it";
    position = origin;
    ASSERT_TRUE(ofSystem.Convert(position));
    EXPECT_GT(position.GetOrd1(), 5e6);
    EXPECT_EQ(ofSystem.IsLeftHandSystem(leftHanded), CPI::RC_OK);
    EXPECT_FALSE(leftHanded);
}

}  // namespace

}  // namespace FWK
