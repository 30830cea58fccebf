#pragma once

#include "ODM/Database.h"
#include "ODM/Features.h"

namespace FWK {

/**
 * What is open for the user's next point, while he has opened any of it by hand. The job names it, so that he
 * can be asked about it after a start, too. LinesAreasManagerC notes it at once: the battery may be pulled at
 * any time. lastPoint is the unique id of his last point: when that came later, as from an instrument that
 * notes nothing, none waits.
 */
std::vector<ODM::DbFeatureRefC> GetOpenedByHand(const ODM::DbDatabaseC* job, unsigned long lastPoint);
/** By unique id. A job that takes no more data stays as it is, and the user is not told: he only opens a
 * line. */
void NoteOpenedByHand(const std::vector<unsigned long>& features, ODM::DbDatabaseC* job);

}  // namespace FWK
