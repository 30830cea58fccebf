#pragma once

#include "Brush.h"
#include "GUI_Screen.h"

/** Paints the recorded commands of a drawing into its frame. */
void paintDrawing(BrushC& brush, const GUI::ScreenT::DrawingT& drawing);
