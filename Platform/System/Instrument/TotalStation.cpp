#include "SIM_TotalStation.h"

#include "UTL_Clock.h"

#include <cmath>
#include <numbers>

namespace SIM {

namespace {

constexpr int PERIOD = 1000;
constexpr double NOISE = 0.002;

}  // namespace

void TotalStationC::moveTo(const PointT& station, double instrumentHeight)
{
    m_oStation = station;
    m_dInstrumentHeight = instrumentHeight;
}

void TotalStationC::aim(const PointT& target, double reflectorHeight)
{
    m_oTarget = {target, reflectorHeight};
}

void TotalStationC::activate()
{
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

std::optional<SDI::OptoMeasDataC> TotalStationC::measure()
{
    if (!m_oTarget)
        return {};
    std::normal_distribution<double> noise(0, NOISE);
    const auto& [ground, reflectorHeight] = *m_oTarget;
    m_oSeen = {ground.north + noise(m_oRandom), ground.east + noise(m_oRandom),
               ground.height + noise(m_oRandom)};
    ++m_usMeasurement;

    const double north = m_oSeen.north - m_oStation.north;
    const double east = m_oSeen.east - m_oStation.east;
    const double up = m_oSeen.height + reflectorHeight - m_oStation.height - m_dInstrumentHeight;
    const double distance = std::hypot(north, east);
    const double direction = std::atan2(east, north) - m_dOrientation;
    using DataC = SDI::OptoMeasDataC;
    DataC data;
    data.SetHorizontalAngle(direction -
                            2 * std::numbers::pi * std::floor(direction / (2 * std::numbers::pi)));
    data.SetVerticalAngle(std::atan2(distance, up));
    data.SetSlopeDistance(std::hypot(distance, up));
    data.SetHorizontalDistance(distance);
    data.SetHeightDiff(m_oSeen.height - m_oStation.height);
    data.SetReflectorHeight(reflectorHeight);
    data.SetFaceKind(DataC::FACE_1);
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
    position.SetQuality(
        {{NOISE * NOISE, 0, 0, NOISE * NOISE, 0, NOISE * NOISE}, 1, SDI::CoordinateQualityC::QUALITY_FULL});
    return position;
}

}  // namespace SIM
