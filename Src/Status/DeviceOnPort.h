#pragma once

#include "CCF_Devices.h"
#include "UTL_Log.h"

namespace FWK {

/** As the active set has it, or that of the proxy; null when the port is free. */
inline CCF::ITF::DeviceProxyPtrT DeviceOn(unsigned int port, const CCF::ConfigSetProxyPtrT& set = {})
{
    CCF::PortDeviceConfigC devices;
    UTL_CHECK(devices.get(set) == CPI::RC_OK);
    return devices.getDeviceOnPort(port);
}

}  // namespace FWK
