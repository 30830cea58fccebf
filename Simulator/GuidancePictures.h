#pragma once

#include "Brush.h"

/** Pictures of the guidance to a point. False for a number that is none of them. */
bool paintGuidancePicture(BrushC& brush, const PlaceT& place, int bitmap);
