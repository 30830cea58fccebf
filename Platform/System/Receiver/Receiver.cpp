/*
 * Simulates a GNSS receiver that produces epochs on a timer. schedule() posts a call for the next
 * multiple of the period, and that call runs addEpoch() and schedules again. addEpoch() moves the
 * receiver, looks at the sky, steps the corrections, solves for a position and notifies the
 * subjects. Epochs with a position get a handle and are kept in a short history, where find()
 * looks them up. Settings are read afresh at each step, so changes take effect without a restart.
 */
#include "SIM_Receiver.h"

#include "BSS_Time.h"
#include "CCF_Antennas.h"
#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "SIM_Devices.h"
#include "SIM_Instrument.h"
#include "UTL_Clock.h"
#include "UTL_Files.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace SIM {

namespace {

constexpr double DEGREE = std::numbers::pi / 180;
// Latitude and longitude in radians, height in metres. The default reference station is placed
// relative to it.
constexpr PlaceT FIRST_PLACE = {50 * DEGREE, 14 * DEGREE, 300};

constexpr std::size_t EPOCHS_KEPT = 50;
// Milliseconds. The lower limit also keeps the period from being zero, by which schedule()
// divides.
constexpr std::int64_t SHORTEST_PERIOD = 50, LONGEST_PERIOD = 60'000;
constexpr int LATENCY = 30;
constexpr std::int64_t DOP_LIMIT_REMINDER = 10'000;

/** Quality of a position, by SolutionT: `place` is in metres, and the height is half as good. */
struct QualityT {
    double place;
    SDI::PositionC::CoordinateClassEnumT coordinateClass;
    SDI::PositionC::CoordinateSubClassEnumT subClass;
};
// Indexed by SolutionT, so the order must match that enumeration. The empty first entry stands for
// no solution.
constexpr QualityT QUALITIES[] = {
    {},
    {3, SDI::PositionC::CLASS_NAVIGATED, SDI::PositionC::SUBCLASS_NONE},
    {0.5, SDI::PositionC::CLASS_MEASURED, SDI::PositionC::SUBCLASS_GNSS_CODE},
    {0.2, SDI::PositionC::CLASS_MEASURED, SDI::PositionC::SUBCLASS_GNSS_FLOAT},
    {0.01, SDI::PositionC::CLASS_MEASURED, SDI::PositionC::SUBCLASS_GNSS_FIXED},
};

std::int64_t gpsNow()
{
    BSS::TIM::GpsTimeC time;
    time.setFromCurrentTime();
    return time.getMs();
}

// With healthMode off, satellites marked unhealthy are accepted, too.
bool isHealthy(const CCF::SatSettingsConfigC& settings, const SatelliteT& satellite)
{
    return !settings.healthMode || settings.GetSatHealth(satellite.system, satellite.number) !=
                                       CCF::SatSettingsConfigC::SAT_HEALTH_UNHEALTHY;
}

bool isWanted(const CCF::SatSettingsConfigC& settings, const SatelliteT& satellite)
{
    using SettingsT = CCF::SatSettingsConfigC;
    // GPS has no switch here and is limited by elevation alone. The setting is in degrees, the
    // satellite's elevation in radians.
    return (satellite.system != SYSTEM_GLONASS || (settings.trackedSystems & SettingsT::GLONASS)) &&
           (satellite.system != SYSTEM_GALILEO || (settings.trackedSystems & SettingsT::GALILEO)) &&
           satellite.elevation >= settings.getMinTrackElevAngle() * DEGREE;
}

/** Whether the position is worse than the configuration wants it. */
bool exceedsLimit(const CCF::PositionConfigC& configuration, const DopsT& dops)
{
    // The kind of limit is the index: kind 2 compares PDOP, so 6.5 exceeds a maximum of 6 and 6.0
    // does not. The 0 in front stands for no limit, and kinds past the end do not limit either.
    const double values[] = {0, dops.g, dops.p, dops.h, dops.v};
    return configuration.dopLimitKind < std::size(values) &&
           values[configuration.dopLimitKind] > configuration.dopMaximum;
}

bool uses(const EpochT& epoch, SystemT system)
{
    return std::ranges::count(epoch.used, system, &SatelliteT::system) > 0;
}

}  // namespace

SDI::PositionC ToPosition(const PlaceT& place, bool hasHeight)
{
    using SystemT = SDI::CoordinateReferenceSystemC;
    // Without a height the position has fewer dimensions, by which CollectedT::add() ranks it
    // below one with height.
    const auto height = hasHeight ? SystemT::HEIGHT_ELLIPSOIDAL : SystemT::HEIGHT_NONE;
    return {{SystemT::SYSTEM_ELLIPSOIDAL, SystemT::DATUM_WGS84, height},
            {place.latitude, place.longitude, place.height}};
}

ReceiverC::ReceiverC(unsigned seed) : m_oPlace(FIRST_PLACE), m_oRandom(seed)
{
    // The station lies 5000 m north of the first place, which is also where the receiver starts.
    m_oCorrections.stations = {
        {.name = "Base", .id = 12, .place = Shift(FIRST_PLACE, 5000, 0, 0), .mountpoint = "BASE"}};
    m_ulNextEpoch = UTL::CallQueueC::PostAt(UTL::ClockC::Ticks(), [this] { schedule(); });
}

// The posted call holds `this`, so it must not outlive the receiver.
ReceiverC::~ReceiverC() { UTL::CallQueueC::Cancel(m_ulNextEpoch); }

void ReceiverC::walk(double speed, double azimuth)
{
    // Metres per second, and radians clockwise from north. The next epoch applies them to the
    // whole time since the last one, even if they were set only just before it.
    m_dSpeed = speed;
    m_dAzimuth = azimuth;
}

void ReceiverC::sendText(int annotation, const std::string& text)
{
    CCF::AsciiInputConfigC configuration;
    configuration.get();
    // Annotations count from 1 to 4. The range is checked before the index is used on the
    // settings, and a text that is not accepted is dropped without notice.
    const int index = annotation - 1;
    if (!configuration.useDevice || index < 0 || index > 3 || !configuration.m_aAnnotations[index].accept ||
        !InstrumentC::Instance().devices().isOpen(configuration.port))
        return;
    CDV::ASC::AsciiInputDataT input;
    input.valid = true;
    input.present[index] = 1;
    UTL::UnicodeToAscii(text, input.texts[index]);
    input.time.setFromCurrentTime();
    texts.take(input);
}

// Gives null for NO_EPOCH, which is not given out as a handle, and for epochs that have already
// left the history.
const EpochT* ReceiverC::find(unsigned short handle) const
{
    const auto epoch = std::ranges::find(m_aEpochs, handle, &EpochT::handle);
    return epoch == m_aEpochs.end() ? nullptr : &*epoch;
}

// After an epoch without a position this is NO_EPOCH, although older epochs can still be found by
// their handles.
unsigned short ReceiverC::lastHandle() const { return m_bPosition ? m_aEpochs.back().handle : NO_EPOCH; }

const EpochT* ReceiverC::measureNow()
{
    // The regular epoch may be due already. It would come after this one with an older time.
    UTL::CallQueueC::Cancel(m_ulNextEpoch);
    // Uses the present millisecond and not a multiple of the period. schedule() then starts the
    // regular chain again, which was cut by the cancelling. The result is null if there was no
    // position.
    addEpoch(gpsNow());
    schedule();
    return find(lastHandle());
}

void ReceiverC::setStatic(bool isStatic)
{
    // Setting the same state again neither notifies nor restarts the count of static epochs.
    if (m_bStatic != isStatic) {
        m_bStatic = isStatic;
        m_ulStaticEpochs = 0;
        subjects.staticFlag.notify(isStatic, isStatic);
    }
}

/** Epochs come at the whole multiples of their period. */
void ReceiverC::schedule()
{
    CCF::PositionConfigC configuration;
    configuration.get();
    std::int64_t period = configuration.updateRate;
    // Not while a point is being occupied: the length of an occupation is counted in positions at the rate of
    // the settings.
    if (m_bRecording && !m_bStatic) {
        // Recording points by time can only shorten the period: with a rate of 1000 and points at
        // 200, epochs come at 200.
        constexpr int BY_TIME = 0;
        CCF::RawDataAutoLogConfigC points;
        points.get();
        if (points.condition == BY_TIME)
            period = std::min<std::int64_t>(period, points.time);
    }
    period = std::clamp(period, SHORTEST_PERIOD, LONGEST_PERIOD);
    // At 12,340 with a period of 1000 the wait is 660. Exactly on a multiple it is a whole period,
    // so the same epoch is not scheduled twice.
    const std::int64_t wait = period - gpsNow() % period;
    m_ulNextEpoch = UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + wait, [this, period] {
        // The call may come a little late.
        const std::int64_t now = gpsNow();
        // A call at 13,012 still gives the epoch 13,000. The captured period is used, so the
        // rounding fits the wait even if the settings have changed since.
        addEpoch(now - now % period);
        schedule();
    });
}

void ReceiverC::addEpoch(std::int64_t time)
{
    // The first epoch has nothing to measure from, so the receiver does not move. Later, 1.5 m/s
    // with an azimuth of pi/2 over 1000 ms moves it 1.5 m east.
    const double seconds = m_llLast ? (time - m_llLast) / 1000.0 : 0;
    m_oPlace = Shift(m_oPlace, m_dSpeed * seconds * std::cos(m_dAzimuth),
                     m_dSpeed * seconds * std::sin(m_dAzimuth), 0);
    m_llLast = time;

    // A total station hears when it loses the antenna.
    constexpr unsigned short GNSS_ANTENNA = 8 << 8;
    // The exchange stores the new state and gives the old one, so only the change from on to off
    // is told.
    if (std::exchange(m_bWasOn, isOn()) && !isOn())
        CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceDetectionSubject()->notify(
            GNSS_ANTENNA);
    // The order matters: solve() takes the tracked satellites from the sky and the solution from
    // the corrections, and it marks the used satellites that countSatellites() counts.
    lookAtSky(time);
    m_oCorrections.step(time);
    EpochT epoch = solve(time);
    countSatellites();
    m_bPosition = epoch.solution != SOLUTION_NONE;
    if (!m_bPosition) {
        subjects.positionType.notify(0, 0);
        subjects.userPosition.notify(NO_EPOCH, 1);
        return;
    }
    epoch.handle = m_usNextHandle++;
    // NO_EPOCH is skipped when the handles wrap around, as callers take it for the lack of a
    // position.
    if (m_usNextHandle == NO_EPOCH)
        m_usNextHandle = 0;
    const QualityT& quality = QUALITIES[epoch.solution];
    // The class is in the upper 16 bits and the subclass in the lower ones.
    subjects.positionType.notify(3, quality.coordinateClass << 16 | quality.subClass);
    subjects.userPosition.notify(epoch.handle, 0);
    m_aEpochs.push_back(std::move(epoch));
    if (m_aEpochs.size() > EPOCHS_KEPT)
        m_aEpochs.pop_front();
}

void ReceiverC::lookAtSky(std::int64_t time)
{
    // A receiver that is off or reset still lists the satellites with their health, but tracks
    // none of them.
    const bool on = isOn() && !isReset();
    CCF::SatSettingsConfigC settings;
    settings.get();
    m_aSky.clear();
    for (const SatelliteT& satellite : LookAtSky(m_oPlace, time)) {
        SatelliteStateT& state = m_aSky.emplace_back(satellite);
        state.healthy = isHealthy(settings, satellite);
        state.tracked = on && state.healthy && isWanted(settings, satellite) && !isBlocked(satellite);
    }
}

bool ReceiverC::isBlocked(const SatelliteT& satellite) const
{
    return std::ranges::any_of(m_aObstacles, [&](const ObstacleT& obstacle) {
        // A sector may run across north. From 350 to 10 degrees, an azimuth of 355 passes the
        // first test and 5 the second, so one is enough there; otherwise both must hold.
        // Satellites at or above the top of the obstacle stay visible.
        const bool across = obstacle.from > obstacle.to;
        const bool behind = satellite.azimuth >= obstacle.from;
        const bool before = satellite.azimuth <= obstacle.to;
        return satellite.elevation < obstacle.elevation && (across ? behind || before : behind && before);
    });
}

EpochT ReceiverC::solve(std::int64_t time)
{
    EpochT epoch;
    epoch.time = time;
    for (const SatelliteStateT& satellite : m_aSky)
        if (satellite.tracked)
            epoch.used.push_back(satellite);
    CCF::PositionConfigC configuration;
    configuration.get();
    // Cleared on each path, so having too few satellites ends the exceeded state, and the next
    // excess is told as a new one.
    const bool wasExceeded = std::exchange(m_bDopLimitExceeded, false);
    // Five satellites give a height. Four give a position without one, and only if the
    // configuration allows it. The early returns leave the solution at none, by which addEpoch()
    // recognises the failure.
    const bool hasHeight = epoch.used.size() > 4;
    if (!hasHeight && (epoch.used.size() < 4 || !configuration.allow2DPositions))
        return epoch;
    const DopsT dops = ComputeDops(epoch.used);
    if (exceedsLimit(configuration, dops)) {
        m_bDopLimitExceeded = true;
        // Told at once when the limit is first exceeded, then as a reminder: with an excess from
        // 5,000 on and an epoch each second, at 5,000 with 1 and at 15,000 with 2.
        if (!wasExceeded || time - m_llDopLimitTold >= DOP_LIMIT_REMINDER) {
            m_llDopLimitTold = time;
            subjects.dopLimit.notify(wasExceeded ? 2 : 1);
        }
        return epoch;
    }
    epoch.solution = m_oCorrections.solution(time);
    // Must come before measure(), which takes belowAntenna off the height.
    readAntenna(epoch);
    measure(epoch, hasHeight);
    describe(epoch, dops);
    // Reached only with a position, as satellites that are tracked without giving one do not count
    // as used.
    for (SatelliteStateT& satellite : m_aSky)
        satellite.used = satellite.tracked;
    return epoch;
}

CCF::AntennaConfigC ReceiverC::antenna() const
{
    CCF::AntennaConfigC rover;
    CCF::TandemAntennaConfigC tandem;
    // Only the settings in force are read. The tandem type derives from the rover's, and the
    // return value keeps just the common part.
    CCF::AntennaConfigC& inForce = m_bTandem ? tandem : rover;
    inForce.get();
    return inForce;
}

void ReceiverC::readAntenna(EpochT& epoch) const
{
    const CCF::AntennaConfigC settings = antenna();
    // An antenna name that is not found gives a default AntennaT and no error.
    const auto found = CCF::ANT::AntennaProxyCollectionC().findByName(settings.antennaName);
    const CDT::FIL::AntennaT type = found ? found->getAntennaInformation() : CDT::FIL::AntennaT();
    SDI::GPSAntHeightC height;
    if (m_bStatic)
        height.SetHeight(settings.defaultAntennaHeight, settings.defaultAntennaHeightFlag);
    else
        height.SetHeight(settings.movingAntennaHeight, settings.movingAntennaHeightFlag);
    height.SetHorizontalOffset(type.secondOffset);
    epoch.data.SetAntHeight(height);
    // From the phase reference down to the ground point: a vertical height of 2.0 m and an offset
    // of 0.1 m make 2.1 m.
    epoch.belowAntenna = height.GetVertAntHeight() + type.verticalOffset;
}

/** Gives the epoch the true place with the errors of its solution. */
void ReceiverC::measure(EpochT& epoch, bool hasHeight)
{
    const QualityT& quality = QUALITIES[epoch.solution];
    std::normal_distribution<double> noise;
    // The error is split between two axes so that both together have the stated size: 0.01 m gives
    // about 0.007 m each for north and east.
    const double north = quality.place / std::numbers::sqrt2 * noise(m_oRandom);
    const double east = quality.place / std::numbers::sqrt2 * noise(m_oRandom);
    const double up = 2 * quality.place * noise(m_oRandom);
    // m_oPlace is where the antenna is, while the epoch reports the point below it. Without a
    // height the vertical noise is left out, though it has been drawn.
    const PlaceT place = Shift(m_oPlace, north, east, (hasHeight ? up : 0) - epoch.belowAntenna);

    epoch.position = ToPosition(place, hasHeight);
    epoch.position.SetCoordinateClass(quality.coordinateClass);
    epoch.position.SetCoordinateSubClass(quality.subClass);
    epoch.position.SetInstrumentGroup(SDI::PositionC::GROUP_GNSS);
    // Infinity marks the height as undetermined; a zero would pass for a perfect one.
    constexpr double UNKNOWN = std::numeric_limits<double>::infinity();
    epoch.position.SetQuality({quality.place, hasHeight ? 2 * quality.place : UNKNOWN});
}

void ReceiverC::describe(EpochT& epoch, const DopsT& dops)
{
    const auto& station = m_oCorrections.station();
    epoch.data.SetTime(BSS::TIM::GpsC(epoch.time));
    // With a station, the age of its corrections is added: an age of 1000 ms gives a latency of
    // 1030.
    epoch.data.SetLatency(station ? LATENCY + m_oCorrections.age(epoch.time) : LATENCY);
    epoch.data.SetStatic(m_bStatic);
    // Counts epochs with a position since setStatic() last changed the state, as describe() is not
    // reached without one.
    epoch.data.SetStaticEpochs(m_bStatic ? ++m_ulStaticEpochs : 0);
    epoch.data.SetReferenceStationId(m_oCorrections.record());
    epoch.data.SetGPSUsed(uses(epoch, SYSTEM_GPS));
    epoch.data.SetGLONASSUsed(uses(epoch, SYSTEM_GLONASS));
    epoch.data.SetSatInfo(epoch.used.size(), epoch.used.size());

    SDI::GPSDOPsC values;
    values.SetGDOP(dops.g);
    values.SetPDOP(dops.p);
    values.SetHDOP(dops.h);
    values.SetVDOP(dops.v);
    epoch.data.SetDOPs(values);

    SDI::VelocityC velocity;
    // The velocity is the one set by walk(), without noise.
    velocity.SetNorth(m_dSpeed * std::cos(m_dAzimuth));
    velocity.SetEast(m_dSpeed * std::sin(m_dAzimuth));
    epoch.data.SetVelocity(velocity);
}

// On the GNSS platform the receiver is on at all times; elsewhere it depends on the antenna being
// there.
bool ReceiverC::isOn() const { return InstrumentC::Instance().platform() == PLATFORM_GNSS || m_bAntenna; }

void ReceiverC::countSatellites()
{
    constexpr int ENOUGH = 5;
    const auto count = [&](auto property) { return int(std::ranges::count_if(m_aSky, property)); };
    // Kept to notify only about counts that have changed since the last epoch.
    const CountsT before = m_oCounts;
    m_oCounts = {.visible = count([](const SatelliteT& satellite) { return satellite.elevation > 0; }),
                 .tracked = count(&SatelliteStateT::tracked),
                 .used = count(&SatelliteStateT::used)};
    if (m_oCounts.visible != before.visible)
        subjects.visibleSats.notify(0);
    if (m_oCounts.used != before.used)
        subjects.usedSats.notify(0);
    if (m_oCounts.tracked == before.tracked)
        return;
    subjects.trackedSats.notify(0);
    // A receiver that was switched off has not lost its lock, so this is told only while it is on.
    if (m_oCounts.tracked == 0 && isOn())
        subjects.lossOfLock.notify(1);
    // That a receiver which is off tracks too few satellites is no news.
    const bool enough = m_oCounts.tracked >= ENOUGH || !isOn();
    // Told only when the limit is crossed: going from 6 to 5 satellites is silent, from 5 to 4
    // sends false, and back to 5 sends true.
    if (m_bEnoughSatellites != enough)
        subjects.lessFiveSats.notify(enough);
    m_bEnoughSatellites = enough;
}

}  // namespace SIM
