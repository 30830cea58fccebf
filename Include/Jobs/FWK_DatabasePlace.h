#pragma once

#include "ODM/Database.h"

#include <functional>
#include <map>

namespace FWK {

struct DatabasePlaceT {
    /** Without extension; empty when the folder cannot be read. */
    std::string file;
    /** The one there has the same name and gives way. */
    bool isTaken = false;
    /** What comes holds nothing that could be read. */
    bool isNothing = false;
};

/**
 * Where a job or codelist that comes from another folder goes: users know it by its name, so it takes the
 * place of the one with that name, and stands beside all others, under its own file name if that is free. One
 * that cannot be read to its end replaces none. What a loss of power has interrupted in the folder is settled
 * then.
 */
DatabasePlaceT FindDatabasePlace(const std::string& folder, const std::string& source,
                                 const std::string& file);

/** The file of a database. */
std::string PathOfDatabase(const std::string& folder, const std::string& file);

/** By which the user knows a job or codelist; that of the file when it cannot be read. */
StringC NameOfDatabase(const std::string& folder, const std::string& file);
/** The names of all that lie in the folder, by their files. */
std::map<std::string, StringC> NamesOfDatabases(const std::string& folder);

/** File names of databases, and folders: capitals make no difference. */
bool IsSameDatabase(const std::string& first, const std::string& second);

/**
 * Makes a database that no list shows while fill works on it by the description: only when that returns true,
 * it gets its name. False leaves nothing behind and the description without a name.
 */
bool CreateWholeDatabase(ODM::DbConnectionC& connection, ODM::DbDatabaseInfoC& info, const std::string& name,
                         const std::function<bool()>& fill);

}  // namespace FWK
