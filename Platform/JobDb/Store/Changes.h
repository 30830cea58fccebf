#pragma once

#include <memory>
#include <vector>

#include "ODM/Object.h"
#include "ODM/Transaction.h"

namespace ODM {

/** How a transaction ends: keeps all, keeps what was checkpointed, keeps nothing. */
enum EndT { END_COMMIT, END_LEAVE, END_ABORT };

/** One changed object as the observers hear of it. */
struct EventC {
    DbDatabaseEventC::EventKindT kind;
    DomainClassIDEnumT eventId;
    DbRefAnyC object;
    std::shared_ptr<const DbObjectC> former;
};

/**
 * What the active transactions have changed in one file, and the marks to which they can return. A mark is a
 * savepoint of SQLite with the length of the log at that moment. Each transaction that has changed something
 * has a frame with two marks: where its changes begin, and its last checkpoint. A mark is set only when the
 * next change comes, so that reading costs nothing.
 */
class ChangesC {
public:
    explicit ChangesC(StoreC& store) : m_oStore(store) {}

    /** Must be called before every change of a stored object. Throws outside a transaction. */
    void note(DbObjectC& object);
    /** Writes the rows of the changed objects, except that of `but`. */
    void flush(const DbObjectC* but = nullptr);
    bool isEmpty() const { return m_aoFrames.empty(); }

    // Depth counts the active transactions, from 1 for the outermost.
    void checkpoint(size_t depth);
    /** Ends the frame of an inner transaction. */
    void leave(size_t depth, EndT end);
    /** Ends the outermost transaction in this file. Throws when its changes cannot be
     * stored: it is then still active. */
    void finish(EndT end);
    /** What the finished work has changed, each object once. */
    std::vector<EventC> takeEvents();

private:
    struct FrameC {
        size_t first;
        /** The mark at the last checkpoint that a change has followed; 0 without one. */
        size_t checkpoint = 0;
        /** There was a checkpoint, and nothing has changed since. */
        bool isClean = false;
    };
    struct EntryC {
        DbObjectC* object;
        bool isNew;
        std::shared_ptr<const DbObjectC> former;
    };

    /** Makes the frames and marks that must be there before a change at this depth. */
    void open(size_t depth);
    void setMark();
    void dropMarks(size_t mark);
    void returnTo(size_t mark);
    /** Writes the changes of the frame or takes them back, as the end demands. Answers whether any stay. */
    bool keep(const FrameC& frame, EndT end);
    void requireTransaction();

    StoreC& m_oStore;
    /** Changed objects whose rows are not written yet. */
    std::vector<DbObjectC*> m_apoPending;
    std::vector<EntryC> m_aoLog;
    /** Length of the log at each mark. Mark 0 is the beginning of the file's transaction. */
    std::vector<size_t> m_auMarks;
    std::vector<FrameC> m_aoFrames;
    /** The error of the last failed write, after which SQLite may have taken back the whole transaction. */
    DbErrorC::KindT m_eLostBy = DbErrorC::EK_Storage;
};

}  // namespace ODM
