#pragma once

#include "ODM/CoordinateSystem.h"
#include "ODM/Database.h"

/** Records that the instrument brings. Each replaces the one of its name, or is new. */
namespace FWK {

// False after an error, of which the user was told.
bool AddBuiltInEllipsoids(ODM::DbDatabaseC* database);
/** With the ellipsoids that they need. */
bool AddNationalProjections(ODM::DbDatabaseC* database);
bool AddStatePlaneProjections(ODM::DbDatabaseC* database);

/** Name of the ellipsoid on which a national projection stands; null when the user chooses. */
const wchar_t* EllipsoidOfProjection(const ODM::DbProjectionC* projection);
/** Unless it is there. */
void AddEllipsoidOfProjection(ODM::DbDatabaseC* database, const wchar_t* name);

}  // namespace FWK
