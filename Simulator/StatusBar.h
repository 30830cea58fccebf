#pragma once

#include <optional>

#include "Brush.h"
#include "GUI_Desktop.h"
#include "Status.h"

void paintStatusBar(BrushC& brush, const GUI::ScreenT& screen, const StatusT& status);

/** The status icon at a place of the screen. */
std::optional<Icons> statusIconAt(const GUI::ScreenT& screen, short x, short y);

/** Brings a touch of the screen to the instrument. */
void touchScreen(short x, short y);
