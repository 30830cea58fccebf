#pragma once

#include "ODM/Database.h"
#include "ODM/Features.h"

namespace FWK {

// The marks of the points decide what becomes of the last segments of a line or area. Need a transaction.

/** Two straight ones become an arc when a curve through three points began with them. */
void Create3PtCurve(const ODM::DbFeatureRefC& feature, const ODM::DbDatabaseC* job);
/** The last one becomes a spline, or joins the one before it. */
void HandleSpline(const ODM::DbFeatureRefC& feature, const ODM::DbDatabaseC* job);

}  // namespace FWK
