#pragma once

#include <optional>

#include "Brush.h"
#include "GUI_Desktop.h"
#include "Status.h"

void paintStatusBar(BrushC& brush, const GUI::ScreenT& screen, const StatusT& status);

/** The status icon at a place of the screen. */
std::optional<Icons> statusIconAt(const GUI::ScreenT& screen, short x, short y);

/** A finger goes down at one place of the screen and up at another. A touch screen that is switched off only
 * says so. */
void touchScreen(GUI::PointT from, GUI::PointT to);
