#pragma once

#include <optional>
#include <string>

#include "ODM/Database.h"

namespace ODM {

/** How many records of a damaged database cannot be read any more, as far as anybody can tell. */
struct LossC {
    /** True when more points than these may be lost: no index is left that would name them all. */
    bool isLeast = false;
    unsigned long points = 0;
    unsigned long others = 0;
};

// Paths are those of the instrument.

/** True when a page of the database is not as it was written. Reads the whole file. */
bool IsDamaged(const std::string& path);

/**
 * Makes a sound database of the records that can be read in a damaged one; the damaged file stays as it is.
 * Answers what is lost. Without a readable record makes no database and answers nothing. The kind is used
 * when the record of the job, which tells it, is lost. Throws when the new database cannot be written.
 */
std::optional<LossC> Salvage(const std::string& damaged, const std::string& path, DbJobC::KindT kind);

}  // namespace ODM
