/*
 * Measures how full a memory device is, names the device for the user, and builds the warning
 * about missing space. The readings come through MemoryDevices, which reaches the controller over
 * the common hardware controller. WarnOfSpace expects a percentage as FreePercentOf returns it,
 * since SpaceWarning picks between the full and the low message by comparing with NOTHING_FREE.
 */
#include "Framework/FWK_MemorySpace.h"

#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"

#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "Tokens/common.h"

namespace FWK {

std::optional<int> FreePercentOf(int device)
{
    auto* devices = MemoryDevices();
    std::uint64_t total = 0;
    std::uint64_t free = 0;
    // A total of zero is rejected too, which keeps the division below defined.
    if (!devices || devices->getSpace64(device, total) != RC_OK ||
        devices->getAvailableSpace64(device, free) != RC_OK || total == 0)
        return std::nullopt;
    // Cut to whole percent: 5 free of 1000 is 0.5 and gives 0, while exactly nothing free gives
    // NOTHING_FREE.
    return free == 0 ? NOTHING_FREE : int(100.0 * double(free) / double(total));
}

// A card counts as internal memory where the property says so, hence the naming functions ask this
// before they compare with MEM_CARD.
bool IsInternalMemory(int device)
{
    return device == BSS::HAL::MEM_INTERNAL ||
           (device == BSS::HAL::MEM_CARD && CPI::HasProperty(CPI::PROP_CARD_IS_INTERNAL_MEMORY));
}

unsigned short NameTokOfDevice(int device)
{
    return IsInternalMemory(device)       ? L_LIST_INTERNAL_MEMORY_TOK
           : device == BSS::HAL::MEM_CARD ? L_LIST_PC_CARD_TOK
                                          : SYSTEM_MEMORY_TOK;
}

StringC NameOfDevice(int device) { return {0, NameTokOfDevice(device)}; }

StringC NameOfDeviceInSentence(int device)
{
    return {0, IsInternalMemory(device)       ? THE_INTERNAL_MEMORY_TOK
               : device == BSS::HAL::MEM_CARD ? THE_CARD_TOK
                                              : THE_SYSTEM_MEMORY_TOK};
}

MsgDefC SpaceWarning(int device, int percent)
{
    const StringC name = NameOfDevice(device);
    StringC note;
    if (percent == NOTHING_FREE)
        note.Format("%s is full.You will not be able to store any data to this %s.", name, name);
    else
        note.Format("The %s has only %d%% of storage space available.", name, percent);
    LogMessage(note.ToNarrow().c_str());
    const StringC shown = NameOfDeviceInSentence(device);
    return percent == NOTHING_FREE ? MsgDefC(MSG_MEMORY_FULL, 0, shown)
                                   : MsgDefC(MSG_MEMORY_LOW, 0, shown, percent);
}

void WarnOfSpace(int device, int percent) { ShowMessage(SpaceWarning(device, percent)); }

// Null when there is no hardware controller, so callers test the result.
BSS::HAL::MemDeviceControllerC* MemoryDevices()
{
    auto* hardware = CMN::CommonSystemAccessorC::getCommonHWController();
    return hardware ? hardware->getMemDeviceController() : nullptr;
}

}  // namespace FWK
