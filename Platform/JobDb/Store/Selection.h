#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "ODM/Object.h"
#include "ODM/Transaction.h"
#include "Store/Sqlite.h"

namespace ODM {

/**
 * The unique ids of a list in their order, shared by the copies of an iterator. They are read as far as
 * somebody steps, and to the end before anything is written, so the list is that of the moment of its making.
 */
class SelectionC {
public:
    /** Rows: the id, and with several classes the place of its class. */
    SelectionC(FileEntryC& file, std::vector<const ClassC*> classes, StatementC rows, bool showsMarked);

    FileEntryC& file() const { return m_oFile; }
    bool has(long place) const;
    /** Of the last entry; -1 when there is none. */
    long last() const;
    DbRefAnyC reference(long place) const;
    /** -1 for an id that is not in the list. */
    long placeOf(unsigned id) const;
    /** The entry's object has not been deleted since. */
    bool isThere(long place) const;
    /** Reads to the end. An error comes to whoever steps that far. */
    void settle() const;
    /** Reads a number of entries more; false at the end. */
    bool readMore(size_t count) const;
    /** Ends the list with the entries read so far. */
    void stop() const { m_oRows = StatementC(); }

private:
    void readTo(size_t count) const;
    const ClassC& classOf(long place) const;

    FileEntryC& m_oFile;
    std::vector<const ClassC*> m_apoClasses;
    bool m_bShowsMarked;
    std::uint64_t m_uWrites;
    mutable StatementC m_oRows;
    mutable std::optional<DbErrorC> m_oError;
    mutable std::vector<unsigned> m_auIds;
    mutable std::vector<unsigned char> m_auClasses;
    /** Place + 1 of each unique id; made when first asked for. */
    mutable std::vector<unsigned> m_auPlaces;
};

}  // namespace ODM
