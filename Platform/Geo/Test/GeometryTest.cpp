/*
 * Builds small shapes with coordinates that can be checked by hand and compares their lengths,
 * paths, crossings and projections, then does the same for the traverse, inverse and intersection
 * functions of MAT. The fixture activates UTM zone 33 before each of its tests and takes it down
 * afterwards, because references and ellipsoid calculations draw on that one global coordinate
 * system. Shapes without a reference are treated as plane ones, and many tests compare these with
 * shapes in longitude and latitude.
 */
#include "GMP_Geometry.h"

#include <gtest/gtest.h>

#include <numbers>

#include "MAT.h"

namespace {

using namespace GMP;
using std::numbers::pi;

/** UTM zone 33. */
CVT::TransformationSetC utm()
{
    const CVT::EllipsoidC wgs84;
    CVT::UtmPrjParamC param;
    param.SetZoneNumber(33);
    const CVT::ProjectionC projection("UTM", param);
    return {2, &wgs84, nullptr, nullptr, &projection, nullptr, nullptr, nullptr, "UTM 33", 1, 0};
}

// The height is NaN on purpose, so nearly every shape here also checks that a missing height
// spoils neither comparisons nor plane results.
Point3DC point(double x, double y, unsigned long id = 0)
{
    return Point3DC(VertexC(x, y, GetQuietNAN4Double(), id));
}

RefCountPtrC<SegmentC> line(const Point3DC& from, const Point3DC& to)
{
    const RefCountPtrC<LineC> segment(new LineC);
    segment->Create(from, to);
    return segment;
}

std::vector<unsigned long> idsOf(const GeometryC& geometry)
{
    std::vector<unsigned long> ids;
    for (const VertexC& vertex : geometry.vertices())
        ids.push_back(vertex.GetID());
    return ids;
}

class GeometryTest : public testing::Test {
protected:
    // The active system is global state. A test that puts another one in its place needs no
    // cleanup of its own, since the destructor runs even after a failed assertion.
    GeometryTest() { CVT::ActiveCoordSysC::SetActiveCoordinateSystem(utm()); }
    ~GeometryTest() override { CVT::ActiveCoordSysC::Uninitialize(); }

    // Asks for the reference of the system that is active at the time of the call, so a test that
    // has switched systems gets the new one.
    static SpatialReferencePtrT grid() { return GetActiveCoordSysDef()->GetSpatialReference(); }
};

TEST_F(GeometryTest, MissingCoordinatesAreEqualAndStoredPointsStayApart)
{
    EXPECT_EQ(point(1, 2), point(1, 2));
    EXPECT_NE(point(1, 2, 10), point(1, 2, 11));
    EXPECT_TRUE(Point3DC().IsEmpty());

    // A curve through points that have no coordinates yet, behind a side that has them.
    const RefCountPtrC<MultipointCurveC> curve(new MultipointCurveC);
    const Point3DC unknown[2];
    curve->AddPoints(2, unknown);
    Polyline2DC polyline;
    polyline.AddSegment(line(point(0, 0), point(3, 4)));
    polyline.AddSegment(curve);
    curve->SetFromPoint(Point3DC());
    // Only the straight side counts, with hypot(3, 4) = 5. The curve must add 0 and not NaN, which
    // would spread to the whole sum.
    EXPECT_EQ(polyline.GetLength(), 5);
    EXPECT_EQ(curve->GetPath(1).size(), 0);
}

TEST_F(GeometryTest, ASplineAlongAStraightRoadIsAsLongAsTheRoad)
{
    const RefCountPtrC<MultipointCurveC> spline(new MultipointCurveC);
    // The gaps are 20, 20, 1, 0 and 19. Such uneven spacing tempts a spline to swing back and
    // forth along the road, which would make it longer than 60, and the repeated point gives a gap
    // of zero that must not become a divisor.
    const Point3DC inner[] = {point(20, 0), point(40, 0), point(41, 0), point(41, 0)};
    spline->SetFromPoint(point(0, 0));
    spline->AddPoints(std::size(inner), inner);
    spline->SetToPoint(point(60, 0));
    EXPECT_NEAR(spline->GetLength(), 60, 1e-6);
}

TEST_F(GeometryTest, ASplineInLongitudeAndLatitudeIsThatOnTheGround)
{
    // The cosine of pi / 3 is 0.5, so a step in longitude covers half the ground of an equal step
    // in latitude. Dividing the longitudes by a width of 0.5 therefore draws the same curve on the
    // ground as a width of 1 does in the plane, and halving the resulting longitudes must bring
    // both paths together.
    constexpr double LATITUDE = pi / 3, SIZE = 1e-6;
    const auto pathOf = [](double width) {
        const RefCountPtrC<MultipointCurveC> spline(new MultipointCurveC);
        const Point3DC inner[] = {point(SIZE / width, LATITUDE), point(SIZE / width, LATITUDE + 3 * SIZE)};
        spline->SetFromPoint(point(0, LATITUDE));
        spline->AddPoints(std::size(inner), inner);
        spline->SetToPoint(point(5 * SIZE / width, LATITUDE + 3 * SIZE));
        if (width < 1)
            spline->SetSpatialReference(new GeographicCoordinateSystemC);
        return spline->GetPath(SIZE)[0];
    };
    const auto onGround = pathOf(1), onEarth = pathOf(0.5);
    ASSERT_EQ(onEarth.size(), onGround.size());
    for (size_t i = 0; i < onGround.size(); ++i)
        EXPECT_NEAR(onEarth[i].first / 2, onGround[i].first, SIZE / 1000);
}

TEST_F(GeometryTest, SegmentsStayJoined)
{
    Polyline2DC polyline;
    polyline.AddSegment(line(point(0, 0, 1), point(10, 0, 2)));
    // The inserted side ends at point 3, so the side behind it has to start there instead of at
    // point 1. The ids then read 1, 3, 2.
    polyline.InsertSegment(0, line(point(0, 0, 1), point(5, 5, 3)));
    EXPECT_EQ(idsOf(polyline), (std::vector<unsigned long>{1, 3, 2}));
    // The start at (0, 0) gives way to the end of the polyline, point 2, which makes 1, 3, 2, 4.
    // Removing the side from 3 to 2 then lets the last one start at 3.
    polyline.AddSegment(line(point(0, 0), point(20, 0, 4)));
    polyline.RemoveSegment(1);
    EXPECT_EQ(idsOf(polyline), (std::vector<unsigned long>{1, 3, 4}));
    // Two sides are left, with the indexes 0 and 1, so 2 is already out of range.
    EXPECT_EQ(polyline.RemoveSegment(2), E_INVALIDARG);

    Area2DC area;
    area.AddSegment(line(point(0, 0, 1), point(0, 0, 1)));
    // An area closes itself with a side of its own, even when its only other side has no length.
    // The point at which it closes is not listed a second time.
    ASSERT_EQ(area.GetSegmentCount(), 2);
    EXPECT_EQ(idsOf(area), (std::vector<unsigned long>{1, 1}));
}

TEST_F(GeometryTest, AnAreaKeepsItsPointsThroughBytesAndProjection)
{
    Area2DC area;
    area.SetSpatialReference(grid());
    area.AddSegment(line(point(450000, 5540000, 1), point(450100, 5540000, 2)));
    // The start of this side has the id of the point before it but other coordinates. The end of
    // the side before must win, otherwise the area and length compared below would be far off.
    area.AddSegment(line(point(0, 0, 2), point(450100, 5540100, 3)));
    const RefCountPtrC<CircularArcC> arc(new CircularArcC);
    ASSERT_TRUE(arc->Create(point(450100, 5540100, 3), point(450050, 5540120, 4), point(450000, 5540100, 5)));
    area.AddSegment(arc);
    const RefCountPtrC<MultipointCurveC> spline(new MultipointCurveC);
    const Point3DC inner[] = {point(449990, 5540070, 6), point(449995, 5540040, 7)};
    spline->SetFromPoint(point(450000, 5540100, 5));
    spline->AddPoints(2, inner);
    spline->SetToPoint(point(450000, 5540020, 8));
    // The count covers the inner points only, not the two ends.
    EXPECT_EQ(spline->GetPointCount(), 2);
    area.AddSegment(spline);
    // Two lines, the arc and the spline make four sides; the fifth closes the area from point 8 to
    // point 1.
    ASSERT_EQ(area.GetSegmentCount(), 5);
    const std::vector<unsigned long> ids{1, 2, 3, 4, 5, 6, 7, 8};
    EXPECT_EQ(idsOf(area), ids);

    const std::string bytes = area.ToBytes();
    // Steps of 7 bytes make the cuts fall at different places within the stored values, without
    // trying every length.
    for (size_t size = 0; size < bytes.size(); size += 7)
        EXPECT_FALSE(GeometryC::FromBytes(bytes.substr(0, size)));
    const RefCountPtrC<GeometryC> back = GeometryC::FromBytes(bytes);
    ASSERT_TRUE(back);
    EXPECT_EQ(back->vertices(), area.vertices());

    // Scale of the grid at this place.
    constexpr double SCALE = 0.99963;
    ASSERT_EQ(back->Project(new GeographicCoordinateSystemC), S_OK);
    const auto& geographic = static_cast<const Area2DC&>(*back);
    EXPECT_NEAR(geographic.GetArea() * SCALE * SCALE, area.GetArea(), 0.2);
    EXPECT_NEAR(geographic.GetLength() * SCALE, area.GetLength(), 0.01);
    Point3DC start;
    ASSERT_TRUE(geographic.GetSegment(2)->GetFromPoint(start));
    ASSERT_EQ(start.Project(grid()), S_OK);
    EXPECT_NEAR(start.GetX(), 450100, 1e-4);
    ASSERT_EQ(back->Project(grid()), S_OK);
    EXPECT_EQ(idsOf(*back), ids);
    // Index 6 is the inner spline point with id 7. It must come back from the projection as the
    // point itself, not as a sample of the curve.
    EXPECT_NEAR(back->vertices()[6].GetY(), 5540040, 1e-4);
}

TEST_F(GeometryTest, ArcsInLongitudeAndLatitudeAreRoundOnTheGround)
{
    constexpr double LATITUDE = pi / 3;
    constexpr double RADIUS = 1e-6;
    const RefCountPtrC<CircularArcC> arc(new CircularArcC);
    // At this latitude 2 * RADIUS of longitude is as long on the ground as RADIUS of latitude, so
    // the three points lie on a half circle around (0, LATITUDE). A circle fitted to the raw
    // angles would come out as an ellipse on the ground.
    ASSERT_TRUE(
        arc->Create(point(0, LATITUDE - RADIUS), point(2 * RADIUS, LATITUDE), point(0, LATITUDE + RADIUS)));
    arc->SetSpatialReference(new GeographicCoordinateSystemC);
    const PathT path = arc->GetPath(RADIUS / 100);
    ASSERT_EQ(path.size(), 1u);
    EXPECT_GT(path[0].size(), 8u);
    for (const auto& [x, y] : path[0])
        EXPECT_NEAR(std::hypot(x / 2, y - LATITUDE), RADIUS, RADIUS / 1000);
    // Half a circle with a radius of 1e-6 * 6378137 = 6.38 m is about 20.04 m long.
    EXPECT_NEAR(arc->GetLength(), pi * RADIUS * 6378137, 0.1);
}

TEST_F(GeometryTest, ArcsRunThroughTheirMiddlePoint)
{
    // Either way round, and with a middle point near one end.
    for (const double side : {1.0, -1.0}) {
        const RefCountPtrC<CircularArcC> arc(new CircularArcC);
        ASSERT_TRUE(arc->Create(point(-5, 0), point(3 * side, 4), point(5, 0)));
        const PathT path = arc->GetPath(1);
        // The comparison is exact, so the middle point has to appear in the path as it was given
        // and not as one calculated from centre and radius.
        EXPECT_TRUE(std::ranges::count(path[0], std::pair(3 * side, 4.0)));
        for (const auto& [x, y] : path[0])
            EXPECT_NEAR(std::hypot(x, y), 5, 1e-9);
        // The path above was allowed a deviation of 1, yet the length must be within 0.01 of
        // 15.708, so it cannot be the sum of those coarse chords.
        EXPECT_NEAR(arc->GetLength(), 5 * pi, 0.01);
    }
}

TEST_F(GeometryTest, SegmentsMeetWhereTheyCross)
{
    const auto atCentre = [](double east, double north) { return point(450000 + east, 5540000 + north); };
    CircularArcC arc;
    arc.SetSpatialReference(grid());
    ASSERT_TRUE(arc.Create(atCentre(-5, 0), atCentre(0, 5), atCentre(5, 0)));
    // The arc is the northern half of a circle with radius 5, and azimuths count clockwise from
    // north. At 3 north the circle is met at 4 west and 4 east, since 3² + 4² = 5². At 1 south the
    // line still cuts the full circle, but not this half. The expected order is that along the
    // line.
    struct {
        const char* name;
        Point3DC from;
        double azimuth;
        std::vector<double> easts;
    } const cases[] = {
        {"through its middle point", atCentre(0, 0), 0, {0}},
        {"in at one side and out at the other", atCentre(-9, 3), pi / 2, {-4, 4}},
        {"past its end", atCentre(-9, -1), pi / 2, {}},
        {"away from it", atCentre(-9, 3), -pi / 2, {}},
    };
    for (const auto& [name, from, azimuth, easts] : cases) {
        SCOPED_TRACE(name);
        LineC line;
        ASSERT_EQ(line.Create(from, azimuth, 20), S_OK);
        Point3DCollectionC points;
        EXPECT_EQ(arc.Intersect(line, points), !easts.empty());
        ASSERT_EQ(points.size(), easts.size());
        for (size_t i = 0; i < easts.size(); ++i) {
            EXPECT_NEAR(points[i].GetX(), 450000 + easts[i], 1e-5);
            EXPECT_EQ(points[i].Project(new GeographicCoordinateSystemC), S_OK);
        }
    }
}

TEST_F(GeometryTest, PointsThatAreSwitchedOffStaySoAndAreNotDrawn)
{
    MultipointC shape;
    shape.SetSpatialReference(grid());
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(shape.AddPoint(point(i, 0)), S_OK);
    EXPECT_EQ(shape.EnablePoint(false, 1, 2), S_OK);
    // Starting at index 3, two points would reach index 4, but the shape has only 0 to 3. The call
    // must then change nothing, which is why point 3 is still enabled at the end.
    EXPECT_EQ(shape.EnablePoint(false, 3, 2), E_INVALIDARG);
    EXPECT_EQ(shape.UpdatePoint(2, point(7, 7)), S_OK);
    const RefCountPtrC<GeometryC> back = GeometryC::FromBytes(shape.ToBytes());
    ASSERT_TRUE(back);
    EXPECT_EQ(back->vertices(), shape.vertices());
    // Points 1 and 2 remain among the vertices but are left out of the path, in which each
    // remaining point forms a part of its own.
    EXPECT_EQ(back->GetPath(1), (PathT{{{0, 0}}, {{3, 0}}}));
    EXPECT_FALSE(static_cast<const MultipointC&>(*back).IsEnabled(2));
    EXPECT_TRUE(static_cast<const MultipointC&>(*back).IsEnabled(3));
}

TEST_F(GeometryTest, EnvelopesTellWhatLiesWithinThem)
{
    EnvelopeC box;
    EXPECT_EQ(box.SetLowerLeft(0, 0), S_OK);
    EXPECT_TRUE(box.IsEmpty()) << "half of it is missing";
    EXPECT_EQ(box.SetUpperRight(10, 20), S_OK);
    // A refused corner must leave the box at (0, 0) to (10, 20), because all the cases below are
    // measured against that.
    EXPECT_EQ(box.SetUpperRight(GetQuietNAN4Double(), 30), E_INVALIDARG);
    struct {
        const char* name;
        EnvelopeC other;
        bool contains, overlaps;
    } const cases[] = {
        {"within", {1, 1, 10, 20}, true, true},       {"across an edge", {5, 5, 11, 6}, false, true},
        {"around it", {-1, -1, 11, 21}, false, true}, {"beside it", {11, 0, 12, 20}, false, false},
        {"above it", {0, 21, 10, 22}, false, false},  {"nothing", {}, false, false},
    };
    for (const auto& [name, other, contains, overlaps] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(box.Contains(other), contains);
        EXPECT_EQ(box.Overlaps(other), overlaps);
        EXPECT_EQ(other.Overlaps(box), overlaps);
        EnvelopeC both = box;
        both.Union(other);
        EXPECT_TRUE(both.Contains(box));
        EXPECT_EQ(both.Contains(other), !other.IsEmpty());
    }

    // The edge of a grid runs further north in the middle than at its corners.
    EnvelopeC wide(400000, 5540000, 600000, 5550000, grid());
    // This point lies halfway along the northern edge, on the central meridian. An envelope
    // projected from its four corners alone would end south of it.
    Point3DC middle = point(500000, 5550000);
    middle.SetSpatialReference(grid());
    ASSERT_EQ(wide.Project(new GeographicCoordinateSystemC), S_OK);
    ASSERT_EQ(middle.Project(new GeographicCoordinateSystemC), S_OK);
    EXPECT_TRUE(wide.Contains(middle));
}

TEST_F(GeometryTest, LengthsCrossThe180thMeridian)
{
    // The plain difference of the longitudes is almost a full turn. Taken the short way it is 2e-5
    // radians, about 128 m on the equator, instead of nearly the whole way round the Earth.
    const RefCountPtrC<SegmentC> across = line(point(pi - 1e-5, 0), point(1e-5 - pi, 0));
    across->SetSpatialReference(new GeographicCoordinateSystemC);
    EXPECT_NEAR(across->GetLength(), 2e-5 * 6378137, 1e-3);
}

TEST_F(GeometryTest, ReferencesFollowThePartsOfTheCoordinateSystem)
{
    using RefT = SpatialReferenceC;
    const CVT::EllipsoidC ellipsoid;
    const CVT::GeoidModelC geoid("Geoid", "", 2, 0);
    const CVT::TransformationSetC set = utm();
    const auto targetOf = [&](int kind, bool withEllipsoid, bool withProjection, bool withGeoid) {
        const CVT::TransformationSetC parts(
            kind, withEllipsoid ? &ellipsoid : nullptr, withGeoid ? &geoid : nullptr, nullptr,
            withProjection ? set.GetProjection() : nullptr, nullptr, nullptr, nullptr, "Set", 1, 0);
        return GeoTransformationSetC(parts).GetTargetReference()->GetType();
    };
    // A projected reference needs the ellipsoid and the projection together; with either missing,
    // kind 2 gives an unknown one, and a geoid cannot make up for it. Of the kinds tried with an
    // ellipsoid alone, 9 is geographic and 1 is not.
    EXPECT_EQ(targetOf(2, true, true, true), RefT::SR_PROJECTED);
    EXPECT_EQ(targetOf(2, false, true, false), RefT::SR_UNKNOWN);
    EXPECT_EQ(targetOf(2, true, false, true), RefT::SR_UNKNOWN);
    EXPECT_EQ(targetOf(9, true, false, false), RefT::SR_GEOGRAPHIC);
    EXPECT_EQ(targetOf(1, true, false, false), RefT::SR_UNKNOWN);
}

TEST_F(GeometryTest, WithoutACoordinateSystemLocalShapesStandForThemselves)
{
    CVT::TransformationSetC none;
    none.SetKind(1);
    CVT::ActiveCoordSysC::SetActiveCoordinateSystem(none);
    Polyline2DC polyline;
    // With the new set active, grid() no longer gives the UTM reference. Lengths and envelopes
    // still work in the plane, while a projection to longitude and latitude has nothing to go by
    // and must fail.
    polyline.SetSpatialReference(grid());
    polyline.AddSegment(line(point(0, 0), point(3, 4)));
    EXPECT_DOUBLE_EQ(polyline.GetLength(), 5);
    EXPECT_EQ(polyline.GetEnvelope().GetMaxY(), 4);
    EXPECT_EQ(polyline.Project(new GeographicCoordinateSystemC), E_FAIL);
    // Total stations store orthometric heights; the reference of the grid has ellipsoidal ones.
    Point3DC station(7, 8, 300);
    station.SetSpatialReference(
        new SpatialReferenceC(SpatialReferenceC::SR_UNKNOWN, {3, 1, 2}, grid()->converter()));
    EXPECT_EQ(station.Project(grid()), S_OK);
    EXPECT_EQ(station.GetZ(), 300);

    // The fixture's destructor calls this once more, so a second call in a row has to be harmless.
    CVT::ActiveCoordSysC::Uninitialize();
    EXPECT_EQ(GetActiveCoordSysDef(), nullptr);
}

TEST_F(GeometryTest, APositiveThirdAngleTurnsClockwise)
{
    RotationC rotation;
    rotation.SetRotations(0, 0, pi / 2);
    Point3DC turned = point(10, 25);
    ASSERT_EQ(turned.Rotate(rotation, point(10, 20)), S_OK);
    // The point lies 5 north of the centre. A quarter turn clockwise brings it 5 east, to (15,
    // 20); the other way round it would be (5, 20).
    EXPECT_NEAR(turned.GetX(), 15, 1e-12);
    EXPECT_NEAR(turned.GetY(), 20, 1e-12);
    EXPECT_TRUE(FAILED(turned.Rotate(rotation, Point3DC())));
}

TEST_F(GeometryTest, TraverseAndInverseAreOneAnothersReverse)
{
    // The grid position holds its northing first, the other one latitude and longitude in radians.
    // The same distance and azimuth must survive both kinds of calculation.
    for (const SDI::PositionC& from :
         {SDI::PositionC({3, 1, 1}, {5540000, 450000, 300}), SDI::PositionC({2, 0, 1}, {0.87, 0.24, 300})}) {
        SDI::PositionC to;
        to.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
        ASSERT_EQ(MAT::Traverse(to, from, 1234.5, 1.25, true, -3), MAT::WITH_HEIGHT);
        // Only the place is written: the class set beforehand has to outlast the traverse.
        EXPECT_EQ(to.GetCoordinateClass(), SDI::PositionC::CLASS_MEASURED);
        double azimuth = 0, zenith = 0, slope = 0, horizontal = 0, height = 0;
        EXPECT_EQ(MAT::Inverse(azimuth, zenith, slope, horizontal, height, from, to), MAT::WITH_HEIGHT);
        EXPECT_NEAR(horizontal, 1234.5, 1e-6);
        EXPECT_NEAR(azimuth, 1.25, 1e-9);
        EXPECT_NEAR(height, -3, 1e-9);
        EXPECT_EQ(MAT::Inverse(azimuth, zenith, slope, horizontal, height, from, from), MAT::SAME_PLACE);
        // Heights of two kinds have no difference.
        to.SetCRS({to.GetCRS().GetSystemKind(), to.GetCRS().GetDatumKind(),
                   SDI::CoordinateReferenceSystemC::HEIGHT_ORTHOMETRIC});
        EXPECT_EQ(MAT::Inverse(azimuth, zenith, slope, horizontal, height, from, to), MAT::PLACE_ONLY);
    }
}

TEST_F(GeometryTest, AMeasurementLeadsToItsPoint)
{
    const SDI::PositionC station({3, 1, 2}, {100, 200, 50});
    SDI::OptoMeasDataC data;
    data.SetHorizontalAngle(0.3);
    data.SetHorizontalDistance(100);
    data.SetHeightDiff(2);
    SDI::PositionC to;
    // The values are set but not yet marked as present in the status, so there is nothing to
    // calculate with, and the target must stay untouched.
    EXPECT_EQ(MAT::Traverse(station, data, to, pi / 2 - 0.3, 1.6), MAT::IMPOSSIBLE);
    EXPECT_EQ(to, SDI::PositionC());
    data.SetMeasurementStatus(SDI::OptoMeasDataC::HAS_HORIZONTAL_DISTANCE |
                              SDI::OptoMeasDataC::HAS_HEIGHT_DIFF);
    // The orientation pi / 2 - 0.3 and the angle 0.3 add up to due east, so the second ordinate
    // grows from 200 to 300 and the first stays. The height is 50 + 2 = 52: with a height
    // difference given, the 1.6 does not enter.
    ASSERT_EQ(MAT::Traverse(station, data, to, pi / 2 - 0.3, 1.6), MAT::WITH_HEIGHT);
    EXPECT_NEAR(to.GetOrd1(), 100, 1e-9);
    EXPECT_NEAR(to.GetOrd2(), 300, 1e-9);
    EXPECT_EQ(to.GetOrd3(), 52);
    // In the second face the direction is turned by half a circle, which leads 100 to the west:
    // 200 - 100 = 100.
    data.SetFaceKind(SDI::OptoMeasDataC::FACE_2);
    MAT::Traverse(station, data, to, pi / 2 - 0.3, 1.6);
    EXPECT_NEAR(to.GetOrd2(), 100, 1e-9);
}

TEST_F(GeometryTest, LinesMeetWithTheirOffsetsToTheRight)
{
    SDI::PositionC to;
    const SDI::PositionC a({3, 1, 0}, {0, 0, 0});
    const SDI::PositionC b({3, 1, 0}, {100, 100, 0});
    // The first line runs north, and 10 to its right is east 10. The second runs west, where right
    // means north, so it lies at 100 + 5 = 105. Parallel lines have no such point and return 1.
    ASSERT_EQ(MAT::IntersectLineLine(to, a, 0, 10, b, -pi / 2, 5), 0);
    EXPECT_NEAR(to.GetOrd1(), 105, 1e-9);
    EXPECT_NEAR(to.GetOrd2(), 10, 1e-9);
    EXPECT_EQ(MAT::IntersectLineLine(to, a, 0.3, 0, b, 0.3, 0), 1);
}

TEST_F(GeometryTest, LinesOnAnEllipsoidMeetWhereTheyWereDrawnFrom)
{
    double azimuth1 = 0, azimuth2 = 0, zenith = 0, slope = 0, horizontal = 0, height = 0;
    for (const double latitude : {-0.5, 0.87, 1.22}) {
        const SDI::PositionC corner({2, 0, 0}, {latitude, 0.24, 0});
        SDI::PositionC a, b, to;
        MAT::Traverse(a, corner, 5000, 1.1, false, 0);
        MAT::Traverse(b, corner, 4000, 1.45, false, 0);
        // The azimuth back to the corner is measured at the far end, because meridians converge
        // and it is not simply the outward one plus half a turn.
        MAT::Inverse(azimuth1, zenith, slope, horizontal, height, a, corner);
        MAT::Inverse(azimuth2, zenith, slope, horizontal, height, b, corner);
        ASSERT_EQ(MAT::IntersectLineLine(to, a, azimuth1, 0, b, azimuth2, 0), 0);
        MAT::Inverse(azimuth1, zenith, slope, horizontal, height, to, corner);
        EXPECT_LT(horizontal, 1e-3) << latitude;
    }
}

TEST_F(GeometryTest, TheSlopeDistanceCountsAtTheHeightOfThePoints)
{
    const SDI::PositionC from({2, 0, 1}, {-0.29, -1.19, 3800});
    SDI::PositionC to;
    MAT::Traverse(to, from, 1000, 0.4, true, 100);
    double azimuth = 0, zenith = 0, slope = 0, horizontal = 0, height = 0;
    MAT::Inverse(azimuth, zenith, slope, horizontal, height, from, to);
    EXPECT_NEAR(horizontal, 1000, 1e-6);
    constexpr double RADIUS = 6.34e6;
    // The mean height of 3800 and 3900 is 3850, which stretches 1000 m at the ellipsoid to about
    // 1000.61 m up there. Leaving this out would shorten the slope distance by 0.6 m, over a
    // hundred times the tolerance.
    EXPECT_NEAR(slope, std::hypot(1000 * (1 + 3850 / RADIUS), 100), 0.005);
    EXPECT_NEAR(slope * std::cos(zenith), 100, 1e-6);
}

TEST_F(GeometryTest, TellsOnWhichSideTheSecondOrdinateGrows)
{
    const SDI::PositionC place({2, 0, 1}, {0.87, 0.26, 0});
    EXPECT_FALSE(MAT::IsLeftHandedSystem(place));
    const CVT::TransformationSetC set = utm();
    CVT::Affine2dTrfParamC mirror;
    // This transformation reverses the first coordinate and keeps the second, so the axes change
    // their handedness while the projection stays the same.
    mirror.SetA1(-1);
    mirror.SetB2(1);
    const CVT::TransformationC mirrored("Mirror", mirror);
    CVT::ActiveCoordSysC::SetActiveCoordinateSystem({2, set.GetReferenceEllipsoid(), nullptr, nullptr,
                                                     set.GetProjection(), nullptr, &mirrored, nullptr, "West",
                                                     1, 0});
    EXPECT_TRUE(MAT::IsLeftHandedSystem(place));
}

TEST(AngleTest, ConvertsEveryUnitAndStaysInItsTurn)
{
    using namespace MAT;
    for (const AngleUnitT unit : {ANGLE_RADIAN, ANGLE_GON, ANGLE_DEGREE, ANGLE_DMS, ANGLE_MIL})
        EXPECT_NEAR(ConvertAngle(ConvertAngle(1.2345, unit, ANGLE_RADIAN), ANGLE_RADIAN, unit), 1.2345, 1e-12)
            << unit;
    // There and back would also succeed with the two units mixed up. These fixed values settle the
    // order, target unit first and then source: 400 gon are 360 degrees, and one mile is 5280
    // feet.
    EXPECT_NEAR(MAT::ConvertAngle(400, MAT::ANGLE_DMS, MAT::ANGLE_GON), 360, 1e-9);
    EXPECT_NEAR(MAT::ConvertDist(1, MAT::DIST_US_FOOT, MAT::DIST_US_MILE), 5280, 1e-9);
    // Adding a full turn to so small a negative angle rounds to exactly 2 * pi, which is outside
    // the range again. The result has to be 0.
    double angle = -1e-20;
    EXPECT_TRUE(MAT::AdjustAngle(angle));
    EXPECT_EQ(angle, 0);
}

}  // namespace
