#pragma once

#include "Framework/FWK_MemorySpace.h"
#include "Jobs/FWK_AppSystemInfo.h"

namespace FWK {

/** Number of the device in the system library. */
int NumberOf(AppSystemInfoC::eDevicesT device);

/** As it stands in a sentence. */
StringC NameOf(AppSystemInfoC::eDevicesT device);

}  // namespace FWK
