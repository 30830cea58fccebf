#pragma once

#include <string>

#include "ODM/Database.h"
#include "Store/Sqlite.h"

/**
 * A database is one SQLite file. `application_id` says that it is ours, `user_version` which edition of the
 * tables it has. Each class of objects has a table of its own, by its Columns; the table `meta` holds the
 * random number that tells the file from any other, and the next unique id. Every page ends with a checksum:
 * other programs may read our files, but what they write counts as damage.
 */
namespace ODM {

/** The job's record is the first object of its file. */
inline constexpr unsigned JOB_ID = 1;

/** The number that files of this edition carry. Every change of the tables adds one, and a step in
 * Schema.cpp. */
inline constexpr int SCHEMA_VERSION = 1;

/** What a record takes in a file, roughly: enough to see whether a device has room. */
inline constexpr unsigned long BYTES_OF_RECORD = 512;

/** Makes a database at the path, whole or not at all. Without a job record it is one of coordinate systems.
 */
void CreateSchema(const std::string& hostPath, const DbJobC* job);
/** Throws for a newer database, for a damaged one and for what is none of ours. Answers its version. */
int CheckSchema(SqliteC& database);
/** Takes the steps from an older version, all or none. */
void UpgradeSchema(SqliteC& database, int version);

}  // namespace ODM
