#pragma once

#include "Framework/FWK_Messages.h"

namespace FWK {

/** Shows that something was not written to a memory device or deleted there, and adds why, as far as that
 * lies with the device. */
void ShowNotWritten(MsgDefC message, int device);

}  // namespace FWK
