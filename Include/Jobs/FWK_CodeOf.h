#pragma once

#include "ODM/Codes.h"
#include "ODM/Features.h"
#include "ODM/Points.h"

#include <vector>

namespace FWK {

// The code that somebody has; null when they have none. All measurements of a point share the code of its id.

ODM::DbCodeInstanceRefC CodeOf(const ODM::DbAbstractPointRefC& point);
ODM::DbCodeInstanceRefC CodeOf(const ODM::DbTechnicalPointRefC& point);
ODM::DbCodeInstanceRefC CodeOf(const ODM::DbFeatureRefC& feature);
ODM::DbCodeInstanceRefC CodeOf(const ODM::DbFreeCodeRefC& freeCode);

/** Its attributes. */
std::vector<ODM::DbCodeAttributeInstanceRefC> ValuesOf(const ODM::DbCodeInstanceC& code);
/** With its attributes. Null is ignored. */
void DeleteCode(ODM::DbCodeInstanceRefC code);
/** For who deletes points of an id or moves them to another one, in the same transaction: the code of the id
 * goes with the last of them. */
void EndCodeWithoutPoints(const ODM::DbAbstractPointRefC& name, const ODM::DbDatabaseC* job);

}  // namespace FWK
