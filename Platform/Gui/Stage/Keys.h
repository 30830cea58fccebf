#pragma once

#include "Stage.h"

namespace GUI {

/** The definition of the key that counts: the first one from the widget in focus outwards. Null when nobody
 * defines the key. */
const FunctionKeyEventI::KeyC* definitionOf(const ViewC& view, FncKeys key);

/** Whether F6 turns the pages behind tabs: it does so where nobody defines the key. */
bool turnsPages(const ViewC& view);

/** The text behind SHIFT+F1; empty where the key has another meaning, and in the editions without help. */
StringC helpOf(const ViewC& view);

StringC titleOf(const ViewC& view);

}  // namespace GUI
