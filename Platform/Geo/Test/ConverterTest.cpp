#include "CVT_Converter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>

#include "CVT_ModelFile.h"
#include "UTL_Files.h"
#include "UTL_Test.h"
#include "Unit.h"

namespace {

using namespace CVT;

constexpr double RADIANS = 3.14159265358979323846 / 180;

SDI::PositionC local(double latitude, double longitude, double height = 0)
{
    return {{2, 1, 1}, {latitude, longitude, height}};
}

SDI::PositionC wgs(double latitude, double longitude, double height)
{
    return {{2, 0, 1}, {latitude, longitude, height}};
}

template <class Param>
Param origin(double latitude, double longitude, double east, double north)
{
    Param param;
    param.SetPhi0(latitude * RADIANS);
    param.SetLambda0(longitude * RADIANS);
    param.SetFalseE(east);
    param.SetFalseN(north);
    return param;
}

TransformationSetC withProjection(const PrjParamC& param, const EllipsoidC* ellipsoid,
                                  const TransformationC* datum = nullptr,
                                  const TransformationC* projected = nullptr,
                                  const GeoidModelC* geoid = nullptr, int residuals = 0)
{
    const ProjectionC projection("Projection", param);
    return {2, ellipsoid, geoid, nullptr, &projection, datum, projected, nullptr, "Set", 1, residuals};
}

struct PublishedPointC {
    const char* name;
    std::shared_ptr<PrjParamC> param;
    EllipsoidC ellipsoid;
    double latitude;
    double longitude;
    double east;
    double north;
};

CustomizedPrjParamC national(CustomizedPrjParamC::CustomizedPrjKindT kind)
{
    CustomizedPrjParamC param;
    param.SetCustPrjKind(kind);
    return param;
}

std::vector<PublishedPointC> publishedPoints()
{
    const EllipsoidC airy("Airy 1830", 6377563.396, 1 / 299.3249646);
    const EllipsoidC clarke("Clarke 1866", 6378206.4, 1 / 294.9786982);
    const EllipsoidC everest("Everest 1830", 6377298.556, 1 / 300.8017);
    const EllipsoidC bessel("Bessel 1841", 6377397.155, 1 / 299.1528128);
    std::vector<PublishedPointC> points;
    const auto add = [&points](const char* name, const auto& param, const EllipsoidC& ellipsoid,
                               double latitude, double longitude, double east, double north) {
        points.push_back(
            {name, std::shared_ptr<PrjParamC>(param.Clone()), ellipsoid, latitude, longitude, east, north});
    };
    const auto dms = [](double value) { return Unit::DMS2Rad(value) / RADIANS; };

    auto mercator = origin<TransverseMercatorPrjParamC>(49, -2, 400000, -100000);
    mercator.SetScale0(0.9996012717);
    add("transverse Mercator", mercator, airy, 50.5, 0.5, 577274.98, 69740.49);

    auto lambert = origin<LambertPrjParamC>(18, -77, 250000, 150000);
    lambert.SetScale(1);
    lambert.SetPhi(18 * RADIANS);
    add("Lambert, one parallel", lambert, clarke, dms(17.55558), dms(-76.563726), 255966.58, 142493.51);

    auto lambert2 = origin<Lambert2PrjParamC>(dms(27.50), -99, 609601.2192, 0);
    lambert2.SetPhi1(Unit::DMS2Rad(28.23));
    lambert2.SetPhi2(Unit::DMS2Rad(30.17));
    add("Lambert, two parallels", lambert2, clarke, 28.5, -96, 903277.80, 77650.94);

    auto skewed = origin<RectifiedSkewedOrthoPrjParamC>(4, 115, 590476.87, 442857.65);
    skewed.SetScale(0.99984);
    skewed.SetAngle(Unit::DMS2Rad(53.07483685));
    skewed.SetRectify(true);
    add("skewed orthomorphic", skewed, everest, dms(5.23141129), dms(115.48198196), 679245.73, 596562.78);

    const auto polar = origin<PolarStereographicPrjParamC>(-71, 70, 6000000, 6000000);
    add("polar stereographic", polar, EllipsoidC(), -75, 120, 7255380.79, 7053389.56);

    add("Dutch", national(CustomizedPrjParamC::CUSTOM_DUTCH), bessel, 53, 6, 196105.28, 557057.74);
    add("Swiss", national(CustomizedPrjParamC::CUSTOM_SWISS), bessel, dms(47.032895659), dms(8.2911111270),
        679520.05, 212273.44);
    add("Czech", national(CustomizedPrjParamC::CUSTOM_CZECH_JTSK), bessel, dms(50.1232442), dms(16.5059179),
        568991.00, 1050538.63);
    return points;
}

TEST(ProjectionTest, MeetsPublishedPointsThereAndBack)
{
    for (const PublishedPointC& point : publishedPoints()) {
        const ConverterC converter(withProjection(*point.param, &point.ellipsoid));
        SDI::PositionC grid;
        converter.Convert2LocalGridPosition(local(point.latitude * RADIANS, point.longitude * RADIANS), grid);
        EXPECT_NEAR(grid.GetOrd2(), point.east, 0.01) << point.name;
        EXPECT_NEAR(grid.GetOrd1(), point.north, 0.01) << point.name;
        SDI::PositionC back;
        converter.Convert2LocalEllipsoidalPosition(grid, back);
        EXPECT_NEAR(back.GetOrd1(), point.latitude * RADIANS, 1e-10) << point.name;
        EXPECT_NEAR(back.GetOrd2(), point.longitude * RADIANS, 1e-10) << point.name;
    }
}

Helmert3dTrfParamC badekas()
{
    constexpr double SECOND = RADIANS / 3600;
    Helmert3dTrfParamC param;
    param.SetModelKind(MODEL_MOLODENSKY_BADEKAS);
    param.SetShiftdX(-270.933);
    param.SetShiftdY(115.599);
    param.SetShiftdZ(-360.226);
    param.SetRotationX(-5.266 * SECOND);
    param.SetRotationY(-1.238 * SECOND);
    param.SetRotationZ(2.381 * SECOND);
    param.SetScale(1 - 5.109e-6);
    param.SetRotationOriginalX(2464351.59);
    param.SetRotationOriginalY(-5783466.61);
    param.SetRotationOriginalZ(974809.81);
    return param;
}

TEST(DatumTest, MeetsThePublishedPointOfATurnAboutAnOrigin)
{
    const TransformationC datum("Datum", badekas());
    const TransformationSetC set(2, nullptr, nullptr, nullptr, nullptr, &datum, nullptr, nullptr, "Set", 1,
                                 0);
    const ConverterC converter(set);
    SDI::PositionC result;
    converter.Convert2LocalEllipsoidalPosition({{1, 0, 1}, {2550408.96, -5749912.26, 1054891.11}}, result);
    SDI::PositionC expected;
    ConverterC().Convert2WGS84EllipsoidalPosition({{1, 0, 1}, {2550138.46, -5749799.87, 1054530.82}},
                                                  expected);
    constexpr double CENTIMETRE = 0.01 / 6378137;
    EXPECT_NEAR(result.GetOrd1(), expected.GetOrd1(), CENTIMETRE);
    EXPECT_NEAR(result.GetOrd2(), expected.GetOrd2(), CENTIMETRE);
    EXPECT_NEAR(result.GetOrd3(), expected.GetOrd3(), 0.01);
}

class GeoidTest : public UTL::TestC {
protected:
    GeoidTest()
    {
        UTL::SetRoots(
            [this](const std::string& root) { return root == "card" ? m_oFolder.path() : std::string(); });
        write("g.gem", 3 * 3);
    }
    ~GeoidTest() override { UTL::SetRoots(nullptr); }

    void write(const std::string& name, size_t nodes, float value = 45)
    {
        std::ofstream file(m_oFolder.path() + "/" + name, std::ios::binary);
        file << "MODEL 1\ntype geoid\nname Test\nellipsoid WGS84\ncoordinates 1\ncreated 60310.5\n"
             << "area 0.8 0.2 0.9 0.3\nsize 3 3\n\n";
        for (size_t i = 0; i < nodes; ++i)
            file.write(reinterpret_cast<const char*>(&value), sizeof value);
    }

    static TransverseMercatorPrjParamC projection()
    {
        auto param = origin<TransverseMercatorPrjParamC>(0, 14, 500000, 0);
        param.SetScale0(0.9999);
        return param;
    }

    UTL::TemporaryFolderC m_oFolder;
};

TEST_F(GeoidTest, EveryPartOfTheWayReturnsTheGridPosition)
{
    const EllipsoidC bessel("Bessel 1841", 6377397.155, 1 / 299.1528128);
    const GeoidModelC geoid("Test", "\\Card\\g.gem", 2, 0);
    Helmert3dTrfParamC helmert = badekas();
    helmert.SetModelKind(MODEL_BURSA_WOLF);
    const TransformationC datum("Datum", helmert);
    Helmert2dTrfParamC plane;
    plane.SetShiftdX(12);
    plane.SetShiftdY(-7);
    plane.SetRotation(0.0001);
    plane.SetScale(1.00002);
    ControlPointPairSetC pairs;
    for (int i = 0; i < 4; ++i) {
        ControlPointPairC pair;
        TransformationControlPointC point;
        point.SetCoordinates({5400000 + 90000.0 * (i % 2), 450000 + 80000.0 * (i / 2), 0});
        pair.SetDestinationPoint(point);
        pair.SetDestinationResidual({0.02 * i, -0.03 * i, 0.01});
        pairs.AddControlPointPair(pair);
    }
    const TransformationC projected("Plane", plane, pairs);
    for (int residuals = 0; residuals <= 4; ++residuals) {
        const ConverterC converter(
            withProjection(projection(), &bessel, &datum, &projected, &geoid, residuals));
        SDI::PositionC grid({3, 1, 2}, {5432100, 512345, 300});
        grid.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
        SDI::PositionC there;
        converter.Convert2WGS84CartesianPosition(grid, there);
        EXPECT_EQ(there.GetUndulationMemento().GetUndulation(), 45);
        SDI::PositionC back;
        converter.Convert2LocalGridPosition(there, back);
        ASSERT_TRUE(converter.Transform2OrthoHgt(back));
        EXPECT_NEAR(back.GetOrd1(), grid.GetOrd1(), 1e-4) << residuals;
        EXPECT_NEAR(back.GetOrd2(), grid.GetOrd2(), 1e-4) << residuals;
        EXPECT_NEAR(back.GetOrd3(), grid.GetOrd3(), 1e-3) << residuals;
        EXPECT_EQ(back.GetCoordinateClass(), SDI::PositionC::CLASS_MEASURED);
    }
}

TEST_F(GeoidTest, WithoutAGeoidThePlaceConvertsAndOnlyCartesianNeedsTheHeight)
{
    const ConverterC converter(withProjection(projection(), nullptr));
    const SDI::PositionC grid({3, 1, 2}, {5432100, 512345, 300});
    SDI::PositionC place;
    converter.Convert2WGS84EllipsoidalPosition(grid, place);
    EXPECT_EQ(place.GetCRS(), SDI::CoordinateReferenceSystemC(2, 0, 0));
    try {
        converter.Convert2WGS84CartesianPosition(grid, place);
        FAIL();
    } catch (const ErrorC& error) {
        EXPECT_EQ(error.GetKind(), 21);
    }
}

TEST_F(GeoidTest, RefusesFilesWhosePartsDoNotAgree)
{
    write("short.gem", 8);
    write("long.gem", 10);
    write("nan.gem", 9, std::nanf(""));
    for (const char* name : {"short.gem", "long.gem", "nan.gem", "missing.gem"})
        EXPECT_THROW(ModelFileC(std::string("\\Card\\") + name, ErrorC::GEOID_FILE), ErrorC) << name;
    EXPECT_THROW(ModelFileC("\\Card\\g.gem", ErrorC::CSCS_FILE), ErrorC);
    EXPECT_EQ(GeoidC::GetGeoidFileBody("\\Card\\g.gem").GetGridSpaceNS(), (0.9 - 0.8) / 2);
}

TEST(ConnectionTest, TellsWhatIsMissing)
{
    const auto kindOf = [](auto call) {
        try {
            call();
        } catch (const ErrorC& error) {
            return error.GetKind();
        }
        return 0;
    };
    const TransformationC datum("Datum", badekas());
    const TransformationSetC datumOnly(2, nullptr, nullptr, nullptr, nullptr, &datum, nullptr, nullptr, "Set",
                                       1, 0);
    SDI::PositionC out;
    EXPECT_EQ(kindOf([&] { ConverterC().Convert2LocalGridPosition(wgs(0.8, 0.2, 0), out); }), 60);
    EXPECT_EQ(kindOf([&] { ConverterC(datumOnly).Convert2LocalGridPosition(wgs(0.8, 0.2, 0), out); }), 60);
    EXPECT_EQ(kindOf([&] { ConverterC(datumOnly).Convert2LocalEllipsoidalPosition(wgs(0.8, 0.2, 0), out); }),
              0);
    EXPECT_EQ(kindOf([&] {
                  ConverterC().Convert2LocalEllipsoidalPosition({{3, 1, 0}, {1, 2, 0}}, out);
              }),
              61);
    EXPECT_EQ(kindOf([&] { ConverterC().Convert2LocalGridPosition(SDI::PositionC(), out); }), 10);
    const auto danish = national(CustomizedPrjParamC::CUSTOM_DANISH_9);
    const ConverterC unknown(withProjection(danish, nullptr));
    EXPECT_EQ(kindOf([&] { unknown.Convert2LocalGridPosition(wgs(0.9, 0.2, 0), out); }), 30);
}

}  // namespace
