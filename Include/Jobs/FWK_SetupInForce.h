#pragma once

#include "ODM/Points.h"
#include "ODM/TotalStation.h"

namespace FWK {

/**
 * The setup with which the total station works in the job, also after a restart: the one stored last, whoever
 * made it. Null without one, and when its station was deleted.
 */
ODM::DbOptoInstrumentSetupRefC SetupInForce(const ODM::DbDatabaseC* job);

/** The setup from which the point was measured; null without one. */
ODM::DbOptoInstrumentSetupRefC SetupOf(const ODM::DbTechnicalPointRefC& point);

/** Whether a survey has made the setup by itself: then nobody knows where its station lies. Setups of
 * programs have a method or a backsight. False when the setup is null. */
bool IsMadeBySurvey(const ODM::DbOptoInstrumentSetupRefC& setup);

/** The total station has stood on the point, or aimed at it as its backsight. */
bool IsOfSetup(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job);

/** Whether the point was measured from this setup, or after the setup was made. */
bool IsMeasuredSince(const ODM::DbOptoInstrumentSetupC& setup, const ODM::DbTechnicalPointRefC& point);

/** The id of the station from which the point was measured, when the total station was carried on from there
 * without a setup: then nobody knows how that station lies to the one of this later setup. Setups of programs
 * have a method or a backsight, and fit: empty. So it is for points of a receiver, and when setup is null. */
StringC StationThatDoesNotFit(const ODM::DbOptoInstrumentSetupRefC& setup,
                              const ODM::DbTechnicalPointRefC& point);

/**
 * The position of a station or backsight in the grid, with its height above the sea as far as the geoid model
 * reaches. It may have been measured with GNSS. Throws CVT::ErrorC when it cannot be converted into the grid.
 */
SDI::PositionC PlaceInGrid(const SDI::PositionC& position);
/** As PlaceInGrid, but a position that cannot be converted stays as it is: then all that is measured from
 * there has latitude and longitude, too. */
SDI::PositionC PlaceOfSetup(const SDI::PositionC& position);

}  // namespace FWK
