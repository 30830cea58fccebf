#pragma once

#include "ODM/Features.h"

namespace FWK {

/** Deletes a line or area with its code and its results. False after an error, of which the user was told:
 * the line or area is then as it was, and still open if it was open. */
bool DeleteFeature(ODM::DbFeatureRefC feature, const ODM::DbDatabaseC* job);

/** The name of a value that the line or area has in files, such as its name, from the code of this point
 * alone; empty when there is none. Needs a transaction. */
StringC ValueLostWith(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& feature,
                      const ODM::DbDatabaseC* job);

/** Whoever has measured a moved point again may want to delete its former place, and deletes the present one.
 * Tells where the id goes without this measurement; empty when it stays, or practically so. Needs a
 * transaction. */
StringC WayWithout(const ODM::DbTechnicalPointRefC& point, const StringC& pointId,
                   const ODM::DbDatabaseC* job);

}  // namespace FWK
