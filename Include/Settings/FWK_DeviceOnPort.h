#pragma once

#include "CCF_Devices.h"
#include "UTL_Log.h"

namespace FWK {

/** The device on the port, in the active configuration set or in that of the proxy. Null when the port is
 * free. */
inline CCF::ITF::DeviceProxyPtrT DeviceOn(unsigned int port, const CCF::ConfigSetProxyPtrT& set = {})
{
    CCF::PortDeviceConfigC devices;
    UTL_CHECK(devices.get(set) == CPI::RC_OK);
    return devices.getDeviceOnPort(port);
}

}  // namespace FWK
