#pragma once

#include <string>

#include "ODM/Database.h"
#include "Store/Sqlite.h"

namespace ODM {

/** The job's record is the first object of its file. */
inline constexpr unsigned JOB_ID = 1;

/** The number that files of this edition carry. Every change of the tables adds one, and a step in
 * Schema.cpp. */
inline constexpr int SCHEMA_VERSION = 1;

/** Makes a database at the path, whole or not at all. Without a job record it is one of coordinate systems.
 */
void CreateSchema(const std::string& hostPath, const DbJobC* job);
/** Throws for a newer database, for a damaged one and for what is none of ours. Answers its version. */
int CheckSchema(Sqlite& database);
/** Takes the steps from an older version, all or none. */
void UpgradeSchema(Sqlite& database, int version);

}  // namespace ODM
