#pragma once

#include <memory>
#include <string>
#include <type_traits>

#include "ODM/Filters.h"
#include "ODM/Fwd.h"
#include "ODM/Owned.h"
#include "StringC.h"

namespace ODM {

class FileEntryC;
class SelectionC;
class StoreC;
template <class T>
struct Columns;
/** How the objects of a class are stored. */
template <class T>
const ClassC& ClassOf()
{
    return TableOf(static_cast<const T*>(nullptr));
}

/**
 * One object of a database, or a free one.
 *
 * A stored object is one C++ object, whichever reference or iterator reaches it. Its setters change the
 * database; outside a transaction they throw. It stays in memory while a reference or iterator holds it, so
 * whoever keeps a bare pointer keeps one of them beside it. A default-constructed or copied object is free:
 * it changes freely and reaches no database. Assigning to a stored object copies the fields, never the
 * identity.
 */
class DbObjectC {
public:
    virtual ~DbObjectC();

    /** 0 for a free object that is no copy of a stored one. */
    unsigned long GetUniqueId() const { return m_uId; }
    /** Deletes the stored object and nothing that belongs to it. */
    void DeleteObject();
    /** Notes a stored object as changed; every setter does so by itself. */
    virtual void mark_modified();

protected:
    DbObjectC() = default;
    DbObjectC(const DbObjectC& other);
    DbObjectC& operator=(const DbObjectC& other);

    virtual const ClassC& GetClass() const = 0;
    static DbObjectC* Create(DbDatabaseC* database, const ClassC& objects, const DbObjectC* source);
    /** Stores a new object in the database of this one. */
    template <class T>
    T* CreateBeside(const T& source) const
    {
        return static_cast<T*>(Create(m_poFile, ClassOf<T>(), &source));
    }

    /** Called once the object has its place in a database: what depends on that is set right. */
    virtual void OnCreated() {}
    /** Throws when something still refers to the object and must not lose it. */
    virtual void CheckUnused() const {}

    /** How Find takes an object as probe, beside the key. "?n" stands for its n-th column. */
    struct ProbeC {
        /** What every entry found must fulfil. */
        std::string condition;
        /** Stands in place of comparing with the key when the first match is wanted. */
        std::string match;
    };
    virtual ProbeC GetProbe() const { return {}; }

    /**
     * A reference among the fields as its getter answers it: null when its object is gone, or when it lies in
     * another database than this stored object.
     */
    DbRefAnyC Present(const DbRefAnyC& reference) const;
    bool IsFree() const { return m_eState == OS_Free; }
    FileEntryC* GetFile() const { return m_poFile; }

private:
    friend class DbRefAnyC;
    friend class DbExtentBaseC;
    friend class ChangesC;
    friend class StoreC;
    friend class FileEntryC;

    static DbObjectC* Create(FileEntryC* file, const ClassC& objects, const DbObjectC* source);

    /** New: has no row yet. Unloaded: its file is closed, or it was not read again. */
    enum StateT : unsigned char { OS_Free, OS_New, OS_Stored, OS_Unloaded, OS_Deleted };

    FileEntryC* m_poFile = nullptr;
    unsigned m_uId = 0;
    unsigned m_uHolders = 0;
    unsigned m_uFirstChange = 0;
    StateT m_eState = OS_Free;
    bool m_bChanged = false;
};

/**
 * Names an object: nothing, a stored object by its file and unique id, or a free object that it does not own.
 * Survives closing and reopening of the file.
 */
class DbRefAnyC {
public:
    DbRefAnyC() = default;
    DbRefAnyC(const DbObjectC* object);
    DbRefAnyC(const DbRefAnyC& other);
    DbRefAnyC(DbRefAnyC&& other) noexcept;
    DbRefAnyC& operator=(DbRefAnyC other) noexcept;
    ~DbRefAnyC();

    /** Refers to nothing. False also when the object has been deleted. */
    bool IsNull() const { return !m_poObject && !m_uId; }
    /** The stored object is there now. */
    bool IsInDB() const;
    /** Of the stored object, also while its file is closed; else 0. */
    unsigned long GetUniqueId() const { return m_uId; }
    /** Null when there is nothing, or nothing any more. */
    DbObjectC* Ptr() const;
    /** The same without keeping the stored object in memory, so that objects may refer to each other. */
    DbRefAnyC Loose() const;
    /** Throws when there is no object. */
    DbObjectC* operator->() const;

    void Clear() { *this = DbRefAnyC(); }
    /** Nothing happens without a stored object. */
    void DeleteObject();

    friend bool operator==(const DbRefAnyC& a, const DbRefAnyC& b);

protected:
    /** The other reference when it names an object of the class, else null. */
    DbRefAnyC(const DbRefAnyC& other, const ClassC& objects);

private:
    friend class DbObjectC;
    friend class FileEntryC;

    void hold(DbObjectC* object) const;
    void release() const;

    const ClassC* m_poClass = nullptr;
    FileEntryC* m_poFile = nullptr;
    unsigned m_uId = 0;
    mutable DbObjectC* m_poObject = nullptr;
};

template <class T>
class RefC : public DbRefAnyC {
public:
    RefC() = default;
    RefC(const T* object) : DbRefAnyC(object) {}
    /** Null when the other reference names an object of another class. */
    RefC(const DbRefAnyC& other) : DbRefAnyC(other, ClassOf<T>()) {}

    T* Ptr() const { return static_cast<T*>(DbRefAnyC::Ptr()); }
    T* operator->() const { return static_cast<T*>(DbRefAnyC::operator->()); }
    T& operator*() const { return *operator->(); }
};

/** Asked now and then during a long selection; true ends it and keeps what was found. */
class DbAbortTesterI {
public:
    virtual ~DbAbortTesterI() = default;
    virtual bool TestForAbort() = 0;
};

/**
 * A place in a selection, which is a snapshot: new objects and a changed order appear with the next one.
 * Deleted objects are passed over. Stepping without an entry throws. This base holds the whole state, so
 * copies through it keep the place.
 */
class DbIterator_Ref_BaseC {
public:
    virtual ~DbIterator_Ref_BaseC() = default;

    void Advance();
    void StepBack();
    /** To the first entry, or to the last one. */
    void Reset(bool toEnd = false);
    /** Stands on an entry. */
    bool Not_done() const { return m_iPlace >= 0; }
    /** How much of the list lies before it, from 0 to 1. */
    double GetPart() const;
    /** Null without an entry. */
    DbRefAnyC GetElement() const;

private:
    friend class DbExtentBaseC;

    /** Stands on the first entry then. */
    void setSelection(std::shared_ptr<const SelectionC> selection);
    /** To the first entry from the place on, in the direction, whose object is still there. */
    void moveTo(long place, long direction);

    std::shared_ptr<const SelectionC> m_poSelection;
    long m_iPlace = -1;
    /** Without an entry, but the next Advance lands on the first one. */
    bool m_bBeforeFirst = false;
    DbRefAnyC m_oElement;
};

template <class T>
class IteratorC : public DbIterator_Ref_BaseC {
public:
    RefC<T> GetElement() const { return DbIterator_Ref_BaseC::GetElement(); }
};

/** How Find compares the entries with the probe's key. */
enum CompareTypeEnumT {
    /** The first entry with an equal key. */
    CT_Equal = 1,
    /** The first entry at or after the key, in the direction of the key criterion. */
    CT_AtOrAfter = 3,
    /** As CT_AtOrAfter, but one step before it: the next Advance lands on it. */
    CT_StepBefore = 4,
    /** The very object. */
    CT_Same = 6
};

/** All objects of one class in a database. */
class DbExtentBaseC {
public:
    virtual ~DbExtentBaseC() = default;

    /** Number of stored objects, points marked deleted left out; with a filter, of those that pass. */
    unsigned long Cardinality(const DbAnyFilterC* filter = nullptr) const;
    bool IsEmpty() const;

protected:
    DbExtentBaseC(const ClassC& objects, const DbDatabaseC* database);
    /** What belongs to one object: those that pass the filter. */
    DbExtentBaseC(const ClassC& objects, const DbObjectC& owner, std::unique_ptr<DbAnyFilterC> belonging);

    void select(const DbAnyFilterC* filter, const DbAnySortCriterionC* criterion,
                DbIterator_Ref_BaseC& iterator, DbAbortTesterI* tester) const;
    bool find(DbIterator_Ref_BaseC& iterator, const DbObjectC& probe, const DbAnySortCriterionC* criterion,
              int compareType, const DbAnySortCriterionC* listCriterion) const;
    DbRefAnyC refForId(unsigned long id) const;

    StoreC& store() const;
    /** Hands the selection over, as long as the tester does not end it. */
    void take(const std::shared_ptr<const SelectionC>& selection, DbIterator_Ref_BaseC& iterator,
              DbAbortTesterI* tester) const;

private:
    long placeOfKey(const SelectionC& list, const DbObjectC& probe, const DbAnySortCriterionC* criterion,
                    int compareType) const;

    const ClassC* m_poClass;
    FileEntryC* m_poFile;
    CopiedC<DbAnyFilterC> m_poBelonging;
};

template <class T>
class ExtentC : public DbExtentBaseC {
public:
    explicit ExtentC(const DbDatabaseC* database, bool = true) : DbExtentBaseC(ClassOf<T>(), database) {}

    /** Fills the iterator with the objects that pass, in their order, and stands on the first. */
    void Select(const FilterC<T>* filter, const DbAnySortCriterionC* criterion, IteratorC<T>& iterator,
                DbAbortTesterI* tester = nullptr) const
    {
        select(filter, criterion, iterator, tester);
    }
    void SetupIterator(IteratorC<T>& iterator, const DbAnySortCriterionC* criterion = nullptr) const
    {
        select(nullptr, criterion, iterator, nullptr);
    }
    /** The first object of such a selection, or null. */
    RefC<T> SelectElement(const FilterC<T>* filter, const DbAnySortCriterionC* criterion = nullptr) const
    {
        IteratorC<T> iterator;
        select(filter, criterion, iterator, nullptr);
        return iterator.GetElement();
    }
    /**
     * Moves the iterator to the entry that compares with the probe, or leaves it where it is and answers
     * false. An iterator without a selection first takes all objects in the order of the list criterion, else
     * of the key criterion.
     */
    bool Find(IteratorC<T>& iterator, const T& probe, const DbAnySortCriterionC* criterion,
              int compareType = CT_Equal, const DbAnySortCriterionC* listCriterion = nullptr) const
    {
        return find(iterator, probe, criterion, compareType, listCriterion);
    }
    /** Null for an unknown id; points marked deleted are found. */
    RefC<T> CreateRefForUniqueId(unsigned long id) const { return refForId(id); }
};

/** The objects that belong to one object. */
template <class T>
class SetC : public DbExtentBaseC {
public:
    SetC(const DbObjectC& owner, std::unique_ptr<DbAnyFilterC> belonging)
        : DbExtentBaseC(ClassOf<T>(), owner, std::move(belonging))
    {
    }

    unsigned long Count() const { return Cardinality(); }
    void SetupIterator(IteratorC<T>& iterator, const DbAnySortCriterionC* criterion = nullptr) const
    {
        select(nullptr, criterion, iterator, nullptr);
    }
};

/** What a getter of a stored field answers: plain data by value, texts and lists by reference. */
template <class T>
using StoredResultT = std::conditional_t<std::is_trivially_copyable_v<T>, T, const T&>;

}  // namespace ODM

/** What every class of stored objects begins with. CreateX stores a new object at once. */
#define ODM_OBJECT(Name)                                                                                     \
public:                                                                                                      \
    static Db##Name##C* Create##Name(DbDatabaseC* database)                                                  \
    {                                                                                                        \
        return static_cast<Db##Name##C*>(Create(database, ClassOf<Db##Name##C>(), nullptr));                 \
    }                                                                                                        \
    static Db##Name##C* Create##Name(DbDatabaseC* database, const Db##Name##C& source)                       \
    {                                                                                                        \
        return static_cast<Db##Name##C*>(Create(database, ClassOf<Db##Name##C>(), &source));                 \
    }                                                                                                        \
                                                                                                             \
private:                                                                                                     \
    friend struct Columns<Db##Name##C>;                                                                      \
    const ClassC& GetClass() const override { return ClassOf<Db##Name##C>(); }                               \
                                                                                                             \
public:

/** A stored field with GetName and SetName. */
#define ODM_FIELD(type, Name, ...)                                                                           \
private:                                                                                                     \
    type m_##Name = __VA_ARGS__;                                                                             \
                                                                                                             \
public:                                                                                                      \
    StoredResultT<type> Get##Name() const { return m_##Name; }                                               \
    void Set##Name(const type& value)                                                                        \
    {                                                                                                        \
        mark_modified();                                                                                     \
        m_##Name = value;                                                                                    \
    }

/** A reference to another object of the same database. The getter answers null once the object is gone. */
#define ODM_REFERENCE(Object, Name)                                                                          \
private:                                                                                                     \
    RefC<Object> m_##Name;                                                                                   \
                                                                                                             \
public:                                                                                                      \
    RefC<Object> Get##Name() const { return Present(m_##Name); }                                             \
    void Set##Name(const RefC<Object>& value)                                                                \
    {                                                                                                        \
        mark_modified();                                                                                     \
        m_##Name = value.Loose();                                                                            \
    }

/** A word of bits with GetName and ModifyName, which sets some and clears others. */
#define ODM_BITS(type, Name)                                                                                 \
private:                                                                                                     \
    type m_##Name = 0;                                                                                       \
                                                                                                             \
public:                                                                                                      \
    type Get##Name() const { return m_##Name; }                                                              \
    void Modify##Name(type set, type clear)                                                                  \
    {                                                                                                        \
        mark_modified();                                                                                     \
        m_##Name = static_cast<type>((m_##Name & ~clear) | set);                                             \
    }
