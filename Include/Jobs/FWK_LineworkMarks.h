#pragma once

#include "Jobs/FWK_LineworkFlag.h"

#include "ODM/Features.h"
#include "ODM/Points.h"

namespace FWK {

/**
 * Marks the point with what it does to its lines and areas, in the words of the coding settings. Needs a
 * transaction.
 */
void MarkPoint(const ODM::DbTechnicalPointRefC& point, LineworkFlagT flag);

LineworkFlagT MarkOf(const ODM::DbTechnicalPointRefC& point);

/** Behind a point with this mark a spline goes on. */
constexpr bool IsInSpline(LineworkFlagT mark)
{
    return mark == LWF_BeginSpline || mark == LWF_ContinueSpline;
}
/** The line or area ends in a spline that the user has not ended. */
bool IsSplineOpen(const ODM::DbFeatureRefC& feature);

}  // namespace FWK
