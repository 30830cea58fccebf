/*
 * Translates the device bits of AppSystemInfoC into the device numbers of the HAL, chooses a
 * device that is available, and claims or releases card and internal memory together.
 */
#include "Jobs/FWK_MemoryDevices.h"

#include "CMN_Accessor.h"
#include "Tokens/Jobs.h"

#include <bit>

namespace FWK {

// The number is the position of the single bit, so 4 gives 2. Zero, combined bits and values above
// MEM_Application give MEM_NONE.
int NumberOf(AppSystemInfoC::eDevicesT device)
{
    const auto bit = static_cast<unsigned>(device);
    return bit <= AppSystemInfoC::MEM_Application && std::has_single_bit(bit) ? std::countr_zero(bit)
                                                                              : BSS::HAL::MEM_NONE;
}

StringC InBrackets(AppSystemInfoC::eDevicesT device)
{
    return {0, device == AppSystemInfoC::MEM_Internal ? ON_INTERNAL_MEMORY_TOK : ON_CARD_TOK};
}

// The card is replaced by internal memory and any other device by the card. MEM_None comes back if
// the substitute is not available either.
AppSystemInfoC::eDevicesT UsableDevice(AppSystemInfoC::eDevicesT device)
{
    const unsigned available = AppSystemInfoC::GetAvailableDevices();
    if (!(available & device))
        device = device == AppSystemInfoC::MEM_Card ? AppSystemInfoC::MEM_Internal : AppSystemInfoC::MEM_Card;
    return available & device ? device : AppSystemInfoC::MEM_None;
}

void ClaimDevices(bool claim)
{
    auto* devices = MemoryDevices();
    for (const int device : {BSS::HAL::MEM_CARD, BSS::HAL::MEM_INTERNAL})
        if (devices)
            claim ? devices->claimDeviceAccess(device) : devices->releaseDeviceAccess(device);
}

}  // namespace FWK
