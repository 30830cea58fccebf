/*
 * Computes distances, azimuths, end points and intersections, with plane trigonometry in the grid
 * and with the geodesic library on the ellipsoid. Positions are first copied and brought into one
 * system by prepare or meet; plane then measures between them and step moves one of them. Inverse,
 * Traverse and IntersectLineLine are built from these steps, and SamePosition and IsWay judge the
 * outcome of Inverse. Conversions go through the active coordinate system, so the same input can
 * give other results once that system changes. Failed conversions are caught and become a result
 * code or false.
 */
#include "MAT.h"

#include <geodesic.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "CVT_Converter.h"
#include "Unit.h"

namespace MAT {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;

using std::numbers::pi;
// Multiplying turns radians into degrees, dividing turns them back. The geodesic library works in
// degrees, the positions here in radians.
constexpr double DEGREES = 180 / pi;
// Metres in one unit, in the order of DistanceUnitT, which serves as the index. The US mile is
// 5280 US feet of 1200/3937 m, about 1609.347 m.
constexpr double METRES[] = {1, 1000, 5280 * 1200.0 / 3937, 1200.0 / 3937, 0.3048};
// A tenth of a millimetre: a shorter horizontal distance is the same place, and the intersection
// on the ellipsoid has converged.
constexpr double SAME = 1e-4;

// The switch between plane and geodesic computing. Whatever is not grid is then read as latitude
// and longitude, so cartesian positions must pass through prepare first.
bool isGrid(const SDI::PositionC& position) { return position.GetCRS().GetSystemKind() == CrsT::SYSTEM_GRID; }

// Asks the height kind and not the ordinate, because 0 is a valid height.
bool hasHeight(const SDI::PositionC& position)
{
    return position.GetCRS().GetHeightKind() != CrsT::HEIGHT_NONE;
}

// The default ellipsoid serves WGS84, and also a local datum for which the active system has no
// reference ellipsoid.
geod_geodesic geodesicOf(const SDI::PositionC& position)
{
    CVT::EllipsoidC ellipsoid;
    if (position.GetCRS().GetDatumKind() == CrsT::DATUM_LOCAL)
        if (const CVT::EllipsoidC* reference = CVT::ActiveCoordSysC().GetReferenceEllipsoid())
            ellipsoid = *reference;
    geod_geodesic geodesic;
    geod_init(&geodesic, ellipsoid.GetSemiMajorAxis(), ellipsoid.GetFlattening());
    return geodesic;
}

/** Brings a position into the grid or onto the ellipsoid. Throws CVT::ErrorC. */
void convert(SDI::PositionC& position, bool grid, CrsT::GeodeticDatumKindT datum)
{
    const CVT::ActiveCoordSysC converter;
    // The datum matters only off the grid.
    if (grid)
        converter.Convert2LocalGridPosition(position, position);
    else if (datum == CrsT::DATUM_WGS84)
        converter.Convert2WGS84EllipsoidalPosition(position, position);
    else
        converter.Convert2LocalEllipsoidalPosition(position, position);
}

/** Cartesian positions are computed on the ellipsoid; false without a place. */
bool prepare(SDI::PositionC& position)
{
    try {
        // Fewer than two dimensions means no system at all or a height alone.
        if (position.GetNumOfDimensions() < 2)
            return false;
        if (!isGrid(position))
            convert(position, false, position.GetCRS().GetDatumKind());
        return true;
    } catch (const CVT::ErrorC&) {
        return false;
    }
}

/** Gives the position the height kind; without a way there it loses its height. */
void unifyHeight(SDI::PositionC& position, CrsT::HeightKindT kind)
{
    const CVT::ActiveCoordSysC converter;
    bool done = false;
    try {
        done = kind == CrsT::HEIGHT_ORTHOMETRIC ? converter.Transform2OrthoHgt(position)
                                                : converter.Transform2EllipsHgt(position);
    } catch (const CVT::ErrorC&) {
        done = false;
    }
    // The position stays usable for its place. Its third ordinate keeps the old number, but
    // hasHeight now answers false, so nobody computes with it.
    if (!done)
        position.SetCRS(
            {position.GetCRS().GetSystemKind(), position.GetCRS().GetDatumKind(), CrsT::HEIGHT_NONE});
}

/** Brings the second position into the system of the first; false when there is no way. */
bool meet(SDI::PositionC& first, SDI::PositionC& second)
{
    // The first position decides the system. Both arguments are changed, so callers pass copies.
    if (!prepare(first))
        return false;
    try {
        convert(second, isGrid(first), first.GetCRS().GetDatumKind());
    } catch (const CVT::ErrorC&) {
        return false;
    }
    // Heights of different kinds must not be subtracted. If the second cannot be converted it
    // loses its height, and Inverse then answers PLACE_ONLY instead of failing.
    if (hasHeight(first) && hasHeight(second) &&
        first.GetCRS().GetHeightKind() != second.GetCRS().GetHeightKind())
        unifyHeight(second, first.GetCRS().GetHeightKind());
    return second.GetNumOfDimensions() > 1;
}

/** Distance and azimuth between positions of one system. */
void plane(const SDI::PositionC& from, const SDI::PositionC& to, double& distance, double& azimuth)
{
    if (isGrid(from)) {
        const double north = to.GetOrd1() - from.GetOrd1();
        const double east = to.GetOrd2() - from.GetOrd2();
        distance = std::hypot(north, east);
        // East comes first so that the angle runs clockwise from north. For 3 m north and 4 m west
        // the distance is 5 and the angle -0.927, which AdjustAngle turns into 5.356.
        azimuth = std::atan2(east, north);
    } else {
        const geod_geodesic geodesic = geodesicOf(from);
        double degrees = 0;
        // Delivers the azimuth at the start of the geodesic; the one at its end is not asked for.
        geod_inverse(&geodesic, from.GetOrd1() * DEGREES, from.GetOrd2() * DEGREES, to.GetOrd1() * DEGREES,
                     to.GetOrd2() * DEGREES, &distance, &degrees, nullptr);
        azimuth = degrees / DEGREES;
    }
    AdjustAngle(azimuth);
}

/** Moves the position. Answers the azimuth at its end, since on an ellipsoid the
 * azimuth changes along the way. */
double step(SDI::PositionC& position, double distance, double azimuth)
{
    // These plane results are final in the grid; on the ellipsoid the geodesic overwrites them.
    double first = position.GetOrd1() + distance * std::cos(azimuth);
    double second = position.GetOrd2() + distance * std::sin(azimuth);
    if (!isGrid(position)) {
        const geod_geodesic geodesic = geodesicOf(position);
        // The azimuth goes in by value and the same variable receives the azimuth at the end.
        geod_direct(&geodesic, position.GetOrd1() * DEGREES, position.GetOrd2() * DEGREES, azimuth * DEGREES,
                    distance, &first, &second, &azimuth);
        first /= DEGREES;
        second /= DEGREES;
        azimuth /= DEGREES;
    }
    position.SetCoords({first, second, position.GetOrd3()});
    return azimuth;
}

/** Squared distance in space between positions on one ellipsoid. */
double squaredChord(const SDI::PositionC& from, const SDI::PositionC& to)
{
    const geod_geodesic geodesic = geodesicOf(from);
    const auto cartesian = [&geodesic](const SDI::PositionC& position) {
        const double sine = std::sin(position.GetOrd1());
        // Radius of curvature across the meridian. It grows from the semi-major axis at the
        // equator towards the poles.
        const double radius = geodesic.a / std::sqrt(1 - geodesic.e2 * sine * sine);
        const double across = (radius + position.GetOrd3()) * std::cos(position.GetOrd1());
        return std::array{across * std::cos(position.GetOrd2()), across * std::sin(position.GetOrd2()),
                          (radius * (1 - geodesic.e2) + position.GetOrd3()) * sine};
    };
    const auto [x1, y1, z1] = cartesian(from);
    const auto [x2, y2, z2] = cartesian(to);
    return (x2 - x1) * (x2 - x1) + (y2 - y1) * (y2 - y1) + (z2 - z1) * (z2 - z1);
}

}  // namespace

double ConvertDist(double value, DistanceUnitT target, DistanceUnitT source)
{
    // The target unit stands before the source: a value of 2 with DIST_METRE, DIST_KILOMETRE gives
    // 2 * 1000 / 1 = 2000.
    return value * METRES[source] / METRES[target];
}

double ConvertAngle(double value, AngleUnitT target, AngleUnitT source)
{
    // Units in half a turn, in the order of AngleUnitT. The 0 for ANGLE_DMS is not used, since
    // that notation is not proportional to the angle and goes through Unit. 100 gon become 100 *
    // pi / 200, and from there 90 degrees.
    constexpr double HALF_TURN[] = {pi, 200, 180, 0, 3200};
    const double radians = source == ANGLE_DMS ? Unit::DMS2Rad(value) : value * pi / HALF_TURN[source];
    return target == ANGLE_DMS ? Unit::Rad2DMS(radians) : radians * HALF_TURN[target] / pi;
}

bool AdjustAngle(double& angle, double low, double high)
{
    const double turn = high - low;
    // Written as a negation so that a range that is no number is refused too. The angle then stays
    // as it was.
    if (!std::isfinite(angle) || !(turn > 0))
        return false;
    // Removes any number of turns at once. For -pi/2 the floor of -0.25 is -1, so one turn is
    // added and 3/2 pi results.
    angle -= turn * std::floor((angle - low) / turn);
    // Rounding can leave a tiny negative angle at the upper end.
    if (angle >= high)
        angle = low;
    return true;
}

double SwitchMathSurveyAngle(double angle)
{
    // The same formula serves both directions, as applying it twice gives the angle back. An angle
    // of pi becomes -pi/2 and then the azimuth 3/2 pi.
    double result = pi / 2 - angle;
    AdjustAngle(result);
    return result;
}

int Inverse(double& azimuth, double& zenith, double& slope, double& horizontal, double& heightDiff,
            const SDI::PositionC& from, const SDI::PositionC& to, int, double, double, int)
{
    SDI::PositionC first = from;
    SDI::PositionC second = to;
    // On failure the output arguments keep their old values.
    if (!meet(first, second))
        return IMPOSSIBLE;
    plane(first, second, horizontal, azimuth);
    const bool heights = hasHeight(first) && hasHeight(second);
    heightDiff = heights ? second.GetOrd3() - first.GetOrd3() : 0;
    // On an ellipsoid the distance is that at height 0, and the line of sight lies higher.
    const double level = heights && !isGrid(first)
                             ? std::sqrt(std::max(squaredChord(first, second) - heightDiff * heightDiff, 0.0))
                             : horizontal;
    // In the grid, 30 m across and 40 m up give a slope of 50 and a zenith angle of 0.6435.
    // Without heights the slope equals the horizontal distance. The lower bound of 0 above keeps
    // rounding from producing the root of a negative number.
    slope = std::hypot(level, heightDiff);
    zenith = std::atan2(level, heightDiff);
    // Tested after the outputs are filled, so with SAME_PLACE they are valid, and a height
    // difference may still exist between two points above each other.
    if (horizontal < SAME)
        return SAME_PLACE;
    return heights ? WITH_HEIGHT : PLACE_ONLY;
}

int Inverse(SDI::OptoMeasDataC& data, const SDI::PositionC& from, const SDI::PositionC& to, int, double, int)
{
    double azimuth = 0, zenith = 0, slope = 0, horizontal = 0, heightDiff = 0;
    const int result = Inverse(azimuth, zenith, slope, horizontal, heightDiff, from, to);
    if (result == IMPOSSIBLE)
        return result;
    using DataT = SDI::OptoMeasDataC;
    data.SetHorizontalAngle(azimuth);
    data.SetVerticalAngle(zenith);
    data.SetSlopeDistance(slope);
    data.SetHorizontalDistance(horizontal);
    data.SetHeightDiff(heightDiff);
    // SAME_PLACE and PLACE_ONLY mark just the horizontal distance, although all values have been
    // stored. Face and reflector fields keep what the data held before.
    const unsigned heights = result == WITH_HEIGHT ? DataT::HAS_SLOPE_DISTANCE | DataT::HAS_HEIGHT_DIFF : 0U;
    data.SetMeasurementStatus(DataT::HAS_HORIZONTAL_DISTANCE | heights);
    return result;
}

int Traverse(SDI::PositionC& to, const SDI::PositionC& from, double distance, double azimuth, bool height,
             double heightDiff, int)
{
    // Working on a copy allows `to` and `from` to be the same object.
    SDI::PositionC place = from;
    if (!std::isfinite(distance) || !std::isfinite(azimuth) || !prepare(place))
        return IMPOSSIBLE;
    step(place, distance, azimuth);
    // A height results only if the caller wants one and the start has one.
    const bool heights = height && hasHeight(place);
    const CrsT crs = place.GetCRS();
    // Only system and coordinates are written; class, quality and source of `to` stay for the
    // caller to set.
    to.SetCRS({crs.GetSystemKind(), crs.GetDatumKind(), heights ? crs.GetHeightKind() : CrsT::HEIGHT_NONE});
    to.SetCoords({place.GetOrd1(), place.GetOrd2(), heights ? place.GetOrd3() + heightDiff : 0});
    return heights ? WITH_HEIGHT : PLACE_ONLY;
}

int Traverse(const SDI::PositionC& station, const SDI::OptoMeasDataC& data, SDI::PositionC& to,
             double correction, double)
{
    using DataT = SDI::OptoMeasDataC;
    if (!(data.GetMeasurementStatus() & DataT::HAS_HORIZONTAL_DISTANCE))
        return IMPOSSIBLE;
    // In the second face the circle reads half a turn away. A reading of 3/2 pi without correction
    // becomes 5/2 pi and, after adjustment, pi/2.
    const double turned = data.GetFaceKind() == DataT::FACE_2 ? pi : 0;
    double azimuth = data.GetHorizontalAngle() + correction + turned;
    AdjustAngle(azimuth);
    // The height difference already runs from ground to ground, so the instrument height is not
    // added.
    return Traverse(to, station, data.GetHorizontalDistance(), azimuth,
                    data.GetMeasurementStatus() & DataT::HAS_HEIGHT_DIFF, data.GetHeightDiff());
}

int IntersectLineLine(SDI::PositionC& to, const SDI::PositionC& first, double azimuth1, double offset1,
                      const SDI::PositionC& second, double azimuth2, double offset2, double, int)
{
    constexpr double PARALLEL = 1e-6;
    // The sine is near 0 for equal and for opposite directions alike. The negated test also
    // catches azimuths that are no number.
    if (!(std::fabs(std::sin(azimuth2 - azimuth1)) > PARALLEL))
        return 1;
    SDI::PositionC a = first;
    SDI::PositionC b = second;
    if (!meet(a, b))
        return 1;
    // Moves at a right angle to the line, to the right for a positive offset and to the left for a
    // negative one. Taking the quarter turn off the returned azimuth gives the direction of the
    // line at its new start.
    azimuth1 = step(a, offset1, azimuth1 + pi / 2) - pi / 2;
    azimuth2 = step(b, offset2, azimuth2 + pi / 2) - pi / 2;
    // Both positions move to where the lines would meet in the plane. On an ellipsoid that is only
    // nearly right, and takes a few steps.
    constexpr int MOST_STEPS = 10;
    for (int i = 0; i < MOST_STEPS; ++i) {
        double distance = 0, azimuth = 0;
        plane(a, b, distance, azimuth);
        // Law of sines in the triangle of both positions and the intersection. From (0, 0) heading
        // north and (100, 100) heading west, distance is 141.42, azimuth pi/4 and scale -141.42,
        // so both ways are 100 and meet at (100, 0). A negative way leads backwards, so
        // intersections behind a start are found too.
        const double scale = distance / std::sin(azimuth2 - azimuth1);
        const double way1 = scale * std::sin(azimuth2 - azimuth);
        const double way2 = scale * std::sin(azimuth1 - azimuth);
        // The azimuth has to follow the position, as the next round starts from the new place.
        azimuth1 = step(a, way1, azimuth1);
        azimuth2 = step(b, way2, azimuth2);
        // In the grid the first round is exact. On the ellipsoid the distance is the one before
        // this move, so the last move still improves the result.
        if (isGrid(a) || distance < SAME)
            break;
    }
    // Copies the whole position, so height, class and quality come from the first one.
    to = a;
    return 0;
}

int SamePosition(const SDI::PositionC& a, const SDI::PositionC& b, int kind, int, double placeTolerance,
                 double heightTolerance)
{
    double azimuth = 0, zenith = 0, slope = 0, horizontal = 0, heightDiff = 0;
    const int result = Inverse(azimuth, zenith, slope, horizontal, heightDiff, a, b);
    if (result == IMPOSSIBLE)
        return IMPOSSIBLE;
    // Place is tested before height, so PLACE_DIFFERS is the answer when both differ. A difference
    // equal to the tolerance still passes.
    if (kind & SDI::PositionC::CQ_POSITION && horizontal > placeTolerance)
        return PLACE_DIFFERS;
    // Where the heights cannot be compared heightDiff is 0, and this test finds no difference.
    if (kind & SDI::PositionC::CQ_HEIGHT && std::fabs(heightDiff) > heightTolerance)
        return HEIGHT_DIFFERS;
    return WITH_HEIGHT;
}

/** In metres, 0 where nobody knows. */
static float UncertaintyOf(const SDI::PositionC& position, SDI::PositionC::CQKindT kind)
{
    // An estimated place, such as one from an old map, is up to three times as far off.
    constexpr float ESTIMATED = 1.7F;
    float uncertain = position.GetCoordinateClass() == SDI::PositionC::CLASS_ESTIMATED ? ESTIMATED : 0;
    // Replaces the preset when the quality is known; the preset relies on the argument being left
    // alone otherwise.
    position.CalculateCQ(kind, uncertain);
    return uncertain;
}

bool IsWay(const SDI::PositionC& from, const SDI::PositionC& to, SDI::PositionC::CQKindT kind)
{
    constexpr double CLEARLY_LONGER = 3;
    // The zeros matter: if Inverse finds no way to compare, they remain, and a distance of 0 is
    // never longer than the limit.
    double azimuth = 0, zenith = 0, slope = 0, horizontal = 0, height = 0;
    Inverse(azimuth, zenith, slope, horizontal, height, from, to);
    const float uncertain = UncertaintyOf(from, kind), other = UncertaintyOf(to, kind);
    // Two positions of 1 cm each give 3 * 0.0141, so more than 4.2 cm is a way; with 1 m each it
    // takes more than 4.2 m. If both uncertainties are 0, any distance above 0 counts.
    return (kind == SDI::PositionC::CQ_POSITION ? horizontal : slope) >
           CLEARLY_LONGER * std::hypot(uncertain, other);
}

int GaussMB1(double latitude, double longitude, double azimuth, double distance, double semiMajorAxis,
             double flattening, double& toLatitude, double& toLongitude)
{
    // Uses the ellipsoid of the arguments, independent of the active coordinate system. Angles go
    // in and come out in radians.
    geod_geodesic geodesic;
    geod_init(&geodesic, semiMajorAxis, flattening);
    geod_direct(&geodesic, latitude * DEGREES, longitude * DEGREES, azimuth * DEGREES, distance, &toLatitude,
                &toLongitude, nullptr);
    toLatitude /= DEGREES;
    toLongitude /= DEGREES;
    return 0;
}

bool IsLeftHandedSystem(const SDI::PositionC& position)
{
    // Radians, some 6 m on the ground: short enough for the grid to be practically straight.
    constexpr double STEP = 1e-6;
    try {
        const CVT::ActiveCoordSysC converter;
        SDI::PositionC here = position;
        converter.Convert2LocalEllipsoidalPosition(here, here);
        const auto gridAt = [&](double latitude, double longitude) {
            // An ellipsoidal position on the local datum without height.
            SDI::PositionC grid({2, 1, 0}, {latitude, longitude, 0});
            converter.Convert2LocalGridPosition(grid, grid);
            return grid;
        };
        const SDI::PositionC centre = gridAt(here.GetOrd1(), here.GetOrd2());
        const SDI::PositionC north = gridAt(here.GetOrd1() + STEP, here.GetOrd2());
        const SDI::PositionC east = gridAt(here.GetOrd1(), here.GetOrd2() + STEP);
        // Cross product of the grid images of a step north and a step east. If they point to (1,
        // 0) and (0, 1) it is positive; if ordinate 2 grows westwards, east points to (0, -1) and
        // it is negative.
        const double cross = (north.GetOrd1() - centre.GetOrd1()) * (east.GetOrd2() - centre.GetOrd2()) -
                             (north.GetOrd2() - centre.GetOrd2()) * (east.GetOrd1() - centre.GetOrd1());
        return cross < 0;
    } catch (const CVT::ErrorC&) {
        return false;
    }
}

}  // namespace MAT
