/*
 * Builds the list of ports that an instrument has from its edition and answers questions about
 * single ports. The controller calls portsOf() once, in its constructor; an edition without a
 * branch of its own gets the plain list of four ports. The three network ports are put behind the
 * edition's own ports in each case.
 */
#include "CCF_Ports.h"

#include "SIM_Devices.h"
#include "SIM_Instrument.h"

#include <algorithm>

namespace CCF::ITF {

namespace {

/** The text with the name of a port is this number plus the port's. */
constexpr std::uint16_t NAME_TOKENS = 20000;

PortListElementC ordinary(std::uint8_t port, bool bluetooth = false,
                          PortListElementC::RoleT role = PortListElementC::NO_ROLE)
{
    return {port, PortListElementC::ORDINARY, port, bluetooth, role, std::uint16_t(NAME_TOKENS + port)};
}

PortListElementC network(std::uint8_t number)
{
    // The number counts from one: 1 gives NET_PORT_1 and 3 gives NET_PORT_1 + 2. The text token is
    // built from the port, not from this number.
    const auto port = std::uint8_t(NET_PORT_1 + number - 1);
    return {port,  PortListElementC::NETWORK, number,
            false, PortListElementC::NO_ROLE, std::uint16_t(NAME_TOKENS + port)};
}

PortListC portsOf(SIM::EditionT edition)
{
    PortListC ports;
    if (edition == SIM::EDITION_TOTAL_STATION) {
        PortListElementC halo = ordinary(4);
        halo.kind = PortListElementC::HALO;
        ports = {ordinary(1), ordinary(2, true, PortListElementC::BLUETOOTH_BRIDGE),
                 ordinary(3, true, PortListElementC::BLUETOOTH_BRIDGE), halo,
                 ordinary(5, false, PortListElementC::USB)};
    } else if (edition == SIM::EDITION_SMALL_GNSS || edition == SIM::EDITION_SECOND_BRAND) {
        PortListElementC clipOn = ordinary(4);
        // The pages know by this number which port to offer.
        clipOn.displayNumber = edition == SIM::EDITION_SMALL_GNSS ? 0 : 5;
        ports = {ordinary(1), clipOn, ordinary(5, true)};
    } else if (edition == SIM::EDITION_REDUCED_TOTAL_STATION) {
        ports = {ordinary(1), ordinary(2), ordinary(3, true)};
    } else {
        ports = {ordinary(1), ordinary(2), ordinary(3, true), ordinary(4)};
    }
    for (const std::uint8_t number : {1, 2, 3})
        ports.push_back(network(number));
    return ports;
}

}  // namespace

// Entry i of m_aInfos is made from entry i of m_aPorts, and getPortInfo() counts on that. Members
// are initialised in the order in which the class declares them, so m_aPorts has to stand before
// m_aInfos there.
CommonInterfControllerC::CommonInterfControllerC()
    : m_aPorts(portsOf(SIM::InstrumentC::Instance().edition())), m_aInfos(m_aPorts.begin(), m_aPorts.end())
{
}

const PortInfoC* CommonInterfControllerC::getPortInfo(unsigned int port) const
{
    // A port that this edition lacks gives null, so callers have to check.
    const auto found = std::ranges::find(m_aPorts, port, &PortListElementC::port);
    return found != m_aPorts.end() ? &m_aInfos[std::size_t(found - m_aPorts.begin())] : nullptr;
}

void PortInfoC::searchBluetoothDevices(std::vector<BSS::HAL::DevNameAddressPairT>& found) const
{
    found = SIM::InstrumentC::Instance().devices().bluetooth;
}

}  // namespace CCF::ITF
