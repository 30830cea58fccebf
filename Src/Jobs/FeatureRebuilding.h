#pragma once

#include "ODM/Fwd.h"

namespace FWK {

/**
 * Lays the lines and areas of a job through their points again. They keep the numbers of the coordinate
 * system in which they were stored, while their points follow the one in force. The user is told of errors.
 */
void RebuildFeatures(ODM::DbDatabaseC* job);

/**
 * The job has got another coordinate system, which is in force: control heights, lines and areas follow their
 * points. The user hears when the total station has to be set up again.
 */
void FollowSystem(ODM::DbDatabaseC* job);

}  // namespace FWK
