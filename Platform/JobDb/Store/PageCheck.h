#pragma once

#include <sqlite3.h>

namespace ODM {

/** The size of a page in our files, and of the checksum at its end, in bytes. */
inline constexpr int PAGE_SIZE = 4096;
inline constexpr int CHECKSUM_SIZE = 8;

/** The name of the file access with which SQLite checks every page: a page that is not as it was written is
 * an error when it is read, never a wrong coordinate. */
const char* CheckedPages();

/** True when the page, which stands at this offset in its file, is as it was written. */
bool IsAsWritten(const void* page, sqlite3_int64 offset);

}  // namespace ODM
