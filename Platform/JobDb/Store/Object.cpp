/*
 * Implements stored objects and the counted references to them. A reference is made of class, file
 * entry and unique id; its pointer is a shortcut that Ptr() fetches from the entry when needed. A
 * reference with both file and pointer counts as a holder, and when the last holder goes, the
 * entry is told and may free the object. Changes and deletion pass through mark_modified(), which
 * needs an open store.
 */
#include "ODM/Object.h"

#include <utility>

#include "ODM/Database.h"
#include "Store/Query.h"
#include "Store/Store.h"
#include "Store/Transactions.h"

namespace ODM {

DbObjectC::~DbObjectC() = default;

// Only the identity is copied. The holder count belongs to the references to the other object and
// must not come along.
DbObjectC::DbObjectC(const DbObjectC& other) : m_poFile(other.m_poFile), m_uId(other.m_uId) {}

DbObjectC& DbObjectC::operator=(const DbObjectC&)
{
    // The target keeps its own file and id. An implicitly defined assignment of a derived class
    // runs this one first, so the change is noted before the fields are overwritten.
    mark_modified();
    return *this;
}

void DbObjectC::mark_modified()
{
    if (IsFree())
        return;
    if (!m_poFile->store())
        throw DbErrorC(DbErrorC::EK_NoObject, "the database of the object is closed");
    m_poFile->store()->changes().note(*this);
}

void DbObjectC::DeleteObject()
{
    if (IsFree())
        return;
    CheckUnused();
    // Noted while the object still has its old state.
    mark_modified();
    m_eState = OS_Deleted;
}

DbObjectC* DbObjectC::Create(DbDatabaseC* database, const ClassC& objects, const DbObjectC* source)
{
    return Create(database ? database->m_poFile : nullptr, objects, source);
}

DbObjectC* DbObjectC::Create(FileEntryC* file, const ClassC& objects, const DbObjectC* source)
{
    if (!file || !file->store())
        throw DbErrorC(DbErrorC::EK_NoObject, "no open database");
    DbObjectC* object = file->store()->create(objects, source);
    try {
        // If this step fails, the new object is deleted again before the caller gets the error.
        object->OnCreated();
    } catch (const DbErrorC&) {
        object->DeleteObject();
        throw;
    }
    return object;
}

DbRefAnyC DbObjectC::Present(const DbRefAnyC& reference) const
{
    const bool isForeign = !IsFree() && reference.m_poFile != m_poFile;
    // The copy keeps the object in memory; the field must not, since objects may
    // refer to each other in a ring.
    DbRefAnyC present = isForeign ? DbRefAnyC() : reference;
    return present.Ptr() ? present : DbRefAnyC();
}

DbRefAnyC::DbRefAnyC(const DbObjectC* object)
{
    if (!object)
        return;
    m_poClass = &object->GetClass();
    // For a free object the file stays null, so hold() keeps the bare pointer without counting.
    // Such a reference does not keep its object alive.
    if (!object->IsFree()) {
        m_poFile = object->m_poFile;
        m_uId = object->m_uId;
    }
    hold(const_cast<DbObjectC*>(object));
}

DbRefAnyC::DbRefAnyC(const DbRefAnyC& other)
    : m_poClass(other.m_poClass), m_poFile(other.m_poFile), m_uId(other.m_uId)
{
    hold(other.m_poObject);
}

// The count moves along with the pointer, and the emptied source releases nothing.
DbRefAnyC::DbRefAnyC(DbRefAnyC&& other) noexcept
    : m_poClass(std::exchange(other.m_poClass, nullptr)), m_poFile(std::exchange(other.m_poFile, nullptr)),
      m_uId(std::exchange(other.m_uId, 0)), m_poObject(std::exchange(other.m_poObject, nullptr))
{
}

DbRefAnyC::DbRefAnyC(const DbRefAnyC& other, const ClassC& objects)
{
    // A reference to an object of another class becomes null.
    if (other.m_poClass == &objects)
        *this = other;
}

// The parameter is already a copy. It takes the old contents with it and releases them at its end,
// so assigning a reference to itself does no harm.
DbRefAnyC& DbRefAnyC::operator=(DbRefAnyC other) noexcept
{
    std::swap(m_poClass, other.m_poClass);
    std::swap(m_poFile, other.m_poFile);
    std::swap(m_uId, other.m_uId);
    std::swap(m_poObject, other.m_poObject);
    return *this;
}

DbRefAnyC::~DbRefAnyC() { release(); }

void DbRefAnyC::hold(DbObjectC* object) const
{
    m_poObject = object;
    if (m_poFile && object)
        ++object->m_uHolders;
}

void DbRefAnyC::release() const
{
    // The pointer is cleared first, since released() may destroy the object.
    DbObjectC* object = std::exchange(m_poObject, nullptr);
    if (m_poFile && object && --object->m_uHolders == 0)
        m_poFile->released(*object);
}

DbObjectC* DbRefAnyC::Ptr() const
{
    if (!m_poFile)
        return m_poObject;
    if (!m_poObject)
        hold(m_poFile->find(*m_poClass, m_uId));
    // A deleted object or a shell is looked up again: the entry fills the shell if the file is
    // open, else the result is null.
    const bool isHere = m_poObject && (m_poObject->m_eState == DbObjectC::OS_Stored ||
                                       m_poObject->m_eState == DbObjectC::OS_New);
    return isHere ? m_poObject : m_poFile->find(*m_poClass, m_uId);
}

DbObjectC* DbRefAnyC::operator->() const
{
    if (DbObjectC* object = Ptr())
        return object;
    throw DbErrorC(DbErrorC::EK_NoObject, "no object behind the reference");
}

// A reference without a file has nothing but its pointer, so it is returned as it is.
DbRefAnyC DbRefAnyC::Loose() const { return m_poFile ? m_poFile->link(m_poClass, m_uId) : *this; }

bool DbRefAnyC::IsInDB() const { return m_poFile && Ptr(); }

void DbRefAnyC::DeleteObject()
{
    if (IsInDB())
        Ptr()->DeleteObject();
}

bool operator==(const DbRefAnyC& a, const DbRefAnyC& b)
{
    // With a file the id decides, since one of the two may not have fetched its pointer yet.
    // Without a file only the pointers can tell objects apart.
    return a.m_poFile == b.m_poFile && a.m_uId == b.m_uId && (a.m_poFile || a.m_poObject == b.m_poObject);
}

}  // namespace ODM
