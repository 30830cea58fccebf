#pragma once

#include "ODM/CoordinateSystem.h"
#include "ODM/Database.h"

/** Records that the instrument brings. Each of them replaces a record of the same name. */
namespace FWK {

// False after an error, of which the user was told.
bool AddBuiltInEllipsoids(ODM::DbDatabaseC* database);
/** Also adds the ellipsoids that these projections need. */
bool AddNationalProjections(ODM::DbDatabaseC* database);
bool AddStatePlaneProjections(ODM::DbDatabaseC* database);

/** Name of the ellipsoid on which a national projection stands; null when the user chooses. */
const wchar_t* EllipsoidOfProjection(const ODM::DbProjectionC* projection);
/** Adds the ellipsoid of this name unless the database has it. */
void AddEllipsoidOfProjection(ODM::DbDatabaseC* database, const wchar_t* name);

}  // namespace FWK
