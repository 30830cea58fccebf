#pragma once

#include "GMP_Geometry.h"
#include "ODM/Database.h"
#include "SDI_Position.h"
#include "StringC.h"

namespace FWK {

/** How far two positions lie apart, such as "21 m". Empty unless these are clearly two places. */
StringC WayBetween(const SDI::PositionC& from, const SDI::PositionC& to);

/** Where the point that lists show lies for somebody who is here. A control point that was measured has two
 * places: its list may be some metres off, and the measurement may be wrong. The nearer one counts. */
SDI::PositionC PlaceNear(const SDI::PositionC& here, const ODM::DbTechnicalPointRefC& shown,
                         const ODM::DbDatabaseC* job);

/** Whether a line jumps to its next corner: the way there is much longer than the longest between two corners
 * before it. */
bool IsJump(double way, double longest);

/** How far the place lies from the nearest part of the path, in the unit of both. Infinite without any. */
double WayTo(const GMP::PathT& path, double x, double y);

}  // namespace FWK
