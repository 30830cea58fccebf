#pragma once

#include "ODM/CoordinateSystem.h"

namespace FWK {

/** Names under which the instrument's own coordinate systems are stored, in every language. */
inline constexpr wchar_t SYSTEM_WGS84[] = L"WGS84";
inline constexpr wchar_t SYSTEM_NONE[] = L"<None>";

/** Stored name of the system that a job without one of its own has. */
StringC GetDefaultTrfSetName();

/** The coordinate system of a job, or the default one when it has none. Throws when its own is damaged. */
ODM::DbTransformationSetC SystemInJob(const ODM::DbDatabaseC* job);

/** The stored name of a system that a list shows by this text. */
StringC StoredSystemName(const StringC& shown);

/** The database's WGS84 ellipsoid; written when it is missing. Needs a transaction. */
ODM::DbEllipsoidRefC Wgs84Ellipsoid(ODM::DbDatabaseC* database);

/**
 * Opens the database of coordinate systems in a folder. Needs a transaction. A damaged file is kept under
 * another name, and a new one gets what can still be read of it. True then: the caller has to call
 * TellSystemsDamaged once the transaction has ended.
 */
bool OpenSystemsFile(ODM::DbDatabaseC& database, const std::string& folder);
void TellSystemsDamaged();

}  // namespace FWK
