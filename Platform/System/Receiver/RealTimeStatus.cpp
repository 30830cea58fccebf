/*
 * Answers status queries about the real-time input from the state of the simulated receiver.
 * Queries about the reference station first check station() and return RC_NA without touching
 * their outputs when there is none. The others fill the caller's structure from the corrections,
 * the sky and the time of the last epoch, or with fixed figures where nothing is simulated.
 * Results are copied out and nothing is kept here.
 */
#include "CCF_Items.h"
#include "CSC_Status.h"
#include "CVT_Converter.h"
#include "SIM_Instrument.h"
#include "SIM_Receiver.h"
#include "UTL_Files.h"

#include <algorithm>
#include <cmath>
#include <cstring>

using namespace CDV::REL;

namespace CSC {

namespace {

constexpr std::uint32_t LOGGING_RATE = 1000;

/** Wave lengths in metres. */
constexpr double L1 = 0.190293672798;
constexpr double L2 = 0.244210213425;

SIM::ReceiverC& receiver() { return SIM::InstrumentC::Instance().receiver(); }

const std::optional<SIM::ReferenceStationT>& station() { return receiver().corrections().station(); }

// Sets only the fields named here, so callers clear the structure first. The place is converted to
// Cartesian x, y and z.
void describe(const SIM::ReferenceStationT& from, RtmeInReferenceStationT& to)
{
    const auto [x, y, z] = SIM::ToCartesian(from.place);
    UTL::UnicodeToAscii(from.name, to.name);
    to.id = from.id;
    to.antennaHeightKnown = true;
    to.x = x;
    to.y = y;
    to.z = z;
}

/** Roughly how far a satellite is away, in metres. */
double rangeOf(const SIM::SatelliteT& satellite)
{
    constexpr double EARTH = 6.371e6, ORBIT = 2.656e7;
    // The law of cosines in the triangle of Earth's centre, receiver and satellite, with both
    // radii taken from the centre. Overhead it gives 26,560 km - 6,371 km = 20,189 km, and at the
    // horizon about 25,785 km.
    const double down = EARTH * std::sin(satellite.elevation);
    return std::sqrt(down * down + ORBIT * ORBIT - EARTH * EARTH) - down;
}

// Codes and phases come from one range, so they agree without noise. Phases are in cycles: 20,189
// km is about 106.1 million cycles on L1 and 82.7 million on L2.
RtmeObservationT observe(const SIM::SatelliteT& satellite)
{
    RtmeObservationT observation;
    observation.satellite = satellite.number;
    observation.flags = RtmeObservationT::PHASE_1 | RtmeObservationT::PHASE_2 | RtmeObservationT::CODE_1 |
                        RtmeObservationT::CODE_2;
    observation.code1 = observation.code2 = rangeOf(satellite);
    observation.phase1 = observation.code1 / L1;
    observation.phase2 = observation.code2 / L2;
    return observation;
}

}  // namespace

long CommonStatusControllerC::getAsciiInputData(CDV::ASC::AsciiInputDataT& data) const
{
    // Texts get here through ReceiverC::sendText(), which drops those that the configuration does
    // not accept.
    const auto& last = receiver().texts.last();
    if (!last)
        return CPI::RC_NA;
    data = *last;
    return RC_OK;
}

long CommonStatusControllerC::getRefStationData(SDI::PositionC& position, RefStationDataT& data) const
{
    if (!station())
        return CPI::RC_NA;
    position = SIM::ToPosition(station()->place);
    // Cleared before describe(), which leaves the remaining fields alone.
    data = {};
    describe(*station(), data);
    data.stationNumber = station()->id;
    std::wcscpy(data.antennaName, L"None");
    return RC_OK;
}

long CommonStatusControllerC::setReferenceDbInfo(unsigned long station, unsigned long record, const char*)
{
    // The parameter `station` hides the helper station() in this method. The record is passed on
    // whether or not there is a station.
    receiver().corrections().setRecord(station, record);
    return RC_OK;
}

long CommonStatusControllerC::getRtmeInNumAuxStations(std::uint16_t& stations) const
{
    if (!station())
        return CPI::RC_NA;
    // The station in use is not an auxiliary one, so the single station set up by the receiver's
    // constructor gives 0. The size is unsigned, so the list must not be empty here.
    stations = receiver().corrections().stations.size() - 1;
    return RC_OK;
}

long CommonStatusControllerC::getRtmeInReferenceLoggingRate(std::uint32_t& rate) const
{
    if (!station())
        return CPI::RC_NA;
    rate = LOGGING_RATE;
    return RC_OK;
}

long CommonStatusControllerC::getCurrentRtmeInStationInfo(RtmeInReferenceStationT& data,
                                                          eRefSensorType& sensor, char* antenna,
                                                          std::size_t size) const
{
    if (!station())
        return CPI::RC_NA;
    data = {};
    describe(*station(), data);
    // Sensor and antenna are not simulated, so the answer is the same for any station.
    sensor = REF_SENSOR_UNKNOWN;
    UTL::UnicodeToAscii(L"None", antenna, size);
    return RC_OK;
}

long CommonStatusControllerC::getRtmeInObservationStatistics(RtmeInObservationStatT& statistics) const
{
    if (!station())
        return CPI::RC_NA;
    constexpr std::pair<int, int> GROUPS[] = {{0, 0}, {0, 2}, {0, 5}, {1, 0}, {1, 2},
                                              {2, 0}, {2, 1}, {2, 2}, {2, 3}};
    // The counts are stored by position in GROUPS, so its order is part of the result: the pair
    // {1, 0} fills entry 3.
    std::ranges::transform(GROUPS, statistics.satellites, [this](const auto& group) {
        return getNumSatsUsedFreqGroup(group.first, group.second);
    });
    // Taken at the last epoch and not at the present moment, so the age stands still between
    // epochs.
    statistics.age = receiver().corrections().age(receiver().lastTime());
    statistics.received = 100;
    return RC_OK;
}

long CommonStatusControllerC::getCurrentRtmeInObservation(RtmeInObservationDataT& data) const
{
    if (!station())
        return CPI::RC_NA;
    data = {};
    data.epoch = BSS::TIM::GpsC(receiver().lastTime());
    // Indexed by the system of the satellite, so the order must follow the SIM system numbers. The
    // count of a system is also its next free entry, which is why data must be cleared first.
    RtmeObservationT* const entries[] = {data.gps, data.glonass, data.galileo};
    for (const SIM::ReceiverC::SatelliteStateT& satellite : receiver().sky())
        if (receiver().corrections().observes(satellite))
            entries[satellite.system][data.counts[satellite.system]++] = observe(satellite);
    return RC_OK;
}

long CommonStatusControllerC::getCurrentRtmeInObservationRtcmMsg1_2(RtmeInRtcm1_2ObservationDataT& data) const
{
    if (!station())
        return CPI::RC_NA;
    data = {};
    data.epoch = BSS::TIM::GpsC(receiver().lastTime());
    // Only GPS satellites are listed. The correction is negative as it takes the delay away, and
    // it grows towards the horizon: -5 overhead, -10 at 30 degrees.
    for (const SIM::ReceiverC::SatelliteStateT& satellite : receiver().sky()) {
        // What the atmosphere adds to the way of the signal.
        if (receiver().corrections().observes(satellite) && satellite.system == SIM::SYSTEM_GPS)
            data.corrections[data.count++] = {satellite.number, -5 / std::sin(satellite.elevation), 0, 1};
    }
    return RC_OK;
}

long CommonStatusControllerC::getRtmeInReferenceBatteryStatus(BatteryStatusTalvexReferenceT& status) const
{
    if (!station())
        return CPI::RC_NA;
    // The type of the argument selects the overload. This assignment also resets the fields it
    // does not name, while the CMR variants set `ok` and leave the rest as the caller had it.
    status = {.inUse = 1, .chargeA = 90};
    return RC_OK;
}

long CommonStatusControllerC::getRtmeInReferenceBatteryStatus(BatteryStatusCMRReferenceT& status) const
{
    if (!station())
        return CPI::RC_NA;
    status.ok = 1;
    return RC_OK;
}

long CommonStatusControllerC::getRtmeInReferenceMemoryStatus(MemoryStatusTalvexReferenceT& status) const
{
    if (!station())
        return CPI::RC_NA;
    status = {.onCard = 1, .timeLeftCard = 400};
    return RC_OK;
}

long CommonStatusControllerC::getRtmeInReferenceMemoryStatus(MemoryStatusCMRReferenceT& status) const
{
    if (!station())
        return CPI::RC_NA;
    status.ok = 1;
    return RC_OK;
}

long CommonStatusControllerC::getRtmeInInformationMessage(char* text, std::size_t size) const
{
    // No message and an empty message are treated alike: the caller gets RC_NA, and the text is
    // still written, as an empty one.
    const std::string message = receiver().corrections().messages.last().value_or("");
    UTL::UnicodeToAscii(message, text, size);
    return message.empty() ? CPI::RC_NA : RC_OK;
}

long CommonStatusControllerC::getRtmeInTransformationSet(CVT::TransformationSetC& set) const
{
    const auto& last = receiver().corrections().transformationSets.last();
    if (!last)
        return CPI::RC_NA;
    // The first star opens the stored entry and the second follows the pointer in it, so the
    // caller gets a copy of the set.
    set = **last;
    return RC_OK;
}

}  // namespace CSC
