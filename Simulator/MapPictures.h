#pragma once

#include "Brush.h"

/** Paints a symbol of the map or one of the signs that lie on it; false for another picture. */
bool paintMapPicture(BrushC& brush, const PlaceT& place, int bitmap);
