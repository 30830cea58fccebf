#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace SIM {

/** WGS84: latitude, longitude (radians) and ellipsoidal height (metres). */
struct PlaceT {
    double latitude = 0;
    double longitude = 0;
    double height = 0;

    bool operator==(const PlaceT&) const = default;
};

/** Metres from the middle of the earth. */
std::array<double, 3> ToCartesian(const PlaceT& place);

/** The place so many metres away. */
PlaceT Shift(const PlaceT& place, double north, double east, double up);

/** Between two places near each other, without their heights, in metres. */
double Distance(const PlaceT& a, const PlaceT& b);

/** Satellite systems by their numbers. */
enum SystemT : std::uint8_t { SYSTEM_GPS = 0, SYSTEM_GLONASS = 1, SYSTEM_GALILEO = 2 };

struct SatelliteT {
    SystemT system;
    /** From 1. */
    std::uint8_t number;
    /** Radians; azimuth from north. Negative below the horizon. */
    double elevation;
    double azimuth;
};

/** All satellites as they stand over a place, on nominal circular orbits. The time is GPS time in
 * milliseconds. */
std::vector<SatelliteT> LookAtSky(const PlaceT& place, std::int64_t time);

struct DopsT {
    double g = 0, p = 0, h = 0, v = 0;
};

/** How well the directions of the satellites fix a place. Needs four of them or more. */
DopsT ComputeDops(const std::vector<SatelliteT>& satellites);

}  // namespace SIM
