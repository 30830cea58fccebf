#pragma once

#include "StringC.h"

namespace GUI {

/** Shows a text on a page of its own that scrolls. Returns when the user goes back to where they were. */
void ShowHelp(const StringC& title, const StringC& text);

}  // namespace GUI
