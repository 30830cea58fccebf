#pragma once

#include "ODM/Features.h"

namespace FWK {

/** A line or area, with its code and its results. False after an error, of which the user was told: it is
 * then as it was, also open. */
bool DeleteFeature(ODM::DbFeatureRefC feature, const ODM::DbDatabaseC* job);

}  // namespace FWK
