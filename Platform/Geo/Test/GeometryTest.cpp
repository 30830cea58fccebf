#include "GMP_Geometry.h"

#include <gtest/gtest.h>

#include "MAT.h"

namespace {

using namespace GMP;

constexpr double PI = 3.14159265358979323846;

CVT::TransformationSetC utm()
{
    CVT::UtmPrjParamC param;
    param.SetZoneNumber(33);
    const CVT::ProjectionC projection("UTM", param);
    return {2, nullptr, nullptr, nullptr, &projection, nullptr, nullptr, nullptr, "UTM 33", 1, 0};
}

class GeometryTest : public testing::Test {
protected:
    GeometryTest() { CVT::ActiveCoordSysC::SetActiveCoordinateSystem(utm()); }
    ~GeometryTest() override { CVT::ActiveCoordSysC::Uninitialize(); }

    static SpatialReferencePtrT grid() { return GetActiveCoordSysDef()->GetSpatialReference(); }

    static RefCountPtrC<SegmentC> line(double x1, double y1, double x2, double y2, unsigned long id = 0)
    {
        const RefCountPtrC<LineC> segment(new LineC);
        segment->Create(Point3DC(VertexC(x1, y1, GetQuietNAN4Double(), id)),
                        Point3DC(VertexC(x2, y2, GetQuietNAN4Double(), id ? id + 1 : 0)));
        return segment;
    }
};

TEST_F(GeometryTest, MissingCoordinatesAreEqualAndStoredPointsStayApart)
{
    EXPECT_EQ(Point3DC(1, 2), Point3DC(1, 2));
    EXPECT_NE(Point3DC(VertexC(1, 2, 3, 10)), Point3DC(VertexC(1, 2, 3, 11)));
    EXPECT_TRUE(Point3DC().IsEmpty());
}

TEST_F(GeometryTest, AnAreaClosesItselfAndKeepsItsPointsThroughBytesAndProjection)
{
    Area2DC area;
    area.SetSpatialReference(grid());
    area.AddSegment(line(450000, 5540000, 450100, 5540000, 1));
    EXPECT_EQ(area.GetSegmentCount(), 2);
    area.AddSegment(line(0, 0, 450100, 5540100, 2));
    const RefCountPtrC<CircularArcC> arc(new CircularArcC);
    ASSERT_TRUE(arc->Create(Point3DC(VertexC(0, 0, 1, 5)), Point3DC(VertexC(450050, 5540120, 1, 6)),
                            Point3DC(VertexC(450000, 5540100, 1, 7))));
    area.AddSegment(arc);
    ASSERT_EQ(area.GetSegmentCount(), 4);
    std::vector<unsigned long> ids;
    for (const VertexC& vertex : area.vertices())
        ids.push_back(vertex.GetID());
    EXPECT_EQ(ids, (std::vector<unsigned long>{1, 2, 3, 6, 7}));
    EXPECT_GT(area.GetArea(), 10000);

    const RefCountPtrC<GeometryC> back = GeometryC::FromBytes(area.ToBytes());
    ASSERT_TRUE(back);
    EXPECT_EQ(back->vertices(), area.vertices());
    const SpatialReferencePtrT wgs = new GeographicCoordinateSystemC;
    ASSERT_EQ(back->Project(wgs), S_OK);
    const auto& inDegrees = static_cast<const Area2DC&>(*back);
    EXPECT_NEAR(inDegrees.GetArea(), area.GetArea(), area.GetArea() * 1e-3);
    ASSERT_EQ(back->Project(grid()), S_OK);
    EXPECT_NEAR(back->vertices()[2].GetX(), 450100, 1e-4);
    EXPECT_EQ(back->vertices()[3].GetID(), 6U);
    const std::string bytes = area.ToBytes();
    for (size_t size = 0; size < bytes.size(); size += 7)
        EXPECT_FALSE(GeometryC::FromBytes(bytes.substr(0, size)));
}

TEST_F(GeometryTest, WithoutACoordinateSystemLocalShapesStandForThemselves)
{
    CVT::ActiveCoordSysC::Uninitialize();
    EXPECT_EQ(GetActiveCoordSysDef(), nullptr);
    Polyline2DC polyline;
    polyline.SetSpatialReference(new UnknownCoordinateSystemC(3));
    polyline.AddSegment(line(0, 0, 3, 4));
    EXPECT_DOUBLE_EQ(polyline.GetLength(), 5);
    EXPECT_EQ(polyline.GetEnvelope().GetMaxY(), 4);
    EXPECT_EQ(polyline.Project(new GeographicCoordinateSystemC), E_FAIL);
}

TEST_F(GeometryTest, TraverseAndInverseAreOneAnothersReverse)
{
    for (const SDI::PositionC& from :
         {SDI::PositionC({3, 1, 1}, {5540000, 450000, 300}), SDI::PositionC({2, 0, 1}, {0.87, 0.24, 300})}) {
        SDI::PositionC to;
        ASSERT_EQ(MAT::Traverse(to, from, 1234.5, 1.25, true, -3), MAT::WITH_HEIGHT);
        double azimuth = 0, zenith = 0, slope = 0, horizontal = 0, height = 0;
        EXPECT_EQ(MAT::Inverse(azimuth, zenith, slope, horizontal, height, from, to), MAT::WITH_HEIGHT);
        EXPECT_NEAR(horizontal, 1234.5, 1e-6);
        EXPECT_NEAR(azimuth, 1.25, 1e-9);
        EXPECT_NEAR(height, -3, 1e-9);
        EXPECT_EQ(MAT::Inverse(azimuth, zenith, slope, horizontal, height, from, from), MAT::SAME_PLACE);
    }
}

TEST_F(GeometryTest, LinesMeetWithTheirOffsetsToTheRight)
{
    SDI::PositionC to;
    const SDI::PositionC a({3, 1, 0}, {0, 0, 0});
    const SDI::PositionC b({3, 1, 0}, {100, 100, 0});
    ASSERT_EQ(MAT::IntersectLineLine(to, a, 0, 10, b, -PI / 2, 5), 0);
    EXPECT_NEAR(to.GetOrd1(), 105, 1e-9);
    EXPECT_NEAR(to.GetOrd2(), 10, 1e-9);
    EXPECT_EQ(MAT::IntersectLineLine(to, a, 0.3, 0, b, 0.3, 0), 1);
}

TEST(AngleTest, ConvertsEveryUnitAndStaysInItsTurn)
{
    using namespace MAT;
    for (const AngleUnitT unit : {ANGLE_RADIAN, ANGLE_GON, ANGLE_DEGREE, ANGLE_DMS, ANGLE_MIL})
        EXPECT_NEAR(ConvertAngle(ConvertAngle(1.2345, unit, ANGLE_RADIAN), ANGLE_RADIAN, unit), 1.2345, 1e-12)
            << unit;
    EXPECT_NEAR(MAT::ConvertAngle(400, MAT::ANGLE_DMS, MAT::ANGLE_GON), 360, 1e-9);
    EXPECT_NEAR(MAT::ConvertDist(1, MAT::DIST_US_FOOT, MAT::DIST_US_MILE), 5280, 1e-9);
    double angle = -1e-20;
    EXPECT_TRUE(MAT::AdjustAngle(angle));
    EXPECT_EQ(angle, 0);
}

}  // namespace
