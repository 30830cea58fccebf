#pragma once

#include "Framework/FWK_Messages.h"

#include "BSS_Hardware.h"
#include "StringC.h"

#include <optional>

namespace FWK {

/** Null when the system has none. */
BSS::HAL::MemDeviceControllerC* MemoryDevices();

/** Not a byte is left: less than 0 percent, at which a little still is. */
inline constexpr int NOTHING_FREE = -1;

/** Free percentage of a memory device by its number in the system; none when the device is not there. */
std::optional<int> FreePercentOf(int device);

/** Small instruments have one memory: what serves them as card is built in. */
bool IsInternalMemory(int device);
/** By its number in the system, as lists and titles show it. */
unsigned short NameTokOfDevice(int device);
StringC NameOfDevice(int device);
StringC NameOfDeviceInSentence(int device);

/** Notes in the instrument's log how little is left; the message tells it to the user. */
MsgDefC SpaceWarning(int device, int percent);
/** Shows it. */
void WarnOfSpace(int device, int percent);

}  // namespace FWK
