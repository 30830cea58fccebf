#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "ODM/Object.h"
#include "ODM/Transaction.h"
#include "Store/Query.h"
#include "Store/Sqlite.h"

namespace ODM {

/**
 * What an iterator walks through: the unique ids of a list in their order, shared by its copies. An entry
 * keeps its place, and its neighbours have the places beside it.
 */
class SelectionC {
public:
    virtual ~SelectionC() = default;

    virtual bool has(long place) const = 0;
    /** Of the first entry. Without one there is nothing at it. */
    virtual long first() const = 0;
    virtual long last() const = 0;
    /** -1 for an id that is not in the list. */
    virtual long placeOf(unsigned id) const = 0;
    /** What a search in the list goes through. */
    virtual QueryC query() const = 0;
    /** Ends the list with the entries read so far. */
    virtual void stop() const = 0;

    FileEntryC& file() const { return m_oFile; }
    DbRefAnyC reference(long place) const;
    /** The entry's object has not been deleted since. */
    bool isThere(long place) const;

protected:
    SelectionC(FileEntryC& file, bool showsMarked);

    virtual unsigned idAt(long place) const = 0;
    virtual const ClassC& classAt(long place) const = 0;

private:
    FileEntryC& m_oFile;
    bool m_bShowsMarked;
    std::uint64_t m_uWrites;
};

/**
 * For those who go through a list. It is read as far as somebody steps, and to the end before anything is
 * written, so the list is that of the moment of its making.
 */
class SnapshotC : public SelectionC {
public:
    /** Rows: the id, and with several classes the place of its class. */
    SnapshotC(FileEntryC& file, std::vector<const ClassC*> classes, StatementC rows, bool showsMarked);

    bool has(long place) const override;
    long first() const override { return 0; }
    long last() const override;
    long placeOf(unsigned id) const override;
    QueryC query() const override;
    void stop() const override { m_oRows = StatementC(); }

    /** Reads to the end. An error comes to whoever steps that far. */
    void settle() const;

private:
    unsigned idAt(long place) const override { return m_auIds[static_cast<size_t>(place)]; }
    const ClassC& classAt(long place) const override;
    void readTo(size_t count) const;

    std::vector<const ClassC*> m_apoClasses;
    mutable StatementC m_oRows;
    mutable std::optional<DbErrorC> m_oError;
    mutable std::vector<unsigned> m_auIds;
    mutable std::vector<unsigned char> m_auClasses;
    /** Place + 1 of each unique id; made when first asked for. */
    mutable std::vector<unsigned> m_auPlaces;
};

/**
 * For those who look at a list. Only the surroundings of where they look are read, a few entries at a time
 * and as they are stored then: neither opening the list nor a write takes longer in a larger job.
 */
class ViewC : public SelectionC {
public:
    ViewC(FileEntryC& file, const ClassC& objects, const QueryC& query);

    bool has(long place) const override;
    long first() const override { return endOf(&PartC::before, 1); }
    long last() const override { return endOf(&PartC::after, -1); }
    long placeOf(unsigned id) const override;
    QueryC query() const override { return m_oQuery; }
    void stop() const override;

private:
    /** Entries from the middle of a part outwards. */
    struct SideC {
        std::vector<unsigned> ids;
        bool isWhole = false;
    };
    struct PartC {
        SideC before;
        SideC after;
    };

    static long middleOf(size_t part);
    long endOf(SideC PartC::*side, long inwards) const;
    unsigned idAt(long place) const override;
    const ClassC& classAt(long) const override { return m_oClass; }
    void read(const PartC& part, SideC& side) const;

    const ClassC& m_oClass;
    QueryC m_oQuery;
    mutable std::vector<PartC> m_aoParts;
};

}  // namespace ODM
