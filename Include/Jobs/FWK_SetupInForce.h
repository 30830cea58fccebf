#pragma once

#include "ODM/Points.h"
#include "ODM/TotalStation.h"

namespace FWK {

/**
 * How the total station stands in the job, after a restart as well: the setup stored last, whoever made it.
 * Null without one, and when its station was deleted.
 */
ODM::DbOptoInstrumentSetupRefC SetupInForce(const ODM::DbDatabaseC* job);

/** From which the point was measured; null without one. */
ODM::DbOptoInstrumentSetupRefC SetupOf(const ODM::DbTechnicalPointRefC& point);

/** From the setup, or after it. */
bool IsMeasuredSince(const ODM::DbOptoInstrumentSetupC& setup, const ODM::DbTechnicalPointRefC& point);

/**
 * What a total station stands on or aims at, also when the receiver gave it: in the grid, and above the sea
 * as far as the geoid model reaches. Throws CVT::ErrorC without a way into the grid.
 */
SDI::PositionC PlaceInGrid(const SDI::PositionC& position);
/** The same; without a way into the grid all that is measured from there has latitude and longitude, too. */
SDI::PositionC PlaceOfSetup(const SDI::PositionC& position);

}  // namespace FWK
