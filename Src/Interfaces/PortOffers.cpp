#include "PortOffers.h"

#include "Framework/FWK_Sensor.h"
#include "Interfaces/FWK_EditPortDeviceCtrl.h"

#include "CPI_Properties.h"

#include <algorithm>

namespace FWK {

using CCF::ITF::PortListElementC;
using CPI::HasProperty;

namespace {

using enum EditPortDeviceCtrlC::InterfaceT;

/** Pages of add-on applications. */
enum AddOnInterfaceT : unsigned short {
    IFC_NMEA_OUTPUT = 2126,
    IFC_REMOTE_CONTROL = 2128,
    IFC_TOTAL_STATION_OUTPUT = 2213,
    IFC_TOTAL_STATION_INPUT = 2218
};

/** A role that is not among those of this instrument's ports. */
constexpr int ROLE_INTERNAL = 1;

/** The port can do what the page needs, on an instrument with two sensor modes in GNSS mode. */
bool suitsGnssMode(const PortListElementC& port, int interface)
{
    const bool ordinary = port.kind == PortListElementC::ORDINARY;
    switch (interface) {
    case IFC_ASCII_INPUT:
    case IFC_REMOTE_CONTROL:
        return port.role == PortListElementC::USB ||
               (ordinary &&
                (port.role == PortListElementC::NO_ROLE || port.role == PortListElementC::BLUETOOTH_BRIDGE));
    case IFC_EXPORT_JOB:
        return port.role == PortListElementC::USB || (ordinary && port.role == PortListElementC::NO_ROLE);
    case IFC_ROVER:
    case IFC_REFERENCE:
        return port.kind != PortListElementC::HALO;
    case IFC_HALO:
        return port.kind == PortListElementC::HALO || port.role == PortListElementC::BLUETOOTH_BRIDGE;
    default:
        return port.role != ROLE_INTERNAL && ordinary;
    }
}

/** The same in total-station mode. */
bool suitsTotalStationMode(const PortListElementC& port, int interface)
{
    switch (interface) {
    case IFC_EXPORT_JOB:
    case IFC_ROVER:
    case IFC_TOTAL_STATION_OUTPUT:
    case IFC_TOTAL_STATION_INPUT:
        return true;
    case IFC_INTERNET:
        return port.role != ROLE_INTERNAL;
    case IFC_HALO:
        return port.role == PortListElementC::BLUETOOTH_BRIDGE || port.kind == PortListElementC::HALO;
    default:
        return false;
    }
}

/** On the small GNSS instrument the number of the port decides, too. */
bool suitsSmallInstrument(const PortListElementC& port, int interface)
{
    if (port.kind == PortListElementC::NETWORK)
        return interface == IFC_ROVER;
    switch (port.displayNumber) {
    case 0:
        return interface == IFC_REFERENCE || interface == IFC_INTERNET || interface == IFC_ROVER;
    case 1:
        return interface == IFC_REFERENCE || interface == IFC_NMEA_OUTPUT;
    case 5:
        return interface == IFC_NMEA_OUTPUT ||
               (HasProperty(CPI::PROP_REDUCED_PORT_KEYS) &&
                (interface == IFC_REFERENCE || interface == IFC_INTERNET || interface == IFC_ROVER));
    default:
        return false;
    }
}

bool suits(const PortListElementC& port, int interface)
{
    const bool network = port.kind == PortListElementC::NETWORK;
    const int number = port.displayNumber;
    if (HasProperty(CPI::PROP_TWO_SENSOR_MODES)) {
        const bool few = HasProperty(CPI::PROP_NO_INSTRUMENT_SELECTION);
        const bool offered =
            !few || (network ? interface == IFC_ROVER
                             : port.kind == PortListElementC::ORDINARY && number >= 1 && number <= 3);
        return offered &&
               (IsTotalStation() ? suitsTotalStationMode(port, interface) : suitsGnssMode(port, interface));
    }
    if (HasProperty(CPI::PROP_REDUCED_GNSS)) {
        if (HasProperty(CPI::PROP_SECOND_BRAND))
            return network ? interface == IFC_ROVER : number == 1 || number == 5;
        return suitsSmallInstrument(port, interface);
    }
    return network || (number >= 1 && number <= (IsTotalStation() ? 3 : 4));
}

unsigned long bitOf(PortListElementC::KindT kind)
{
    return kind == PortListElementC::NETWORK ? EditPortDeviceCtrlC::PORTS_NETWORK
           : kind == PortListElementC::HALO  ? EditPortDeviceCtrlC::PORTS_HALO
                                             : EditPortDeviceCtrlC::PORTS_ORDINARY;
}

}  // namespace

CCF::ITF::PortListC OfferedPorts(unsigned long kinds, unsigned short interface)
{
    CCF::ITF::PortListC offered;
    std::ranges::copy_if(
        DevicesModelC::GetPortList(), std::back_inserter(offered),
        [&](const PortListElementC& port) { return (kinds & bitOf(port.kind)) && suits(port, interface); });
    std::ranges::stable_partition(
        offered, [](const PortListElementC& port) { return port.kind != PortListElementC::NETWORK; });
    return offered;
}

}  // namespace FWK
