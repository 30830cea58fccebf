/*
 * Checks coordinate conversion between WGS84 and local systems: projections, datum shifts, geoid
 * heights, residuals and gridded model files. Small builders assemble a TransformationSetC, a
 * ConverterC is made from it, and its results are compared with published values, with PROJ or
 * with the way back. A position's three system numbers give its kind (1 Cartesian, 2 ellipsoidal,
 * 3 grid), its datum (0 WGS84, 1 local) and its height (0 none, 1 ellipsoidal, 2 orthometric).
 * Ordinates run latitude, longitude or north, east, with angles in radians. The model tests write
 * their files into a temporary folder reached through the root Card.
 */
#include "CVT_Converter.h"

#include <gtest/gtest.h>

#include <proj.h>

#include <array>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <random>

#include "CVT_ModelFile.h"
#include "UTL_Files.h"
#include "UTL_Test.h"
#include "Unit.h"

namespace {

using namespace CVT;

constexpr double RADIANS = 3.14159265358979323846 / 180;

// Latitude and longitude must already be in radians, as neither this helper nor wgs84 scales them.
// The height is marked as ellipsoidal even when it is left at 0.
SDI::PositionC local(double latitude, double longitude, double height = 0)
{
    return {{2, 1, 1}, {latitude, longitude, height}};
}

SDI::PositionC wgs84(double latitude, double longitude, double height = 0)
{
    return {{2, 0, 1}, {latitude, longitude, height}};
}

// Takes the origin in degrees and stores it in radians, so callers must not convert first. Scale,
// standard parallels and angles keep the defaults of Param until the caller sets them.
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

// The set is returned after the local projection has gone, so this relies on SetProjection keeping
// its own copy. A null ellipsoid is handed on and leaves the choice to the converter.
TransformationSetC withProjection(const PrjParamC& param, const EllipsoidC* ellipsoid = nullptr)
{
    const ProjectionC projection("Projection", param);
    TransformationSetC set;
    set.SetProjection(&projection);
    set.SetReferenceEllipsoid(ellipsoid);
    return set;
}

// Latitude and longitude are in degrees, east and north in metres. The parameters sit behind a
// pointer because each projection has its own class derived from PrjParamC.
struct PublishedPointC {
    const char* name;
    std::shared_ptr<PrjParamC> param;
    EllipsoidC ellipsoid;
    double latitude;
    double longitude;
    double east;
    double north;
};

// Sets nothing but the kind, so origin, scale and false origin must come from the converter's own
// definition of that national grid. The ellipsoid is not part of it and has to be passed beside
// it.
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
        // The clone freezes the parameters as they are now. Callers go on changing the same object
        // after adding it, and without a copy the earlier entries would change too.
        points.push_back(
            {name, std::shared_ptr<PrjParamC>(param.Clone()), ellipsoid, latitude, longitude, east, north});
    };
    // Reads angles packed as degrees, a point, then two digits each for minutes and seconds, and
    // returns decimal degrees to suit the table. So 27.50 means 27° 50', which is 27.8333, not
    // 27.5.
    const auto dms = [](double value) { return Unit::DMS2Rad(value) / RADIANS; };

    auto mercator = origin<TransverseMercatorPrjParamC>(49, -2, 400000, -100000);
    mercator.SetScale0(0.9996012717);
    add("transverse Mercator", mercator, airy, 50.5, 0.5, 577274.98, 69740.49);

    // The grid turned by half a turn about its false origin.
    mercator.SetScale0(-mercator.GetScale0());
    // The point lies 577274.98 - 400000 = 177274.98 east and 69740.49 + 100000 = 169740.49 north
    // of the false origin. A negative scale turns the sign of both distances but leaves the false
    // origin alone, hence the subtractions.
    add("counting to the south", mercator, airy, 50.5, 0.5, 400000 - 177274.98, -100000 - 169740.49);

    auto lambert = origin<LambertPrjParamC>(18, -77, 250000, 150000);
    lambert.SetScale(1);
    // The standard parallel is a parameter of its own, apart from the latitude of origin. In the
    // form with one parallel both are 18 degrees, and the scale applies there.
    lambert.SetPhi(18 * RADIANS);
    add("Lambert, one parallel", lambert, clarke, dms(17.55558), dms(-76.563726), 255966.58, 142493.51);

    auto lambert2 = origin<Lambert2PrjParamC>(dms(27.50), -99, 609601.2192, 0);
    lambert2.SetPhi1(Unit::DMS2Rad(28.23));
    lambert2.SetPhi2(Unit::DMS2Rad(30.17));
    add("Lambert, two parallels", lambert2, clarke, 28.5, -96, 903277.80, 77650.94);

    auto skewed = origin<RectifiedSkewedOrthoPrjParamC>(4, 115, 590476.87, 442857.65);
    skewed.SetScale(0.99984);
    skewed.SetAngle(Unit::DMS2Rad(53.07483685));
    const double latitude = dms(5.23141129), longitude = dms(115.48198196);
    add("skewed orthomorphic", skewed, everest, latitude, longitude, 679245.73, 596562.78);
    // Running through the central line the other way must not move a rectified grid, so the
    // expected coordinates stay the same.
    skewed.SetAngle(skewed.GetAngle() + 180 * RADIANS);
    add("the same central line southwards", skewed, everest, latitude, longitude, 679245.73, 596562.78);
    // Unrectified, the north ordinate takes the distance along the central line and the east
    // ordinate the distance across it. The point is 88768.86 east and 153705.13 north of the
    // centre in the rectified grid; 69702.79 and 163238.16 give the same length, about 177497 m,
    // so only the axes have turned.
    skewed.SetRectify(false);
    add("along the central line", skewed, everest, latitude, longitude, 590476.87 - 69702.79,
        442857.65 + 163238.16);
    // As with the transverse Mercator, a negative scale counts both distances from the false
    // origin in the opposite direction.
    skewed.SetScale(-skewed.GetScale());
    add("against the central line", skewed, everest, latitude, longitude, 590476.87 + 69702.79,
        442857.65 - 163238.16);
    // Describes the Swiss grid as an oblique projection whose central line runs due east through
    // the centre. The Swiss entry further down has the same place and the same expected
    // coordinates, so two separate definitions must agree.
    skewed = origin<RectifiedSkewedOrthoPrjParamC>(dms(46.570866), dms(7.26225), 600000, 200000);
    skewed.SetAngle(90 * RADIANS);
    skewed.SetAngleChoice(RectifiedSkewedOrthoPrjParamC::ANGLE_AT_CENTRE);
    add("a skewed grid towards the east", skewed, bessel, dms(47.032895659), dms(8.2911111270), 679520.05,
        212273.44);

    auto acrossMeridians = origin<ObliqueMercatorPrjParamC>(4, 102, 0, 0);
    acrossMeridians.SetAngleChoice(ObliqueMercatorPrjParamC::ANGLE_AT_CENTRE);
    // At 90 and 270 degrees the central line is the same and only its direction differs, so both
    // must give one result. These are also the azimuths at which the tangent has no finite value,
    // which formulas for oblique projections have to allow for.
    for (const double azimuth : {90, 270}) {
        acrossMeridians.SetAngle(azimuth * RADIANS);
        add("a central line from west to east", acrossMeridians, EllipsoidC(), 2, 105, 10319445.82,
            -220589.37);
    }

    // The latitude of -71 is where the scale is true, while the false origin belongs to the pole.
    // The expected offsets show it: 1255380.79 / 1053389.56 = 1.1918, the tangent of 50 degrees,
    // which is the difference between longitudes 120 and 70.
    const auto polar = origin<PolarStereographicPrjParamC>(-71, 70, 6000000, 6000000);
    add("polar stereographic", polar, EllipsoidC(), -75, 120, 7255380.79, 7053389.56);

    add("Dutch", national(CustomizedPrjParamC::CUSTOM_DUTCH), bessel, 53, 6, 196105.28, 557057.74);
    add("Swiss", national(CustomizedPrjParamC::CUSTOM_SWISS), bessel, dms(47.032895659), dms(8.2911111270),
        679520.05, 212273.44);
    // Both ordinates are positive because this form of the Krovak grid counts to the south and to
    // the west. EPSG:5514, used for CUSTOM_CZECH_SLOVAK below, counts to the east and north and so
    // gives negative values there.
    add("Czech", national(CustomizedPrjParamC::CUSTOM_CZECH_JTSK), bessel, dms(50.1232442), dms(16.5059179),
        568991.00, 1050538.63);
    return points;
}

// The published coordinates have two decimals, so the grid is held to a centimetre. On the way
// back 1e-10 radians is about 0.6 mm on the ground.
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

/** Grid coordinates by PROJ's own definition from the EPSG data set, in metres. */
SDI::CoordinatePointC byEpsg(int code, double latitude, double longitude)
{
    PJ_CONTEXT* const context = proj_context_create();
    const std::string target = "EPSG:" + std::to_string(code);
    PJ* const crs = proj_create(context, target.c_str());
    // Starting from the geodetic system on which the grid itself is based keeps a datum shift out
    // of the result, so the comparison covers the projection alone.
    PJ* const geographic = proj_crs_get_geodetic_crs(context, crs);
    PJ* const plain = proj_create_crs_to_crs_from_pj(context, geographic, crs, nullptr, nullptr);
    // EPSG definitions differ in the order of their axes. Normalizing fixes it to longitude,
    // latitude in degrees on the way in and east, north on the way out, and the return statement
    // swaps the result to this program's north, east.
    PJ* const projection = proj_normalize_for_visualization(context, plain);
    const PJ_COORD grid = proj_trans(projection, PJ_FWD, proj_coord(longitude, latitude, 0, 0));
    // The objects belong to the context, so they are destroyed before it.
    for (PJ* object : {projection, plain, geographic, crs})
        proj_destroy(object);
    proj_context_destroy(context);
    return {grid.xy.y, grid.xy.x, 0};
}

TEST(ProjectionTest, NationalGridsEqualTheirEpsgDefinitions)
{
    struct CaseC {
        CustomizedPrjParamC::CustomizedPrjKindT kind;
        int epsg;
        double semiMajorAxis, inverseFlattening;
        double latitude, longitude;
        double unit = 1;
    };
    // Metres in one chain. PROJ answers in the unit of the EPSG definition, which for 24571 is the
    // chain, so its result is multiplied by this before the comparison. The other cases keep the
    // factor 1.
    constexpr double CHAIN = 20.1167824943759;
    const CaseC cases[] = {
        {CustomizedPrjParamC::CUSTOM_SWISS, 21781, 6377397.155, 299.1528128, 46.8, 8.2},
        {CustomizedPrjParamC::CUSTOM_SWISS_95, 2056, 6377397.155, 299.1528128, 46.8, 8.2},
        {CustomizedPrjParamC::CUSTOM_NEW_ZEALAND, 27200, 6378388, 297, -41.5, 172.8},
        {CustomizedPrjParamC::CUSTOM_MALAYAN, 24571, 6377304.063, 300.8017, 3.5, 102.1, CHAIN},
        {CustomizedPrjParamC::CUSTOM_HUNGARIAN, 23700, 6378160, 298.247167427, 47.1, 19.3},
        {CustomizedPrjParamC::CUSTOM_DUTCH, 28992, 6377397.155, 299.1528128, 52.2, 5.6},
        {CustomizedPrjParamC::CUSTOM_ROMANIA_STEREO_70, 31700, 6378245, 298.3, 45.5, 25.8},
        {CustomizedPrjParamC::CUSTOM_FINNISH_KKJ, 2393, 6378388, 297, 62.3, 26.2},
        {CustomizedPrjParamC::CUSTOM_CZECH_SLOVAK, 5514, 6377397.155, 299.1528128, 49.4, 16.2},
    };
    for (const CaseC& each : cases) {
        const EllipsoidC ellipsoid("", each.semiMajorAxis, 1 / each.inverseFlattening);
        const ConverterC converter(withProjection(national(each.kind), &ellipsoid));
        // Each grid is tried at three places on a slanting line through its centre. For 46.8, 8.2
        // they are 45.7, 6.77, then the centre, then 47.7, 9.37, so an error that grows away from
        // the origin shows up.
        for (const double offset : {-1.1, 0.0, 0.9}) {
            const double latitude = each.latitude + offset;
            const double longitude = each.longitude + 1.3 * offset;
            SDI::PositionC grid;
            converter.Convert2LocalGridPosition(local(latitude * RADIANS, longitude * RADIANS), grid);
            const SDI::CoordinatePointC expected = byEpsg(each.epsg, latitude, longitude);
            EXPECT_NEAR(grid.GetOrd1(), expected.GetOrd1() * each.unit, 1e-3) << each.epsg;
            EXPECT_NEAR(grid.GetOrd2(), expected.GetOrd2() * each.unit, 1e-3) << each.epsg;
        }
    }
}

Helmert3dTrfParamC helmert(TransformationModelKindT model)
{
    constexpr double SECOND = RADIANS / 3600;
    Helmert3dTrfParamC param;
    param.SetModelKind(model);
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

TransformationSetC withDatum(const TrfParamC& param)
{
    const TransformationC datum("Datum", param);
    // The parts go by position: reference ellipsoid, geoid, CSCS model, projection, datum
    // transformation, grid transformation. A null pointer leaves a part out, and the last number
    // chooses how residuals are distributed. The other sets written out in these tests follow the
    // same order.
    return {2, nullptr, nullptr, nullptr, nullptr, &datum, nullptr, nullptr, "Set", 1, 0};
}

TEST(DatumTest, MeetsThePublishedPointOfATurnAboutAnOrigin)
{
    const ConverterC converter(withDatum(helmert(MODEL_MOLODENSKY_BADEKAS)));
    SDI::PositionC result;
    converter.Convert2LocalEllipsoidalPosition({{1, 0, 1}, {2550408.96, -5749912.26, 1054891.11}}, result);
    SDI::PositionC expected;
    // The published result is Cartesian, so it is brought to latitude, longitude and height by a
    // converter without a set. The set under test names no ellipsoid either, so the two can be
    // compared only if both fall back on the same one.
    ConverterC().Convert2WGS84EllipsoidalPosition({{1, 0, 1}, {2550138.46, -5749799.87, 1054530.82}},
                                                  expected);
    // One centimetre as an angle in radians at the earth's equatorial radius, about 1.6e-9.
    constexpr double CENTIMETRE = 0.01 / 6378137;
    EXPECT_NEAR(result.GetOrd1(), expected.GetOrd1(), CENTIMETRE);
    EXPECT_NEAR(result.GetOrd2(), expected.GetOrd2(), CENTIMETRE);
    EXPECT_NEAR(result.GetOrd3(), expected.GetOrd3(), 0.01);
}

TEST(DatumTest, LargeAnglesStandInTheMatrixThemselves)
{
    constexpr double SECOND = RADIANS / 3600;
    Helmert3dTrfParamC param;
    param.SetShiftdX(-789.99);
    param.SetShiftdY(627.333);
    param.SetShiftdZ(89.685);
    param.SetRotationX(0.6072 * SECOND);
    param.SetRotationY(76.8019 * SECOND);
    param.SetRotationZ(-10.568 * SECOND);
    param.SetScale(1 + 32.2083e-6);
    const EllipsoidC international("International", 6378388, 1.0 / 297);
    TransformationSetC set = withDatum(param);
    set.SetReferenceEllipsoid(&international);
    const ConverterC converter(set);
    const SDI::PositionC start = wgs84(-21.1 * RADIANS, 55.5 * RADIANS, 100);
    SDI::PositionC result;
    converter.Convert2LocalEllipsoidalPosition(start, result);
    EXPECT_NEAR(result.GetOrd1() / RADIANS, -21.0875623621, 1e-9);
    EXPECT_NEAR(result.GetOrd2() / RADIANS, 55.5058450265, 1e-9);
    EXPECT_NEAR(result.GetOrd3(), 95.934, 0.001);
    // A new converter does the way back, with the same object as input and output. The tight limit
    // asks for a true inverse: merely negating the parameters would leave about shift times angle,
    // 790 m x 3.7e-4 = 0.3 m.
    ConverterC(set).Convert2WGS84EllipsoidalPosition(result, result);
    EXPECT_NEAR(result.GetOrd1(), start.GetOrd1(), 1e-12);
    EXPECT_NEAR(result.GetOrd3(), start.GetOrd3(), 1e-6);
}

TEST(ResidualTest, MultiquadricKeepsThoseOfTheControlPointsAndLevelsOut)
{
    // Each row holds north and east as offsets from 5200000, 500000, then the residuals to the
    // north and to the east, all in metres.
    constexpr double CONTROL[][4] = {{0, 0, 0.05, -0.02},
                                     {3000, 500, -0.04, 0.05},
                                     {1200, 2800, 0.02, 0.03},
                                     {2500, 2900, -0.05, -0.05},
                                     {300, 1500, 0.04, 0.01}};
    ControlPointPairSetC pairs;
    for (const auto& [north, east, residualNorth, residualEast] : CONTROL) {
        TransformationControlPointC point;
        point.SetCoordinateReferenceSystem({3, 1, 0});
        point.SetCoordinates({5200000 + north, 500000 + east, 0});
        ControlPointPairC pair;
        pair.SetDestinationPoint(point);
        pair.SetDestinationResidual({residualNorth, residualEast, 0});
        pairs.AddControlPointPair(pair);
    }
    UtmPrjParamC utm;
    utm.SetZoneNumber(32);
    const ProjectionC projection("UTM", utm);
    // The residuals travel with the control points of the grid transformation. Its parameters are
    // left at their defaults and both systems share them, so the two converters differ in the
    // distribution alone.
    const TransformationC plane("Plane", Helmert2dTrfParamC(), pairs);
    const auto system = [&](TransformationSetC::ResidualDistributionT distribution) {
        return ConverterC(
            {2, nullptr, nullptr, nullptr, &projection, nullptr, &plane, nullptr, "Town", 1, distribution});
    };
    const ConverterC without = system(TransformationSetC::RESIDUALS_NONE);
    // Not constant, because the last loop assigns other systems to it. residualAt captures it by
    // reference and so measures whichever system it holds at the time.
    ConverterC with = system(TransformationSetC::RESIDUALS_MULTIQUADRIC);
    // The residual is what the system adds on the way to the grid.
    const auto residualAt = [&](double north, double east) {
        SDI::PositionC place, corrected;
        without.Convert2WGS84EllipsoidalPosition({{3, 1, 0}, {5200000 + north, 500000 + east, 0}}, place);
        with.Convert2LocalGridPosition(place, corrected);
        return std::array{corrected.GetOrd1() - 5200000 - north, corrected.GetOrd2() - 500000 - east};
    };
    for (const auto& [north, east, residualNorth, residualEast] : CONTROL) {
        EXPECT_NEAR(residualAt(north, east)[0], residualNorth, 1e-6);
        EXPECT_NEAR(residualAt(north, east)[1], residualEast, 1e-6);
    }
    // The first place lies among the control points, the others far outside them. No residual
    // exceeds 0.05, so a limit of 0.1 catches a surface that keeps rising with distance instead of
    // levelling out.
    for (const double far : {1500.0, 20000.0, 200000.0}) {
        EXPECT_LT(std::fabs(residualAt(far, far)[0]), 0.1) << far;
        EXPECT_LT(std::fabs(residualAt(far, far)[1]), 0.1) << far;
    }

    // The other ways to spread them weigh each one by a power of its distance.
    using SetT = TransformationSetC;
    for (const auto& [distribution, power] : {std::pair(SetT::RESIDUALS_INVERSE_DISTANCE, 1.0),
                                              {SetT::RESIDUALS_INVERSE_DISTANCE_32, 1.5},
                                              {SetT::RESIDUALS_INVERSE_DISTANCE_2, 2.0}}) {
        with = system(distribution);
        double sum = 0, weights = 0;
        for (const auto& [north, east, residualNorth, residualEast] : CONTROL) {
            // The place must not coincide with a control point, where the distance would be 0 and
            // the weight infinite. The nearest point, 300, 1500, is 223.6 m away and the first one
            // 1360.1 m, so the nearest weighs 6.1 times as much with power 1 and 37 times with
            // power 2.
            const double weight = std::pow(std::hypot(north - 400, east - 1300), -power);
            sum += weight * residualNorth;
            weights += weight;
        }
        EXPECT_NEAR(residualAt(400, 1300)[0], sum / weights, 1e-6) << power;
    }
}

class ModelTest : public UTL::TestC {
protected:
    ModelTest()
    {
        // Paths name the root as Card while the comparison is with card, so this counts on the
        // lookup passing the name in lower case. Other roots get an empty string.
        UTL::SetRoots(
            [this](const std::string& root) { return root == "card" ? m_oFolder.path() : std::string(); });
    }
    // The lookup holds a pointer to this fixture. It is taken away here, before the folder member
    // is destroyed, so that no later test calls into a fixture that is gone.
    ~ModelTest() override { UTL::SetRoots(nullptr); }

    /** A model of 3 by 3 nodes whose numbers grow to the north-east by the given step. */
    std::string write(const std::string& name, const std::string& header, float first, float step,
                      size_t numbers)
    {
        std::ofstream file(m_oFolder.path() + "/" + name, std::ios::binary);
        // A header ends with its own line break, so the one added here leaves an empty line
        // between the text and the binary floats. A header may repeat a key such as size or area,
        // which the tests for bad files use. Geoids need 9 numbers, one per node, and corrections
        // 18, two per node.
        file << "MODEL 1\nsize 3 3\n" << header << "\n";
        for (size_t i = 0; i < numbers; ++i) {
            const float value = first + step * static_cast<float>(i);
            file.write(reinterpret_cast<const char*>(&value), sizeof value);
        }
        return "\\Card\\" + name;
    }

    /** Undulations for the surroundings of 47° north, 8° east, in the coordinates of that sort. */
    GeoidModelC geoid(int system, int datum)
    {
        // Areas are written south, west, north, east. Just the local grid, system 3 with datum 1,
        // is laid out in metres; the other sorts use radians, where 47° north, 8° east is 0.820,
        // 0.140.
        const std::string area = datum == 1 && system == 3 ? "area 4000000 -1000000 6000000 2000000\n"
                                                           : "area 0.7 0.05 0.95 0.25\n";
        return {"Geoid",
                write("g.gem", "type geoid\nname Test\nellipsoid WGS84\ncoordinates 1\n" + area, 45, 0.5F, 9),
                system, datum};
    }

    /** Corrections of about ten metres. */
    CSCSModelC corrections(int kind)
    {
        // One area for each kind from 1 to 4, in the unit of that kind: degrees, radians, metres,
        // radians. A kind of 0 would read before the first entry, so callers must keep to that
        // range.
        constexpr const char* AREAS[] = {"40 3 55 15", "0.7 0.05 0.95 0.25",
                                         "4000000 -1000000 6000000 2000000", "0.7 0.05 0.95 0.25"};
        const bool grid = kind == CSCSModelC::CSCS_GRID;
        // The method number is a single bit chosen by the kind: 1, 2, 4 or 8. On a grid the values
        // run from 10 to 13.4 m; otherwise they start at 1.5e-6 radians, about 9.6 m on the
        // ground.
        return {"Corrections",
                write("c.csc",
                      "type cscs\nname Test\nmethod " + std::to_string(1 << (kind - 1)) + "\narea " +
                          AREAS[kind - 1] + "\n",
                      grid ? 10 : 1.5e-6F, grid ? 0.2F : 1e-8F, 18),
                "", kind};
    }

    UTL::TemporaryFolderC m_oFolder;
};

/** Coordinate systems for 47° north, 8° east, of every kind and with every part. */
class AnySetC {
public:
    // The seed determines the whole set, so a failing seed can be run again in the same build. All
    // draws come from one generator in a fixed sequence, and adding or moving one changes the sets
    // that the seeds stand for.
    AnySetC(unsigned seed, const GeoidModelC* geoid, const CSCSModelC* cscs) : m_oRandom(seed)
    {
        const EllipsoidC bessel("Bessel 1841", 6377397.155, 1 / 299.1528128);
        const ProjectionC projection("Projection", *makeProjection());
        // A CSCS model of the datum kind takes the place of the datum transformation, so the two
        // are not given together. The datum is still made below, which keeps the later draws the
        // same.
        const bool replaced = cscs && cscs->GetModelKind() == CSCSModelC::CSCS_DATUM;
        const TransformationC datum("Datum", *makeDatum());
        const TransformationC projected("Grid", *makeGrid(), pairs());
        set = {2,          &bessel, geoid, cscs, &projection, replaced ? nullptr : &datum,
               &projected, nullptr, "Any", 1,    pick(5)};
    }

    TransformationSetC set;

private:
    // Gives 0 to count - 1, so a switch on it has to cover count cases.
    int pick(int count) { return static_cast<int>(m_oRandom() % static_cast<unsigned>(count)); }
    // Gives a value from -most to most, both ends included, in steps of a thousandth of most. A
    // draw of 1250 with real(500) becomes 500 * (1.25 - 1) = 125.
    double real(double most) { return most * (static_cast<double>(m_oRandom() % 2001) / 1000 - 1); }

    std::unique_ptr<PrjParamC> makeProjection()
    {
        const auto scaled = [this](auto param) {
            param.SetScale(0.9999 + real(0.0003));
            return param;
        };
        // The argument serves only to name the type, which spares the call an explicit template
        // argument. The origin varies by up to a degree around 47° north, 8° east, and the false
        // origin keeps the results within the metric model areas.
        const auto at = [this]<class Param>(Param) {
            return origin<Param>(47 + real(1), 8 + real(1), 600000, 5200000);
        };
        switch (pick(9)) {
        case 0:
            return at(TransverseMercatorPrjParamC()).Clone();
        case 1: {
            UtmPrjParamC utm;
            utm.SetZoneNumber(32);
            return utm.Clone();
        }
        case 2:
            return scaled(at(LambertPrjParamC())).Clone();
        case 3: {
            auto lambert = at(Lambert2PrjParamC());
            lambert.SetPhi1(46 * RADIANS);
            lambert.SetPhi2(48 * RADIANS);
            return lambert.Clone();
        }
        case 4:
            return at(CassiniSoldnerPrjParamC()).Clone();
        case 5:
            return scaled(at(DoubleStereographicPrjParamC())).Clone();
        case 6: {
            auto skewed = scaled(at(RectifiedSkewedOrthoPrjParamC()));
            // Up to 1.4 radians either way is about 80 degrees, so the central line never comes to
            // lie due east.
            skewed.SetAngle(real(1.4));
            skewed.SetAngleChoice(RectifiedSkewedOrthoPrjParamC::ANGLE_AT_CENTRE);
            skewed.SetRectify(pick(2));
            return skewed.Clone();
        }
        case 7: {
            MercatorPrjParamC mercator;
            // Mercator northings count from the equator, and 47.2 degrees lies about 5.94 million
            // metres from it. The false north brings that to 4.94 million, well inside the model
            // areas that reach from 4 to 6 million.
            mercator.SetFalseN(-1000000);
            return mercator.Clone();
        }
        default: {
            auto turned = at(TransverseMercatorXXPrjParamC());
            turned.SetShiftdX(real(500));
            turned.SetRotation(real(0.01));
            return turned.Clone();
        }
        }
    }

    std::unique_ptr<TrfParamC> makeDatum()
    {
        // Two draws give each of the three forms the same share: one third affine, and the
        // remaining two thirds split evenly between the Helmert models.
        if (pick(3) > 0)
            return helmert(pick(2) ? MODEL_BURSA_WOLF : MODEL_MOLODENSKY_BADEKAS).Clone();
        AffineCol3dTrfParamC affine;
        affine.SetX0(-600 + real(100));
        affine.SetY0(-70);
        affine.SetZ0(-400);
        affine.SetPhi0(47 * RADIANS);
        affine.SetLambda0(8 * RADIANS);
        affine.SetA11(real(50));
        affine.SetA32(real(50));
        return affine.Clone();
    }

    // The parameters of all forms are drawn before one is chosen, so the choice does not alter how
    // many numbers are used. The hybrid form takes the place from the turn and the height from the
    // incline.
    std::unique_ptr<TrfParamC> makeGrid()
    {
        Helmert2dTrfParamC turn;
        turn.SetShiftdX(real(100));
        turn.SetRotation(real(0.001));
        turn.SetScale(1 + real(0.0001));
        Approx1dTrfParamC incline;
        // X0 is the east and Y0 the north, the reverse of the order in a position. With slopes up
        // to 1e-5 the incline changes by no more than 1 cm per kilometre along each axis.
        incline.SetX0(600000);
        incline.SetY0(5200000);
        incline.SetParA(real(1e-5));
        incline.SetParB(real(1e-5));
        incline.SetParC(real(1));
        const TransformationC location("Turn", turn);
        const TransformationC height("Incline", incline);
        Affine2dTrfParamC affine;
        affine.SetA1(1 + real(0.001));
        affine.SetA2(real(0.001));
        affine.SetB2(1);
        switch (pick(3)) {
        case 0:
            return turn.Clone();
        case 1:
            return affine.Clone();
        default:
            return Hybrid3dTrfParamC(&location, &height).Clone();
        }
    }

    // Places the points within 80 km of the false origin on each axis, with residuals of up to 0.1
    // m in all three ordinates. Unlike those in ResidualTest, they carry a height.
    ControlPointPairSetC pairs()
    {
        ControlPointPairSetC result;
        for (int i = 0; i < 5; ++i) {
            TransformationControlPointC point;
            point.SetCoordinateReferenceSystem({3, 1, 1});
            point.SetCoordinates({5200000 + real(80000), 600000 + real(80000), 0});
            ControlPointPairC pair;
            pair.SetDestinationPoint(point);
            pair.SetDestinationResidual({real(0.1), real(0.1), real(0.1)});
            result.AddControlPointPair(pair);
        }
        return result;
    }

    std::mt19937 m_oRandom;
};

TEST_F(ModelTest, EveryCoordinateSystemLeadsThereAndBack)
{
    constexpr int GEOIDS[][2] = {{2, 0}, {3, 0}, {2, 1}, {3, 1}};
    for (unsigned seed = 0; seed < 400; ++seed) {
        // The seed runs through the 4 sorts of geoid and the 5 choices of correction together, so
        // 20 seeds cover each pairing and 400 cover it 20 times. Seed 13, for instance, takes
        // geoid {3, 0} and kind 3.
        const GeoidModelC undulations = geoid(GEOIDS[seed % 4][0], GEOIDS[seed % 4][1]);
        const int kind = static_cast<int>(seed / 4 % 5);
        // Kind 0 stands for a set without corrections. A model is built all the same, as kind 1,
        // because corrections cannot take 0; the next line then leaves it out.
        const CSCSModelC grid = corrections(std::max(kind, 1));
        const TransformationSetC set = AnySetC(seed, &undulations, kind ? &grid : nullptr).set;
        const ConverterC converter(set);
        // The first converter remembers its last conversion, and would answer the way back from memory.
        const ConverterC another(set);
        SCOPED_TRACE(seed);

        SDI::PositionC start = wgs84(47.2 * RADIANS, 8.3 * RADIANS, 450);
        start.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
        start.SetQuality({{0.04, 0, 0, 0.09, 0, 0.16}, 0.1, 7});
        // Hides the function of the same name for the rest of the loop body.
        SDI::PositionC local;
        converter.Convert2LocalGridPosition(start, local);
        SDI::PositionC back;
        // The way back ends in Cartesian coordinates, and the result goes forward again so that
        // the comparison is made in metres on the grid.
        another.Convert2WGS84CartesianPosition(local, back);
        converter.Convert2LocalGridPosition(back, back);
        EXPECT_NEAR(back.GetOrd1(), local.GetOrd1(), 1e-4);
        EXPECT_NEAR(back.GetOrd2(), local.GetOrd2(), 1e-4);
        EXPECT_NEAR(back.GetOrd3(), local.GetOrd3(), 1e-4);
        EXPECT_EQ(back.GetCoordinateClass(), start.GetCoordinateClass());
        EXPECT_EQ(back.GetQuality(), start.GetQuality());

        // A place has one orthometric height, whatever system it is seen in.
        ASSERT_TRUE(converter.Transform2OrthoHgt(start));
        // Both positions are changed in place, so from here on their heights are orthometric. That
        // is why the ellipsoidal height is later compared with the literal 450 and not with start.
        ASSERT_TRUE(another.Transform2OrthoHgt(local));
        EXPECT_NEAR(local.GetOrd3(), start.GetOrd3(), 1e-4);
        EXPECT_TRUE(local.GetUndulationMemento().GetValid());
        converter.Convert2WGS84EllipsoidalPosition(local, back);
        EXPECT_EQ(back.GetCRS(), SDI::CoordinateReferenceSystemC(2, 0, 1));
        EXPECT_NEAR(back.GetOrd3(), 450, 1e-4);
        // 2e-11 radians is about 0.13 mm on the ground, in line with the limits in metres above.
        EXPECT_NEAR(back.GetOrd1(), start.GetOrd1(), 2e-11);
    }
}

TEST_F(ModelTest, WithoutAGeoidThePlaceConvertsAndOnlyCartesianNeedsTheHeight)
{
    UtmPrjParamC utm;
    utm.SetZoneNumber(32);
    const ConverterC converter(withProjection(utm));
    const SDI::PositionC grid({3, 1, 2}, {5432100, 512345, 300});
    SDI::PositionC place = grid;
    // Without a geoid the call reports failure by its return value and leaves the position as it
    // was.
    EXPECT_FALSE(converter.Transform2EllipsHgt(place));
    EXPECT_EQ(place, grid);
    converter.Convert2WGS84EllipsoidalPosition(grid, place);
    // The orthometric height cannot become an ellipsoidal one, so the WGS84 position drops it and
    // the system number for the height turns 0. The local position below may keep it, being still
    // orthometric.
    EXPECT_EQ(place.GetCRS(), SDI::CoordinateReferenceSystemC(2, 0, 0));
    converter.Convert2LocalEllipsoidalPosition(grid, place);
    EXPECT_EQ(place.GetCRS(), SDI::CoordinateReferenceSystemC(2, 1, 2));
    EXPECT_EQ(place.GetOrd3(), 300);
    // Cartesian coordinates mix place and height, so here the missing undulation cannot be passed
    // over and the conversion has to fail.
    try {
        converter.Convert2WGS84CartesianPosition(grid, place);
        FAIL();
    } catch (const ErrorC& error) {
        EXPECT_EQ(error.GetKind(), ErrorC::GEOID_AREA);
    }
}

TEST_F(ModelTest, AModelEndsBehindItsOutermostNodes)
{
    constexpr const char* WORLD = "-90 -180 90 180";
    constexpr const char* OVER_180 = "-20 176 -15 183";
    // In degrees, far below a micrometre on the ground. It imitates the rounding left after
    // converting between degrees and radians, which must not push a place on the edge out of the
    // model.
    constexpr double HAIR = 1e-12;
    struct {
        const char* area;
        double latitude, longitude;
        bool isInside;
    } const cases[] = {
        {WORLD, 90, 180, true},
        {WORLD, -90, -180, true},
        {WORLD, 0, 180 + HAIR, true},
        {WORLD, 0, -180 - HAIR, true},
        {OVER_180, -17, 180, true},
        {OVER_180, -15 + HAIR, -177 + HAIR, true},
        {OVER_180, -20 - HAIR, 176 - HAIR, true},
        {OVER_180, -14.999, 180, false},
        {OVER_180, -17, -176.999, false},
        {OVER_180, -17, 175.999, false},
    };
    for (const auto& c : cases) {
        const std::string header = std::string("type cscs\nmethod 1\narea ") + c.area + "\n";
        const CSCSModelC model("Edge", write("edge.csc", header, 1e-6F, 0, 18), "",
                               CSCSModelC::CSCS_GEOGRAPHIC);
        const ConverterC converter(
            {2, nullptr, nullptr, &model, nullptr, nullptr, nullptr, nullptr, "Set", 1, 0});
        SDI::PositionC place = wgs84(c.latitude * RADIANS, c.longitude * RADIANS);
        bool isInside = true;
        try {
            converter.Convert2LocalEllipsoidalPosition(place, place);
        } catch (const ErrorC& error) {
            // Just the error about the area counts as being outside. Another ErrorC leaves the
            // flag true and so fails the cases expected to be outside.
            isInside = error.GetKind() != ErrorC::CSCS_AREA;
        }
        EXPECT_EQ(isInside, c.isInside) << c.area << ": " << c.latitude << ' ' << c.longitude;
    }
}

TEST_F(ModelTest, ATransformationMayDeliverOrthometricHeightsOrLeaveThemToTheGeoid)
{
    const GeoidModelC flat(
        "Flat", write("f.gem", "type geoid\ncoordinates 1\narea 0.7 0.05 0.95 0.25\n", 45, 0, 9), 2, 0);
    UtmPrjParamC utm;
    utm.SetZoneNumber(32);
    const ProjectionC projection("UTM", utm);
    // With kind 2 the incline itself delivers orthometric heights and no geoid is given. With kind
    // 1 its heights are ellipsoidal, and the flat geoid of 45 m leads on to orthometric ones.
    for (const auto& [kind, undulation] : {std::pair(2, 0), {1, 45}}) {
        // It rises by 2 cm in each kilometre to the east, and by 1 cm to the north.
        Approx1dTrfParamC incline;
        incline.SetHeightKind(HeightKindT(kind));
        incline.SetX0(450000);
        incline.SetY0(5200000);
        incline.SetParA(2e-5);
        incline.SetParB(1e-5);
        incline.SetParC(-47);
        const TransformationC heights("Heights", incline);
        const ConverterC converter(TransformationSetC(2, nullptr, undulation ? &flat : nullptr, nullptr,
                                                      &projection, nullptr, &heights, nullptr, "Set", 1, 0));
        SDI::PositionC start = wgs84(0.82, 0.15, 500);
        SDI::PositionC grid;
        converter.Convert2LocalGridPosition(start, grid);
        EXPECT_EQ(grid.GetCRS(), SDI::CoordinateReferenceSystemC(3, 1, kind));
        // A place 10 km east and 5 km north of the incline's origin would get 500 - 47 + 0.2 +
        // 0.05 = 453.25. Its orthometric height is then 453.25 with kind 2, and 453.25 - 45 =
        // 408.25 with kind 1.
        const double height =
            500 - 47 + 0.02 * (grid.GetOrd2() - 450000) / 1000 + 0.01 * (grid.GetOrd1() - 5200000) / 1000;
        EXPECT_NEAR(grid.GetOrd3(), height, 1e-9);
        // The start is a WGS84 position, yet its orthometric height must include the incline,
        // which is defined on the grid.
        ASSERT_TRUE(converter.Transform2OrthoHgt(start));
        EXPECT_NEAR(start.GetOrd3(), height - undulation, 1e-9);
        ASSERT_TRUE(converter.Transform2EllipsHgt(start));
        EXPECT_NEAR(start.GetOrd3(), 500, 1e-9);
    }
}

TEST(HeightTest, CartesianPositionsBecomeEllipsoidal)
{
    SDI::PositionC position;
    ConverterC().Convert2WGS84CartesianPosition(wgs84(0.82, 0.15, 500), position);
    ASSERT_TRUE(ConverterC().Transform2EllipsHgt(position));
    EXPECT_EQ(position.GetCRS(), SDI::CoordinateReferenceSystemC(2, 0, 1));
    EXPECT_NEAR(position.GetOrd3(), 500, 1e-6);
    // An ellipsoidal position without a geoid gives false. A grid position without a projection
    // throws instead, as ConnectionTest checks.
    EXPECT_FALSE(ConverterC().Transform2OrthoHgt(position));
}

TEST_F(ModelTest, TheToolMakesModelsThatConvertAsTheirGrids)
{
    // The tool is expected in the same folder as the running test, found through Linux's /proc.
    // The quotes keep a path with spaces in one piece for the shell.
    const std::string program =
        "\"" + std::filesystem::read_symlink("/proc/self/exe").parent_path().string() + "/modelfile\" ";
    const auto make = [&](const std::string& arguments, const std::string& file) {
        return std::system((program + arguments + " Test " + m_oFolder.path() + "/" + file).c_str());
    };
    ASSERT_EQ(make("geoid egm96_15.gtx 49 8 52 12 0.25", "g.gem"), 0);
    ASSERT_EQ(make("cscs BETA2007.gsb 49 8 52 12 0.05", "c.csc"), 0);
    // An area reaching down to the equator goes beyond the shift grid, so the tool must refuse it.
    // The shell accepts the redirection in the middle of the command, ahead of the name and the
    // file.
    EXPECT_NE(make("cscs BETA2007.gsb 0 8 52 12 0.5 2>/dev/null", "x.csc"), 0);

    const GeoidModelC geoid("Geoid", "\\Card\\g.gem", 2, 0);
    const CSCSModelC cscs("Shifts", "\\Card\\c.csc", "", CSCSModelC::CSCS_DATUM);
    const ConverterC converter(
        TransformationSetC(2, nullptr, &geoid, &cscs, nullptr, nullptr, nullptr, nullptr, "Set", 1, 0));
    // PROJ takes longitude before latitude, and this pipeline works in radians, so the fields are
    // swapped by name for the position.
    const PJ_COORD start = proj_coord(9.123 * RADIANS, 50.321 * RADIANS, 300, 0);
    SDI::PositionC position = wgs84(start.lpz.phi, start.lpz.lam, start.lpz.z);
    // The height comes first, so the undulation is read at the WGS84 place, before the datum shift
    // moves it. The PROJ pipeline below keeps the same order.
    ASSERT_TRUE(converter.Transform2OrthoHgt(position));
    converter.Convert2LocalEllipsoidalPosition(position, position);
    // With a multiplier of 1 the forward vertical step adds the undulation, so the inverse
    // subtracts it and yields an orthometric height. The inverse horizontal step leads from WGS84
    // to the local datum.
    PJ* const shift = proj_create(PJ_DEFAULT_CTX, "+proj=pipeline +step +inv +proj=vgridshift +multiplier=1 "
                                                  "+grids=egm96_15.gtx +step +inv +proj=hgridshift "
                                                  "+grids=BETA2007.gsb");
    const PJ_COORD expected = proj_trans(shift, PJ_FWD, start);
    proj_destroy(shift);
    constexpr double CENTIMETRE = 0.01 / 6378137;
    EXPECT_NEAR(position.GetOrd1(), expected.lpz.phi, CENTIMETRE);
    EXPECT_NEAR(position.GetOrd2(), expected.lpz.lam, CENTIMETRE);
    EXPECT_NEAR(position.GetOrd3(), expected.lpz.z, 0.001);
}

TEST_F(ModelTest, RefusesFilesWhosePartsDoNotAgree)
{
    const std::string good = "type geoid\nname Test\nellipsoid WGS84\ncoordinates 1\narea 0.8 0.2 0.9 0.3\n";
    const GeoidFileBodyC body = GeoidC::GetGeoidFileBody(write("good.gem", good, 45, 0, 9));
    // Three nodes have two gaps between them, so the spacing is 0.05. The comparison is exact.
    EXPECT_EQ(body.GetGridSpaceNS(), (0.9 - 0.8) / 2);
    ASSERT_TRUE(body.GetGeoidFileArea().GetEllips());
    EXPECT_EQ(body.GetEllips()->GetName(), StringC("WGS84"));
    // All files are written before the first is read, so each needs a name of its own. The huge
    // one claims 4e18 nodes, whose 1.6e19 bytes exceed a signed 64-bit number, so its size has to
    // be refused without trusting that product. The last two paths name a file that does not exist
    // and the bare root.
    for (const std::string& path : {write("short.gem", good, 45, 0, 8), write("long.gem", good, 45, 0, 10),
                                    write("cscs.gem", "type cscs\n", 45, 0, 9),
                                    write("huge.gem", good + "size 2000000000 2000000000\n", 45, 0, 9),
                                    write("area.gem", good + "area 0.9 0.2 0.8 0.3\n", 45, 0, 9),
                                    write("word.gem", good + "area a b c d\n", 45, 0, 9),
                                    std::string("\\Card\\missing.gem"), std::string("\\Card")})
        EXPECT_THROW(GeoidC::GetGeoidFileBody(path), ErrorC) << path;
}

TEST_F(ModelTest, AnUnreadableModelSpoilsOnlyWhatNeedsIt)
{
    const std::string path =
        write("nan.gem", "type geoid\narea 0.8 0.1 0.9 0.3\ncoordinates 1\n", std::nanf(""), 0, 9);
    const GeoidModelC broken("Broken", path, 2, 0);
    UtmPrjParamC utm;
    utm.SetZoneNumber(32);
    const ProjectionC projection("UTM", utm);
    ConverterC converter;
    // The exception reports the broken geoid, but the set stays in force: the projection works
    // afterwards, and just the request for an orthometric height throws again.
    EXPECT_THROW(converter.SetTransformationSet(
                     {2, nullptr, &broken, nullptr, &projection, nullptr, nullptr, nullptr, "Set", 1, 0}),
                 ErrorC);
    SDI::PositionC grid;
    converter.Convert2LocalGridPosition(wgs84(0.85, 0.15, 500), grid);
    EXPECT_EQ(grid.GetNumOfDimensions(), 3);
    EXPECT_THROW(converter.Transform2OrthoHgt(grid), ErrorC);
}

TEST(ConnectionTest, TellsWhatIsMissing)
{
    // Turns the outcome of a call into a number, with 0 for success. Exceptions other than ErrorC
    // pass through and fail the test.
    const auto kindOf = [](auto call) {
        try {
            call();
        } catch (const ErrorC& error) {
            return error.GetKind();
        }
        return 0;
    };
    const ConverterC none;
    const ConverterC datumOnly(withDatum(helmert(MODEL_BURSA_WOLF)));
    const ConverterC danish(withProjection(national(CustomizedPrjParamC::CUSTOM_DANISH_9)));
    const SDI::PositionC there = wgs84(0.8, 0.2);
    const SDI::PositionC grid({3, 1, 1}, {1, 2, 3});
    // Starts with a known value so that the comparison after the failing calls can show that they
    // left the output alone.
    SDI::PositionC out = grid;
    // Going to the grid without a projection means not connected, even if a datum is known; coming
    // from a grid without one means that the projection is missing.
    EXPECT_EQ(kindOf([&] { none.Convert2LocalGridPosition(there, out); }), ErrorC::NOT_CONNECTED);
    EXPECT_EQ(kindOf([&] { datumOnly.Convert2LocalGridPosition(there, out); }), ErrorC::NOT_CONNECTED);
    EXPECT_EQ(kindOf([&] { none.Convert2LocalEllipsoidalPosition(grid, out); }), ErrorC::NO_PROJECTION);
    EXPECT_EQ(kindOf([&] { none.Transform2OrthoHgt(out); }), ErrorC::NO_PROJECTION);
    // This converter lacks a projection as well, so the test also fixes the order of the checks:
    // the position is judged first.
    EXPECT_EQ(kindOf([&] { none.Convert2LocalGridPosition(SDI::PositionC(), out); }), ErrorC::BAD_POSITION);
    EXPECT_EQ(kindOf([&] { danish.Convert2LocalGridPosition(there, out); }), ErrorC::NO_RESULT);
    EXPECT_EQ(out, grid);
    // From here on the calls need no missing part: the grid position stays on its grid, and the
    // Danish projection is not used on the way to Cartesian coordinates.
    EXPECT_EQ(kindOf([&] { none.Convert2LocalGridPosition(grid, out); }), 0);
    EXPECT_EQ(kindOf([&] { danish.Convert2WGS84CartesianPosition(there, out); }), 0);
    EXPECT_EQ(kindOf([&] { datumOnly.Convert2LocalEllipsoidalPosition(there, out); }), 0);
    // System 4 is neither Cartesian, ellipsoidal nor grid. Such a position passes without a geoid
    // or projection and hands on its height.
    EXPECT_EQ(kindOf([&] { datumOnly.Convert2LocalEllipsoidalPosition({{4, 1, 2}, {0, 0, 300}}, out); }), 0);
    EXPECT_EQ(out.GetOrd3(), 300);
}

}  // namespace
