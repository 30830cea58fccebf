#pragma once

#include "Stage.h"

namespace GUI {

/** The first definition of the key from the page outwards; null when nobody defines it. */
const FunctionKeyEventI::KeyC* definitionOf(const ViewC& view, FncKeys key);

/** F6 turns the pages where nobody defines it. */
bool turnsPages(const ViewC& view);

/** The text behind SHIFT+F1; empty where the key has another meaning, and in the editions without help. */
StringC helpOf(const ViewC& view);

StringC titleOf(const ViewC& view);

}  // namespace GUI
