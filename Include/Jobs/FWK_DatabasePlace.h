#pragma once

#include "ODM/Database.h"

#include <functional>
#include <map>

namespace FWK {

/** The answer of FindDatabasePlace. */
struct DatabasePlaceT {
    /** Without extension; empty when the folder cannot be read. */
    std::string file;
    /** The folder has a database of the same name, which is replaced. */
    bool isTaken = false;
    /** Nothing of the database that is to be copied can be read. */
    bool isNothing = false;
};

/**
 * Finds the file name under which a job or codelist from another folder is copied into this one. Users know
 * it by its name: so it replaces the one with the same name, and stands beside all others, under its own file
 * name if that is free. A damaged one replaces nothing. What a loss of power has interrupted in the folder is
 * cleared up as well.
 */
DatabasePlaceT FindDatabasePlace(const std::string& folder, const std::string& source,
                                 const std::string& file);

/** The file of a database. */
std::string PathOfDatabase(const std::string& folder, const std::string& file);

/** The name by which the user knows a job or codelist; the file name when it cannot be read. */
StringC NameOfDatabase(const std::string& folder, const std::string& file);
/** The names of all that lie in the folder, by their files. */
std::map<std::string, StringC> NamesOfDatabases(const std::string& folder);

/** Compares file names of databases, or folders: capitals make no difference. */
bool IsSameDatabase(const std::string& first, const std::string& second);

/**
 * Makes a database and lets `fill` work on it by the description. Until that returns true no list shows the
 * database; then it gets its name. False leaves nothing behind, and the description without a name.
 */
bool CreateWholeDatabase(ODM::DbConnectionC& connection, ODM::DbDatabaseInfoC& info, const std::string& name,
                         const std::function<bool()>& fill);

}  // namespace FWK
