#pragma once

#include "Jobs/FWK_LineworkFlag.h"

#include "ODM/Features.h"
#include "ODM/Points.h"

namespace FWK {

/**
 * Marks the point with what it does to its lines and areas, and with the sign that the coding settings have
 * for that. Needs a transaction.
 */
void MarkPoint(const ODM::DbTechnicalPointRefC& point, LineworkFlagT flag);

LineworkFlagT MarkOf(const ODM::DbTechnicalPointRefC& point);

/** The open lines and areas do not run to the point: the user has said so, or it lies elsewhere than its id
 * says. Needs a transaction. */
void NoteBesideLines(const ODM::DbTechnicalPointRefC& point, bool isBeside = true);
bool IsBesideLines(const ODM::DbTechnicalPointRefC& point);

/** The point was measured elsewhere than its id says, and is no corner of this line or area for that. Should
 * it turn out to be another point, it still gets its corner. Needs a transaction. */
void NoteSameCorner(const ODM::DbTechnicalPointRefC& measured, const ODM::DbFeatureC& feature);
bool IsSameCorner(const ODM::DbTechnicalPointRefC& measured, const ODM::DbFeatureC& feature);

/** Whether a line or area goes on with a curve or spline. The marks of its points do not tell: they may begin
 * those of other lines. */
struct BendingT {
    /** LWF_ThreePointCurve, LWF_BeginSpline or, straight on, LWF_Continue; none where nobody has noted it. */
    LineworkFlagT bend = LWF_Continue;
    /** The place of the corner where the curve or spline has begun. */
    int first = 0;
};
BendingT BendingOf(const ODM::DbFeatureC& feature);
/** Needs a transaction. */
void NoteBending(ODM::DbFeatureC& feature, const BendingT& bending);

/** The line or area ends in a spline that the user has not ended. */
bool IsSplineOpen(const ODM::DbFeatureRefC& feature);

}  // namespace FWK
