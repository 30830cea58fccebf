#pragma once

#include "ODM/Codes.h"
#include "ODM/Features.h"
#include "ODM/Points.h"

namespace FWK {

// The code that somebody has; null when he has none. All measurements of a point share the code of its id.

ODM::DbCodeInstanceRefC CodeOf(const ODM::DbAbstractPointRefC& point);
ODM::DbCodeInstanceRefC CodeOf(const ODM::DbTechnicalPointRefC& point);
ODM::DbCodeInstanceRefC CodeOf(const ODM::DbFeatureRefC& feature);
ODM::DbCodeInstanceRefC CodeOf(const ODM::DbFreeCodeRefC& freeCode);

}  // namespace FWK
