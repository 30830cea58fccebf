#pragma once

#include "GUI_SubSystem.h"

namespace FWK {

/**
 * As what the instrument was started. A total station stays one while it works with its GNSS antenna: whether
 * it does, CMD_ASK_GNSS_MODE answers.
 */
inline bool IsTotalStation() { return GUI::SubSystemC::GetPlatform() == GUI::SP_TPS; }
inline bool IsGnss() { return GUI::SubSystemC::GetPlatform() == GUI::SP_GPS; }

}  // namespace FWK
