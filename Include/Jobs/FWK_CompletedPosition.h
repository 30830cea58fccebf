#pragma once

#include "ODM/Points.h"
#include "SDI_Position.h"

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

/** A control height without a place of its own, marked by its subclass. */
bool FollowsItsPoint(const SDI::PositionC& position);

/** It lies where its point was measured, also when that is done anew; but not under a total station by what
 * was measured since. Leaves other points as they are. Needs a transaction. */
void LetHeightFollow(const ODM::DbTechnicalPointRefC& control, const ODM::DbDatabaseC* job);

/** All of them, in another coordinate system. The user is told of errors. */
void LetHeightsFollow(const ODM::DbDatabaseC* job);

}  // namespace FWK
