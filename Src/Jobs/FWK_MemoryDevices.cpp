#include "Jobs/FWK_MemoryDevices.h"

#include "CMN_Accessor.h"
#include "Tokens/common.h"

#include <bit>

namespace FWK {

int NumberOf(AppSystemInfoC::eDevicesT device)
{
    const auto bit = static_cast<unsigned>(device);
    return bit <= AppSystemInfoC::MEM_Application && std::has_single_bit(bit) ? std::countr_zero(bit)
                                                                              : BSS::HAL::MEM_NONE;
}

StringC NameOf(AppSystemInfoC::eDevicesT device)
{
    switch (device) {
    case AppSystemInfoC::MEM_Internal:
        return StringC(0, THE_INTERNAL_MEMORY_TOK);
    case AppSystemInfoC::MEM_Card:
        return StringC(0, THE_CARD_TOK);
    case AppSystemInfoC::MEM_System:
        return StringC(0, THE_SYSTEM_MEMORY_TOK);
    default:
        return {};
    }
}

}  // namespace FWK
