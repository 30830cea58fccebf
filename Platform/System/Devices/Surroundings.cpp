#include "SIM_Devices.h"

#include "CCF_Gateways.h"
#include "CCF_Phones.h"
#include "CCF_Radios.h"
#include "SIM_Corrections.h"
#include "UTL_Clock.h"

namespace SIM {

namespace {

constexpr int DIALLING_TIME = 4000;

CCF::ITF::DeviceProxyPtrT DeviceOn(unsigned int port)
{
    CCF::PortDeviceConfigC ports;
    ports.get();
    return ports.getDeviceOnPort(port);
}

}  // namespace

DevicesC::~DevicesC()
{
    for (const auto& [device, state] : m_mStates)
        UTL::CallQueueC::Cancel(state.dialling);
}

void DevicesC::unplug(const StringC& device)
{
    disconnect(device);
    m_mStates[device].plugged = false;
}

bool DevicesC::isPlugged(const StringC& device) const
{
    const auto found = m_mStates.find(device);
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
    UTL::CallQueueC::Cancel(state.dialling);
    state.link = LINK_COMING;
    state.dialling = UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + DIALLING_TIME, [this, &state, done] {
        state.link = network ? LINK_UP : LINK_DOWN;
        done(state.link);
    });
}

void DevicesC::disconnect(const StringC& device)
{
    StateT& state = m_mStates[device];
    UTL::CallQueueC::Cancel(state.dialling);
    state.link = LINK_DOWN;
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

}  // namespace SIM
