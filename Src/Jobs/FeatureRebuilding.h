#pragma once

#include "ODM/Fwd.h"
#include "SDI_Position.h"

#include <vector>

namespace FWK {

/**
 * Lays the lines and areas of a job through their points again. After a change of the coordinate system they
 * still have the coordinates of the former one, while their points follow the one in force. The user is told
 * of errors.
 */
void RebuildFeatures(ODM::DbDatabaseC* job);

/** Where the total station stands in the job, and its backsight, in the coordinate system in force. Empty
 * without a setup. */
using SetupPlacesT = std::vector<SDI::PositionC>;
SetupPlacesT PlacesOfSetup(const ODM::DbDatabaseC* job);

/**
 * To be called when another coordinate system of the job is in force: control heights, lines and areas follow
 * their points. The user is told to set up the total station again when its station or backsight has other
 * coordinates than before.
 */
void FollowSystem(ODM::DbDatabaseC* job, const SetupPlacesT& before);

}  // namespace FWK
