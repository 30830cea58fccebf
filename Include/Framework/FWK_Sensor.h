#pragma once

#include "GUI_SubSystem.h"

namespace FWK {

/**
 * Which kind of instrument was started. A total station remains one while it works with its GNSS antenna;
 * CMD_ASK_GNSS_MODE answers whether it does that now.
 */
inline bool IsTotalStation() { return GUI::SubSystemC::GetPlatform() == GUI::SP_TPS; }
inline bool IsGnss() { return GUI::SubSystemC::GetPlatform() == GUI::SP_GPS; }

}  // namespace FWK
