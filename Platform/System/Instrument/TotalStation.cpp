/*
 * Measures a target with noise, once per period, while it is active and locked. activate starts a
 * chain of posted calls, each of which measures, notifies with the measurement number and posts
 * the next one. A moving target has no stored track: ground computes its place from the start
 * point, speed, azimuth and the ticks passed. position answers for the latest measurement only,
 * from the point kept in m_oSeen.
 */
#include "SIM_TotalStation.h"

#include "UTL_Clock.h"

#include <cmath>
#include <numbers>

namespace SIM {

namespace {

// In ticks of the clock, of which ground counts 1000 to a second.
constexpr int PERIOD = 1000;
constexpr double NOISE = 0.002;
/** Radians: 5 degrees. */
constexpr double CARRIED = 5 * std::numbers::pi / 180;

}  // namespace

void TotalStationC::moveTo(const PointT& station, double instrumentHeight)
{
    if (!(station == m_oStation) || instrumentHeight != m_dInstrumentHeight) {
        // A new place counts as being carried there: the tilt to 10 degrees raises m_nPlaces if
        // the instrument stood within 5, and the second call leaves it level.
        tilt(2 * CARRIED);
        tilt(0);
    }
    m_oStation = station;
    m_dInstrumentHeight = instrumentHeight;
}

void TotalStationC::tilt(double inclination)
{
    // Only the crossing counts: tilts of 6 and then 8 degrees raise the number once, and the
    // inclination must return to 5 or less before it can rise again.
    if (std::abs(inclination) > CARRIED && std::abs(m_dInclination) <= CARRIED)
        ++m_nPlaces;
    m_dInclination = inclination;
}

void TotalStationC::aim(const PointT& target, double reflectorHeight)
{
    m_oTarget = {target, reflectorHeight};
    m_llSince = UTL::ClockC::Ticks();
    m_bLocked = true;
}

void TotalStationC::walk(double speed, double azimuth)
{
    // The present place must become the start before time, speed and azimuth change, because
    // ground computes from all of them; otherwise the target would jump.
    m_oTarget.ground = ground();
    m_llSince = UTL::ClockC::Ticks();
    m_dSpeed = speed;
    m_dAzimuth = azimuth;
}

TotalStationC::PointT TotalStationC::ground() const
{
    constexpr double SECOND = 1000;
    // With speed 2, an azimuth of a quarter circle and 1500 ticks, the way is 3 and all of it
    // leads east, as the azimuth counts from north.
    const double way = m_dSpeed * static_cast<double>(UTL::ClockC::Ticks() - m_llSince) / SECOND;
    const PointT& start = m_oTarget.ground;
    return {start.north + way * std::cos(m_dAzimuth), start.east + way * std::sin(m_dAzimuth), start.height};
}

void TotalStationC::activate()
{
    // 0 means that no call is posted. The test keeps a second activate from starting a second
    // chain.
    if (!m_ulNext)
        schedule();
}

void TotalStationC::deactivate()
{
    UTL::CallQueueC::Cancel(m_ulNext);
    m_ulNext = 0;
}

void TotalStationC::schedule()
{
    m_ulNext = UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + PERIOD, [this] {
        if (measure())
            subjects.measurement.notify(m_usMeasurement);
        schedule();
    });
}

TotalStationC::PointT TotalStationC::sightTo(const PointT& ground) const
{
    // The height goes from instrument to reflector: ground 100 with reflector 2 and station 99
    // with instrument 1.5 give 1.5.
    return {ground.north - m_oStation.north, ground.east - m_oStation.east,
            ground.height + m_oTarget.reflectorHeight - m_oStation.height - m_dInstrumentHeight};
}

SDI::OptoMeasDataC TotalStationC::anglesOf(const PointT& sight) const
{
    constexpr double CIRCLE = 2 * std::numbers::pi;
    const double direction = std::atan2(sight.east, sight.north);
    SDI::OptoMeasDataC data;
    // atan2 gives negative angles for the west; a direction of minus a quarter circle has the
    // floor -1 and becomes three quarters.
    data.SetHorizontalAngle(direction - CIRCLE * std::floor(direction / CIRCLE));
    // Counted from the zenith: 0 is straight up, a quarter circle is level.
    data.SetVerticalAngle(std::atan2(std::hypot(sight.north, sight.east), sight.height));
    data.SetFaceKind(SDI::OptoMeasDataC::FACE_1);
    return data;
}

SDI::CoordinateQualityC TotalStationC::quality() { return {std::numbers::sqrt2 * NOISE, NOISE}; }

std::optional<SDI::OptoMeasDataC> TotalStationC::measure()
{
    if (!m_bLocked)
        return {};
    std::normal_distribution<double> noise(0, NOISE);
    const PointT target = ground();
    // The noise goes into the point and not into the angles, so the measured data and the later
    // answer of position describe the same point.
    m_oSeen = {target.north + noise(m_oRandom), target.east + noise(m_oRandom),
               target.height + noise(m_oRandom)};
    ++m_usMeasurement;

    const PointT sight = sightTo(m_oSeen);
    using DataC = SDI::OptoMeasDataC;
    DataC data = anglesOf(sight);
    data.SetSlopeDistance(std::hypot(sight.north, sight.east, sight.height));
    data.SetHorizontalDistance(std::hypot(sight.north, sight.east));
    // From ground to ground, without the heights of reflector and instrument that the sight
    // contains.
    data.SetHeightDiff(m_oSeen.height - m_oStation.height);
    data.SetReflectorHeight(m_oTarget.reflectorHeight);
    data.SetMeasurementStatus(DataC::HAS_SLOPE_DISTANCE | DataC::HAS_HORIZONTAL_DISTANCE |
                              DataC::HAS_HEIGHT_DIFF);
    return data;
}

std::optional<SDI::PositionC> TotalStationC::position(unsigned short measurement) const
{
    if (measurement != m_usMeasurement || m_usMeasurement == 0)
        return {};
    using SystemT = SDI::CoordinateReferenceSystemC;
    SDI::PositionC position({SystemT::SYSTEM_GRID, SystemT::DATUM_LOCAL, SystemT::HEIGHT_ORTHOMETRIC},
                            {m_oSeen.north, m_oSeen.east, m_oSeen.height});
    position.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
    position.SetCoordinateSubClass(SDI::PositionC::SUBCLASS_TPS);
    position.SetInstrumentGroup(SDI::PositionC::GROUP_TPS);
    position.SetQuality(quality());
    return position;
}

}  // namespace SIM
