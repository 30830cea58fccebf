#pragma once

#include "Framework/FWK_Messages.h"

#include "BSS_Hardware.h"
#include "StringC.h"

#include <optional>

namespace FWK {

/** The controller of all memory devices; null when the system has none. */
BSS::HAL::MemDeviceControllerC* MemoryDevices();

/** What FreePercentOf answers when not a byte is free. At 0 percent there is still a little. */
inline constexpr int NOTHING_FREE = -1;

/** Free percentage of a memory device by its number in the system; none when the device is not there. */
std::optional<int> FreePercentOf(int device);

/** Small instruments have one memory: what serves them as card is built in. */
bool IsInternalMemory(int device);
/** Names of the memory device with this number, as lists and titles show them. */
unsigned short NameTokOfDevice(int device);
StringC NameOfDevice(int device);
StringC NameOfDeviceInSentence(int device);

/** The message that tells the user how little space is free. Also writes that into the instrument's log. */
MsgDefC SpaceWarning(int device, int percent);
/** Shows the message of SpaceWarning. */
void WarnOfSpace(int device, int percent);

}  // namespace FWK
