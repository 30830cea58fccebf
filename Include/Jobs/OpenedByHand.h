#pragma once

#include "ODM/Database.h"
#include "ODM/Features.h"

namespace FWK {

/**
 * The lines and areas that the user has opened by hand for his next point. The job names them, so that he can
 * be asked about them after a start, too. LinesAreasManagerC notes them at once: the battery may be pulled at
 * any time. lastPoint is the unique id of his last point: when that came later, as from an instrument that
 * notes nothing, none waits.
 */
std::vector<ODM::DbFeatureRefC> GetOpenedByHand(const ODM::DbDatabaseC* job, unsigned long lastPoint);
/** By unique id. A job that takes no more data stays as it is, and the user is not told: he only opens a
 * line. */
void NoteOpenedByHand(const std::vector<unsigned long>& features, ODM::DbDatabaseC* job);

}  // namespace FWK
