#pragma once

#include "SDI_Position.h"
#include "StringC.h"

namespace FWK {

/** How far two positions lie apart, such as "21 m". Empty unless these are clearly two places. */
StringC WayBetween(const SDI::PositionC& from, const SDI::PositionC& to);

}  // namespace FWK
