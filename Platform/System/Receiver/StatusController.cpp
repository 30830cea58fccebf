/*
 * Answers questions about position, antennas, satellites and connections from the current state of
 * the instrument's receiver, network and devices. The functions shown keep no state of their own:
 * each call reads afresh, and the result code tells whether there was something to report. A
 * client usually takes a handle from getPositionHandleLast() and passes it to getPosition(). The
 * subjects handed out at the end belong to the receiver, its corrections or the network, and tell
 * observers when to ask again.
 */
#include "CSC_Status.h"

#include "CCF_Antennas.h"
#include "CCF_Configurator.h"
#include "CCF_Devices.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "SIM_Devices.h"
#include "SIM_Instrument.h"
#include "SIM_Network.h"
#include "SIM_Receiver.h"
#include "UTL_Files.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <numbers>

using BSS::TSK::SubjectC;

namespace CSC {

namespace {

SIM::ReceiverC& receiver() { return SIM::InstrumentC::Instance().receiver(); }

SIM::NetworkC& network() { return SIM::InstrumentC::Instance().network(); }

/** The signals that a satellite sends, by its system's codes. Older satellites of the GPS have fewer. */
std::vector<std::uint8_t> signalsOf(const SIM::SatelliteT& satellite)
{
    switch (satellite.system) {
    case SIM::SYSTEM_GPS: {
        // The number decides which signals there are: satellite 1 sends 0 and 2, satellite 3 also
        // 5, satellite 4 also 4, and satellite 12 all four.
        std::vector<std::uint8_t> signals = {0, 2};
        if (satellite.number % 2 == 0)
            signals.push_back(4);
        if (satellite.number % 3 == 0)
            signals.push_back(5);
        return signals;
    }
    case SIM::SYSTEM_GLONASS:
        return {0, 2};
    default:
        return {0, 1, 2, 3};
    }
}

bool hasSignal(const SIM::SatelliteT& satellite, std::uint8_t signal)
{
    return std::ranges::count(signalsOf(satellite), signal) > 0;
}

/** Steps of 0.05 dB: stronger the higher the satellite stands. */
std::uint16_t strengthOf(const SIM::SatelliteT& satellite, int signal)
{
    // The signal is counted by its place, not its code. At the zenith, place 0 gets 20 * 51 = 1020
    // and place 2 gets 20 * 47 = 940. Even straight below the horizon the value stays positive for
    // places 0 to 3, so it fits the unsigned type.
    return 20 * (35 + 16 * std::sin(satellite.elevation) - 2 * signal);
}

int countSatellites(std::uint8_t system, auto property)
{
    // The property is asked only for satellites of the wanted system.
    return std::ranges::count_if(receiver().sky(), [&](const SIM::ReceiverC::SatelliteStateT& satellite) {
        return satellite.system == system && property(satellite);
    });
}

long findAntenna(const StringC& name, CDT::FIL::AntennaT& antenna)
{
    CCF::CommonConfiguratorC* configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    // A missing configurator is treated like an unknown name: the result is RC_NA and the antenna
    // stays untouched.
    const auto proxy = configurator ? configurator->getAntennaCollection()->findByName(name) : nullptr;
    if (!proxy)
        return CPI::RC_NA;
    antenna = proxy->getAntennaInformation();
    return RC_OK;
}

}  // namespace

unsigned short CommonStatusControllerC::getPositionHandleLast(int) const { return receiver().lastHandle(); }

long CommonStatusControllerC::getPosition(unsigned short handle, SDI::PositionC* position,
                                          SDI::GPSMeasDataC* data) const
{
    // A handle for which the receiver finds no epoch gives RC_NA, and the caller's objects keep
    // their content.
    const SIM::EpochT* epoch = receiver().find(handle);
    if (!epoch)
        return CPI::RC_NA;
    // Either pointer may be null when the caller wants only the other part.
    if (position)
        *position = epoch->position;
    if (data)
        *data = epoch->data;
    return RC_OK;
}

long CommonStatusControllerC::getPosition(unsigned short handle, POS::PositionC& position,
                                          POS::GPSMeasDataC& data) const
{
    const SIM::EpochT* epoch = receiver().find(handle);
    if (!epoch)
        return CPI::RC_NA;
    position = epoch->position;
    // The measurement data must be assigned before the satellites are added, as the assignment
    // replaces the whole object.
    data = POS::GPSMeasDataC(epoch->data);
    // Takes the satellites used in this very epoch, not those of the present sky, so the counts
    // belong to the position. A satellite is entered under each signal it sends.
    for (const SIM::SatelliteT& satellite : epoch->used)
        for (const std::uint8_t signal : signalsOf(satellite))
            data.AddSatellite(signal, satellite.system, satellite.number);
    return RC_OK;
}

long CommonStatusControllerC::getPositionTiming(SDI::GPSTimeC& position, SDI::GPSTimeC& epoch) const
{
    // Without a last position the caller's value stays as it is; the time of the epoch is set all
    // the same and the result is still RC_OK.
    if (const SIM::EpochT* last = receiver().find(receiver().lastHandle()))
        position = last->data.GetTime();
    epoch = BSS::TIM::GpsC(receiver().lastTime());
    return RC_OK;
}

long CommonStatusControllerC::getRefPosition(SDI::PositionC& position, int& kind) const
{
    // The station is optional: without one there is no reference position, and neither argument is
    // changed.
    const auto& station = receiver().corrections().station();
    if (!station)
        return CPI::RC_NA;
    position = SIM::ToPosition(station->place);
    kind = 0;
    return RC_OK;
}

long CommonStatusControllerC::getActiveAntenna(CDT::FIL::AntennaT& antenna) const
{
    // The name is looked up at each call, so a change of the receiver's antenna shows at the next
    // one.
    return findAntenna(receiver().antenna().antennaName, antenna);
}

long CommonStatusControllerC::getReferenceParameters(CDT::FIL::AntennaT& antenna, void*) const
{
    // The station's own antenna is not looked at: for any station the entry named "None" is
    // reported, provided that the collection has it.
    return receiver().corrections().station() ? findAntenna(L"None", antenna) : CPI::RC_NA;
}

long CommonStatusControllerC::getStaticAntennaHeight(float& height) const
{
    height = receiver().antenna().defaultAntennaHeight;
    return RC_OK;
}

long CommonStatusControllerC::getMovingAntennaHeight(float& height) const
{
    height = receiver().antenna().movingAntennaHeight;
    return RC_OK;
}

bool CommonStatusControllerC::getStaticFlag() const { return receiver().isStatic(); }

long CommonStatusControllerC::getSatelliteStatus(SatelliteStatusT& status) const
{
    status = {};
    // A mask of three bits, 1 + 2 + 4.
    constexpr std::uint8_t ALL_SYSTEMS = 7;
    // While the receiver's last time is 0, no almanac is reported.
    status.almanacFlags = receiver().lastTime() ? ALL_SYSTEMS : 0;
    std::ranges::fill(status.almanacTimes, BSS::TIM::GpsC(receiver().lastTime()));
    for (const SIM::ReceiverC::SatelliteStateT& satellite : receiver().sky()) {
        // Used as an index without a check, so the sky may hold only systems known to
        // POS_UTI_GetIndexSystemArray(), and numbers that begin at 1.
        const unsigned short system = POS_UTI_GetIndexSystemArray(satellite.system);
        status.numbers[system][satellite.number - 1] = satellite.number;
        SatStatT& entry = status.satellites[system][satellite.number - 1];
        // HEALTH_KNOWN is set for each satellite of the sky, so a missing HEALTHY means unhealthy
        // and not unknown. LISTED depends on the elevation alone, whether the satellite is tracked
        // or not.
        entry.flags = SatStatT::HEALTH_KNOWN | (satellite.healthy ? SatStatT::HEALTHY : 0) |
                      (satellite.elevation > 0 ? SatStatT::LISTED : 0) |
                      (satellite.used ? SatStatT::USED : 0);
        entry.healthCode = satellite.healthy ? 1 : 2;
        entry.elevation = satellite.elevation;
        entry.azimuth = satellite.azimuth;
        // The reference station has its own view of the sky, so a satellite can have a strength
        // there while the rover does not track it, and the other way round.
        const bool isAtStation = receiver().corrections().observes(satellite);
        int next = 0;
        for (const std::uint8_t signal : signalsOf(satellite)) {
            // GPS satellites may lack signals, so their place comes from the code: satellite 3
            // with the signals 0, 2 and 5 fills places 0, 1 and 3 and leaves 2 empty. In the other
            // systems each satellite has the same signals, and counting is enough.
            const int place = system == 0 ? POS_UTI_GetIndexForFrequency(0, signal) : next++;
            // A strength of 0 stands for a signal that is not received.
            entry.rover[place] = satellite.tracked ? strengthOf(satellite, place) : 0;
            entry.reference[place] = isAtStation ? strengthOf(satellite, place) : 0;
        }
    }
    return RC_OK;
}

int CommonStatusControllerC::getNumSatsVisible(std::uint8_t system) const
{
    // Counts what stands above the horizon, even if it is not tracked.
    return countSatellites(system, [](const auto& satellite) { return satellite.elevation > 0; });
}

int CommonStatusControllerC::getNumSatsTracked(std::uint8_t system, std::uint8_t group, bool) const
{
    // The group is compared with the signal codes of signalsOf(), not with places. The last
    // parameter has no influence.
    return countSatellites(
        system, [&](const auto& satellite) { return satellite.tracked && hasSignal(satellite, group); });
}

int CommonStatusControllerC::getNumSatsUsedFreqGroup(std::uint8_t system, std::uint8_t group) const
{
    return countSatellites(
        system, [&](const auto& satellite) { return satellite.used && hasSignal(satellite, group); });
}

std::uint8_t CommonStatusControllerC::getOnlineFlags() const { return network().isOnline(); }

long CommonStatusControllerC::getNetPortStatus(int port, BSS::NET::PortStatus& status) const
{
    // Milliseconds of a day.
    constexpr double DAY = 86'400'000;
    const auto device =
        CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection()->getNetPortDevice(
            unsigned(port));
    // This has to come before the settings are read by port: a port without a connected device
    // leaves here.
    if (!device || !device->isConnected())
        return CPI::RC_NA;
    CCF::NetConfigC settings;
    settings.get();
    // Ports are counted from 1, the settings from 0.
    const CCF::NetPortConfigT& own = settings.ports[port - 1];
    status = {};
    // A server reports the port it listens on, any other mode the port of the remote side.
    status.socketPort = own.mode == CCF::NetPortConfigT::MODE_SERVER ? own.serverPort : own.port;
    // A host that is given by its name has this address.
    const std::string host = own.mode == CCF::NetPortConfigT::MODE_CLIENT ? own.dnsName : "";
    // Only digits and dots count as an address. The host stays empty in any mode but client, and
    // then the fixed address is reported too.
    const bool isAddress = !host.empty() && host.find_first_not_of("0123456789.") == std::string::npos;
    UTL::UnicodeToAscii(isAddress ? StringC(host) : L"192.0.2.1", status.aszRemoteIPAdresses[0]);
    // How long the connection lasts is told as a date.
    const auto& devices = SIM::InstrumentC::Instance().devices();
    // The duration is divided into days: a connection of 43,200,000 ms, or 12 hours, becomes 0.5.
    status.connectionTime = BSS::TIM::ModJulC(double(devices.connectedFor(device->getName())) / DAY);
    return RC_OK;
}

long CommonStatusControllerC::getPPPStatus(BSS::NET::PPPStatusT* status) const
{
    // While offline, the caller's status is not even cleared.
    if (!network().isOnline())
        return CPI::RC_NA;
    *status = {};
    status->start = network().start();
    CCF::SerialNetConfigC internet;
    internet.get();
    constexpr std::array<std::uint8_t, 4> GIVEN_BY_NETWORK = {198, 51, 100, 7};
    // The first item alone decides. Without any item the address counts as given by the network.
    const bool isFixed = !internet.items.empty() && !internet.items.front().dynamicAddress;
    // The cast keeps the four bytes in memory in the order in which they are written above,
    // whatever the byte order of the processor.
    status->ownAddress =
        isFixed ? internet.items.front().ipAddress : std::bit_cast<std::uint32_t>(GIVEN_BY_NETWORK);
    return RC_OK;
}

// This and the following functions return pointers to subjects owned elsewhere: clients attach to
// them but must not delete them.
SubjectC* CommonStatusControllerC::getPositionTypeSubject() { return &receiver().subjects.positionType; }

SubjectC* CommonStatusControllerC::getUserPositionSubject() { return &receiver().subjects.userPosition; }

// News about corrections come from the corrections object, not from the receiver's own subjects.
SubjectC* CommonStatusControllerC::getRtmeSubject() { return &receiver().corrections().subjects.rtme; }

SubjectC* CommonStatusControllerC::getTrackingModeSubject() { return &receiver().subjects.trackingMode; }

SubjectC* CommonStatusControllerC::getVisibleSatsSubject() { return &receiver().subjects.visibleSats; }

SubjectC* CommonStatusControllerC::getTrackedSatsSubject() { return &receiver().subjects.trackedSats; }

SubjectC* CommonStatusControllerC::getUsedSatsSubject() { return &receiver().subjects.usedSats; }

SubjectC* CommonStatusControllerC::getGlonassSubject() { return &receiver().subjects.glonass; }

SubjectC* CommonStatusControllerC::getStaticFlagSubject() { return &receiver().subjects.staticFlag; }

SubjectC* CommonStatusControllerC::getOnlineSubject() { return &network().subjects.online; }

// Texts bring their own subject along, as do the messages and the transformation sets of the
// corrections further down.
SubjectC* CommonStatusControllerC::getAsciiInputSubject() { return receiver().texts.subject(); }

SubjectC* CommonStatusControllerC::getRefStationDataSubject()
{
    return &receiver().corrections().subjects.refStationData;
}

// Gives the present state; getDopLimitSubject() is the matching subject for observers.
bool CommonStatusControllerC::isDopLimitExceeded() const { return receiver().isDopLimitExceeded(); }

SubjectC* CommonStatusControllerC::getDopLimitSubject() { return &receiver().subjects.dopLimit; }

SubjectC* CommonStatusControllerC::getLoLSubject() { return &receiver().subjects.lossOfLock; }

SubjectC* CommonStatusControllerC::getBadRefPosSubject() { return &receiver().subjects.badRefPos; }

SubjectC* CommonStatusControllerC::getBadRefOutPosSubject() { return &receiver().subjects.badRefOutPos; }

SubjectC* CommonStatusControllerC::getRtkInfoMsgSubject()
{
    return receiver().corrections().messages.subject();
}

SubjectC* CommonStatusControllerC::getCmrHaventaMsgCheckSubject() { return &receiver().subjects.cmrMsgCheck; }

SubjectC* CommonStatusControllerC::getRefLinkDownSubject()
{
    return &receiver().corrections().subjects.refLinkDown;
}

SubjectC* CommonStatusControllerC::getMEConnStatusSubject()
{
    return &receiver().subjects.measEngineConnection;
}

SubjectC* CommonStatusControllerC::getRtcm3TrafoMsgSubject()
{
    return receiver().corrections().transformationSets.subject();
}

}  // namespace CSC
