#pragma once

#include "Framework/FWK_Messages.h"

#include "Tokens/common.h"

namespace FWK {

/** Tells what a key has switched: most pages do not show it. */
inline void ShowToggled(bool stored, unsigned short text) { Tell(stored ? text : SETTINGS_NOT_STORED_TOK); }

}  // namespace FWK
