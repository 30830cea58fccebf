#include "Store/PageCheck.h"

#include <algorithm>
#include <cstdint>
#include <cstring>

#include "UTL_Files.h"

namespace ODM {

namespace {

/** SQLite's handle of an open database file. The handle of the system's own file access
 * lies in memory right behind it. */
struct CheckedFileC {
    sqlite3_file base;
    /** SQLite keeps this text as long as the file is open. */
    const char* path;

    sqlite3_file* real() { return reinterpret_cast<sqlite3_file*>(this + 1); }
};

/** SQLite shall not count its memory, which takes part of the time to open a file. It
 * must be told before it is used. */
const int s_withoutStatistics = sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);

sqlite3_vfs* s_poSystem = nullptr;

sqlite3_file* realOf(sqlite3_file* file) { return reinterpret_cast<CheckedFileC*>(file)->real(); }

bool isPage(int size, sqlite3_int64 offset) { return size == PAGE_SIZE && offset % PAGE_SIZE == 0; }

/** A checksum of two running sums, so that it changes when two words of the page change places. The offset
 * counts, too: a page in the wrong place is damage. */
std::uint64_t checksumOf(const unsigned char* page, sqlite3_int64 offset)
{
    std::uint64_t first = static_cast<std::uint64_t>(offset) + 1;
    std::uint64_t second = 0;
    for (int i = 0; i < PAGE_SIZE - CHECKSUM_SIZE; i += 8) {
        std::uint64_t word;
        std::memcpy(&word, page + i, sizeof word);
        first += word + (second << 7 | second >> 57);
        second += first;
    }
    return first ^ second;
}

int readPage(sqlite3_file* file, void* buffer, int size, sqlite3_int64 offset)
{
    const int result = realOf(file)->pMethods->xRead(realOf(file), buffer, size, offset);
    if (result != SQLITE_OK || !isPage(size, offset))
        return result;
    return IsAsWritten(buffer, offset) ? SQLITE_OK : SQLITE_CORRUPT;
}

/** Reports a memory device that is full or pulled out, as SQLite's result for a write up to `end`. */
int checkDevice(sqlite3_file* file, sqlite3_int64 end)
{
    sqlite3_int64 size = 0;
    if (const int result = realOf(file)->pMethods->xFileSize(realOf(file), &size))
        return result;
    const sqlite3_int64 growth = std::max<sqlite3_int64>(end - size, 0);
    switch (UTL::GetStorageState(reinterpret_cast<CheckedFileC*>(file)->path, growth)) {
    case UTL::STORAGE_FULL:
        return SQLITE_FULL;
    case UTL::STORAGE_GONE:
        return SQLITE_IOERR_WRITE;
    default:
        return SQLITE_OK;
    }
}

int writePage(sqlite3_file* file, const void* buffer, int size, sqlite3_int64 offset)
{
    if (const int result = checkDevice(file, offset + size))
        return result;
    if (!isPage(size, offset))
        return realOf(file)->pMethods->xWrite(realOf(file), buffer, size, offset);
    unsigned char page[PAGE_SIZE];
    std::memcpy(page, buffer, PAGE_SIZE);
    const std::uint64_t sum = checksumOf(page, offset);
    std::memcpy(page + PAGE_SIZE - CHECKSUM_SIZE, &sum, CHECKSUM_SIZE);
    return realOf(file)->pMethods->xWrite(realOf(file), page, size, offset);
}

/** Hands a call on to the system's own file access. */
template <auto method>
struct PassC;
template <class... Arguments, int (*sqlite3_io_methods::*method)(sqlite3_file*, Arguments...)>
struct PassC<method> {
    static int call(sqlite3_file* file, Arguments... arguments)
    {
        return (realOf(file)->pMethods->*method)(realOf(file), arguments...);
    }
};

// Version 1 has no memory maps and no shared memory: both would bypass the check of pages.
constexpr sqlite3_io_methods METHODS = {1,
                                        PassC<&sqlite3_io_methods::xClose>::call,
                                        readPage,
                                        writePage,
                                        PassC<&sqlite3_io_methods::xTruncate>::call,
                                        PassC<&sqlite3_io_methods::xSync>::call,
                                        PassC<&sqlite3_io_methods::xFileSize>::call,
                                        PassC<&sqlite3_io_methods::xLock>::call,
                                        PassC<&sqlite3_io_methods::xUnlock>::call,
                                        PassC<&sqlite3_io_methods::xCheckReservedLock>::call,
                                        PassC<&sqlite3_io_methods::xFileControl>::call,
                                        PassC<&sqlite3_io_methods::xSectorSize>::call,
                                        PassC<&sqlite3_io_methods::xDeviceCharacteristics>::call,
                                        nullptr,
                                        nullptr,
                                        nullptr,
                                        nullptr,
                                        nullptr,
                                        nullptr};

int openFile(sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* outFlags)
{
    // SQLite writes a common journal only for several files at once, which never happens here. A journal that
    // names one comes from outside, and SQLite would delete whatever file it names.
    if (flags & SQLITE_OPEN_SUPER_JOURNAL)
        return SQLITE_CANTOPEN;
    if (!(flags & SQLITE_OPEN_MAIN_DB))
        return s_poSystem->xOpen(s_poSystem, name, file, flags, outFlags);
    file->pMethods = nullptr;
    reinterpret_cast<CheckedFileC*>(file)->path = name;
    const int result = s_poSystem->xOpen(s_poSystem, name, realOf(file), flags, outFlags);
    if (realOf(file)->pMethods)
        file->pMethods = &METHODS;
    return result;
}

}  // namespace

bool IsAsWritten(const void* page, sqlite3_int64 offset)
{
    const auto* bytes = static_cast<const unsigned char*>(page);
    const std::uint64_t sum = checksumOf(bytes, offset);
    return std::memcmp(bytes + PAGE_SIZE - CHECKSUM_SIZE, &sum, CHECKSUM_SIZE) == 0;
}

const char* CheckedPages()
{
    static sqlite3_vfs s_checked = [] {
        s_poSystem = sqlite3_vfs_find(nullptr);
        sqlite3_vfs checked = *s_poSystem;
        checked.szOsFile += static_cast<int>(sizeof(CheckedFileC));
        checked.zName = "checked-pages";
        checked.xOpen = openFile;
        return checked;
    }();
    static const int s_registered = sqlite3_vfs_register(&s_checked, 0);
    return s_registered == SQLITE_OK ? s_checked.zName : nullptr;
}

}  // namespace ODM
