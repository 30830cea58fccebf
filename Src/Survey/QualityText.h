#pragma once

#include "SDI_Position.h"
#include "StringC.h"

namespace GPM {

/** In the unit of the user. */
StringC DistanceText(double metres);

/** How good the position is, by its kind of quality, or what it lacks. */
StringC QualityText(const SDI::PositionC& position, int kind);

}  // namespace GPM
