/*
 * Delays the writing of changed objects and lets nested transactions take their changes back. note
 * queues and logs an object before it changes, and flush writes the queue when SQL must see it or
 * a mark is due. The log, the marks and the frames must stay in step: returnTo rolls SQLite back
 * to a mark, cuts the log to the length held there and has the objects behind it read again. After
 * a commit the log is still full, and takeEvents turns it into events and empties it.
 */
#include "Store/Changes.h"

#include <algorithm>
#include <utility>

#include "Store/Store.h"
#include "Store/Transactions.h"

namespace ODM {

void ChangesC::note(DbObjectC& object)
{
    const size_t depth = TransactionsC::Depth();
    if (depth == 0)
        throw DbErrorC(DbErrorC::EK_NoObject, "change outside a transaction");
    if (object.m_eState == DbObjectC::OS_Deleted)
        throw DbErrorC(DbErrorC::EK_NoObject, "change of a deleted object");
    // This must come before the entry is logged, so that a new mark holds the log length without
    // this change. It may also flush, which clears m_bChanged: an object changed in an outer
    // transaction then gets a second entry for the inner one.
    open(depth);
    if (object.m_bChanged)
        return;
    EntryC entry{&object, object.m_eState == DbObjectC::OS_New, nullptr};
    // m_uFirstChange is the place of the object's first log entry, counted from 1, and 0 without
    // one. The former state is copied now because the caller changes the fields afterwards, and
    // only if an observer could hear of it.
    if (!object.m_uFirstChange) {
        if (!entry.isNew && !m_oStore.observers.empty() && object.GetClass().traits().eventId != DCI_None)
            entry.former = object.GetClass().copy(object);
        object.m_uFirstChange = static_cast<unsigned>(m_aoLog.size() + 1);
    }
    m_aoLog.push_back(std::move(entry));
    m_apoPending.push_back(&object);
    object.m_bChanged = true;
}

void ChangesC::open(size_t depth)
{
    requireTransaction();
    // If the third nested transaction is the first to change something, the loop makes three
    // frames: BEGIN for mark 0, then the savepoints s1 and s2.
    while (m_aoFrames.size() < depth) {
        flush();
        setMark();
        m_aoFrames.push_back({m_auMarks.size() - 1});
    }
    FrameC& frame = m_aoFrames.back();
    if (frame.isClean) {
        // The savepoint of the previous checkpoint is released first, so a frame has at most two
        // marks however often it is checkpointed.
        if (frame.checkpoint)
            dropMarks(frame.checkpoint);
        frame.checkpoint = 0;
        setMark();
        frame.checkpoint = m_auMarks.size() - 1;
        frame.isClean = false;
    }
}

void ChangesC::requireTransaction()
{
    // A full device, for one, makes SQLite take back the whole transaction.
    if (!m_aoFrames.empty() && m_oStore.sqlite().isIdle())
        throw DbErrorC(m_eLostBy, "the transaction was lost by an earlier error");
}

void ChangesC::flush(const DbObjectC* but)
{
    // A changed `but` is itself in the queue, so a queue of one then holds nothing to write.
    const size_t kept = but && but->m_bChanged ? 1 : 0;
    if (m_apoPending.size() == kept)
        return;
    requireTransaction();
    m_oStore.settle();
    const std::vector<DbObjectC*> pending = std::exchange(m_apoPending, {});
    auto next = pending.begin();
    try {
        for (; next != pending.end(); ++next) {
            if (*next == but) {
                m_apoPending.push_back(*next);
            } else {
                m_oStore.write(**next);
                (*next)->m_bChanged = false;
            }
        }
    } catch (const DbErrorC& error) {
        m_eLostBy = static_cast<DbErrorC::KindT>(error.GetKind());
        // The object that failed and those behind it go back into the queue with m_bChanged still
        // set, so a later flush tries them again.
        m_apoPending.insert(m_apoPending.end(), next, pending.end());
        throw;
    }
}

void ChangesC::setMark()
{
    const size_t mark = m_auMarks.size();
    // SQLite itself would report this only when the first row is written.
    if (m_oStore.sqlite().isReadOnly())
        throw DbErrorC(DbErrorC::EK_Storage, "the database is read-only");
    m_oStore.statement(mark ? "SAVEPOINT s" + std::to_string(mark) : "BEGIN IMMEDIATE").run();
    // Noted after the statement has run, so that a failed one leaves no mark behind.
    m_auMarks.push_back(m_aoLog.size());
}

// Releasing a savepoint hands its changes to the one around it and ends those set after it. With
// marks 0 to 3, dropping 2 leaves 0 and 1.
void ChangesC::dropMarks(size_t mark)
{
    m_oStore.statement("RELEASE s" + std::to_string(mark)).run();
    m_auMarks.resize(mark);
}

void ChangesC::returnTo(size_t mark)
{
    for (DbObjectC* object : std::exchange(m_apoPending, {}))
        object->m_bChanged = false;
    m_oStore.settle();
    SqliteC& sqlite = m_oStore.sqlite();
    if (mark && !sqlite.isIdle())
        sqlite.tryTo("ROLLBACK TO s" + std::to_string(mark));
    else if (!sqlite.isIdle())
        sqlite.tryTo("ROLLBACK");
    m_oStore.file().noteWrite();
    // If an error has ended SQLite's transaction, all changes are gone, not only those behind the mark.
    const size_t length = m_auMarks[sqlite.isIdle() ? 0 : mark];
    bool isReadable = true;
    for (size_t i = length; i < m_aoLog.size(); ++i) {
        DbObjectC& object = *m_aoLog[i].object;
        // With a length of 5, an object first logged at place 6 loses its entry and starts anew,
        // while one first logged at place 3 keeps it.
        if (object.m_uFirstChange > length)
            object.m_uFirstChange = 0;
        // When one object cannot be read, the device may be gone, and each further try would take long.
        // Unloaded objects are read when somebody next asks for them.
        isReadable = isReadable && m_oStore.readAgain(object);
        if (!isReadable)
            object.m_eState = DbObjectC::OS_Unloaded;
    }
    m_aoLog.resize(length);
}

void ChangesC::checkpoint(size_t depth)
{
    flush();
    // Without a frame of its own the transaction has changed nothing, and the last frame belongs
    // to an outer one, which must not count as checkpointed.
    if (m_aoFrames.size() == depth)
        m_aoFrames.back().isClean = true;
}

// With END_LEAVE a clean frame needs no work, as its changes are already flushed. Changes after a
// checkpoint go back to it, and without a checkpoint everything goes back as with END_ABORT.
bool ChangesC::keep(const FrameC& frame, EndT end)
{
    if (end == END_COMMIT)
        flush();
    else if (end == END_ABORT || (!frame.isClean && !frame.checkpoint))
        returnTo(frame.first);
    else if (!frame.isClean)
        returnTo(frame.checkpoint);
    return end == END_COMMIT || (end == END_LEAVE && (frame.isClean || frame.checkpoint));
}

void ChangesC::leave(size_t depth, EndT end)
{
    if (m_aoFrames.size() < depth)
        return;
    const FrameC frame = m_aoFrames.back();
    const bool isKept = keep(frame, end);
    if (!m_oStore.sqlite().isIdle())
        dropMarks(frame.first);
    m_aoFrames.pop_back();
    // What the inner transaction kept counts as a checkpoint of the outer one, so it also survives
    // if that one ends with END_LEAVE.
    if (isKept)
        m_aoFrames.back().isClean = true;
}

void ChangesC::finish(EndT end)
{
    if (isEmpty())
        return;
    if (keep(m_aoFrames.front(), end)) {
        // Frames and marks are cleared only behind the commit: if this or the commit throws, they
        // are still there and the transaction can be ended again.
        requireTransaction();
        m_oStore.commit();
    }
    m_aoFrames.clear();
    m_auMarks.clear();
}

std::vector<EventC> ChangesC::takeEvents()
{
    std::vector<EventC> events;
    size_t place = 0;
    for (const EntryC& entry : std::exchange(m_aoLog, {})) {
        DbObjectC& object = *entry.object;
        const bool isFirst = object.m_uFirstChange == ++place;
        if (!isFirst)
            continue;
        object.m_uFirstChange = 0;
        const bool isGone = object.m_eState == DbObjectC::OS_Deleted;
        // An object both created and deleted within the work gives no event, since observers never
        // knew it.
        if (m_oStore.observers.empty() || object.GetClass().traits().eventId == DCI_None ||
            (entry.isNew && isGone))
            continue;
        const auto kind = isGone        ? DbDatabaseEventC::EVK_Deleted
                          : entry.isNew ? DbDatabaseEventC::EVK_Created
                                        : DbDatabaseEventC::EVK_Changed;
        events.push_back({kind, object.GetClass().traits().eventId, DbRefAnyC(&object), entry.former});
    }
    return events;
}

}  // namespace ODM
