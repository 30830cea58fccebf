#pragma once

#include "Framework/FWK_Messages.h"

namespace FWK {

/** Shows the message that something could not be written to a memory device, or deleted there. Adds the
 * reason when the device is the cause: it is missing, full or protected. */
void ShowNotWritten(MsgDefC message, int device);

}  // namespace FWK
