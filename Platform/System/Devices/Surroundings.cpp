/*
 * Simulates how the devices around an instrument connect: dialling, staying linked, hanging up and
 * Bluetooth links. connect posts a delayed call that settles the link and, when it is up, starts
 * watch, which posts itself again until the partner in the settings changes. State per device
 * lives in m_mStates, whose next field holds the handle of the call that is pending for it. Link
 * changes pass through setLink, so the instrument's online state follows them. The queries at the
 * end look up the device on a port in the current settings.
 */
#include "SIM_Devices.h"

#include "CCF_Configurator.h"
#include "CCF_Gateways.h"
#include "CCF_Items.h"
#include "CCF_Phones.h"
#include "CCF_Radios.h"
#include "CMN_Accessor.h"
#include "SIM_Corrections.h"
#include "SIM_Instrument.h"
#include "SIM_Network.h"
#include "UTL_Clock.h"

#include <algorithm>

namespace SIM {

namespace {

constexpr int DIALLING_TIME = 4000;
constexpr int WATCHING_TIME = 1000;

CCF::ITF::DeviceProxyPtrT DeviceNamed(const StringC& name)
{
    return CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection()->findByName(name);
}

/** Whom the device connects with by the settings, and how; empty while nothing uses its port. A link ends
 * when this text changes. */
std::string PartnerOf(const StringC& name)
{
    const auto device = DeviceNamed(name);
    const unsigned int port = device ? device->getPortNum() : CCF::ITF::NO_PORT;
    if (port == CCF::ITF::NO_PORT || !CMN::CommonSystemAccessorC::getCommonConfigurator()->IsPortUsed(port))
        return {};
    if (const auto* phone = dynamic_cast<const CCF::ITF::PhoneProxyC*>(device.ptr()))
        return (phone->isGprsMode() ? L"internet " + phone->getApn() : phone->getStationName()).ToNarrow();
    const auto* const net = dynamic_cast<const CCF::ITF::NetPortDeviceProxyC*>(device.ptr());
    if (!net)
        return "reference";
    CCF::NetConfigC network;
    network.get();
    // Network ports count from 1 and the array from 0, so port 1 reads ports[0].
    const CCF::NetPortConfigT& host = network.ports[net->getNetPort() - 1];
    CCF::NtripConfigC casters;
    casters.get();
    const CCF::NtripConfigItemC& access = casters[std::uint8_t(port)];
    // A server on port 2101 gives "server 2101"; a client of host "caster" with address 0 gives
    // "caster 0:2101". With a caster, mountpoint, user and password follow on lines of their own,
    // so changing one of them also ends the link.
    std::string partner =
        host.mode == CCF::NetPortConfigT::MODE_SERVER
            ? "server " + std::to_string(host.serverPort)
            : host.dnsName + (" " + std::to_string(host.ipAddress)) + ":" + std::to_string(host.port);
    if (access.casterType != CCF::NtripConfigItemC::CASTER_NONE)
        for (const char* part : {access.mountpoint, access.userId, access.password})
            partner += std::string("\n") + part;
    return partner;
}

bool IsInternet(const StringC& name)
{
    const auto device = DeviceNamed(name);
    const auto* const phone = dynamic_cast<const CCF::ITF::PhoneProxyC*>(device.ptr());
    return dynamic_cast<const CCF::ITF::NetPortDeviceProxyC*>(device.ptr()) || (phone && phone->isGprsMode());
}

CCF::ITF::DeviceProxyPtrT DeviceOn(unsigned int port)
{
    CCF::PortDeviceConfigC ports;
    ports.get();
    return ports.getDeviceOnPort(port);
}

}  // namespace

DevicesC::~DevicesC()
{
    // The posted calls hold this object's pointer and must not run once it is gone.
    UTL::CallQueueC::Cancel(m_ulNextLook);
    for (const auto& [device, state] : m_mStates)
        UTL::CallQueueC::Cancel(state.next);
}

void DevicesC::unplug(const StringC& device)
{
    disconnect(device);
    m_mStates[device].plugged = false;
}

bool DevicesC::isPlugged(const StringC& device) const
{
    const auto found = m_mStates.find(device);
    // A device without an entry counts as plugged in; reading creates no entry.
    return found == m_mStates.end() || found->second.plugged;
}

DevicesC::LinkT DevicesC::link(const StringC& device) const
{
    const auto found = m_mStates.find(device);
    return found == m_mStates.end() ? LINK_READY : found->second.link;
}

void DevicesC::connect(const StringC& device, std::function<void(LinkT)> done)
{
    StateT& state = m_mStates[device];
    // Dialling again replaces the pending dial or watch. If connect runs at tick 1000 and again at
    // 3000, the call due at 5000 is dropped with its done, and only the one at 7000 reports.
    UTL::CallQueueC::Cancel(state.next);
    state.link = LINK_COMING;
    // Taken when dialling begins, so a change of settings while dialling is noticed by the first
    // watch.
    state.partner = PartnerOf(device);
    state.next = UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + DIALLING_TIME, [this, device, done] {
        // The network counts as it is when dialling ends, not when it began. The link is set
        // before done runs, so that done finds the new state.
        setLink(device, network ? LINK_UP : LINK_DOWN);
        m_mStates[device].connected = UTL::ClockC::Ticks();
        if (network)
            watch(device);
        done(link(device));
    });
}

long long DevicesC::connectedFor(const StringC& device) const
{
    const auto found = m_mStates.find(device);
    // link gives LINK_UP only for a device that has an entry, so found is valid where it is used.
    return link(device) == LINK_UP ? UTL::ClockC::Ticks() - found->second.connected : 0;
}

void DevicesC::watch(const StringC& device)
{
    StateT& state = m_mStates[device];
    state.next = UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + WATCHING_TIME, [this, device, &state] {
        const CCF::ITF::DeviceProxyPtrT proxy = DeviceNamed(device);
        // The next look is posted only while the partner stays the same, so watching stops along
        // with the link.
        if (PartnerOf(device) == state.partner)
            watch(device);
        else if (auto* const connection = dynamic_cast<CCF::ITF::CnnctDevProxyC*>(proxy.ptr()))
            connection->disconnect();
        else
            disconnect(device);
    });
}

void DevicesC::watchBluetooth()
{
    // The handle is renewed at each round, so the destructor can cancel whichever look is pending.
    m_ulNextLook = UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + WATCHING_TIME, [this] {
        reportBluetooth();
        watchBluetooth();
    });
}

/** A Bluetooth link comes up by itself when something uses its port. It is reported each second, for those
 * who begin to listen later. */
void DevicesC::reportBluetooth()
{
    constexpr unsigned short BLUETOOTH = 256;
    constexpr unsigned long LINK_LOST = 6;
    CCF::CommonConfiguratorC& configurator = *CMN::CommonSystemAccessorC::getCommonConfigurator();
    CCF::ITF::CommonInterfControllerC& ports = *configurator.getInterfController();
    for (const CCF::ITF::PortListElementC& each : ports.getPortList()) {
        const unsigned int port = each.port;
        // The event number carries the port: port 3 is reported as 259.
        const auto event = static_cast<unsigned short>(BLUETOOTH + port);
        if (each.bluetooth && configurator.IsPortUsed(port) && isOpen(port)) {
            m_aLinked.insert(port);
            ports.getPhoneStatusSubject()->notify(event, LINK_UP);
        } else if (m_aLinked.erase(port)) {
            ports.getPhoneStatusSubject()->notify(event, LINK_LOST);
        }
    }
}

/** The instrument is online as long as something connects it with the internet. */
void DevicesC::setLink(const StringC& device, LinkT link)
{
    // Stored first, because the search below counts this device too. When one of two internet
    // links ends, the other keeps the instrument online.
    m_mStates[device].link = link;
    InstrumentC::Instance().network().setOnline(std::ranges::any_of(
        m_mStates, [](const auto& each) { return each.second.link == LINK_UP && IsInternet(each.first); }));
}

void DevicesC::disconnect(const StringC& device)
{
    // This also stops a dial under way, whose done is then not called. A device without an entry
    // gets one here and reads as down instead of ready.
    UTL::CallQueueC::Cancel(m_mStates[device].next);
    setLink(device, LINK_DOWN);
}

bool DevicesC::isOpen(unsigned int port) const
{
    const CCF::ITF::DeviceProxyPtrT device = DeviceOn(port);
    return device && device->isConnected();
}

bool DevicesC::carries(unsigned int port, const ReferenceStationT& station) const
{
    const CCF::ITF::DeviceProxyPtrT device = DeviceOn(port);
    const auto* const radio = dynamic_cast<const CCF::ITF::RadioProxyC*>(device.ptr());
    short channel = 0;
    return device && device->isConnected() &&
           (!radio || (radio->getChannel(channel) == RC_OK && (channel == station.channel || channel == 0)));
}

bool DevicesC::reachesInternet(unsigned int port) const
{
    const CCF::ITF::DeviceProxyPtrT device = DeviceOn(port);
    // Only the kind of device and its mode count here, not whether it is connected.
    return device && IsInternet(device->getName());
}

}  // namespace SIM
