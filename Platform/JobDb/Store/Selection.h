#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "ODM/Object.h"
#include "ODM/Transaction.h"
#include "Store/Query.h"
#include "Store/Sqlite.h"

namespace ODM {

/** The list through which an iterator and its copies walk: unique ids in their order. Each entry has a place,
 * a number that never changes; its neighbours have the numbers beside it. */
class SelectionC {
public:
    virtual ~SelectionC() = default;

    virtual bool has(long place) const = 0;
    /** Place of the first entry; when the list is empty, `has` is false for it. */
    virtual long first() const = 0;
    virtual long last() const = 0;
    /** -1 for an id that is not in the list. */
    virtual long placeOf(unsigned id) const = 0;
    /** The query with which a search looks for entries of the list. */
    virtual QueryC query() const = 0;
    /** Ends the list with the entries read so far. */
    virtual void stop() const = 0;

    FileEntryC& file() const { return m_oFile; }
    DbRefAnyC reference(long place) const;
    /** False when the object of the entry has been deleted since the list was made, or marked deleted in a
     * list that leaves such objects out. */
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

/** The list for somebody who walks through it. It is read as far as the iterator steps, and to the end before
 * anything is written: its entries are those of the moment when the list was made. */
class SnapshotC : public SelectionC {
public:
    /** Each row has a unique id and, when there are several classes, the index of the object's class. */
    SnapshotC(FileEntryC& file, std::vector<const ClassC*> classes, StatementC rows, bool showsMarked);

    bool has(long place) const override;
    long first() const override { return 0; }
    long last() const override;
    long placeOf(unsigned id) const override;
    QueryC query() const override;
    void stop() const override { m_oRows = StatementC(); }

    /** Reads the list to the end. An error is thrown only to somebody who steps that far. */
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
    /** For each unique id its place + 1, or 0; made when first asked for. */
    mutable std::vector<unsigned> m_auPlaces;
};

/**
 * The list for a page on the screen. Only entries near the current one are read, a few at a time and as they
 * are stored at that moment: neither opening the list nor a write takes longer in a larger job.
 *
 * The list consists of parts: each begins at an entry at which somebody has looked, such as the first, the
 * last or one that was found, and grows from there in both directions.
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
    /** The entries on one side of a part's middle, the nearest first. Whole:
     * the list has none beyond them. */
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
