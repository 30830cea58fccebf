#pragma once

#include "SDI_Position.h"

namespace FWK {

/**
 * Whether somebody went from one place to the other. Between two measurements of one who stands still there
 * is always a centimetre, or a metre without corrections: a way is clearly longer than both are uncertain.
 * The kind of quality says whether heights count.
 */
bool IsWay(const SDI::PositionC& from, const SDI::PositionC& to, SDI::PositionC::CQKindT kind);

}  // namespace FWK
