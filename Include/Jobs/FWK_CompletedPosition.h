#pragma once

#include "ODM/Points.h"
#include "SDI_Position.h"

namespace FWK {

/**
 * Completes control coordinates for a point that exists already. What they lack is taken from its present
 * position: so a list of heights leaves each point in its place. A new place without a height gets only the
 * height of a control point, as a measured height belongs to the place where it was measured. The coordinate
 * system of the job has to be in force.
 */
SDI::PositionC CompletedPosition(const SDI::PositionC& position, const SDI::PositionC& present);

/** Whether the completed position is still only a height, while the point has a place: stored, it would hide
 * where the point lies. That happens when there is no projection. */
bool HidesPlace(const SDI::PositionC& completed, const SDI::PositionC& present);

/** Whether this is a control height without a place of its own: it has none, or one that was taken from a
 * measurement, as its subclass says. */
bool FollowsItsPoint(const SDI::PositionC& position);

/** Puts such a control height where its point was measured, also when that is done anew. What a total station
 * measured since it stood on that very point does not count. Other points stay as they are. Needs a
 * transaction. */
void LetHeightFollow(const ODM::DbTechnicalPointRefC& control, const ODM::DbDatabaseC* job);

/** LetHeightFollow for all points of the job, once another coordinate system is in force. The user is told of
 * errors. */
void LetHeightsFollow(const ODM::DbDatabaseC* job);

}  // namespace FWK
