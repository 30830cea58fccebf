#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

#include "BSS_Hardware.h"

namespace FWK {

/** Null when the system has none. */
BSS::HAL::MemDeviceControllerC* MemoryDevices();

/** Number of the device in the system library. */
int NumberOf(AppSystemInfoC::eDevicesT device);

/** As it stands in a sentence. */
StringC NameOf(AppSystemInfoC::eDevicesT device);

}  // namespace FWK
