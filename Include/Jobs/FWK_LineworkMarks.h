#pragma once

#include "Jobs/FWK_LineworkFlag.h"

#include "ODM/Points.h"

namespace FWK {

/**
 * Marks the point with what it does to its lines and areas, in the words of the coding settings. Needs a
 * transaction.
 */
void MarkPoint(const ODM::DbTechnicalPointRefC& point, LineworkFlagT flag);

LineworkFlagT MarkOf(const ODM::DbTechnicalPointRefC& point);

}  // namespace FWK
