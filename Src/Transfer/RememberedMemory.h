#pragma once

#include "BSS_Files.h"

namespace FWK {

/** Which memory a page remembers after a transfer. While the memory chosen earlier is not there, the one
 * shown only stands in for it: then the earlier choice stays. */
inline int MemoryToRemember(int shown, int chosen)
{
    return BSS::HAL::MemDeviceControllerC().isAvailable(chosen) ? shown : chosen;
}

}  // namespace FWK
