#pragma once

#include "ODM/Database.h"
#include "ODM/Points.h"

#include <map>

namespace FWK {

/** Points by unique id, each with the one that now stands in its place: itself when it has moved, null when
 * there is none. */
using SuccessorsT = std::map<unsigned long, ODM::DbTechnicalPointRefC>;

/** From now on the other one, or none, stands in the place of the point, and of those in whose place that
 * stood. */
void Succeed(SuccessorsT& points, unsigned long point, const ODM::DbTechnicalPointRefC& successor);

/** Of the points that share an id lists show one: in the end all others have given their place to it. */
void SucceedByShown(SuccessorsT& points, const StringC& pointId, const ODM::DbDatabaseC* job);

/**
 * Whoever moves, replaces or deletes points tells it here, once for all of them: what refers to them follows.
 * That are lines, areas, setups and the centre of the job's filter. Needs a transaction.
 */
void MoveFeatures(const SuccessorsT& points, ODM::DbDatabaseC* job);

/** The same for the points of one id, among which a new one is. */
void RunThroughShown(const StringC& pointId, ODM::DbDatabaseC* job);

/** A measurement has left the others of its former id: the corners that it had brought to lines and areas go
 * with it. Needs a transaction. */
void TakeCornersAlong(const ODM::DbTechnicalPointRefC& point, const StringC& formerId, ODM::DbDatabaseC* job);

/** Before a measurement is deleted: when it is of another place than those that had its id before, the
 * corners to which it alone had come go with it, and do not run to that point. Needs a transaction. */
void DeleteCornersOf(const ODM::DbTechnicalPointRefC& slip, ODM::DbDatabaseC* job);

/** The job's filter by a line or area follows its id, and ends with it: then the new one is empty. Needs a
 * transaction. */
void FollowFeatureId(const ODM::DbDatabaseC* job, const StringC& former, const StringC& id);

}  // namespace FWK
