#pragma once

#include "CPI_Archive.h"

#include <tuple>

namespace FWK {

/** Reads the record into the values. False when there is no record, or it is damaged or of another version;
 * the values then stay as they are. */
template <class... Values>
bool ReadRecord(CPI::ArchiveC& record, unsigned long version, Values&... values)
{
    unsigned long stored = version;
    std::tuple read(values...);
    if (!record.Load() || (record.GetVersionNumber(stored) && stored != version) ||
        !std::apply([&](auto&... value) { return (record >> ... >> value).good(); }, read))
        return false;
    std::tie(values...) = read;
    return true;
}

/** Writes the values into the record. True once it is on the disk. */
template <class... Values>
bool WriteRecord(CPI::ArchiveC& record, unsigned long version, const Values&... values)
{
    record.SetVersionNumber(version);
    (record << ... << values);
    return record.Store();
}

}  // namespace FWK
