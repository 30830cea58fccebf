#pragma once

#include "SDI_Position.h"
#include "StringC.h"

namespace GPM {

/** The distance in the unit of the user. */
StringC DistanceText(double metres);

/** The quality of the position in the unit of the user, or what the position lacks. The kind is a CQ_ value
 * of PositionC, such as CQ_HEIGHT. */
StringC QualityText(const SDI::PositionC& position, int kind);

}  // namespace GPM
