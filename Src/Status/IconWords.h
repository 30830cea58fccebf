#pragma once

#include "GUI_Desktop.h"

/** What the checks of the status icons share. */
namespace FWK {

inline unsigned long WordOf(Icons icon) { return GUI::DesktopC::Instance()->IconStatusGet(icon); }

inline void Write(Icons icon, unsigned long word) { GUI::DesktopC::Instance()->IconStatusSet(icon, word); }

/** Changes the bits of the mask. */
inline void WriteBits(Icons icon, unsigned long mask, unsigned long bits)
{
    Write(icon, (WordOf(icon) & ~mask) | bits);
}

}  // namespace FWK
