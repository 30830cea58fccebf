#pragma once

#include <cairo.h>

#include "GUI_Screen.h"
#include "Status.h"

/** Paints the screen of the instrument, 320 by 240 units, sharp at any scale of the target. */
void paintScreen(cairo_t* target, const GUI::ScreenT& screen, const StatusT& status);

/** A number for reading: its thousands are parted by thin blanks. Other texts stay as they are. */
StringC partThousands(const StringC& text);
