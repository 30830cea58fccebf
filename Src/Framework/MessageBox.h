#pragma once

#include "Framework/FWK_Messages.h"

namespace FWK {

/** As ShowMessageAutoClose, in a box that the caller can end. */
unsigned long ShowIn(GUI::MessageDialogC& box, const MsgDefC& message, short seconds, unsigned long result);

}  // namespace FWK
