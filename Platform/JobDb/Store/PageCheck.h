#pragma once

#include <sqlite3.h>

namespace ODM {

/** Pages of our files have this size, and end with so many bytes of checksum. */
inline constexpr int PAGE_SIZE = 4096;
inline constexpr int CHECKSUM_SIZE = 8;

/**
 * The name under which SQLite opens files with checked pages: a page that is not as it was written is an
 * error when it is read, never a wrong coordinate.
 */
const char* CheckedPages();

/** The page at this place of a file is as it was written. */
bool IsAsWritten(const void* page, sqlite3_int64 offset);

}  // namespace ODM
