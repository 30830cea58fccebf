/*
 * Checks the iterators that list the points, lines and areas of a job against the filter stored in
 * the job and the settings that a caller hands over. The tests fill the job inside write(), set
 * the stored filter with filterPoints() or build a setting of their own, and compare the ids in
 * list order, joined by blanks, with a string. Some of them keep one iterator alive to see where
 * it stands after a new reading, a failed search or a deletion.
 */
#include "DataTest.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Points/FWK_AverageHelper.h"

#include "GUI_Input.h"

namespace FWK {

namespace {

using ChoicesT = FilterChoicesC;
using StoredT = DMPointFilterAccessorC;

class DataListTest : public DataTest {
protected:
    // A new iterator is built for each call, so the filter stored last is the one that counts. The
    // temporary reference keeps it alive until idsOf() has returned.
    std::string listed() { return idsOf(*UTL::RefPtrC<PointListIteratorC>(new PointListIteratorC(&job))); }
};

}  // namespace

TEST_F(DataListTest, JobDecidesWhichPointsAreListed)
{
    // Time stamps are counted in days: half a day is noon and one second is 1/86400.
    constexpr double NOON = 61398.5, SECOND = 1.0 / 86400;
    ODM::DbTechnicalPointRefC centre;
    write([&] {
        centre = addPoint(L"A1", PointT::CLASS_CONTROL, grid(100, 100));
        // Lies 0.7 s after NOON and is still expected by the case whose start and end are both
        // NOON. Fractions of a second are therefore cut off and not rounded up; A2, one whole
        // second later, is out.
        centre->SetTimeStamp(NOON + 0.7 * SECOND);
        addPoint(L"A2", PointT::CLASS_MEASURED, grid(109, 109))->SetTimeStamp(NOON + SECOND);
        // The same id a second time: "main points" shows one A2, while PF_All shows both.
        addPoint(L"A2", PointT::CLASS_MEASURED, grid(109, 109));
        addPoint(L"B1", PointT::CLASS_NAVIGATED, grid(500, 500))
            ->ModifyStatus(ODM::DbTechnicalPointC::ST_StakedOut, 0);
        addPoint(L"B2", PointT::CLASS_CONTROL)->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
        addCode(L"TREE", ODM::DbCodeDescriptorC::IUK_PointCode)
            ->CreateCodeInstance()
            ->SetOwner(points[L"A2"], ODM::DbCodeInstanceC::COT_AbstractPoint);
        addCode(L"ROCK", ODM::DbCodeDescriptorC::IUK_PointCode)
            ->ModifyStatus(ODM::DbCodeDescriptorC::ST_OffInFilter, 0);
    });
    // Each change is applied on top of default settings in rising order, so a case names just what
    // differs from them.
    const struct {
        const char* name;
        std::function<void(StoredT&)> change;
        const char* expected;
    } cases[] = {
        {"main points", [](StoredT&) {}, "A1 A2 B1"},
        {"all", [](StoredT& s) { s.SetPointFilter(ChoicesT::PF_All); }, "A1 A2 A2 B1"},
        {"falling", [](StoredT& s) { s.SetSortOrder(ChoicesT::PSO_IdFalling); }, "B1 A2 A1"},
        {"range",
         [](StoredT& s) {
             s.SetPointFilter(ChoicesT::PF_IdRange);
             // Both ends belong to the range: A2 and B1 are listed themselves.
             s.SetPointIdRangeStart(L"A2");
             s.SetPointIdRangeEnd(L"B1");
         },
         "A2 B1"},
        {"wildcard",
         [](StoredT& s) {
             s.SetPointFilter(ChoicesT::PF_IdWildcard);
             s.SetPointIdWildcard(L"?1");
         },
         "A1 B1"},
        {"no wildcard", [](StoredT& s) { s.SetPointFilter(ChoicesT::PF_IdWildcard); }, "A1 A2 B1"},
        {"time as shown, to the second",
         [&](StoredT& s) {
             s.SetPointFilter(ChoicesT::PF_Time);
             s.SetStartDate(NOON);
             s.SetEndDate(NOON);
         },
         "A1"},
        {"class",
         [](StoredT& s) {
             s.SetPointFilter(ChoicesT::PF_CoordinateClass);
             s.SetCoordinateClass(32);
             // With the main filter off, both measured A2 come, not one for the id.
             s.SetMainFilter(false);
         },
         "A2 A2"},
        {"code", [](StoredT& s) { s.SetPointFilter(ChoicesT::PF_Code); }, "A2"},
        {"radius",
         [&](StoredT& s) {
             s.SetPointFilter(ChoicesT::PF_Radius);
             s.SetPointIdRadius(centre);
             // The sign of the radius does not matter. A2 lies 9 m north and 9 m east of the
             // centre, about 12.7 m away, and is still expected, so the limit of 10 holds for each
             // ordinate and not for the slant distance.
             s.SetRadius(-10);
         },
         "A1 A2"},
        {"staked out", [](StoredT& s) { s.SetStakeOutFilter(ChoicesT::SOF_StakedOut); }, "B1"},
        {"missing line",
         [](StoredT& s) {
             s.SetPointFilter(ChoicesT::PF_Line);
             // A line that does not exist switches the filter off: the points are listed as with
             // PF_All, both A2 included, and the list is not empty.
             s.SetIndivLine(L"gone");
         },
         "A1 A2 A2 B1"},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        // Written before each change, so that a range or wildcard of the case before does not
        // linger in the stored filter.
        DMPointFilterSettingC usual;
        filterPoints([&](StoredT& stored) {
            stored.SetFilterSettings(&usual);
            stored.SetSortOrder(ChoicesT::PSO_IdRising);
            one.change(stored);
        });
        EXPECT_EQ(listed(), one.expected);
    }
}

TEST_F(DataListTest, CallerAddsItsOwnFilterOrNamesThePoints)
{
    std::vector<unsigned long> ids;
    write([&] {
        for (const wchar_t* id : {L"A1", L"A2", L"B1"})
            ids.push_back(addPoint(id, PointT::CLASS_CONTROL)->GetUniqueId());
    });
    filterPoints([](StoredT& stored) {
        stored.SetPointFilter(ChoicesT::PF_IdWildcard);
        stored.SetPointIdWildcard(L"A*");
    });
    DMPointFilterSettingC setting;
    setting.SetPointFilter(ChoicesT::PF_IdRange);
    setting.SetPointIdRangeStart(L"A2");
    // The caller's setting comes on top of the stored one: the wildcard lets A1 and A2 through,
    // the range starts at A2, and A2 alone passes both.
    const UTL::RefPtrC<PointListIteratorC> points(new PointListIteratorC(&job, &setting));
    EXPECT_EQ(idsOf(*points), "A2");

    setting.SetFunctionalityMode(ChoicesT::FM_References);
    // Named points come in the order given, B1 before A1, and the stored wildcard A* does not hold
    // B1 back.
    setting.SetReferencesToShow({ids[2], ids[0]});
    points->SetFilterSettingsOfCallingAppl(&setting);
    EXPECT_EQ(idsOf(*points), "B1 A1");
}

TEST_F(DataListTest, PointsOfALineComeInItsOrder)
{
    write([&] {
        const GMP::RefCountPtrC<GMP::Polyline2DC> shape(new GMP::Polyline2DC);
        std::vector<GMP::Point3DC> corners;
        for (const wchar_t* id : {L"C", L"A", L"B"}) {
            const auto point = addPoint(id, PointT::CLASS_CONTROL);
            // The size is read before the corner is added, so the corners lie at 0, 1 and 2. The
            // unique id in the vertex is what ties a corner to its point.
            corners.emplace_back(GMP::VertexC(double(corners.size()), 0, 0, point->GetUniqueId()));
        }
        for (size_t i = 1; i < corners.size(); ++i) {
            const GMP::RefCountPtrC<GMP::LineC> side(new GMP::LineC);
            side->SetFromPoint(corners[i - 1]);
            side->SetToPoint(corners[i]);
            shape->AddSegment(side);
        }
        addLine(L"L1")->SetGeometry(shape.get());
    });
    filterPoints([](StoredT& stored) {
        stored.SetPointFilter(ChoicesT::PF_Line);
        stored.SetIndivLine(L"L1");
    });
    EXPECT_EQ(listed(), "C A B");
}

TEST_F(DataListTest, EscapeEndsALongSearchAndTheNextOneIsWhole)
{
    write([&] {
        // In rising order the one match comes behind 20000 points that do not fit, so the search
        // lasts long enough to be interrupted.
        for (int i = 0; i < 20000; ++i)
            addPoint(StringC().Format(L"A%d", i), PointT::CLASS_CONTROL);
        addPoint(L"LAST", PointT::CLASS_CONTROL);
    });
    filterPoints([](StoredT& stored) {
        stored.SetPointFilter(ChoicesT::PF_IdWildcard);
        stored.SetPointIdWildcard(L"*T");
        stored.SetSortOrder(ChoicesT::PSO_IdRising);
    });
    // Waits in the input before the search begins. The first list ends empty, and the second is
    // complete because the key has been used up.
    GUI::InputC::Key(GUI::KEYCODE_ESC);
    EXPECT_EQ(listed(), "");
    EXPECT_EQ(listed(), "LAST");
}

TEST_F(DataListTest, FindsTheVeryPointAndKeepsItWhenReadAgain)
{
    ODM::DbTechnicalPointRefC second;
    write([&] {
        addPoint(L"A", PointT::CLASS_MEASURED);
        // The middle one of three points with one id, which a search by id could not tell from its
        // neighbours.
        second = addPoint(L"A", PointT::CLASS_MEASURED);
        addPoint(L"A", PointT::CLASS_MEASURED);
    });
    filterPoints([](StoredT& stored) { stored.SetPointFilter(ChoicesT::PF_All); });
    const UTL::RefPtrC<PointListIteratorC> points(new PointListIteratorC(&job));
    ASSERT_TRUE(points->SearchUnique(PointListIteratorC::CreateUniqueString(second)));
    // Changes the job behind the iterator; after Refresh() it must stand on the same record, and a
    // search without success must not move it either.
    write([&] { addPoint(L"Z", PointT::CLASS_CONTROL); });
    points->Refresh();
    EXPECT_EQ(points->GetCurrentPointRef(), second);
    EXPECT_FALSE(points->Search(L"gone"));
    EXPECT_EQ(points->GetCurrentPointRef(), second);

    ASSERT_TRUE(points->Delete());
    EXPECT_FALSE(points->SearchUnique(PointListIteratorC::CreateUniqueString(second)));
}

TEST_F(DataListTest, ADeletedMeanLeavesTheMarkBesideItsPlace)
{
    write([&] {
        for (const wchar_t* id : {L"A1", L"A2", L"B", L"B", L"B", L"C"})
            addPoint(id, PointT::CLASS_MEASURED);
    });
    AverageHelperC::UpdateAverageOf(L"B", &job);
    filterPoints([](StoredT& stored) {
        stored.SetPointFilter(ChoicesT::PF_All);
        stored.SetSortOrder(ChoicesT::PSO_IdRising);
    });
    const UTL::RefPtrC<PointListIteratorC> points(new PointListIteratorC(&job));
    ASSERT_TRUE(points->SearchUnique(
        PointListIteratorC::CreateUniqueString(DBCommonFunctionsC::GetMain(L"B", &job))));
    ASSERT_TRUE(points->Delete());
    // The mark goes to the row before B and not on to C.
    EXPECT_EQ(points->GetElementStr(), L"A2");
}

TEST_F(DataListTest, RectangleTakesWhatRunsThroughIt)
{
    using AreaT = GMP::Area2DC;
    const auto draw = [this](const StringC& id, GMP::SegmentCollectionC* shape,
                             std::vector<GMP::Point3DC> corners) {
        // Holds the new shape until the line has taken it. Four corners give three sides, so the
        // side that closes an area is not added here.
        const GMP::RefCountPtrC<GMP::SegmentCollectionC> held(shape);
        for (size_t i = 1; i < corners.size(); ++i) {
            const GMP::RefCountPtrC<GMP::LineC> side(new GMP::LineC);
            side->Create(corners[i - 1], corners[i]);
            shape->AddSegment(side);
        }
        addLine(id)->SetGeometry(shape);
    };
    write([&] {
        // Both ends lie outside the rectangle from 45 to 55, but the diagonal crosses it. The line
        // "past" goes round the corner at (100, 0): its extent covers the rectangle, yet no side
        // touches it.
        draw(L"through", new GMP::Polyline2DC, {{0, 0}, {100, 100}});
        draw(L"inside", new GMP::Polyline2DC, {{49, 50}, {51, 50}});
        draw(L"past", new GMP::Polyline2DC, {{0, 0}, {100, 0}, {100, 100}});
        draw(L"around", new AreaT, {{0, 0}, {100, 0}, {100, 100}, {0, 100}});
    });
    DMLineFilterSettingC setting;
    setting.SetFunctionalityMode(ChoicesT::FM_CountInRectangle);
    setting.SetSortOrder(ChoicesT::FSO_IdRising);
    setting.SetFocusSelectRectangle({{45, 45, 0}, {55, 55, 0}, grid(0, 0).GetCRS()});
    const UTL::RefPtrC<LineListIteratorC> lines(new LineListIteratorC(&job, &setting, true));
    ODM::DbFeatureRefC single;
    EXPECT_EQ(lines->GetRectFilterSize(single), 2);
    // A single feature is handed back when exactly one was found, as for the area below; with two
    // it stays null.
    EXPECT_TRUE(single.IsNull());
    lines->ConvertSpatialIteratorIntoReferencesToShowIterator();
    EXPECT_EQ(idsOf(*lines), "inside through");

    DMAreaFilterSettingC areas;
    areas.SetFunctionalityMode(ChoicesT::FM_CountInRectangle);
    // Straddles the side from (0, 100) back to (0, 0), which was not drawn as a segment; the other
    // half lies within the area.
    areas.SetFocusSelectRectangle({{-5, 45, 0}, {5, 55, 0}, grid(0, 0).GetCRS()});
    const UTL::RefPtrC<AreaListIteratorC> onEdge(new AreaListIteratorC(&job, &areas, true));
    EXPECT_EQ(onEdge->GetRectFilterSize(single), 1);
    EXPECT_EQ(single->GetFeatureId(), L"around");
}

/** What is tapped on the map, in a site grid that runs to the north-east. */
TEST_F(DataListTest, TheFocusFindsReceivedPointsInATurnedGrid)
{
    CVT::UtmPrjParamC utm;
    utm.SetZoneNumber(32);
    const CVT::ProjectionC projection("UTM", utm);
    CVT::Helmert2dTrfParamC turn;
    turn.SetRotation(2);
    const CVT::TransformationC site("Site", turn);
    CVT::ActiveCoordSysC::SetActiveCoordinateSystem(
        {2, nullptr, nullptr, nullptr, &projection, nullptr, &site, nullptr, "Site", 1, 0});
    const SDI::PositionC received({2, 0, 1}, {0.82, 0.15, 400});
    write([&] {
        addPoint(L"HERE", PointT::CLASS_MEASURED, received);
        // Differs by 0.0001 rad in longitude, some 435 m at this latitude and far outside the
        // rectangle of 10 m.
        addPoint(L"THERE", PointT::CLASS_MEASURED, {{2, 0, 1}, {0.82, 0.1501, 400}});
    });
    SDI::PositionC centre;
    // The rectangle is given in the local grid, so the received position is converted before its
    // sides are laid 5 m around it.
    CVT::ActiveCoordSysC().Convert2LocalGridPosition(received, centre);
    const double north = centre.GetOrd1();
    const double east = centre.GetOrd2();
    DMPointFilterSettingC setting;
    setting.SetFunctionalityMode(ChoicesT::FM_InRectangle);
    setting.SetFocusSelectRectangle(
        {{north - 5, east - 5, 0}, {north + 5, east + 5, 0}, grid(0, 0).GetCRS()});
    EXPECT_EQ(idsOf(*UTL::RefPtrC<PointListIteratorC>(new PointListIteratorC(&job, &setting))), "HERE");
    // The active system is shared by the whole process and would otherwise reach the tests that
    // follow.
    CVT::ActiveCoordSysC::Uninitialize();
}

TEST_F(DataListTest, LinesAndAreasApart)
{
    write([&] {
        addLine(L"L2");
        addLine(L"L1");
        // An area as geometry is what makes P1 an area; L1 and L2 have no geometry and count as
        // lines.
        const GMP::RefCountPtrC<GMP::Area2DC> shape(new GMP::Area2DC);
        addLine(L"P1")->SetGeometry(shape.get());
    });
    DMLineFilterSettingC byId;
    byId.SetSortOrder(ChoicesT::FSO_IdRising);
    const UTL::RefPtrC<LineListIteratorC> lines(new LineListIteratorC(&job, &byId));
    const UTL::RefPtrC<AreaListIteratorC> areas(new AreaListIteratorC(&job));
    EXPECT_EQ(idsOf(*lines), "L1 L2");
    EXPECT_EQ(idsOf(*areas), "P1");
    ASSERT_TRUE(lines->Search(L"L1"));
    // The copy starts where the original stands and then moves alone: it goes on to L2, while the
    // original still deletes L1.
    const UTL::RefPtrC<GUI::ListIteratorC> copy(lines->Clone());
    EXPECT_EQ(copy->GetElementStr(), L"L1");
    EXPECT_TRUE(copy->Advance());
    EXPECT_EQ(copy->GetElementStr(), L"L2");
    ASSERT_TRUE(lines->Delete());
    EXPECT_EQ(idsOf(*lines), "L2");
}

}  // namespace FWK
