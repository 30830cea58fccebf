#pragma once

#include <optional>
#include <string>

#include "ODM/Database.h"

namespace ODM {

/** How many records of a damaged database cannot be read any more, as far as anybody can tell. */
struct LossC {
    unsigned long points = 0;
    unsigned long others = 0;
};

// Paths are those of the instrument.

/** A page of the database is not as it was written. Reads all of it. */
bool IsDamaged(const std::string& path);

/**
 * Makes a sound database of what a damaged one still holds. The damaged one is only read. Nothing is made
 * when there is nothing to read. The kind counts when the record that tells it is lost. Throws when the new
 * one cannot be written.
 */
std::optional<LossC> Salvage(const std::string& damaged, const std::string& path, DbJobC::KindT kind);

}  // namespace ODM
