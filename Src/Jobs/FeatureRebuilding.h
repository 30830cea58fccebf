#pragma once

#include "ODM/Fwd.h"
#include "SDI_Position.h"

#include <vector>

namespace FWK {

/**
 * Lays the lines and areas of a job through their points again. They keep the numbers of the coordinate
 * system in which they were stored, while their points follow the one in force. The user is told of errors.
 */
void RebuildFeatures(ODM::DbDatabaseC* job);

/** Where the total station stands in the job and what it took its direction from, in the system in force. */
using SetupPlacesT = std::vector<SDI::PositionC>;
SetupPlacesT PlacesOfSetup(const ODM::DbDatabaseC* job);

/**
 * The job has got another coordinate system, which is in force: control heights, lines and areas follow their
 * points. The user hears when the total station has to be set up again, because it had other places before.
 */
void FollowSystem(ODM::DbDatabaseC* job, const SetupPlacesT& before);

}  // namespace FWK
