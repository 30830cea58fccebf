#pragma once

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_CodeOf.h"

#include "ODM/UsedIds.h"

#include <set>

namespace FWK {

// All this is about lines and areas of the measurement job, where no other one is given.

std::vector<GMP::VertexC> VerticesOf(const ODM::DbFeatureC& feature);
/** Null, too, when the codelist has lost the code, as that of a damaged job may have. */
ODM::DbCodeInstanceRefC CodeAt(const GMP::VertexC& vertex, const ODM::DbDatabaseC* job = MeasJob());

/** Points at which lines or areas meet, or one of them passes twice, by unique id. */
std::set<unsigned long> Junctions(const std::vector<ODM::FeaturePointsC>& features);

/** Finds the code by which a line or area is known where it has none itself: that of its last point whose
 * code draws, as a tree may be a corner, too; else that of its last point with a code. Junctions come after
 * all other points, since their code may be that of another line. */
ODM::DbCodeInstanceRefC StringOf(const ODM::DbFeatureRefC& feature,
                                 const std::set<unsigned long>& junctions = {},
                                 const ODM::DbDatabaseC* job = MeasJob());
/** StringOf with the junctions of the job. Null when no point has a code. */
ODM::DbCodeInstanceRefC CodeOfPoints(const ODM::DbFeatureRefC& feature);

}  // namespace FWK
