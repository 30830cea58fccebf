#pragma once

#include "Jobs/FWK_CodeOf.h"

#include "ODM/UsedIds.h"

#include <set>

namespace FWK {

// Of lines and areas in the measurement job.

std::vector<GMP::VertexC> VerticesOf(const ODM::DbFeatureC& feature);
ODM::DbCodeInstanceRefC CodeAt(const GMP::VertexC& vertex);

/** Points to which lines and areas come more than once, by unique id. */
std::set<unsigned long> Junctions(const std::vector<ODM::FeaturePointsC>& features);

/** Of its last point that draws: a tree that was measured again may be a corner, too. Without one, of the
 * last point that has a code. Junctions count after all others: they may have the code of another line. */
ODM::DbCodeInstanceRefC StringOf(const ODM::DbFeatureRefC& feature,
                                 const std::set<unsigned long>& junctions = {});
/** By which code of its points a line or area is known; null when none has one. */
ODM::DbCodeInstanceRefC CodeOfPoints(const ODM::DbFeatureRefC& feature);

}  // namespace FWK
