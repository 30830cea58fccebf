/*
 * Models the satellites over a place and the geometry they give. LookAtSky() moves each satellite
 * along a circular orbit, subtracts the place in cartesian axes and turns the difference to the
 * horizon, which yields elevation and azimuth; ComputeDops() takes such directions and derives the
 * dilution of precision. Angles are in radians and lengths in metres. Shift() and Distance() work
 * on the ellipsoid with the radii of curvature at a place and are meant for short ways.
 */
#include "SIM_Sky.h"

#include <array>
#include <cmath>
#include <numbers>

namespace SIM {

namespace {

constexpr double DEGREE = std::numbers::pi / 180;
constexpr double EARTH_AXIS = 6378137.0;
constexpr double EARTH_FLATTENING = 1 / 298.257223563;
constexpr double EARTH_ROTATION = 7.2921151467e-5;
constexpr double EARTH_GRAVITATION = 3.986005e14;

// Satellites of a system share the radius and the inclination; their planes are spread evenly
// around the axis, beginning at node.
struct ConstellationT {
    SystemT system;
    int satellites;
    int planes;
    double inclination;
    double radius;
    /** Node of the first plane at the beginning of GPS time. */
    double node;
};

constexpr ConstellationT CONSTELLATIONS[] = {
    {SYSTEM_GPS, 31, 6, 55 * DEGREE, 26'559'700, 12 * DEGREE},
    {SYSTEM_GLONASS, 24, 3, 64.8 * DEGREE, 25'508'000, 75 * DEGREE},
    {SYSTEM_GALILEO, 27, 3, 56 * DEGREE, 29'600'000, 40 * DEGREE},
};

using VectorT = std::array<double, 3>;

// The square of the ellipsoid's first eccentricity, about 0.00669, as the formulas below need it.
constexpr double ECCENTRICITY = EARTH_FLATTENING * (2 - EARTH_FLATTENING);

/** Radius of curvature across the meridian. */
double normalRadius(const PlaceT& place)
{
    const double sine = std::sin(place.latitude);
    // Grows from 6378137 m at the equator to about 6399594 m at the poles.
    return EARTH_AXIS / std::sqrt(1 - ECCENTRICITY * sine * sine);
}

/** Metres a radian of latitude and of longitude. */
struct RadiiT {
    double alongMeridian;
    double alongParallel;
};

RadiiT radiiAt(const PlaceT& place)
{
    const double normal = normalRadius(place);
    // The radius in the meridian, written by way of the normal radius. At the equator the first
    // factor is 1, which leaves about 6335439 m.
    const double meridian = std::pow(normal / EARTH_AXIS, 2) * normal * (1 - ECCENTRICITY);
    // The parallel shrinks towards the poles. Shift() divides by this radius, so places have to
    // keep clear of them.
    return {meridian + place.height, (normal + place.height) * std::cos(place.latitude)};
}

/** Cartesian position of a satellite, in axes that turn with the earth. */
VectorT orbit(const ConstellationT& constellation, int index, double seconds)
{
    // Satellites are dealt out to the planes in turn. Index 7 of the GPS falls into plane 1, slot
    // 1, and starts at 360 * (1 + 1/6) / 6 = 70 degrees along its orbit.
    const int plane = index % constellation.planes;
    const int slot = index / constellation.planes;
    // Rounded up, so that each satellite finds a slot: 31 satellites in 6 planes give 6 slots, and
    // some slots stay empty.
    const int slots = (constellation.satellites + constellation.planes - 1) / constellation.planes;
    // Angular speed by Kepler's third law. For the GPS radius it is about 1.4586e-4 radians a
    // second, a revolution in 11 hours 58 minutes.
    const double motion = std::sqrt(EARTH_GRAVITATION / std::pow(constellation.radius, 3));
    // Neighbouring planes are shifted against each other, so that the satellites spread over the sky.
    const double along =
        360 * DEGREE * (slot + double(plane) / constellation.planes) / slots + motion * seconds;
    // The rotation of the earth is subtracted because the axes turn with it; seen from the ground,
    // the node drifts westwards.
    const double node =
        constellation.node + 360 * DEGREE * plane / constellation.planes - EARTH_ROTATION * seconds;
    // The point on the circle is tilted by the inclination about the line of nodes, then turned by
    // the node about the earth's axis.
    const double x = constellation.radius * std::cos(along);
    const double y = constellation.radius * std::sin(along) * std::cos(constellation.inclination);
    return {x * std::cos(node) - y * std::sin(node), x * std::sin(node) + y * std::cos(node),
            constellation.radius * std::sin(along) * std::sin(constellation.inclination)};
}

/** The difference of two cartesian positions as north, east and up at the place. */
VectorT turnToHorizon(const VectorT& difference, const PlaceT& place)
{
    const double sineLatitude = std::sin(place.latitude), cosineLatitude = std::cos(place.latitude);
    const double sineLongitude = std::sin(place.longitude), cosineLongitude = std::cos(place.longitude);
    // The part of the difference that points away from the earth's axis in the meridian of the
    // place. Together with the axial part, the latitude turns it into north and up.
    const double outwards = difference[0] * cosineLongitude + difference[1] * sineLongitude;
    return {difference[2] * cosineLatitude - outwards * sineLatitude,
            difference[1] * cosineLongitude - difference[0] * sineLongitude,
            difference[2] * sineLatitude + outwards * cosineLatitude};
}

using MatrixT = std::array<std::array<double, 4>, 4>;

/** The inverse of a symmetric matrix; zeros when the matrix is not positive definite. */
MatrixT invert(MatrixT matrix)
{
    // Gauss-Jordan elimination: the steps that turn the matrix into the unit matrix turn the unit
    // matrix into the inverse. Rows need no exchange, since the pivots of a positive definite
    // matrix are positive.
    MatrixT inverse{};
    for (int i = 0; i < 4; ++i)
        inverse[i][i] = 1;
    for (int pivot = 0; pivot < 4; ++pivot) {
        const double divisor = matrix[pivot][pivot];
        // Fewer than four satellites, or directions that do not fix all four unknowns, bring a
        // pivot down to about 0 and end here.
        if (divisor < 1e-9)
            return {};
        for (int column = 0; column < 4; ++column) {
            matrix[pivot][column] /= divisor;
            inverse[pivot][column] /= divisor;
        }
        for (int row = 0; row < 4; ++row) {
            // Kept in a variable because the loop below overwrites matrix[row][pivot]. The factor
            // 0 leaves the pivot's own row alone.
            const double factor = row == pivot ? 0 : matrix[row][pivot];
            for (int column = 0; column < 4; ++column) {
                matrix[row][column] -= factor * matrix[pivot][column];
                inverse[row][column] -= factor * inverse[pivot][column];
            }
        }
    }
    return inverse;
}

}  // namespace

std::array<double, 3> ToCartesian(const PlaceT& place)
{
    const double normal = normalRadius(place);
    const double across = (normal + place.height) * std::cos(place.latitude);
    return {across * std::cos(place.longitude), across * std::sin(place.longitude),
            (normal * (1 - ECCENTRICITY) + place.height) * std::sin(place.latitude)};
}

PlaceT Shift(const PlaceT& place, double north, double east, double up)
{
    const RadiiT radii = radiiAt(place);
    return {place.latitude + north / radii.alongMeridian, place.longitude + east / radii.alongParallel,
            place.height + up};
}

double Distance(const PlaceT& a, const PlaceT& b)
{
    // Both radii are those of the first place, so swapping the places can change the result
    // slightly. The height difference is left out; a caller that needs it has to compare heights
    // itself.
    const RadiiT radii = radiiAt(a);
    return std::hypot((b.latitude - a.latitude) * radii.alongMeridian,
                      (b.longitude - a.longitude) * radii.alongParallel);
}

std::vector<SatelliteT> LookAtSky(const PlaceT& place, std::int64_t time)
{
    std::vector<SatelliteT> satellites;
    const VectorT here = ToCartesian(place);
    for (const ConstellationT& constellation : CONSTELLATIONS) {
        for (int index = 0; index < constellation.satellites; ++index) {
            // The time is in milliseconds since the beginning of GPS time, the moment for which
            // the nodes are given.
            VectorT there = orbit(constellation, index, time / 1000.0);
            for (int axis = 0; axis < 3; ++axis)
                there[axis] -= here[axis];
            const auto [north, east, up] = turnToHorizon(there, place);
            const double azimuth = std::atan2(east, north);
            // Satellites below the horizon are returned too, with a negative elevation. The
            // azimuth runs from north over east and is brought into the range from 0 to a full
            // circle: -90 degrees becomes 270.
            satellites.push_back({constellation.system, std::uint8_t(index + 1),
                                  std::atan2(up, std::hypot(north, east)),
                                  azimuth < 0 ? azimuth + 2 * std::numbers::pi : azimuth});
        }
    }
    return satellites;
}

DopsT ComputeDops(const std::vector<SatelliteT>& satellites)
{
    MatrixT normal{};
    for (const SatelliteT& satellite : satellites) {
        const double across = std::cos(satellite.elevation);
        // One line of the adjustment for each satellite: its direction as north, east and up, and
        // 1 for the receiver's clock.
        const std::array<double, 4> row = {across * std::cos(satellite.azimuth),
                                           across * std::sin(satellite.azimuth),
                                           std::sin(satellite.elevation), 1};
        for (int i = 0; i < 4; ++i)
            for (int j = 0; j < 4; ++j)
                normal[i][j] += row[i] * row[j];
    }
    // When the inversion fails, q is zero and so are all the values returned. A 0 therefore means
    // that there is no solution, not a perfect geometry.
    const MatrixT q = invert(normal);
    const double place = q[0][0] + q[1][1];
    // In this order: with the clock, in space, horizontal and vertical. Each value adds up
    // variances before the root is taken.
    return {std::sqrt(place + q[2][2] + q[3][3]), std::sqrt(place + q[2][2]), std::sqrt(place),
            std::sqrt(q[2][2])};
}

}  // namespace SIM
