#pragma once

#include "Framework/FWK_Messages.h"

#include "Tokens/common.h"

namespace FWK {

/** Tells the user what a key has switched, as most pages do not show it; or that it could not be stored. */
inline void ShowToggled(bool stored, unsigned short text) { Tell(stored ? text : SETTINGS_NOT_STORED_TOK); }

}  // namespace FWK
