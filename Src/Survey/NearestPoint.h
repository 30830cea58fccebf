#pragma once

#include "ODM/Database.h"
#include "SDI_Position.h"

namespace GPM {

/**
 * Id of the point nearest to the position among those that the filter of data management passes; empty when
 * there is none. Points in WGS84 and in the local grid count alike. Throws errors of the database.
 */
StringC FindNearestPointId(const ODM::DbDatabaseC* job, const SDI::PositionC& position);

}  // namespace GPM
