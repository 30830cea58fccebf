#pragma once

#include <memory>
#include <vector>

#include "ODM/Object.h"
#include "ODM/Transaction.h"

namespace ODM {

/** How a transaction ends: keeps all, keeps what was checkpointed, keeps nothing. */
enum EndT { END_COMMIT, END_LEAVE, END_ABORT };

/** One changed object as its observers hear of it. */
struct EventC {
    DbDatabaseEventC::EventKindT kind;
    DomainClassIDEnumT eventId;
    DbRefAnyC object;
    std::shared_ptr<const DbObjectC> former;
};

/**
 * What transactions have changed in one file, and the marks they can return to. Each active transaction that
 * has changed something has a frame: its first mark, and one at its last checkpoint. Marks are set late, when
 * the next change comes, so that reading costs nothing.
 */
class ChangesC {
public:
    explicit ChangesC(StoreC& store) : m_oStore(store) {}

    /** Stands before every change of an object. Throws outside a transaction. */
    void note(DbObjectC& object);
    /** Writes the changed objects, all but one. */
    void flush(const DbObjectC* but = nullptr);
    bool isEmpty() const { return m_aoFrames.empty(); }

    // Depth counts the active transactions, from 1 for the outermost.
    void checkpoint(size_t depth);
    /** Ends the frame of an inner transaction. */
    void leave(size_t depth, EndT end);
    /** Ends everything. Throws when the work cannot be stored; everything then stands as before. */
    void finish(EndT end);
    /** What the finished work has changed, each object once. */
    std::vector<EventC> takeEvents();

private:
    struct FrameC {
        size_t first;
        /** 0: no checkpoint that a change has followed. */
        size_t checkpoint = 0;
        /** Checkpointed, and nothing changed since. */
        bool isClean = false;
    };
    struct EntryC {
        DbObjectC* object;
        bool isNew;
        std::shared_ptr<const DbObjectC> former;
    };

    /** Makes the marks that a change at this depth needs. */
    void open(size_t depth);
    void setMark();
    void dropMarks(size_t mark);
    void returnTo(size_t mark);
    /** Goes back as the end demands; answers whether anything stays. */
    bool keep(const FrameC& frame, EndT end);
    void requireTransaction();

    StoreC& m_oStore;
    std::vector<DbObjectC*> m_apoPending;
    std::vector<EntryC> m_aoLog;
    /** Length of the log at each mark. Mark 0 is the beginning of the file's transaction. */
    std::vector<size_t> m_auMarks;
    std::vector<FrameC> m_aoFrames;
    DbErrorC::KindT m_eLostBy = DbErrorC::EK_Storage;
};

}  // namespace ODM
