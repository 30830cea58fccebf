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

// A code goes with the measurement that brought it: after a slip in the id that is another point's, and each
// has its own again once the slip is corrected or deleted. In the transaction of the caller.

/** For who has stored a point with its code: whether its id had a code before, and whether the point came
 * with one. */
void NoteWhoseCode(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job, bool hadCode,
                   bool hasBrought);
/** False for a point that was there before the code of its id, or came without one. */
bool SharesCode(const ODM::DbTechnicalPointRefC& point);
/** For who moves the point to another id, or gives it a code. */
void ForgetWhoseCode(const ODM::DbTechnicalPointRefC& point);
/** For who has deleted points of an id or moved them to another one: its code goes with the last of them, and
 * when only those are left that were there before it came. */
void EndCodeWithoutPoints(const ODM::DbAbstractPointRefC& name, const ODM::DbDatabaseC* job);

}  // namespace FWK
