#pragma once

#include "ODM/Codes.h"
#include "ODM/Features.h"
#include "ODM/Points.h"

#include <vector>

namespace FWK {

// The code of a point, line, area or free code; null when it has none. All measurements of a point share the
// code of its id.

ODM::DbCodeInstanceRefC CodeOf(const ODM::DbAbstractPointRefC& point);
ODM::DbCodeInstanceRefC CodeOf(const ODM::DbTechnicalPointRefC& point);
ODM::DbCodeInstanceRefC CodeOf(const ODM::DbFeatureRefC& feature);
ODM::DbCodeInstanceRefC CodeOf(const ODM::DbFreeCodeRefC& freeCode);

/** The attributes of the code, with their values. */
std::vector<ODM::DbCodeAttributeInstanceRefC> ValuesOf(const ODM::DbCodeInstanceC& code);
/** Deletes the code with its attributes. Null is ignored. */
void DeleteCode(ODM::DbCodeInstanceRefC code);

// All points of an id share one code, but the job notes which point has brought it. So when a point was
// stored under the id of another one by mistake, each has its own code again once the id is corrected or the
// point is deleted. All of these functions but SharesCode and HasLostCode need a transaction.

/** To be called once a point is stored with its code. hadCode: the id had a code before. hasBrought: the
 * point came with one. */
void NoteWhoseCode(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job, bool hadCode,
                   bool hasBrought);
/** To be called when the point has replaced the code of its id, or the values of that code. They are gone for
 * good: when the point is deleted or gets another id, the user is told. */
void NoteReplacedCode(const ODM::DbTechnicalPointRefC& point);
/** Whether the code of the id is also that of this point. It is not when the point was there before that
 * code, or came without one. */
bool SharesCode(const ODM::DbTechnicalPointRefC& point);
/** Whether a later measurement of the id has replaced the code or the values of this point. */
bool HasLostCode(const ODM::DbTechnicalPointRefC& point);
/** To be called when the point gets another id or a new code: it no longer counts as one that came without a
 * code. */
void ForgetWhoseCode(const ODM::DbTechnicalPointRefC& point);
/** To be called when the user has given a corner, which had drawn its line, another code. */
void NoteCorrected(ODM::DbCodeInstanceRefC code);
bool WasCorrected(const ODM::DbCodeInstanceRefC& code);
/** To be called after points of an id were deleted, or got another id. Deletes the code of the former id when
 * no point is left there, or only points that were there before the code. Answers what it tells the user, for
 * pages that tell more afterwards; mostly empty. */
StringC EndCodeWithoutPoints(const ODM::DbAbstractPointRefC& name, const ODM::DbDatabaseC* job);

}  // namespace FWK
