#pragma once

#include "ODM/Points.h"
#include "ODM/TotalStation.h"

namespace FWK {

/**
 * How the total station stands in the job, after a restart as well: the setup stored last, whoever made it.
 * Null without one, and when its station was deleted.
 */
ODM::DbOptoInstrumentSetupRefC SetupInForce(const ODM::DbDatabaseC* job);

}  // namespace FWK
