#pragma once

#include "GUI_Desktop.h"
#include "Tokens/common.h"

namespace FWK {

/** Tells what a key has switched: most pages do not show it. */
inline void ShowToggled(bool stored, unsigned short text)
{
    constexpr unsigned long SECONDS = 4;
    GUI::DesktopC::Instance()->MessageShow(stored ? text : SETTINGS_NOT_STORED_TOK, 0, SECONDS);
}

}  // namespace FWK
