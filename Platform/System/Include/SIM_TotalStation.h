#pragma once

#include "BSS_Task.h"
#include "SDI_Measurement.h"
#include "SDI_Position.h"

#include <optional>
#include <random>

namespace SIM {

/** The total station, its place and what it aims at. Coordinates are grid, angles radians clockwise from
 * north. */
class TotalStationC {
public:
    struct PointT {
        double north = 0;
        double east = 0;
        double height = 0;
        bool operator==(const PointT&) const = default;
    };

    explicit TotalStationC(unsigned seed = 1) : m_oRandom(seed) {}
    TotalStationC(const TotalStationC&) = delete;
    TotalStationC& operator=(const TotalStationC&) = delete;
    ~TotalStationC() { deactivate(); }

    /** The ground under the instrument, whose telescope is `instrumentHeight` above it. */
    const PointT& station() const { return m_oStation; }
    double instrumentHeight() const { return m_dInstrumentHeight; }
    /** It is carried there on its tripod, and set up level. */
    void moveTo(const PointT& station, double instrumentHeight);

    /** Locks on to a reflector; the point is the ground under it. */
    void aim(const PointT& target, double reflectorHeight);
    /** The reflector is carried on with this speed, in metres a second; 0 stands still. */
    void walk(double speed, double azimuth);
    void loseTarget() { m_bLocked = false; }
    bool hasTarget() const { return m_bLocked; }

    double inclination() const { return m_dInclination; }
    void tilt(double inclination);
    /** On how many places it has stood since it was switched on: whoever carries it tilts it by several
     * degrees, and a leg that is adjusted does not. */
    int places() const { return m_nPlaces; }

    /** Measures each second while it is locked on a target. */
    void activate();
    void deactivate();
    bool isActive() const { return m_ulNext != 0; }

    /** Where the telescope points, even without a target: the angles alone. */
    SDI::OptoMeasDataC angles() const { return anglesOf(sightTo(ground())); }

    /** The quality of each measured point: 2 mm in each coordinate. */
    static SDI::CoordinateQualityC quality();

    /** One measurement; none without a target. */
    std::optional<SDI::OptoMeasDataC> measure();

    /** Where the last measurement saw the target; none when this is the number of another measurement. */
    std::optional<SDI::PositionC> position(unsigned short measurement) const;

    /** Event: number of a measurement. */
    struct {
        BSS::TSK::SubjectC measurement;
    } subjects;

private:
    struct TargetT {
        PointT ground;
        double reflectorHeight;
    };

    void schedule();
    /** Where the reflector is now. */
    PointT ground() const;
    /** From the axes of the telescope to the reflector over that ground. */
    PointT sightTo(const PointT& ground) const;
    SDI::OptoMeasDataC anglesOf(const PointT& sight) const;

    PointT m_oStation = {1000, 1000, 300};
    double m_dInstrumentHeight = 1.6;
    double m_dInclination = 0;
    int m_nPlaces = 1;
    TargetT m_oTarget = {{1050, 1000, 301}, 1.3};
    bool m_bLocked = true;
    double m_dSpeed = 0;
    double m_dAzimuth = 0;
    long long m_llSince = 0;

    unsigned short m_usMeasurement = 0;
    PointT m_oSeen;
    std::mt19937 m_oRandom;
    unsigned long m_ulNext = 0;
};

}  // namespace SIM
