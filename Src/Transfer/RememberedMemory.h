#pragma once

#include "BSS_Files.h"

namespace FWK {

/** What a page remembers after work with the memory shown. While the one chosen earlier is not there, the
 * other only stands in for it. */
inline int MemoryToRemember(int shown, int chosen)
{
    return BSS::HAL::MemDeviceControllerC().isAvailable(chosen) ? shown : chosen;
}

}  // namespace FWK
