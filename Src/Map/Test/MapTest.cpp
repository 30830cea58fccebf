/*
 * Tests the map from outside: they fill a job, open a map, send taps and keys to the driver and
 * then read back the strokes that were drawn. The fixture turns these strokes into sorted texts
 * and places on the screen, which the tests compare. After a change in the job or the settings
 * they call OBS::Settle before they look, so that pending work is done. Settings live in
 * singletons shared by the tests; the fixture drops those of the map, and a test that changes
 * units puts them back itself. The tests at the end need no job and deal with text formatting and
 * the bull's eye.
 */
#include "../../DataManagement/Test/DataTest.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Map/FWK_BullsEyeDrawCtrl.h"
#include "Map/FWK_DataManagementMap.h"

#include "CCF_Configurator.h"
#include "CPI_Archive.h"
#include "GUI_Config.h"
#include "RSC_BitmapManager.h"

#include <bit>
#include <numbers>

namespace FWK {

namespace {

using StrokeT = GUI::ScreenT::StrokeT;

/** A job with local coordinates, and the maps that show it. */
class MapTest : public DataTest {
protected:
    MapTest() : DataTest(SIM::EDITION_TOTAL_STATION)
    {
        AppSystemInfoC& system = *AppSystemInfoC::Instance();
        system.SetCurrentTransformationSet(system.GetCurrentTransformationSet(), false);
    }
    // Drops the settings object, so that the next test does not go on with what this one changed
    // in it.
    ~MapTest() override { MapConfigC::Cleanup(); }

    MapControllerC* openMap() { return open(new MapControllerC(10, &job)); }

    /** A straight line from west to east, or an area below it. */
    ODM::DbFeatureRefC addShape(const StringC& id, double north, double west, double east, bool area)
    {
        // Both kinds are filled through their common base, so that the sides below are added
        // alike.
        const GMP::RefCountPtrC<GMP::SegmentCollectionC> shape(
            area ? static_cast<GMP::SegmentCollectionC*>(new GMP::Area2DC) : new GMP::Polyline2DC);
        const auto reference = GMP::GetActiveCoordSysDef()->GetSpatialReference();
        shape->SetSpatialReference(reference);
        const auto addSide = [&](double fromX, double fromY, double toX, double toY) {
            GMP::RefCountPtrC<GMP::LineC> side(new GMP::LineC);
            side->SetSpatialReference(reference);
            side->Create(GMP::Point3DC(fromX, fromY), GMP::Point3DC(toX, toY));
            shape->AddSegment(side);
        };
        // An area gets two sides of equal length, one to the east and one down from its end. With
        // north 40, west 20 and east 60 the corners are (20, 40), (60, 40) and (60, 0), east
        // first.
        addSide(west, north, east, north);
        if (area)
            addSide(east, north, east, north - (east - west));
        ODM::DbFeatureRefC feature = addLine(id);
        feature->SetGeometry(shape.get());
        return feature;
    }

    std::vector<StrokeT> strokes(StrokeT::KindT kind) const
    {
        std::vector<StrokeT> found;
        for (const auto& drawing : driver.Screen().drawings) {
            std::ranges::copy_if(drawing.strokes, std::back_inserter(found),
                                 [kind](const StrokeT& stroke) { return stroke.kind == kind; });
        }
        return found;
    }

    /** Sorted; what is selected stands in brackets. */
    std::string texts() const
    {
        // The fill colour of text that is not selected; any other fill puts the word in brackets.
        constexpr int PLAIN = 15;
        // The set sorts by character codes and merges equal words. Digits come first, then
        // capitals, then the bracket, so the text of the scale leads and what is selected usually
        // ends the line, as in "30 m B [A]".
        std::set<std::string> words;
        for (const StrokeT& stroke : strokes(StrokeT::TEXT)) {
            const std::string word = stroke.text.ToNarrow();
            words.insert(stroke.fill == PLAIN ? word : "[" + word + "]");
        }
        std::string all;
        for (const std::string& word : words)
            all += (all.empty() ? "" : " ") + word;
        return all;
    }

    /** The place of the only point with that picture, on the screen. */
    GUI::PointT placeOf(int bitmap) const
    {
        for (const StrokeT& stroke : strokes(StrokeT::BITMAP)) {
            // One stroke may hold several places of the same picture. Those with more than one are
            // passed over, since the answer would not be clear.
            if (stroke.bitmap == bitmap && stroke.points.size() == 1) {
                const GUI::RectT frame = driver.Screen().drawings.front().rect;
                constexpr int HALF = 5;
                // Points of a stroke count from the corner of the drawing, so its place on the
                // screen is added, and half an icon to land inside the picture and not on its
                // corner.
                return {short(stroke.points[0].x + frame.x + HALF),
                        short(stroke.points[0].y + frame.y + HALF)};
            }
        }
        // A missing picture fails the test here, so a bare call of placeOf serves as a check that
        // the picture is shown.
        ADD_FAILURE() << "no such point";
        return {};
    }
    void tap(GUI::PointT at) { driver.Tap(at.x, at.y); }
};

// The two classes have different pictures, by which placeOf tells one point from the other.
constexpr int CONTROL = RSC::BitmapManagerC::P_CTRL_3D;
constexpr int MEASURED = RSC::BitmapManagerC::P_MEAS;

}  // namespace

// The map is opened once and must follow later changes by itself: a new point, a new area, and a
// point that is only marked as deleted and not removed.
TEST_F(MapTest, FollowsTheJob)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100));
        addShape(L"Fence", 50, 0, 100, false);
    });
    openMap();
    // The text of the scale is among the words, so this also fixes the scale.
    EXPECT_EQ(texts(), "30 m A B Fence");

    ODM::DbTechnicalPointRefC added;
    write([&] {
        added = addPoint(L"C", PointT::CLASS_MEASURED, grid(20, 60));
        addShape(L"Yard", 40, 20, 60, true);
    });
    OBS::Settle();
    EXPECT_EQ(texts(), "30 m A B C Fence Yard");
    write([&] { added->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0); });
    OBS::Settle();
    EXPECT_EQ(texts(), "30 m A B Fence Yard");
}

// The reference point lies 5000 m from A, by 4000 north and 3000 east. If the map began with it, A
// and B would move together and the scale would be another.
TEST_F(MapTest, BeginsWithWhatWasSurveyedAndFitsEverything)
{
    write([&] {
        addPoint(L"Base", PointT::CLASS_REFERENCE, grid(4000, 3000));
        addPoint(L"A", PointT::CLASS_MEASURED, grid(0, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100));
    });
    const MapControllerC* const map = openMap();
    EXPECT_EQ(texts(), "30 m A B");
    write([&] { addPoint(L"Mistyped", PointT::CLASS_CONTROL, grid(5500000, 400000)); });
    map->GetMapDialog()->Fit();
    // Over an extent of 5500 km, A, B and Base fall on the same spot and are drawn as one. The
    // mistyped point is the second place.
    OBS::Settle();
    placeOf(CONTROL);
    EXPECT_EQ(strokes(StrokeT::BITMAP).size(), 4u) << "both places, scale bar and north arrow";
}

// A scale of -1 turns the axes of the grid round, so north lies at the lower edge of the map and
// the arrow needs its other picture.
TEST_F(MapTest, TheArrowPointsNorthInAGridThatCountsToTheSouth)
{
    useProjection(33);
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(5540000, 500000));
        addPoint(L"B", PointT::CLASS_CONTROL, grid(5540100, 500100));
    });
    openMap();
    placeOf(RSC::BitmapManagerC::NORTH_ARROW);
    write([] {
        ODM::DbTransverseMercatorPrjParamC south;
        south.SetLambda0(0.26);
        south.SetScale0(-1);
        FindRecordByName<ODM::DbProjectionC>(AppSystemInfoC::Instance()->GetCoordSysDatabase(), L"UTM 33")
            ->SetProjectionParameters(south);
    });
    // The parameters were changed in the database under the name of the projection in use. The set
    // has to be taken up anew before the map can notice.
    AppSystemInfoC::Instance()->ResetCurrentTransformationSet();
    OBS::Settle();
    placeOf(RSC::BitmapManagerC::NORTH_ARROW_DOWN);
}

// A and B have latitude and longitude in radians and lie 0.00001 apart in both, about 64 m from
// south to north. Another projection changes their grid coordinates greatly, yet the map must
// still show them at the same scale.
TEST_F(MapTest, GoesOverToAnotherCoordinateSystemAndShowsTheSamePiece)
{
    useProjection(33);
    write([&] {
        addPoint(L"A", PointT::CLASS_MEASURED, {{2, 0, 1}, {0.87, 0.24, 300}});
        addPoint(L"B", PointT::CLASS_MEASURED, {{2, 0, 1}, {0.87001, 0.24001, 300}});
        addPoint(L"Local", PointT::CLASS_CONTROL, grid(5515000, 410000));
    });
    openMap();
    // Moves away from the piece first shown, so that a map which simply began anew would be found
    // out.
    driver.Key(GUI::KEYCODE_PAGE_DOWN);
    const std::string before = texts();
    EXPECT_NE(before.find("A B"), std::string::npos) << before;
    useProjection(32);
    OBS::Settle();
    EXPECT_EQ(texts(), before);
    // The second change of projection comes with a view in WGS84, which has to keep the piece just
    // as well.
    MapConfigC::Instance()->SetDatumView(MapConfigC::DV_WGS84);
    useProjection(33);
    OBS::Settle();
    EXPECT_EQ(texts(), before);
}

// These points have grid coordinates only. They keep their numbers in the other projection, so
// nothing on the map may move, whereas the test before has points whose numbers change.
TEST_F(MapTest, StaysAtLocalCoordinatesInAnotherCoordinateSystem)
{
    useProjection(33);
    write([&] {
        addPoint(L"A", PointT::CLASS_MEASURED, grid(1000, 1000));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(1050, 1000));
    });
    openMap();
    const std::string before = texts();
    EXPECT_NE(before.find("A B"), std::string::npos) << before;
    useProjection(32);
    OBS::Settle();
    EXPECT_EQ(texts(), before);
}

// Seen from the south, height goes up the screen and east to the right. Low and High lie 100 m
// apart and differ by 50 m in height, and the line runs beside them with the same slope.
TEST_F(MapTest, EverythingStandsAtItsHeightInASection)
{
    write([&] {
        addPoint(L"Low", PointT::CLASS_CONTROL, grid(0, 0, 0));
        addPoint(L"High", PointT::CLASS_MEASURED, grid(0, 100, 50));
        const auto reference = GMP::GetActiveCoordSysDef()->GetSpatialReference();
        GMP::Polyline3DC slope;
        slope.SetSpatialReference(reference);
        GMP::RefCountPtrC<GMP::LineC> side(new GMP::LineC);
        side->SetSpatialReference(reference);
        side->Create(GMP::Point3DC(0, 0, 0), GMP::Point3DC(100, 0, 50));
        slope.AddSegment(side);
        addLine(L"Slope")->SetGeometry(&slope);
    });
    MapControllerC* const map = openMap();
    GMP::RotationC fromTheSouth;
    // A quarter turn about the first axis brings the height to where north was.
    fromTheSouth.SetRotations(std::numbers::pi / 2, 0, 0);
    GMP::TransformationC section;
    section.SetRotation(fromTheSouth);
    map->SetTrafo(section);
    map->UseTrafo(true);
    OBS::Settle();

    const GUI::PointT low = placeOf(CONTROL), high = placeOf(MEASURED);
    const int rise = low.y - high.y;
    // Screen coordinates count downwards, so the higher point has the smaller y. A rise of 50 over
    // 100 is half the distance across, give or take a pixel of rounding.
    EXPECT_NEAR(rise, (high.x - low.x) / 2, 1);
    // Without this, a map that drew everything at height zero and on one spot would pass the
    // comparison above.
    EXPECT_GT(rise, 20);
    const auto lines = strokes(StrokeT::LINE);
    // The line must climb as much as the points do, for lines take their heights another way than
    // points.
    EXPECT_TRUE(std::ranges::any_of(lines, [rise](const StrokeT& line) {
        return std::abs(line.points.front().y - line.points.back().y - rise) <= 1;
    }));
}

// All 1600 points lie within 39 cm, while Far is over a kilometre away. Fitted to both, the crowd
// covers hardly more than a pixel, and drawing each of its points would only cost time.
TEST_F(MapTest, ACrowdIsDrawnByItsPixels)
{
    write([&] {
        // The division is one of integers and comes first, so it gives the row, and the remainder
        // gives the column. Point 1599 lands in row 39 and column 39, at 0.39 and 0.39.
        for (int i = 0; i < 1600; ++i)
            addPoint(StringC().Format("P%d", i), PointT::CLASS_MEASURED, grid(i / 40 * 0.01, i % 40 * 0.01));
        addPoint(L"Far", PointT::CLASS_MEASURED, grid(1000, 1000));
    });
    openMap();
    size_t places = 0;
    // Places are counted and not strokes, since one stroke can hold many of them. Scale bar and
    // north arrow are in the sum too.
    for (const StrokeT& stroke : strokes(StrokeT::BITMAP))
        places += stroke.points.size();
    EXPECT_LT(places, 10u);
    EXPECT_NE(texts().find("Far"), std::string::npos);
}

// The map leaves out texts that would cover others, unless the settings ask for all of them.
TEST_F(MapTest, TextsKeepClearOfEachOther)
{
    write([&] {
        // Twenty rows of twenty points, 7 m and 11 m apart. The remainder by 3 shifts them a
        // little, so that the texts do not stand in even rows.
        for (int i = 0; i < 400; ++i)
            addPoint(StringC().Format("P%d", i), PointT::CLASS_MEASURED,
                     grid(i / 20 * 7 + i % 3, i % 20 * 11));
    });
    openMap();
    const auto words = strokes(StrokeT::TEXT);
    // A map without texts would keep them clear as well, so a fair number has to be there.
    EXPECT_GT(words.size(), 20u);
    for (size_t i = 0; i < words.size(); ++i) {
        // Each pair is compared once. Two texts are apart if one begins right of where the other
        // ends, or if they stand at least about a line apart in height; two pixels in width and
        // one in height are allowed for.
        for (size_t k = 0; k < i; ++k) {
            const auto& a = words[i].points[0];
            const auto& b = words[k].points[0];
            const auto width = [](const StrokeT& word) {
                return GUI::ScreenDisplayC::GetTextWidth(word.text) - 2;
            };
            const bool apart = a.x >= b.x + width(words[k]) || b.x >= a.x + width(words[i]) ||
                               std::abs(a.y - b.y) >= GUI::ScreenDisplayC::TEXT_HEIGHT - 1;
            EXPECT_TRUE(apart) << words[i].text.ToNarrow() << " and " << words[k].text.ToNarrow();
        }
    }
    MapConfigC::Instance()->SetShowPtInfo(MapConfigC::SPI_All);
    openMap();
    // All 400 points now have their texts, however they overlap.
    EXPECT_EQ(strokes(StrokeT::TEXT).size(), 401u) << "with the scale";
}

// A tap on a point selects it, and a tap on an empty place leaves the selection as it is.
TEST_F(MapTest, TapSelectsWhatLiesThere)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100));
    });
    const MapControllerC* const map = openMap();
    tap(placeOf(CONTROL));
    EXPECT_EQ(texts(), "30 m B [A]");
    tap({20, 150});
    EXPECT_EQ(map->GetSelection()->GetSelObjectCount(), 1u);

    // The cross does the same without a finger; ESC takes it away before it closes the map.
    driver.F(2);
    driver.Enter();
    driver.Esc();
    EXPECT_EQ(texts(), "30 m B [A]");
}

// Each line style is drawn with a pattern of 32 pixels. The test counts how often this changes
// between ink and paper, so it does not depend on where in the pattern a line begins to differ.
TEST_F(MapTest, EveryLineStyleLooksAsItsSample)
{
    // Runs of ink and of paper within 32 pixels.
    constexpr size_t RUNS[] = {1, 4, 8, 8, 6};
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100));
        for (int style = 0; style < int(std::size(RUNS)); ++style) {
            SDI::DisplayAttributesC look;
            look.SetLineStyle(style);
            // Style 0 lies at north 10 and each further one 20 m higher, so that the place on the
            // screen tells the style.
            addShape(StringC().Format(L"%d", style), 20 * style + 10, 0, 100, false)
                ->SetDisplayAttributes(look);
        }
    });
    openMap();
    auto lines = strokes(StrokeT::LINE);
    // The bar of the scale is shorter.
    std::erase_if(lines, [](const StrokeT& line) { return line.points.back().x - line.points[0].x < 50; });
    // The greatest y is the southernmost line, so the order after sorting is that of the styles.
    std::ranges::sort(lines, std::greater(), [](const StrokeT& line) { return line.points[0].y; });
    ASSERT_EQ(lines.size(), std::size(RUNS));
    for (size_t style = 0; style < lines.size(); ++style) {
        const auto pattern = unsigned(lines[style].pattern);
        // Comparing the pattern with itself shifted by one leaves a bit at each change, and the
        // runs are one more than the changes. The top bit is masked, since the zero shifted in
        // there is no neighbour. The pattern 0xFF00FF00 has three changes and so four runs; a
        // solid line has none and is one run.
        EXPECT_EQ(1 + std::popcount((pattern ^ pattern >> 1) & 0x7FFFFFFF), int(RUNS[style])) << style;
    }
}

// A second tap that follows quickly must not count as a new selection, or it would close at once
// what the first has opened.
TEST_F(MapTest, TwoQuickTapsOpenALineOrAnAreaAsOneDoes)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100));
        addShape(L"Fence", 50, 0, 100, false);
        addShape(L"Yard", 95, 60, 90, true);
    });
    // As a program does that opens what is tapped: it takes the two notices about lines and areas
    // for itself and leaves the others to the base class.
    struct SurveyMapC : MapControllerC {
        using MapControllerC::MapControllerC;
        void OnEventArrived(unsigned short code, unsigned long data) override
        {
            if (code == NC_LINE_SELECTED || code == NC_AREA_SELECTED)
                OpenCloseAllSelectedLinesAreas();
            else
                MapControllerC::OnEventArrived(code, data);
        }
    };
    open(new SurveyMapC(10, &job));
    const GUI::PointT from = placeOf(CONTROL), to = placeOf(MEASURED);
    // Places between the two points are found by proportion, as A is at 0 and B at 100 in both
    // directions. North 50 and east 50 is half way between them on the screen.
    const auto at = [&](double north, double east) {
        return GUI::PointT{short(from.x + (to.x - from.x) * east / 100),
                           short(from.y + (to.y - from.y) * north / 100)};
    };
    // Both places lie on a side of their shape: the fence runs along north 50, and the upper side
    // of the yard along north 95 from 60 to 90.
    const GUI::PointT fence = at(50, 50), yard = at(95, 75);
    const LinesAreasManagerC& manager = *LinesAreasManagerC::Instance();
    // Each place comes twice: the first pair of taps opens the object, and the next pair closes it
    // again.
    for (const auto& [place, lines, areas] :
         {std::tuple(fence, 1, 0), {fence, 0, 0}, {yard, 0, 1}, {yard, 0, 0}}) {
        tap(place);
        tap(place);
        EXPECT_EQ(manager.GetOpenLinesCount(), lines);
        EXPECT_EQ(manager.GetOpenAreasCount(), areas);
        // The pause ends the pair, so that the next tap is taken as a new one.
        driver.Wait(1000);
    }
}

// The fence starts at A, so a tap there meets both, and a list opens in which the user turns from
// the point to the line.
TEST_F(MapTest, SeveralObjectsAreOfferedInAList)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100));
        addShape(L"Fence", 0, 0, 100, false);
    });
    openMap();
    const GUI::PointT place = placeOf(CONTROL);
    tap(place);
    EXPECT_EQ(rows(), "[A]");
    driver.Esc();
    // Leaving the list with ESC selects nothing.
    EXPECT_EQ(texts(), "30 m A B Fence");
    tap(place);
    // F6 turns to the page with the line, and F1 takes what is marked there.
    driver.F(6);
    driver.F(1);
    EXPECT_EQ(texts(), "30 m A B [Fence]");

    // Whoever chooses a point is not offered the line.
    DMSettingsC settings;
    // With points as the only objects on offer, the tap has one candidate left and selects it
    // without a list.
    settings.SetPageView(DMSettingsC::PageViewT(DMSettingsC::PV_Points | DMSettingsC::PV_Map));
    open(new DataManagementControllerC(&job, nullptr, nullptr, nullptr, &settings));
    driver.F(6);
    tap(placeOf(CONTROL));
    EXPECT_EQ(texts(), "40 m B Fence [A]");
}

// The map is given a list made by the program and must fill it with what was tapped. The hedge
// lies 50 m away and must not appear in it.
TEST_F(MapTest, TheListOfAProgramOffersWhatLiesThere)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100));
        addShape(L"Fence", 0, 0, 100, false);
        addShape(L"Hedge", 50, 0, 100, false);
    });
    DMSettingsC settings;
    settings.SetFunctionalityMode(FilterChoicesC::FM_Chooser);
    auto* const list = new DataManagementControllerC(&job, nullptr, nullptr, nullptr, &settings);
    open(new MapControllerC(10, &job, list));
    const GUI::PointT place = placeOf(CONTROL);
    tap(place);
    // The pages are points, lines and areas, of which the last is empty, and then points again.
    // The F6 after the fourth look turns to the lines once more, so F1 takes the fence.
    for (const char* page : {"[A]", "[Fence]", "", "[A]"}) {
        EXPECT_EQ(rows(), page);
        driver.F(6);
    }
    driver.F(1);
    EXPECT_EQ(texts(), "30 m A B Hedge [Fence]");
    tap(place);
    // With the fence selected, the list now opens at the page with the lines.
    EXPECT_EQ(rows(), "[Fence]");
}

// Scale and place of the view are kept when the map is closed, but the selection is not.
TEST_F(MapTest, JobKeepsWhatWasSeen)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100));
    });
    openMap();
    tap(placeOf(CONTROL));
    driver.F(4, true);
    driver.Key(GUI::KEYCODE_PAGE_UP);
    driver.Key(GUI::KEYCODE_PAGE_UP);
    const GUI::PointT place = placeOf(CONTROL);
    // Only A is in sight at this scale, so the place of the view matters from here on.
    EXPECT_EQ(texts(), "8.0 m [A]");
    // The drag runs 80 pixels to the right at one height, so the point has to move that way and
    // must not change its y.
    driver.Drag({100, 100}, {180, 100});
    const GUI::PointT moved = placeOf(CONTROL);
    EXPECT_EQ(moved.y, place.y);
    EXPECT_GT(moved.x, place.x + 50);
    driver.Esc();
    openMap();
    EXPECT_EQ(texts(), "8.0 m A");
    // The place is compared to the pixel, which a view fitted anew would hardly meet.
    EXPECT_EQ(placeOf(CONTROL), moved);
}

// The two taps after the icon are opposite corners of a rectangle, and the map then shows what
// lies inside it.
TEST_F(MapTest, TwoTapsAreTheCornersOfWhatIsShown)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100));
    });
    MapConfigC::Instance()->SetConfigItemVisibility(MapConfigC::CI_TouchIcons, true);
    openMap();
    constexpr GUI::PointT ICON{14, 134};
    const GUI::PointT place = placeOf(MEASURED), first{short(place.x - 30), short(place.y - 20)};
    // The icon is on the screen because the touch icons were switched on before the map was
    // opened.
    tap(ICON);
    tap(first);
    // With only one corner given, ENTER ends the choice and the view stays. The icon has to be
    // tapped again for a new try.
    driver.Enter();
    EXPECT_EQ(texts(), "30 m A B") << "ENTER ends it";
    tap(ICON);
    tap(first);
    tap({short(place.x + 30), short(place.y + 20)});
    EXPECT_EQ(texts(), "8.0 m B");
    // The corners lie 30 pixels left and right of B, so B is the middle of the rectangle and must
    // come to the middle of the screen.
    EXPECT_NEAR(placeOf(MEASURED).x, GUI::SCREEN_WIDTH / 2, 5);
}

// Changes in the settings pages show on the map as soon as they are confirmed, and they are also
// stored.
TEST_F(MapTest, SettingsCountAtOnceAndStay)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0, 3.14159));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100, 7));
        addShape(L"Fence", 50, 0, 100, false);
    });
    openMap();
    driver.F(2, true);
    choose(L"With height", L"Yes");
    driver.F(6);
    choose(L"Show lines", L"No");
    driver.F(1);
    // Heights have three decimals, so 3.14159 becomes 3.142. The fence is gone from the texts
    // since lines are hidden.
    EXPECT_EQ(texts(), "3.142 30 m A [7.000] [B]");
    // With the object dropped, the next call of Instance has to read what was stored. The layer of
    // areas is checked as well, to see that the change hit the lines alone.
    MapConfigC::Cleanup();
    EXPECT_FALSE(MapConfigC::Instance()->GetLayerVisibility(MapConfigC::LAYER_Lines));
    EXPECT_TRUE(MapConfigC::Instance()->GetLayerVisibility(MapConfigC::LAYER_Areas));
}

// Each point shows its id and, where switched on, its code, height and quality, in the unit in
// force.
TEST_F(MapTest, PointsTellWhatTheSettingsAskFor)
{
    SDI::PositionC measured = grid(100, 100, 123.4567);
    // The matrix holds variances, so the one entry is the square of the 0.0123 m that is shown as
    // 0.012.
    measured.SetQuality({{0.0123 * 0.0123, 0, 0, 0, 0, 0}, 1, SDI::CoordinateQualityC::QUALITY_FULL});
    SDI::PositionC flat = grid(0, 0);
    // A position without any height shows dashes in place of a number.
    flat.SetCRS({SDI::CoordinateReferenceSystemC::SYSTEM_GRID, SDI::CoordinateReferenceSystemC::DATUM_LOCAL,
                 SDI::CoordinateReferenceSystemC::HEIGHT_NONE});
    ODM::DbTechnicalPointRefC oak;
    write([&] {
        addPoint(L"Flat", PointT::CLASS_CONTROL, flat);
        oak = addPoint(L"Oak", PointT::CLASS_MEASURED, measured);
        addCode(L"TREE", ODM::DbCodeDescriptorC::IUK_PointCode)
            ->CreateCodeInstance()
            ->SetOwner(oak->GetAbstractPoint(), ODM::DbCodeInstanceC::COT_AbstractPoint);
    });
    using ItemsT = MVSurveyPointConfigC;
    for (const int item : {ItemsT::ShowCode, ItemsT::ShowHeight, ItemsT::ShowCQ})
        MapConfigC::Instance()->GetSurveyPointConfig().SetTextItemVisibility(item, true);
    openMap();
    EXPECT_EQ(texts(), "-.--- 0.012 123.457 30 m Flat Oak TREE");
    // A hot key changes the unit while the map is shown.
    GUI::ConfigC& units = *GUI::ConfigC::Instance();
    units.SetUnitDistance(GUI::ConfigC::UD_IntFoot);
    // Tells the map of the new unit; setting it alone does not show that the map listens.
    GetConfigSubject()->NotifySync(SET_UNITS_FORMATS);
    OBS::Settle();
    // In feet, 123.4567 m are 405.042 and 0.0123 m are 0.040. The text of the scale stays the
    // same.
    EXPECT_EQ(texts(), "-.--- 0.040 30 m 405.042 Flat Oak TREE");
    units.SetUnitDistance(GUI::ConfigC::UD_IntFootInch);
    // The layer is asked directly, without a map, for the lines of one label. The 0.042 feet
    // beyond 405 are half an inch, as are the 0.040 feet of the quality.
    EXPECT_EQ(SurveyPointLayerC(&job).GetText(oak.Ptr()).ToNarrow(), "Oak\nTREE\n405' 0 1/2\"\n0' 0 1/2\"");
    // The units are shared with other tests, and the fixture does not put them back.
    units.SetUnitDistance(GUI::ConfigC::UD_Metre);
}

// The height of a point given by latitude and longitude is shown although the coordinate system
// has no projection and the point thus no grid coordinates.
TEST_F(MapTest, HeightsAboveTheSeaNeedNoProjection)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    const CVT::EllipsoidC ellipsoid;
    ODM::DbTechnicalPointRefC point;
    write([&] { point = addPoint(L"A", PointT::CLASS_MEASURED, {{2, 0, 1}, {0.87, 0.24, 300}}); });
    MapConfigC::Instance()->GetSurveyPointConfig().SetTextItemVisibility(MVSurveyPointConfigC::ShowHeight,
                                                                         true);
    // Those above the ellipsoid are marked.
    for (const auto& [delivered, text] :
         {std::pair(CrsT::HEIGHT_ORTHOMETRIC, "A\n300.000"), {CrsT::HEIGHT_ELLIPSOIDAL, "A\n300.000e"}}) {
        CVT::Helmert3dTrfParamC shift;
        // Says which kind of height comes out of the datum transformation. The same point is shown
        // with both kinds, and only the mark behind the number differs.
        shift.SetHeightKind(delivered);
        const CVT::TransformationC datum(L"Datum", shift);
        CVT::ActiveCoordSysC::SetActiveCoordinateSystem({ODM::DbTransformationSetC::TSK_1 + 1, &ellipsoid,
                                                         nullptr, nullptr, nullptr, &datum, nullptr, nullptr,
                                                         L"Local", 0, 0});
        EXPECT_EQ(SurveyPointLayerC(&job).GetText(point.Ptr()).ToNarrow(), text);
    }
}

// While surveying, the map shows one chosen item about the next point: code, attribute, quality or
// id.
TEST_F(MapTest, SurveyTellsOfTheNextPoint)
{
    auto* const survey = new SurveyModelC;
    // The survey model has to be set before the page is made, since the page is built on the map
    // model of this controller. It is therefore added by hand.
    auto* const map = new MapControllerC(-1, &job);
    map->SetModel(survey);
    auto* const page = new MapDialogC(map->GetMapModel());
    map->AddDialog(10, page, true);
    map->SetMapDialog(page);
    open(map);
    SDI::PositionC position = grid(0, 0);
    // Variances of 0.0009, 0.0016 and 0.0144 add up to 0.0169, whose root is the 0.130 m expected
    // below.
    position.SetQuality({{9e-4, 0, 0, 16e-4, 0, 144e-4}, 1, SDI::CoordinateQualityC::QUALITY_FULL});
    survey->SetPosition(position);
    survey->GetEnteredCode().Type(L"TREE");
    // Attributes count from 0 here but from 1 on the map. The value set at 1 shows as the second,
    // and the first stays dashed.
    survey->GetEnteredCode().SetValue({ODM::DbVariantC::VT_WString, StringC(L"Oak")}, 1);
    MapConfigC& config = *MapConfigC::Instance();
    const auto tells = [&](const std::string& text) {
        OBS::Settle();
        return texts().find(text) != std::string::npos;
    };
    // The kinds are plain numbers because further attributes are counted on from the first.
    for (const auto& [kind, text] : {std::pair(int(MapConfigC::CPI_Code), "Code: TREE"),
                                     {MapConfigC::CPI_Attribute1, "Attr 1: -----"},
                                     {MapConfigC::CPI_Attribute1 + 1, "Attr 2: Oak"},
                                     {MapConfigC::CPI_Quality, "3D: 0.130 m"},
                                     {MapConfigC::CPI_PointId, "Id: -----"}}) {
        config.SetCurrPosInfo(MapConfigC::CurrPosInfoT(kind));
        map->DrawSelected();
        EXPECT_TRUE(tells(text)) << texts();
    }
    // Here nothing asks for a new drawing: the change in the model has to be enough.
    survey->SetPointId(L"P7");
    EXPECT_TRUE(tells("Id: P7")) << texts();
}

// The job changes while the map is hidden behind another page. On return it has to show the new
// code and leave out the deleted line.
TEST_F(MapTest, KnowsWhatChangedWhileAnotherPageWasShown)
{
    ODM::DbFeatureRefC fence, hedge;
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0));
        fence = addShape(L"Fence", 50, 0, 100, false);
        hedge = addShape(L"Hedge", 80, 0, 100, false);
    });
    MapConfigC::Instance()->GetLinesAreasConfig().SetTextItemVisibility(MVLinesAreasConfigC::ShowLineCode,
                                                                        true);
    openData();
    const auto turnPages = [this](int count) {
        while (count-- > 0)
            driver.F(6);
    };
    // There are four pages and the map is the last. One turn leads from it to the first, and three
    // more lead back.
    constexpr int TO_MAP = 3;
    turnPages(TO_MAP);
    EXPECT_EQ(texts(), "30 m Fence Hedge [A]");
    turnPages(1);
    // Nothing settles the changes while the page is hidden, so they may still be pending when the
    // map comes up again.
    write([&] {
        addCode(L"WOOD", ODM::DbCodeDescriptorC::IUK_LineCode)
            ->CreateCodeInstance()
            ->SetOwner(fence, ODM::DbCodeInstanceC::COT_Feature);
        hedge.DeleteObject();
    });
    turnPages(TO_MAP);
    EXPECT_EQ(texts(), "30 m Fence WOOD [A]");
}

// The pages for points and the map share one selection, in both directions: what is found in the
// list is selected on the map, and what is tapped there is selected in the list.
TEST_F(MapTest, DataManagementHasOneSelectionOnAllPages)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100));
    });
    openData();
    driver.Type(L"B");
    driver.F(6);
    driver.F(6);
    driver.F(6);
    EXPECT_EQ(texts(), "40 m A [B]");
    tap(placeOf(CONTROL));
    tap(placeOf(MEASURED));
    // The second tap replaces the selection of the first, so one point at a time is selected.
    EXPECT_EQ(texts(), "40 m A [B]");
    tap(placeOf(CONTROL));
    driver.F(3);
    EXPECT_EQ(driver.Screen().title.ToNarrow(), "Edit point A");
    // The point is renamed on the page for editing and has to stay selected under its new id.
    enter(L"Point id", L"Z");
    driver.F(1);
    EXPECT_EQ(texts(), "40 m B [Z]");
    // The next page after the map is the list of points, which must show the same selection.
    driver.F(6);
    EXPECT_NE(rows().Find(L"[Z]"), -1) << rows().ToNarrow();
}

// When points are hidden there is nothing to edit, and when they come back one of them has to be
// selected again.
TEST_F(MapTest, PointStaysSelectedWhilePointsAreShown)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100));
    });
    openData();
    driver.Type(L"B");
    for (int page = 0; page < 3; ++page)
        driver.F(6);
    // The keys count from 0, so this is F3, the key for editing.
    const auto canEdit = [&] { return driver.Screen().keys[2].enabled; };
    const auto showPoints = [&](const wchar_t* answer) {
        driver.F(2, true);
        choose(L"Show points", answer);
        driver.F(1);
    };
    showPoints(L"No");
    EXPECT_EQ(texts(), "40 m");
    EXPECT_FALSE(canEdit());
    showPoints(L"Yes");
    EXPECT_NE(texts().find('['), std::string::npos) << texts();
    EXPECT_TRUE(canEdit());

    // The filter may hide it.
    tap(placeOf(MEASURED));
    EXPECT_EQ(texts(), "40 m A [B]");
    // The pattern lets only A through. B was selected and vanishes, so the selection has to pass
    // to A.
    filterPoints([](DMPointFilterAccessorC& filter) {
        filter.SetPointFilter(FilterChoicesC::PF_IdWildcard);
        filter.SetPointIdWildcard(L"A*");
    });
    driver.F(5, true);
    driver.F(1);
    EXPECT_EQ(texts(), "40 m [A]");
}

// The station has a symbol of its own, and a reference point with the same id must not be drawn
// below it a second time.
TEST_F(MapTest, StationStandsInPlaceOfItsPoint)
{
    // Answers the map when it asks for the station. The factory makes such commands for as long as
    // it exists, so it has to live until the end of the test.
    struct StationC : MapCommandC {
        StringC GetStationID() const override { return L"Pillar"; }
        SDI::PositionC GetStationPosition() const override { return grid(30, 30); }
    };
    const CommandFactoryC<StationC, CMD_ASK_STATION, 0, 65535, 65535> factory;
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0));
        addPoint(L"Pillar", PointT::CLASS_REFERENCE, grid(30, 30));
    });
    const MapControllerC* const map = openMap();
    // Before the icon of the station is switched on, the point shows its usual picture.
    placeOf(RSC::BitmapManagerC::P_REF);
    map->GetMapDialog()->GetSurveyPointLayer()->ShowStationIcon(true);
    map->GetMapDialog()->GetMapView()->DrawNow();
    placeOf(RSC::BitmapManagerC::P_STATION1);
    // These are A, the station, the scale bar and the north arrow. The texts below are those of A,
    // the pillar and the scale, so the pillar is named once.
    EXPECT_EQ(strokes(StrokeT::BITMAP).size(), 4u);
    EXPECT_EQ(strokes(StrokeT::TEXT).size(), 3u) << texts();
    // A known point keeps its own symbol.
    write([&] { addPoint(L"Pillar", PointT::CLASS_CONTROL, grid(30, 30)); });
    map->GetMapDialog()->GetMapView()->DrawNow();
    EXPECT_EQ(strokes(StrokeT::TEXT).size(), 3u) << texts();
}

// Programs put elements on the map singly or in groups, and in a second set added with XOR that
// can be removed without touching the first.
TEST_F(MapTest, ApplicationsDrawOnIt)
{
    GraphicsLayerC& graphics = *openMap()->GetMapDialog()->GetGraphicsLayer();
    const auto cross = [](double x) {
        GMP::RefCountPtrC<GMP::GeometryC> place(new GMP::Point3DC(x, 0));
        place->SetSpatialReference(GMP::GetActiveCoordSysDef()->GetSpatialReference());
        return GraphicsElementPtrT(
            new GraphicsSimpleElementC(place, GUI::SymbolPtrT(new GUI::SurveyPointSymbolC)));
    };
    const auto crosses = [&] {
        OBS::Settle();
        // A cross has two lines. The division drops a single line left over.
        return strokes(StrokeT::LINE).size() / 2;
    };
    const GMP::RefCountPtrC<GraphicsGroupElementC> group(new GraphicsGroupElementC);
    group->AddElement(cross(10));
    group->AddElement(cross(20));
    graphics.AddElement(group);
    graphics.AddElementXOR(cross(30));
    EXPECT_EQ(crosses(), 3u);
    graphics.RemoveAllElementsXOR();
    // The two crosses of the group stay, for only the one added with XOR is removed.
    EXPECT_EQ(crosses(), 2u);
}

// The dialog opens at a notice sent to the map, and its choices are kept from one time to the next
// in a record that programs read.
TEST_F(MapTest, ApplicationsAskForItsPerformanceTest)
{
    // The first page of a program has this number, as that with the status of the position.
    auto* const map = open(new MapControllerC(0, &job));
    const auto ask = [&] {
        map->GetDlgSubject()->Notify(MapControllerC::NC_PERFORMANCE_TEST);
        OBS::Settle();
        EXPECT_EQ(driver.Screen().title, L"Performance Test");
    };
    const auto stored = [] {
        // Filled with 99, which is none of the expected values, so that a number that was not read
        // would be noticed.
        std::vector<int> values(4, 99);
        CPI::TemporaryArchiveC record(0, TMP_MAP_TEST);
        EXPECT_TRUE(record.Load());
        for (int& value : values)
            record >> value;
        return values;
    };
    ask();
    driver.F(1);
    // For yes or no, -1 means No, while in the second place the number is an index and 0 means No.
    EXPECT_EQ(stored(), (std::vector{-1, 0, -1, -1}));
    ask();
    driver.Tap(2);
    type("500 from");
    choose(L"With spatial", L"Yes");
    driver.F(1);
    // The 5 is the entry with 500 points, and the 0 at the end means Yes.
    EXPECT_EQ(stored(), (std::vector{-1, 5, -1, 0}));
    // Opened a third time, the dialog must turn the stored numbers back into the same words.
    ask();
    std::vector<std::wstring> shown;
    for (const auto& line : driver.Screen().lines)
        shown.push_back(line.value.Str());
    EXPECT_EQ(shown, (std::vector<std::wstring>{L"No", L"500 from 10000", L"No", L"Yes"}));
    driver.Esc();
    EXPECT_FALSE(driver.Screen().drawings.empty());
}

// A program can set the map to WGS84. A change of units leaves that alone, but a new set of
// configurations takes the map back to local coordinates.
TEST_F(MapTest, ApplicationsChooseItsCoordinates)
{
    const MapConfigC& config = *MapConfigC::Instance();
    MapControllerC::SetConfigManuallyToWGS84();
    GetConfigSubject()->NotifySync(SET_UNITS_FORMATS);
    EXPECT_EQ(config.GetDatumView(), MapConfigC::DV_WGS84);
    GetConfigSubject()->NotifySync(0, CCF::NEW_CONFIG_SET);
    EXPECT_EQ(config.GetDatumView(), MapConfigC::DV_LocalGrid);
}

// A layer can belong to another job than the one of the map, and its points are tapped and
// selected like the others.
TEST_F(MapTest, ApplicationsShowPointsOfAnotherJob)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_MEASURED, grid(0, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100));
    });
    createJob("Design");
    ODM::DbDatabaseC design;
    // Both jobs are reached through one connection, so the write below covers the second one as
    // well.
    design.UseConnection(&connection);
    design.Open("Design", ODM::DbDatabaseC::AS_Write);
    write([&] {
        for (const wchar_t* id : {L"Peg 1", L"Peg 2"}) {
            auto* const peg = ODM::DbAbstractPointC::CreateAbstractPoint(&design);
            peg->SetPointId(id);
            auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(&design);
            point->SetAbstractPoint(peg);
            // Both pegs lie on the same spot, so that a tap cannot tell them apart and has to
            // offer the list.
            point->SetPosition(grid(50, 30));
            point->SetCoordinateClass(PointT::CLASS_CONTROL);
        }
    });
    MapControllerC* const map = openMap();
    EXPECT_EQ(map->AddLayer(new SurveyPointLayerC(&design)), GMP::S_OK);
    OBS::Settle();
    tap(placeOf(CONTROL));
    EXPECT_EQ(rows(), "[Peg 1] Peg 2");
    driver.F(1);
    EXPECT_EQ(texts(), "30 m A B Peg 2 [Peg 1]");
    // The job goes before the map does.
    driver.Esc();
}

// Texts can be fixed to the corners of the map, and the map's own arrow and scale give way to
// them.
TEST_F(MapTest, ApplicationsShowTextsInItsCorners)
{
    MapControllerC* const map = openMap();
    // Both places are taken before the texts are added, for the comparison at the end.
    const GUI::PointT arrow = placeOf(RSC::BitmapManagerC::NORTH_ARROW);
    const GUI::PointT bar = placeOf(RSC::BitmapManagerC::SCALE_BAR);
    using ElementT = StaticGraphicsSimpleElementC;
    for (const auto& [corner, text] : {std::pair(ElementT::AP_TopRight, L"North"),
                                       {ElementT::AP_BottomLeft, L"West"},
                                       {ElementT::AP_BottomRight, L"East"}}) {
        const GMP::RefCountPtrC<ElementT> element(new ElementT);
        element->SetAnchorPosition(corner);
        element->SetSymbol(GUI::SymbolPtrT(new GUI::TextSymbolC(text)));
        // Such an element is placed from its corner, so a point of zeros puts the text right there
        // and is no place in the job.
        element->SetGeometry(ElementT::ShapePtrT(new GMP::Point3DC(0, 0)));
        map->GetMapDialog()->GetStaticGraphicsLayer()->AddElement(GraphicsElementPtrT(element.get()));
    }
    // The element itself asks for no drawing here, so the map is told to draw.
    map->DrawSelected();
    OBS::Settle();
    EXPECT_EQ(texts(), "40 m East North West");
    // Arrow and scale make room.
    constexpr int HEIGHT = GUI::ScreenDisplayC::TEXT_HEIGHT;
    // The arrow goes down by one line of text and the bar goes up by one, as y counts downwards;
    // neither moves sideways.
    EXPECT_EQ(placeOf(RSC::BitmapManagerC::NORTH_ARROW), (GUI::PointT{arrow.x, short(arrow.y + HEIGHT)}));
    EXPECT_EQ(placeOf(RSC::BitmapManagerC::SCALE_BAR), (GUI::PointT{bar.x, short(bar.y - HEIGHT)}));
}

// After a tap on the icon, the next tap gives a position and selects nothing. On a point it is
// that of the point with its height, elsewhere the place on the map.
TEST_F(MapTest, ApplicationHasAPositionPicked)
{
    struct ListenerC : OBS::CommandC {
        void OnMapEvent(unsigned short code, unsigned long data)
        {
            // The notice carries the address of the position as a number. The position is copied,
            // as the address need not hold beyond the call.
            if (code == MapControllerC::NC_POSITION_PICKED)
                picked.push_back(*reinterpret_cast<const SDI::PositionC*>(data));
        }
        std::vector<SDI::PositionC> picked;
        OBS::ObserverC observer{this, &ListenerC::OnMapEvent};
    };
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0, 5));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(100, 100));
    });
    MapConfigC::Instance()->SetConfigItemVisibility(MapConfigC::CI_TouchIcons, true);
    auto* const map = new MapControllerC(10, &job);
    map->GetMapDialog()->ShowTouchIconStation(true);
    ListenerC listener;
    // Attached before the map is opened, so that no notice is missed.
    listener.observer.Attach(map->GetDlgSubject());
    open(map);

    constexpr GUI::PointT PICK{14, 162};
    const GUI::PointT point = placeOf(CONTROL);
    tap(PICK);
    tap(point);
    EXPECT_EQ(map->GetSelection()->GetSelObjectCount(), 0u);
    tap(PICK);
    tap({short(point.x + 40), point.y});
    tap({short(point.x + 80), point.y});
    // The third tap comes without the icon and is an ordinary one, so it adds no position.
    ASSERT_EQ(listener.picked.size(), 2u) << "each pick takes one tap";
    EXPECT_EQ(listener.picked[0].GetOrd3(), 5);
    EXPECT_NEAR(listener.picked[1].GetOrd1(), 0, 3);
    // The tap lay 40 pixels east of the point, which is about the length of the scale bar. Its
    // value in metres is thus the expected distance, while north stays near 0.
    EXPECT_NEAR(listener.picked[1].GetOrd2(), map->GetMapDialog()->GetMapView()->GetScaleBarValue(), 3);
}

// Covers the length of a path, when it is shown, and how the map keeps the object in sight.
TEST_F(MapTest, TrackHasAnEnd)
{
    MapControllerC* const map = openMap();
    TrackLayerC& tracks = *map->GetMapDialog()->GetTrackLayer();
    const auto place = [&](double x) {
        GMP::RefCountPtrC<GMP::GeometryC> point(new GMP::Point3DC(x, 0));
        point->SetSpatialReference(GMP::GetActiveCoordSysDef()->GetSpatialReference());
        return point;
    };
    auto* const icon = new GUI::PointSymbolIconC;
    const GUI::SymbolPtrT rover(icon);
    icon->SetBitmap(RSC::BitmapManagerC::BE_ROVER, GUI::DeviceContextC::BMP_A_BottomCenter);
    // A dot is drawn for each place but the last, so the number of discs is one less than the
    // length of the path.
    const auto dots = [&] {
        map->GetMapDialog()->RedrawChanges();
        return strokes(StrokeT::DISC).size();
    };
    // A point needs an object added before, and the same id cannot be added twice.
    EXPECT_EQ(tracks.AddTrackingPoint(7, place(0), rover), GMP::E_FAIL);
    EXPECT_EQ(tracks.AddTrackingObject(place(0), rover, 7), GMP::S_OK);
    EXPECT_EQ(tracks.AddTrackingObject(place(0), rover, 7), GMP::E_FAIL);
    tracks.AddTrackingPoint(7, place(1), rover);
    // While paths are switched off, the second point replaces the first, so a single place is
    // left.
    EXPECT_EQ(dots(), 0u);
    MapConfigC::Instance()->SetConfigItemVisibility(MapConfigC::CI_Path, true);
    for (int i = 2; i <= 81; ++i)
        tracks.AddTrackingPoint(7, place(i / 10.0), rover);
    // The path starts with one place, and 79 more make it 80. The last addition drops 30 and
    // appends one, which gives 51 places and so 50 dots.
    EXPECT_EQ(dots(), 50u);
    tracks.ResetTrackingPath();
    EXPECT_EQ(dots(), 0u);

    // It is kept in sight until the user moves the map himself.
    tracks.AddTrackingPoint(7, place(1e5), rover);
    map->GetMapDialog()->RedrawChanges();
    OBS::Settle();
    EXPECT_TRUE(map->GetMapDialog()->GetMapView()->GetFilterExtent().Contains(1e5, 0));
    // Moving the map by key ends the following, so the object may now leave the view.
    driver.Key(GUI::KEYCODE_LEFT);
    tracks.AddTrackingPoint(7, place(0), rover);
    map->GetMapDialog()->RedrawChanges();
    OBS::Settle();
    EXPECT_FALSE(map->GetMapDialog()->GetMapView()->GetFilterExtent().Contains(0, 0));
}

// The two longitudes differ by almost a full circle in number, but the points are only two seconds
// of arc apart, some 59 m at this latitude.
TEST_F(MapTest, PointsOnBothSidesOfThe180thMeridianAreNeighbours)
{
    MapConfigC::Instance()->SetDatumView(MapConfigC::DV_WGS84);
    // One second of arc in radians.
    constexpr double SECOND = std::numbers::pi / 180 / 3600;
    using CrsT = SDI::CoordinateReferenceSystemC;
    const auto at = [](double longitude) {
        return SDI::PositionC({CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL},
                              {-0.3, longitude, 0});
    };
    write([&] {
        addPoint(L"E", PointT::CLASS_CONTROL, at(std::numbers::pi - SECOND));
        addPoint(L"W", PointT::CLASS_MEASURED, at(SECOND - std::numbers::pi));
    });
    const MapControllerC* const map = openMap();
    // The first round looks at the view the map begins with, the second at the one after Fit,
    // since both work out an extent.
    for (int time = 0; time < 2; ++time) {
        // W lies east of the meridian's line and so to the right of E, although its longitude is
        // the smaller number.
        EXPECT_GT(placeOf(MEASURED).x, placeOf(CONTROL).x + 50);
        EXPECT_LT(map->GetMapDialog()->GetMapView()->GetScaleBarValue(), 50);
        map->GetMapDialog()->Fit();
        OBS::Settle();
    }
}

// The map follows the rover at a jump of 100 km, after a time on another page, and with a receiver
// whatever the setting says.
TEST_F(MapTest, RoverIsSeenWhereverItGoes)
{
    write([&] { addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0)); });
    const MapControllerC* const map = openMap();
    const auto go = [&](double x) {
        GMP::Point3DC place(x, 0);
        place.SetSpatialReference(GMP::GetActiveCoordSysDef()->GetSpatialReference());
        map->GetMapDialog()->GetTrackLayer()->MoveRover(place);
        OBS::Settle();
    };
    go(0);
    const auto drawn = driver.Screen().drawings.at(0).strokes;
    // What is drawn later lies on top, so the text of A must come before the picture of the rover.
    EXPECT_LT(std::ranges::find(drawn, L"A", &StrokeT::text),
              std::ranges::find(drawn, int(RSC::BitmapManagerC::BE_ROVER), &StrokeT::bitmap))
        << "it may come to stand where a text is";
    go(1e5);
    placeOf(RSC::BitmapManagerC::BE_ROVER);
    // Also when it went there while another page was open.
    map->GetMapDialog()->GetMapView()->Activate(false);
    go(-1e5);
    map->GetMapDialog()->GetMapView()->Activate(true);
    OBS::Settle();
    placeOf(RSC::BitmapManagerC::BE_ROVER);
    // Also with the receiver when the total station shows its station.
    MapConfigC::Instance()->SetCenterTo(MapConfigC::CT_Station);
    GUI::SubSystemC::SetPlatform(GUI::SP_GPS);
    go(1e5);
    placeOf(RSC::BitmapManagerC::BE_ROVER);
}

TEST(MapTextTest, ScaleAndPositionFitTheirPlaces)
{
    // The steps grow with the value, and halves go up: 2.75 becomes 3.0 in steps of 0.5, 105
    // becomes 110 in steps of 10, and 14250 becomes 14500 in steps of 500. Beyond 99000 only that
    // limit is shown.
    for (const auto& [metres, text] : {std::pair(0.94, "0.9"),
                                       {2.74, "2.5"},
                                       {2.75, "3.0"},
                                       {10.4, "10"},
                                       {105, "110"},
                                       {1049, "1000"},
                                       {14250, "14500"},
                                       {99000.5, ">99000"}})
        EXPECT_EQ(StaticGraphicsLayerC::ScaleText(metres).ToNarrow(), text);
    // Fifteen characters have room. With true the value loses its front: "Id: ~" takes five and
    // leaves ten digits. With false the label is cut: nine digits, colon and space leave four
    // letters. A label that is too long by itself stays whole, and just the mark remains of the
    // value.
    EXPECT_EQ(StaticGraphicsLayerC::LimitTextLength(L"Id", L"1234567890123456", true), L"Id: ~7890123456");
    EXPECT_EQ(StaticGraphicsLayerC::LimitTextLength(L"A very long label", L"1", true),
              L"A very long label: ~");
    EXPECT_EQ(StaticGraphicsLayerC::LimitTextLength(L"Quality 3D", L"123456789", false), L"Qual: 123456789");
}

// The scale has a margin so that it does not flicker at a limit: it goes up at 2.0 but comes back
// only at 1.8, so 1.85 still has the larger one.
TEST(BullsEyeTest, ScaleChangesOnlyWhenItHasTo)
{
    BullsEyeDrawCtrlC eye(0, 0, 160, 120);
    const auto scaleAt = [&eye](double diameter) {
        // The distance is half the diameter, since the point lies that far from the centre. It is
        // given twice, and the scale is read after the second time.
        eye.SetPointDistances(diameter / 2, 0);
        eye.SetPointDistances(diameter / 2, 0);
        return eye.GetScaleFactorType();
    };
    // The order matters, as each result depends on the scale before it.
    for (const auto& [diameter, scale] :
         {std::pair(1.0, 1), {1.95, 1}, {2.0, 2}, {1.85, 2}, {1.8, 1}, {5000.0, 8}})
        EXPECT_EQ(scaleAt(diameter), scale) << diameter;
    eye.SetBullsEyeMode(BullsEyeDrawCtrlC::BEM_Height);
    eye.OnShow();
    eye.Draw();
    GUI::ScreenT screen;
    eye.writeTo(screen);
    const auto& strokes = screen.drawings.at(0).strokes;
    const auto bar = std::ranges::find(strokes, StrokeT::LINE, &StrokeT::kind);
    ASSERT_NE(bar, strokes.end());
    EXPECT_EQ(bar->points[0].x, 141);

    // On half a page the words on the scale fit between circle and edge, and so does the user's picture.
    BullsEyeDrawCtrlC half(0, 0, 120, 134);
    half.OnShow();
    half.SetBullsEyeMode(BullsEyeDrawCtrlC::BEM_Height);
    half.SetUserBitmap(RSC::BitmapManagerC::SUN, true);
    half.Draw();
    half.writeTo(screen);
    // The second control writes to the same screen, so its drawing is the one after that of the
    // first.
    const auto& ofHalf = screen.drawings.at(1).strokes;
    const auto scale = std::ranges::find(ofHalf, StrokeT::LINE, &StrokeT::kind);
    ASSERT_NE(scale, ofHalf.end());
    constexpr int LABEL = 30;
    // The text is centred on the bar, so half of its width has to fit to the right of it.
    EXPECT_LE(scale->points[0].x + LABEL / 2, 120);
    // The picture of the user is drawn last, and its right edge must stay within the width of 120.
    EXPECT_EQ(ofHalf.back().bitmap, int(RSC::BitmapManagerC::SUN));
    EXPECT_LE(ofHalf.back().points[0].x + RSC::BitmapManagerC::Instance()->GetWidth(RSC::BitmapManagerC::SUN),
              120);

    // Not every bitmap is accepted as the picture of the user, and the result tells which is.
    EXPECT_FALSE(eye.SetUserBitmap(RSC::BitmapManagerC::TOUCH_ARROW, true));
    EXPECT_TRUE(eye.SetUserBitmap(RSC::BitmapManagerC::SUN, true));
}

namespace {

/** As pages use it that guide in the plane. A pixel is 48 cm at first. */
class GuidanceC : public BullsEyeDrawCtrlC {
public:
    GuidanceC() : BullsEyeDrawCtrlC(0, 0, 160, 120)
    {
        OnShow();
        SetValid(true);
        SetPointDistances(3, 4);
    }
    using BullsEyeDrawCtrlC::DrawArrow;
    using BullsEyeDrawCtrlC::DrawCompass;
    using BullsEyeDrawCtrlC::DrawOriArc;
    using BullsEyeDrawCtrlC::DrawOriLine;

    /** The first of what it draws. */
    StrokeT strokeOf(void (BullsEyeDrawCtrlC::*draw)())
    {
        // Removes what was drawn before, so that the first stroke comes from the method under
        // test.
        Clear();
        (this->*draw)();
        GUI::ScreenT screen;
        writeTo(screen);
        return screen.drawings.at(0).strokes.at(0);
    }
};

}  // namespace

// The arrow turns clockwise from the upper edge, and its tip is the first point of the stroke. The
// same object is used throughout, so each step builds on the settings of those before.
TEST(BullsEyeTest, PointsTheWay)
{
    using std::numbers::pi;
    // The centre of the circle. It lies left of the middle of the 160 pixels, since the scale
    // stands at the right.
    constexpr int X = 70, Y = 60;
    GuidanceC guidance;
    const auto tip = [&] { return guidance.strokeOf(&GuidanceC::DrawArrow).points[0]; };
    const auto north = [&] {
        return guidance.strokeOf(&GuidanceC::DrawCompass).bitmap - RSC::BitmapManagerC::COMPASS_NORTH;
    };
    EXPECT_EQ(tip(), (GUI::PointT{X, Y - 45}));
    guidance.SetArrowAngle(pi / 2);
    guidance.SetOrientationAngle(pi / 2);
    EXPECT_EQ(tip(), (GUI::PointT{X + 45, Y}));
    EXPECT_EQ(north(), 3);
    GUI::ConfigC& units = *GUI::ConfigC::Instance();
    units.SetNorthDirectionBase(GUI::ConfigC::NDB_Magnetic);
    units.SetDeclinationMagnetic(pi / 4);
    EXPECT_EQ(north(), 5) << "magnetic north lies east of the true one";
    // With true north the declination no longer counts, so it need not be put back for what
    // follows.
    units.SetNorthDirectionBase(GUI::ConfigC::NDB_True);
    guidance.SetReverse(true);
    // In reverse the arrow points to the opposite side, at the same length.
    EXPECT_EQ(tip(), (GUI::PointT{X - 45, Y}));
    EXPECT_EQ(north(), 2);
    guidance.SetPointDistances(0.1, 0);
    EXPECT_EQ(tip(), (GUI::PointT{X - 25, Y})) << "short when the point is near";

    // In height the arrow touches the line when the user is there.
    guidance.SetBullsEyeMode(BullsEyeDrawCtrlC::BEM_Height);
    // A positive height puts the tip 20 pixels below the centre line and a negative one above it.
    // At 0 the tip is on the line.
    for (const auto& [height, y] : {std::pair(0.1, Y + 20), {0, Y}, {-0.1, Y - 20}}) {
        guidance.SetPointDistZ(height);
        guidance.Draw();
        GUI::ScreenT screen;
        guidance.writeTo(screen);
        const auto& strokes = screen.drawings.at(0).strokes;
        const auto head = std::ranges::find(strokes, StrokeT::POLYGON, &StrokeT::kind);
        ASSERT_NE(head, strokes.end());
        EXPECT_EQ(head->points[0], (GUI::PointT{X, short(y)}));
        // The second point is the base of the head. If it lies below the tip, with the greater y,
        // the arrow points up.
        EXPECT_EQ(head->points[1].y > y, height >= 0) << "up or down";
    }
}

// Lines and arcs are cut off at the edge of the circle. What lies outside it is drawn at its
// border in another colour.
TEST(BullsEyeTest, LinesAndArcsLieWhereTheyAre)
{
    constexpr int X = 70, Y = 60, BLACK = 0, ALERT = 7;
    constexpr double RADIUS = 52;
    GuidanceC guidance;
    // At 48 cm a pixel, 5 m are about 10 pixels from the centre, well inside the circle.
    guidance.SetOriLine(5, 0);
    const StrokeT line = guidance.strokeOf(&GuidanceC::DrawOriLine);
    EXPECT_EQ(line.points, (std::vector<GUI::PointT>{{X - 10, Y - 50}, {X - 10, Y + 50}}));
    EXPECT_EQ(line.colour, BLACK);
    // 30 m would be 62 pixels, beyond the radius of 52. The line is therefore held at 46, and the
    // colour tells that it is really farther away.
    guidance.SetOriLine(30, 0);
    const StrokeT far = guidance.strokeOf(&GuidanceC::DrawOriLine);
    EXPECT_EQ(far.points, (std::vector<GUI::PointT>{{X - 46, Y - 22}, {X - 46, Y + 22}}))
        << "as far as it is seen";
    EXPECT_EQ(far.colour, ALERT);

    // However wide it is: from near an arc of a road is a line.
    for (const double radius : {50.0, 400.0, 1e6, -1e6}) {
        guidance.SetOriArc(5, 0, radius);
        const StrokeT arc = guidance.strokeOf(&GuidanceC::DrawOriArc);
        ASSERT_EQ(arc.kind, StrokeT::ARC);
        // The first point of an arc is its centre, and the x of the second is its radius in
        // pixels.
        const auto [x, y] = arc.points[0];
        const double r = arc.points[1].x;
        // The sign of the radius tells on which side the centre lies. Whatever the radius, the arc
        // must pass 10 pixels left of the middle, where the straight line was.
        EXPECT_NEAR(x + (radius > 0 ? -r : r), X - 10, 1) << radius;
        // Both ends are worked out from centre, radius and angle, and they have to lie on the edge
        // of the circle within rounding.
        for (const double end : {arc.from, arc.to})
            EXPECT_NEAR(std::hypot(x + r * std::cos(end) - X, y + r * std::sin(end) - Y), RADIUS, 1.5)
                << radius;
    }
}

}  // namespace FWK
