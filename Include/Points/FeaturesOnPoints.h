#pragma once

#include "ODM/Database.h"
#include "ODM/Points.h"

#include <map>

namespace FWK {

/** Points by unique id, each with the point that stands in its place from now on: itself when it has only
 * moved, null when none does. */
using SuccessorsT = std::map<unsigned long, ODM::DbTechnicalPointRefC>;

/** Notes that the successor takes the place of the point, and of those that the point has replaced. Null: no
 * point does. */
void Succeed(SuccessorsT& points, unsigned long point, const ODM::DbTechnicalPointRefC& successor);

/** Lists show one point for all that share an id: this one takes the place of the others. */
void SucceedByShown(SuccessorsT& points, const StringC& pointId, const ODM::DbDatabaseC* job);

/**
 * To be called by whoever moves, replaces or deletes points, once for all of them: lines, areas, setups and
 * the centre of the job's filter follow. Needs a transaction.
 */
void MoveFeatures(const SuccessorsT& points, ODM::DbDatabaseC* job);

/** A point was stored under this id, and lists may now show another one for it: lines, areas, setups and
 * filter follow. Needs a transaction. */
void RunThroughShown(const StringC& pointId, ODM::DbDatabaseC* job);

/** A measurement got another id, while others keep the former one: the corners that it had brought to lines
 * and areas go with it. Needs a transaction. */
void TakeCornersAlong(const ODM::DbTechnicalPointRefC& point, const StringC& formerId, ODM::DbDatabaseC* job);

/** To be called before a measurement is deleted. When it had got the id of a point elsewhere by mistake, the
 * corners to which it alone had come are taken out. Otherwise the lines would run to that other point. When a
 * later measurement elsewhere has put it right, areas keep only the first corner of the point. Needs a
 * transaction. */
void DeleteCornersOf(const ODM::DbTechnicalPointRefC& slip, ODM::DbDatabaseC* job);

/** A line or area has another id, or is deleted: then the new id is empty. The job's filter by that line or
 * area follows, or is switched off. Needs a transaction. */
void FollowFeatureId(const ODM::DbDatabaseC* job, const StringC& former, const StringC& id);

}  // namespace FWK
