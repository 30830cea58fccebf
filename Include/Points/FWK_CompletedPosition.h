#pragma once

#include "ODM/Database.h"
#include "ODM/Points.h"
#include "SDI_Position.h"

#include <vector>

namespace FWK {

/**
 * Control coordinates for a point that is there already. What they do not say stays as the point has it: a
 * list of heights takes nobody's place away. A height that was measured belongs to the place where that was
 * done: new places take over only those of control points. The coordinate system of the job has to be in
 * force.
 */
SDI::PositionC CompletedPosition(const SDI::PositionC& position, const SDI::PositionC& present);

/** A height that could not be completed, as without a projection, would hide where the point lies. */
bool HidesPlace(const SDI::PositionC& completed, const SDI::PositionC& present);

/** A control height that came before its point was measured lies where that was done, also when it is
 * measured anew. The others of the id are given as they were stored. Needs a transaction. */
void LetHeightFollow(const ODM::DbTechnicalPointRefC& control,
                     const std::vector<ODM::DbTechnicalPointRefC>& others, const ODM::DbDatabaseC* job);

}  // namespace FWK
