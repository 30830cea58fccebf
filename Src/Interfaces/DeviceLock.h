#pragma once

#include "Framework/FWK_SensorManager.h"

namespace FWK {

/** While the receiver works, the devices that bring its corrections stay as they are. */
inline bool AreDevicesLocked() { return SensorManagerC::IsActivated(GUI::SP_GPS); }

}  // namespace FWK
