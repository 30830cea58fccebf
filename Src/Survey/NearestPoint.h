#pragma once

#include "ODM/Database.h"
#include "SDI_Position.h"

namespace GPM {

struct NearestPointT {
    /** The id of the point; empty when there is none. */
    StringC id;
    /** Horizontal, in metres. */
    double distance = 0;
};

/**
 * The point nearest to the position among those that the filter of data management passes. Points in WGS84
 * and in the local grid count alike. Throws errors of the database.
 */
NearestPointT FindNearestPoint(const ODM::DbDatabaseC* job, const SDI::PositionC& position);

/** The same within some 5 m, without auto points: quick also where all points of a large job lie far away. */
NearestPointT FindPointBeside(const ODM::DbDatabaseC* job, const SDI::PositionC& position);

/** The same, whatever the user has filtered out to look at his data. */
NearestPointT FindAnyPointBeside(const ODM::DbDatabaseC* job, const SDI::PositionC& position);

}  // namespace GPM
