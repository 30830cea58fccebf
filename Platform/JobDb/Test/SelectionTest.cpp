/*
 * Checks what selections over a job give back: which objects a filter lets through, in which order
 * they come, where an iterator stands after steps and searches, and what it shows once the job has
 * changed. Typically a test stores objects inside a WriteC block and then compares the ids of a
 * fresh selection with a written-out list. ViewTest passes a tester to Select and measures the
 * resulting iterators against plain lists of the same job.
 */
#include "JobTest.h"
#include "ODM/MixedLog.h"
#include "ODM/PointPlaces.h"

namespace ODM {

class SelectionTest : public JobTest {
protected:
    DbTechnicalPointIteratorC byId(const DbTechnicalPointFilterC* filter = nullptr) const
    {
        const DbTechnicalPointSortCriterionC sort(SO_Ascending, DbTechnicalPointC::SC_PointId);
        DbTechnicalPointIteratorC points;
        DbTechnicalPointExtentC(&job).Select(filter, &sort, points);
        return points;
    }

    // Answers "-" when there is no current entry, so positions can be compared as plain text.
    static std::string idOf(const DbTechnicalPointIteratorC& points)
    {
        return points.Not_done() ? points.GetElement()->GetAbstractPoint()->GetPointId().ToNarrow() : "-";
    }

    DbCodeDescriptorC* addCode(const StringC& id, DbCodeDescriptorC::IntendedUseKindT use)
    {
        DbCodeDescriptorC* code = DbCodeDescriptorC::CreateCodeDescriptor(&job);
        code->SetCodeId(id);
        code->SetIntendedUse(use);
        return code;
    }
};

TEST_F(SelectionTest, PointFilters)
{
    using SystemC = SDI::CoordinateReferenceSystemC;
    DbCodeDescriptorRefC tree;
    {
        WriteC write;
        tree = addCode("TREE", DbCodeDescriptorC::IUK_PointCode);
        // The ids hold characters that pattern languages treat specially. The numbers behind an id
        // are time, coordinate class and position.
        addPoint("A[1]'", 1, 15, 10, 10);
        DbTechnicalPointC* coded = addPoint("A%1'", 2, 35, 20, 20);
        tree->CreateCodeInstance()->SetOwner(coded->GetAbstractPoint(), DbCodeInstanceC::COT_AbstractPoint);
        coded->ModifyStatus(DbTechnicalPointC::ST_StakedOut, 0);
        DbTechnicalPointC* gnss = addPoint("B1", 3);
        SDI::PositionC position(
            {SystemC::SYSTEM_CARTESIAN, SystemC::DATUM_WGS84, SystemC::HEIGHT_ELLIPSOIDAL},
            {4075580, 931853, 4801568});
        position.SetInstrumentGroup(SDI::PositionC::GROUP_GNSS);
        position.SetCoordinateClass(SDI::PositionC::CLASS_NAVIGATED);
        gnss->SetPosition(position);
        // This point has a grid position and would fit the grid case below. It is missing there
        // because deleted points are left out unless a status filter lets them in.
        addPoint("Ä1", 4, 50, 10, 20)->ModifyStatus(DbTechnicalPointC::ST_Deleted, 0);
    }
    DbTechPointCodeDescriptorFilterC code;
    EXPECT_EQ(ids(&code), IdsT());
    code.AppendCodeDescriptor(tree);
    DbTechPointRectangleFilterC rectangle;
    EXPECT_EQ(rectangle.CheckConsistency(), DbTechPointRectangleFilterC::CR_NoRectangle);
    // Rectangles add up, and each names its own coordinate system. A[1]' lies at 10, 10, exactly
    // on the corner of the grid rectangle, and still counts. B1 comes in through the second one:
    // its cartesian position is at about 0.86 and 0.22 radians of latitude and longitude.
    rectangle.AppendRectangle({{0, 0, 0}, {10, 10, 0}, {SystemC::SYSTEM_GRID, SystemC::DATUM_LOCAL, {}}});
    rectangle.AppendRectangle(
        {{0.8, 0.2, 0}, {0.9, 0.3, 0}, {SystemC::SYSTEM_ELLIPSOIDAL, SystemC::DATUM_WGS84, {}}});
    const SystemC grid(SystemC::SYSTEM_GRID, SystemC::DATUM_LOCAL, SystemC::HEIGHT_NONE);
    // B1 was stored with an ellipsoidal height, so this orthometric system finds it only while the
    // filter's second flag, which makes heights count, is off.
    const SystemC wgs84(SystemC::SYSTEM_ELLIPSOIDAL, SystemC::DATUM_WGS84, SystemC::HEIGHT_ORTHOMETRIC);

    struct CaseC {
        const char* name;
        std::shared_ptr<DbTechnicalPointFilterC> filter;
        IdsT expected;
    };
    // Copies the filter under its concrete type, as a copy made as the base class would lose the
    // derived part. The copy is taken when the table is built, so code and rectangle must be
    // filled before that.
    const auto share = [](const auto& filter) {
        return std::make_shared<std::decay_t<decltype(filter)>>(filter);
    };
    // Expected ids follow character order: % comes before [, and Ä after B. Range ends are
    // included, as B1 and the times 2 and 3 show. A status filter of 0, 0 sets no condition and
    // also lifts the default that hides deleted points.
    const CaseC cases[] = {
        {"only * is a wildcard", share(DbTechPointIdFilterC("A[1]*", true)), {"A[1]'"}},
        {"percent stands for itself", share(DbTechPointIdFilterC("*%*", true)), {"A%1'"}},
        {"one character", share(DbTechPointIdFilterC("?1", true)), {"B1"}},
        {"no wildcards", share(DbTechPointIdFilterC("A*", false)), {}},
        {"quote", share(DbTechPointIdFilterC("A%1'", false)), {"A%1'"}},
        {"id range", share(DbTechPointIdRangeFilterC("A[", "B1")), {"A[1]'", "B1"}},
        {"open id range", share(DbTechPointIdRangeFilterC("", "A[")), {"A%1'"}},
        {"time range", share(DbTechPointTimeRangeFilterC(2, 3)), {"A%1'", "B1"}},
        {"all", share(DbTechPointStatusFilterC(0, 0)), {"A%1'", "A[1]'", "B1", "Ä1"}},
        {"deleted", share(DbTechPointStatusFilterC(1, 0)), {"Ä1"}},
        {"staked out", share(DbTechPointStatusFilterC(8, 4)), {"A%1'"}},
        {"classes 15 and 40", share(DbTechPointCoordinateClassFilterC(2 | 64)), {"A[1]'", "B1"}},
        {"GNSS", share(DbTechPointInstrumentGroupFilterC(3)), {"B1"}},
        {"grid", share(DbTechPointCoordinateSystemFilterC(grid, true, false, false)), {"A%1'", "A[1]'"}},
        {"WGS84", share(DbTechPointCoordinateSystemFilterC(wgs84, true, false, false)), {"B1"}},
        {"WGS84 with heights", share(DbTechPointCoordinateSystemFilterC(wgs84, true, true, false)), {}},
        {"code", share(code), {"A%1'"}},
        {"rectangles", share(rectangle), {"A[1]'", "B1"}},
    };
    for (const CaseC& one : cases) {
        SCOPED_TRACE(one.name);
        EXPECT_EQ(ids(one.filter.get()), one.expected);
        EXPECT_EQ(DbTechnicalPointExtentC(&job).Cardinality(one.filter.get()), one.expected.size());
        // The checks inside the callback would go unnoticed if it were never called, so the calls
        // are counted too.
        size_t places = 0;
        DbPointPlacesC(&job).ForEach(one.filter.get(), [&](const PointPlaceC& place) {
            const auto point = DbTechnicalPointExtentC(&job).CreateRefForUniqueId(place.id);
            EXPECT_EQ(place.position, point->GetPosition());
            EXPECT_EQ(place.abstractPoint, point->GetAbstractPoint()->GetUniqueId());
            ++places;
        });
        EXPECT_EQ(places, one.expected.size());
    }
    EXPECT_EQ(DbTechnicalPointExtentC(&job).Cardinality(), 3);
    // From 19, 19 it is about 1.4 to A%1' and 12.7 to A[1]'. B1 has no grid position and drops
    // out, so this filter narrows the selection as well as ordering it.
    const DbTechPointDistanceSortFilterC near(grid, {19, 19, 0});
    EXPECT_EQ(ids(&near, DbTechnicalPointC::SC_Place), (IdsT{"A%1'", "A[1]'"}));
}

TEST_F(SelectionTest, RangesOfIdsCountAsPeopleDo)
{
    {
        WriteC write;
        for (const char* id : {"1", "2", "9", "10", "11", "P07", "P8", "P10", "P10A", "Q1"})
            addPoint(id);
    }
    struct CaseC {
        const char* start;
        const char* end;
        IdsT expected;
    };
    // Digit groups are compared as numbers: 9 lies between 2 and 10 while 11 does not, and P07 is
    // in the range that starts at P7. The ends may come in either order, and an empty end leaves
    // its side open. The results are still listed in character order, so 10 stands before 2.
    for (const CaseC& one : {CaseC{"2", "10", {"10", "2", "9"}}, CaseC{"10", "2", {"10", "2", "9"}},
                             CaseC{"P7", "P10", {"P07", "P10", "P8"}}, CaseC{"P10A", "", {"P10A", "Q1"}},
                             CaseC{"", "9", {"1", "2", "9"}}}) {
        const DbTechPointIdRangeFilterC range(one.start, one.end);
        EXPECT_EQ(ids(&range), one.expected) << one.start << " to " << one.end;
    }
}

/** As in Fiji, where the longitudes of neighbours can differ by nearly a full turn. */
TEST_F(SelectionTest, PlacesGoOnAcrossThe180thMeridian)
{
    const SDI::CoordinateReferenceSystemC wgs84(2, 0, 1);
    constexpr double SOUTH = -0.3;
    {
        WriteC write;
        // Longitudes are in radians. W and E differ by 6.282 as numbers, but by only about 0.0012
        // across the meridian. Seen from 3.1412, W is about 0.0002 away, E 0.001, FAR 0.042 and
        // HOME 3.04; plain differences would put HOME before E and FAR.
        for (const auto& [id, east] : std::initializer_list<std::pair<const char*, double>>{
                 {"W", 3.1410}, {"E", -3.1410}, {"FAR", -3.1}, {"HOME", 0.1}})
            addPoint(id)->SetPosition({wgs84, {SOUTH, east, 0}});
    }
    const DbTechPointDistanceSortFilterC near(wgs84, {SOUTH, 3.1412, 0});
    EXPECT_EQ(ids(&near, DbTechnicalPointC::SC_Place), (IdsT{"W", "E", "FAR", "HOME"}));
    // The strip is given with its west edge above the east one, with the east edge past pi, and
    // with the west edge below minus pi. In the second form E has to be taken as -3.141 + 2 pi,
    // about 3.1422, to lie within 3.1431.
    for (const auto& [west, east] :
         std::initializer_list<std::pair<double, double>>{{3.14, -3.14}, {3.14, 3.1431}, {-3.1431, -3.14}}) {
        DbTechPointRectangleFilterC across;
        across.AppendRectangle({{SOUTH - 0.1, west, 0}, {SOUTH + 0.1, east, 0}, wgs84});
        EXPECT_EQ(ids(&across), (IdsT{"E", "W"})) << west;
    }
}

TEST_F(SelectionTest, MainPointIsTheBestClassThenTheLatest)
{
    {
        WriteC write;
        // The clock was set back between the first two measurements.
        addPoint("A", 2);
        // Stored after the measurement at 2, this counts as the later one in spite of its smaller
        // time.
        addPoint("A", 1);
        addPoint("A", 0, 30);
        addPoint("B", 3)->ModifyStatus(DbTechnicalPointC::ST_Deleted, 0);
        addPoint("B", 2);
    }
    const auto times = [&](std::initializer_list<const DbTechnicalPointFilterC*> filters) {
        DbTechnicalPointFilterListC list;
        for (const DbTechnicalPointFilterC* filter : filters)
            list.AppendFilter(*filter);
        std::vector<double> found;
        for (const DbTechnicalPointRefC& point : all(&list, DbTechnicalPointC::SC_PointId))
            found.push_back(point->GetTimeStamp());
        return found;
    };
    const DbTechPointMainPointFilterC main;
    const DbTechPointCoordinateClassFilterC notAveraged(239);
    const DbTechPointStatusFilterC everything(0, 0);
    EXPECT_EQ(times({&main}), (std::vector<double>{0, 2}));
    // 239 is 255 without 16, the bit for class 30. With the mean gone, the main point of A is
    // chosen from the rest and is the measurement at 1, the last one stored.
    EXPECT_EQ(times({&main, &notAveraged}), (std::vector<double>{1, 2}));
    // Letting deleted points in does not make one of them a main point: B stays at 2, although its
    // deleted point has time 3.
    EXPECT_EQ(times({&everything, &main}), (std::vector<double>{0, 2}));
    // A was measured again at 1 and 2, after its mean had got the time 0.
    for (const auto& [time, expected] : std::initializer_list<std::pair<double, std::vector<double>>>{
             {0, {0}}, {1, {0}}, {2, {0, 2}}, {3, {}}}) {
        // Unlike the class filter, a time range does not narrow the choice of the main point. The
        // range from 1 to 1 meets A through its second measurement, yet gives the mean with time
        // 0. At 2 both A and B are met, giving 0 and 2. At 3 there is only the deleted point of B,
        // so nothing comes.
        const DbTechPointTimeRangeFilterC range(time, time);
        EXPECT_EQ(times({&range, &main}), expected) << time;
    }
}

TEST_F(SelectionTest, SteppingPassesOverDeletedObjects)
{
    const auto walk = [](DbTechnicalPointIteratorC points, bool back) {
        std::string met;
        for (points.Reset(back); points.Not_done(); back ? points.StepBack() : points.Advance())
            met += idOf(points);
        return met;
    };
    for (const bool isMarkedOnly : {false, true})
        for (const std::string gone : {"A", "C", "E"}) {
            {
                WriteC write;
                // Points that an earlier round only marked as deleted are hidden from a plain
                // selection and would pile up without this filter.
                const DbTechPointStatusFilterC everything(0, 0);
                for (const DbTechnicalPointRefC& point : all(&everything))
                    point->DeleteObject();
                for (const char* id : {"A", "B", "C", "D", "E"})
                    addPoint(id);
            }
            DbTechnicalPointIteratorC points = byId();
            while (idOf(points) != gone)
                points.Advance();
            std::string rest = "ABCDE";
            rest.erase(rest.find(gone), 1);
            WriteC write;
            if (isMarkedOnly)
                points.GetElement()->ModifyStatus(DbTechnicalPointC::ST_Deleted, 0);
            else
                points.GetElement()->DeleteObject();
            // The iterator keeps its place on the entry whose object has gone, and only walking
            // passes over it: without C the walks give ABDE and EDBA.
            EXPECT_TRUE(points.Not_done());
            EXPECT_EQ(walk(points, false), rest);
            EXPECT_EQ(walk(points, true), std::string(rest.rbegin(), rest.rend()));
        }
}

TEST_F(SelectionTest, SteppingWithoutAnEntryThrows)
{
    DbTechnicalPointIteratorC points = byId();
    EXPECT_FALSE(points.Not_done());
    EXPECT_TRUE(points.GetElement().IsNull());
    EXPECT_EQ(errorOf([&] { points.Advance(); }), DbErrorC::EK_NoEntry);
    EXPECT_EQ(errorOf([&] { points.StepBack(); }), DbErrorC::EK_NoEntry);
    {
        WriteC write;
        addPoint("A");
    }
    points = byId();
    // Stepping off the last entry is allowed and leaves the iterator without one. From there
    // StepBack throws and does not return to A.
    points.Advance();
    EXPECT_FALSE(points.Not_done());
    EXPECT_EQ(errorOf([&] { points.StepBack(); }), DbErrorC::EK_NoEntry);
}

TEST_F(SelectionTest, FindByKey)
{
    DbTechnicalPointRefC second;
    {
        WriteC write;
        for (const char* id : {"B", "D", "D", "F"})
            second = addPoint(id, id[0]);
        second = all<DbTechnicalPointC>()[2];
    }
    const auto find = [&](const char* id, int compareType, int order, int times) {
        const DbTechnicalPointSortCriterionC sort(order, DbTechnicalPointC::SC_PointId);
        DbTechnicalPointIteratorC points;
        const DbTechnicalPointExtentC extent(&job);
        extent.Select(nullptr, &sort, points);
        // The probe is not stored in the job and only carries the key. The abstract point is
        // declared first, so it outlives the probe that is given its address.
        DbAbstractPointC name;
        name.SetPointId(id);
        DbTechnicalPointC probe;
        probe.SetAbstractPoint(&name);
        const bool isFound = extent.Find(points, probe, &sort, compareType, &sort);
        while (times--)
            points.Advance();
        return (isFound ? "" : "no ") + idOf(points);
    };
    EXPECT_EQ(find("D", CT_Equal, SO_Ascending, 0), "D");
    EXPECT_EQ(find("D", CT_Equal, SO_Ascending, 1), "D");
    EXPECT_EQ(find("D", CT_Equal, SO_Ascending, 2), "F");
    // A failed search leaves the iterator where it was, here on the first entry.
    EXPECT_EQ(find("C", CT_Equal, SO_Ascending, 0), "no B");
    // After means further along in the sort order, so from C it is D ascending and B descending.
    EXPECT_EQ(find("C", CT_AtOrAfter, SO_Ascending, 0), "D");
    EXPECT_EQ(find("C", CT_AtOrAfter, SO_Descending, 0), "B");
    EXPECT_EQ(find("G", CT_AtOrAfter, SO_Ascending, 0), "no B");
    // StepBefore stands just ahead of the first entry that is at or after the key, and one Advance
    // reaches it: from E that is F. For A the place is in front of the whole list, and the step
    // from there is still valid.
    for (const auto& [text, found] :
         std::map<const char*, const char*>{{"A", "B"}, {"B", "B"}, {"D", "D"}, {"E", "F"}})
        EXPECT_EQ(find(text, CT_StepBefore, SO_Ascending, 1), found);

    const DbTechnicalPointExtentC extent(&job);
    DbTechnicalPointIteratorC points = byId();
    ASSERT_TRUE(extent.Find(points, *second, nullptr, CT_Same));
    EXPECT_EQ(points.GetElement(), second);
    const DbTechPointIdFilterC others("B", false);
    points = byId(&others);
    // The object is in the job but not in this selection, so the search fails and the iterator
    // stays on B.
    EXPECT_FALSE(extent.Find(points, *second, nullptr, CT_Same));
    EXPECT_EQ(idOf(points), "B");
}

TEST_F(SelectionTest, IsASnapshot)
{
    {
        WriteC write;
        for (const char* id : {"A", "B", "C"})
            addPoint(id);
    }
    // Select fixes the entries and their order. AA is not met, and C keeps its third place but
    // shows its new id 0. The fresh selection at the end has AA and sorts 0 to the front.
    DbTechnicalPointIteratorC points = byId();
    WriteC write;
    addPoint("AA");
    pointOf("C")->SetPointId("0");
    points.Advance();
    EXPECT_EQ(idOf(points), "B");
    points.Advance();
    EXPECT_EQ(idOf(points), "0");
    EXPECT_EQ(ids(), (IdsT{"0", "A", "AA", "B"}));
}

class TesterC : public DbAbortTesterI {
public:
    explicit TesterC(bool stops) : m_bStops(stops) {}
    bool TestForAbort() override { return m_bStops; }

private:
    bool m_bStops;
};

TEST_F(SelectionTest, AbortTesterEndsALongSearch)
{
    {
        WriteC write;
        for (int i = 0; i < 20000; ++i)
            DbTechnicalPointC::CreateTechnicalPoint(&job);
        addPoint("LAST");
    }
    const DbTechPointIdFilterC last("*T", true);
    // The rounds alternate, so a stopped search must leave nothing behind that disturbs the next
    // one. Stopping does not throw; the iterator just has no entry.
    for (const bool stops : {true, false, true}) {
        TesterC tester(stops);
        DbTechnicalPointIteratorC points;
        DbTechnicalPointExtentC(&job).Select(&last, nullptr, points, &tester);
        EXPECT_EQ(points.Not_done(), !stops);
        WriteC write;
        addPoint("MORE");
    }
}

/** A selection with a tester is a list on the screen: it has the same order as any other, but only the
 * entries around the current one are read. */
class ViewTest : public SelectionTest {
protected:
    using PointsT = std::vector<DbTechnicalPointRefC>;

    ViewTest()
    {
        WriteC write;
        const double NOTHING = std::numeric_limits<double>::quiet_NaN();
        // 37 and 100 have no common divisor, so each id from 0 to 99 comes once, but mixed: 0, 37,
        // 74, 11. Other keys repeat: i / 30 gives only the times 0 to 3, and the points for i = 0,
        // 3, 6 and 9 share one position. Sorting by time also has to place NaN, which compares
        // false even with itself.
        for (int i = 0; i < 100; ++i)
            addPoint(StringC().Format(L"%d", i * 37 % 100), i % 7 ? i / 30 : NOTHING, 35, i / 10, i % 3);
    }

    DbTechnicalPointIteratorC look(int criterion, int order = SO_Ascending)
    {
        const DbTechnicalPointSortCriterionC sort(order, criterion);
        DbTechnicalPointIteratorC points;
        extent.Select(nullptr, &sort, points, &tester);
        return points;
    }

    static PointsT walk(DbTechnicalPointIteratorC points, bool back)
    {
        PointsT met;
        for (; points.Not_done(); back ? points.StepBack() : points.Advance())
            met.push_back(points.GetElement());
        return met;
    }

    TesterC tester{false};
    DbTechnicalPointExtentC extent{&job};
};

TEST_F(ViewTest, HasTheOrderOfTheListFromEveryEntry)
{
    for (const int criterion : {DbTechnicalPointC::SC_UniqueId, DbTechnicalPointC::SC_PointId,
                                DbTechnicalPointC::SC_TimeStamp, DbTechnicalPointC::SC_Place})
        for (const int order : {SO_Ascending, SO_Descending}) {
            SCOPED_TRACE(criterion * 10 + order);
            const PointsT list = all<DbTechnicalPointC>(nullptr, criterion, order);
            DbTechnicalPointIteratorC points = look(criterion, order);
            EXPECT_EQ(walk(points, false), list);
            // The list jumps to its end, past entries that were never read.
            points = look(criterion, order);
            ASSERT_TRUE(extent.Find(points, *list[50], nullptr, CT_Same));
            points.Reset(true);
            EXPECT_EQ(walk(points, true), PointsT(list.rbegin(), list.rend()));
            points.Reset();
            EXPECT_EQ(walk(points, false), list);
            for (size_t place = 0; place < list.size(); place += 11) {
                points = look(criterion, order);
                ASSERT_TRUE(extent.Find(points, *list[place], nullptr, CT_Same));
                EXPECT_EQ(walk(points, false), PointsT(list.begin() + long(place), list.end()));
                // rend() - place - 1 points at list[place], so the way back begins with the found
                // entry; for place 0 it is that entry alone.
                EXPECT_EQ(walk(points, true), PointsT(list.rend() - long(place) - 1, list.rend()));
            }
        }
}

TEST_F(ViewTest, GoesOnWithWhatIsStoredThen)
{
    const PointsT list = all<DbTechnicalPointC>(nullptr, DbTechnicalPointC::SC_PointId);
    DbTechnicalPointIteratorC points = look(DbTechnicalPointC::SC_PointId);
    ASSERT_TRUE(extent.Find(points, *list[50], nullptr, CT_Same));
    {
        WriteC write;
        points.GetElement()->DeleteObject();
        DbTechnicalPointRefC(list[80])->DeleteObject();
        addPoint("999");
    }
    PointsT before = walk(points, true);
    // The removed entry is still the current one and comes first, so the comparison skips it.
    // rend() - 50 points at list[49].
    EXPECT_EQ(PointsT(before.begin() + 1, before.end()), PointsT(list.rend() - 50, list.rend()));
    // The current entry, the 49 behind it without list[80], and the new 999 make 1 + 48 + 1 = 50.
    // A snapshot would not have met 999.
    EXPECT_EQ(walk(points, false).size(), 50);
    points.StepBack();
    EXPECT_EQ(points.GetElement(), list[49]);
}

TEST_F(SelectionTest, EqualKeysFollowStorageOrder)
{
    {
        WriteC write;
        for (const char* id : {"C", "A", "B"})
            addPoint(id, 5);
        addPoint("D", 4);
    }
    EXPECT_EQ(ids(nullptr, DbTechnicalPointC::SC_TimeStamp), (IdsT{"D", "C", "A", "B"}));
    // Descending order mirrors ascending order exactly, ties included, so the three points with
    // time 5 come in reverse order of storage.
    EXPECT_EQ(ids(nullptr, DbTechnicalPointC::SC_TimeStamp, SO_Descending), (IdsT{"B", "A", "C", "D"}));
    EXPECT_EQ(ids(nullptr, DbTechnicalPointC::SC_UniqueId), (IdsT{"C", "A", "B", "D"}));
}

TEST_F(SelectionTest, MixedLogHoldsPointsFreeCodesAndFeaturesByTime)
{
    {
        WriteC write;
        addPoint("A", 3);
        addPoint("B", 4)->ModifyStatus(DbTechnicalPointC::ST_Deleted, 0);
        DbFreeCodeC::CreateFreeCode(&job)->SetTimeStamp(2);
        DbFeatureC::CreateFeature(&job)->SetCreationTime(1);
    }
    const auto walk = [&](int order) {
        std::string met;
        DbMixedLogIteratorC items;
        const DbMixedLogC log(&job);
        for (log.SetupIterator(items, false, order); items.Not_done(); items.Advance())
            met += std::to_string(items.GetTypeOfCurrentItem());
        EXPECT_EQ(items.GetTypeOfCurrentItem(), DbMixedLogIteratorC::MLI_None);
        return met;
    };
    // Items come by time, whatever their kind: the feature has time 1, the free code 2 and the
    // point 3, with the type numbers 3, 2 and 1. The deleted B is left out.
    EXPECT_EQ(walk(SO_Ascending), "321");
    EXPECT_EQ(walk(SO_Descending), "123");
}

TEST_F(SelectionTest, CodeFilters)
{
    DbCodeGroupRefC group;
    {
        WriteC write;
        group = DbCodeGroupC::CreateCodeGroup(&job);
        addCode("FREE", DbCodeDescriptorC::IUK_FreeCode);
        addCode("LINE", DbCodeDescriptorC::IUK_LineCode)->SetCodeGroup(group);
        addCode("POINT", DbCodeDescriptorC::IUK_PointCode)->SetCodeGroup(DbCodeGroupC::CreateCodeGroup(&job));
    }
    const auto codes = [&](const DbCodeDescriptorFilterC& filter) {
        std::string found;
        for (const DbCodeDescriptorRefC& code : all(&filter, DbCodeDescriptorC::SC_CodeId, SO_Descending))
            found += code->GetCodeId().ToNarrow() + " ";
        return found;
    };
    EXPECT_EQ(codes(DbCodeDescrIntendedUseFilterC(8 | 16)), "POINT LINE ");
    EXPECT_EQ(codes(DbCodeDescrIntendedUseFilterC(2)), "POINT LINE FREE ");
    DbCodeDescrGroupFilterC groups(group);
    EXPECT_EQ(codes(groups), "LINE ");
    // Excluding the group keeps the codes of other groups and those without one. A filter made
    // without a group finds just the codes that are in none.
    groups.SetExclude(true);
    EXPECT_EQ(codes(groups), "POINT FREE ");
    EXPECT_EQ(codes(DbCodeDescrGroupFilterC()), "FREE ");
}

TEST_F(SelectionTest, CodesHaveTheOrderOfAllNames)
{
    {
        WriteC write;
        for (const char* id : {"Zoo", "alpha", "C10", "Äcker", "c9", "Mill", "mill"})
            addCode(id, DbCodeDescriptorC::IUK_PointCode);
    }
    const auto codes = [&](int order) {
        std::string found;
        for (const DbCodeDescriptorRefC& code :
             all<DbCodeDescriptorC>(nullptr, DbCodeDescriptorC::SC_CodeId, order))
            found += code->GetCodeId().ToNarrow() + " ";
        return found;
    };
    // Unlike the point ids above, codes are sorted as words: Äcker stands with the letter A,
    // capitals do not go ahead of small letters, and 9 comes before 10.
    EXPECT_EQ(codes(SO_Ascending), "Äcker alpha c9 C10 Mill mill Zoo ");
    EXPECT_EQ(codes(SO_Descending), "Zoo mill Mill C10 c9 alpha Äcker ");

    const DbCodeDescriptorSortCriterionC byId(SO_Ascending, DbCodeDescriptorC::SC_CodeId);
    const auto find = [&](const char* id, int compareType) {
        DbCodeDescriptorC probe;
        probe.SetCodeId(id);
        DbCodeDescriptorIteratorC place;
        const DbCodeDescriptorExtentC extent(&job);
        extent.Select(nullptr, &byId, place);
        return extent.Find(place, probe, &byId, compareType) ? place.GetElement()->GetCodeId().ToNarrow()
                                                             : "-";
    };
    // Names that differ only in case are neighbours in the order but not equal: mill is told from
    // Mill, and MILL finds nothing.
    EXPECT_EQ(find("mill", CT_Equal), "mill");
    EXPECT_EQ(find("MILL", CT_Equal), "-");
    EXPECT_EQ(find("b", CT_AtOrAfter), "c9");
}

}  // namespace ODM
