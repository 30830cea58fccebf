/*
 * Keeps the table of one database's objects in memory and decides when each of them is freed.
 * find() fills the table from the store. When the last holding reference goes, released() tries to
 * free the object at once outside a transaction, and inside one it queues the id for later.
 * close() drops the store but keeps held objects as shells, which find() reads again after the
 * next open().
 */
#include "Store/FileEntry.h"

#include <utility>

#include "Store/Store.h"
#include "Store/Transactions.h"

namespace ODM {

FileEntryC& FileEntryC::Of(const std::string& hostPath, std::int64_t number)
{
    // The map is never destroyed: references in global objects still need it when they are destroyed.
    static auto& s_aoEntries = *new std::map<std::pair<std::string, std::int64_t>, FileEntryC>;
    return s_aoEntries[{hostPath, number}];
}

DbObjectC* FileEntryC::find(const ClassC& objects, unsigned id)
{
    if (!m_poStore || !id)
        return nullptr;
    const auto found = m_apoObjects.find(id);
    if (found != m_apoObjects.end()) {
        DbObjectC& object = *found->second;
        // A shell that close() left is filled in place, so that references already pointing to it
        // see the object again.
        if (object.m_eState == DbObjectC::OS_Unloaded)
            m_poStore->read(object);
        // The id alone does not suffice: an object of another class gives null, too.
        const bool isThere = object.m_eState != DbObjectC::OS_Deleted && &object.GetClass() == &objects;
        return isThere ? &object : nullptr;
    }
    std::unique_ptr<DbObjectC> object = objects.make();
    object->m_poFile = this;
    object->m_uId = id;
    if (!m_poStore->read(*object))
        return nullptr;
    // Only an object that was really read enters the table, so an unknown id leaves no entry
    // behind.
    return (m_apoObjects[id] = std::move(object)).get();
}

DbRefAnyC FileEntryC::link(const ClassC* objects, unsigned id)
{
    DbRefAnyC reference;
    if (id) {
        reference.m_poClass = objects;
        reference.m_poFile = this;
        reference.m_uId = id;
    }
    return reference;
}

unsigned FileEntryC::given(std::int64_t id) const
{
    // nextId is the first id not yet given: when it is 5, the ids 1 to 4 pass, and 0 and 5 throw.
    if (id < 1 || id >= nextId)
        throw DbErrorC(DbErrorC::EK_Damaged, "a unique id that was never given");
    return static_cast<unsigned>(id);
}

void FileEntryC::add(std::unique_ptr<DbObjectC> object, unsigned id)
{
    object->m_poFile = this;
    object->m_uId = id;
    // Nobody holds the new object yet. If nobody ever does, released() is not called for it, and
    // only the queue leads sweep() to it.
    m_auChanged.push_back(id);
    m_apoObjects[id] = std::move(object);
}

void FileEntryC::released(DbObjectC& object)
{
    // Within a transaction somebody often asks again for the objects that were released last.
    constexpr size_t KEPT = 1000;
    if (!m_poStore || TransactionsC::Depth() == 0) {
        free(object);
    } else if (object.m_uFirstChange) {
        m_auChanged.push_back(object.m_uId);
    } else {
        m_auRead.push_back(object.m_uId);
        if (m_auRead.size() > KEPT) {
            const unsigned oldest = m_auRead.front();
            m_auRead.pop_front();
            // The object may have been held again or changed since its id was queued, so this is
            // checked once more.
            freeUnheld(oldest);
        }
    }
}

void FileEntryC::sweep()
{
    // Each queue is emptied before its loop, because freeing an object may release others and so
    // append to the queues.
    for (const unsigned id : std::exchange(m_auRead, {}))
        freeUnheld(id);
    for (const unsigned id : std::exchange(m_auChanged, {}))
        freeUnheld(id);
}

void FileEntryC::freeUnheld(unsigned id)
{
    const auto found = m_apoObjects.find(id);
    if (found != m_apoObjects.end() && !found->second->m_uHolders && !found->second->m_uFirstChange)
        free(*found->second);
}

void FileEntryC::free(DbObjectC& object)
{
    const bool isDeleted = object.m_eState == DbObjectC::OS_Deleted;
    // Objects of a lasting class stay while the file is open, even when nobody holds them, unless
    // they were deleted.
    if (m_poStore && !isDeleted && object.GetClass().traits().isLasting)
        return;
    // The object leaves the table before it is destroyed, since its references may then free further objects.
    const auto place = m_apoObjects.find(object.m_uId);
    const std::unique_ptr<DbObjectC> gone = std::move(place->second);
    m_apoObjects.erase(place);
}

void FileEntryC::close()
{
    // From here on released() frees at once and queues nothing.
    m_poStore = nullptr;
    m_auRead.clear();
    m_auChanged.clear();
    // The objects are destroyed only after the loop: their references may then free
    // others, which leave the table.
    std::vector<std::unique_ptr<DbObjectC>> unused;
    for (auto next = m_apoObjects.begin(); next != m_apoObjects.end();) {
        DbObjectC& object = *next->second;
        object.m_eState = DbObjectC::OS_Unloaded;
        object.m_bChanged = false;
        if (object.m_uHolders) {
            ++next;
        } else {
            unused.push_back(std::move(next->second));
            next = m_apoObjects.erase(next);
        }
    }
}

}  // namespace ODM
