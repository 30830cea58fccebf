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
 * database; outside a transaction they throw. It stays in memory while a reference or iterator holds it:
 * whoever keeps a bare pointer must keep a reference beside it. A default-constructed or copied object is
 * free: it changes freely and reaches no database. Assigning to a stored object copies the fields, never the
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
    /** Stores a copy of the source in the database of this object. */
    template <class T>
    T* CreateBeside(const T& source) const
    {
        return static_cast<T*>(Create(m_poFile, ClassOf<T>(), &source));
    }

    /** Called when the object has just been stored for the first time. A class overrides it to set right what
     * depends on the database, such as the point id. */
    virtual void OnCreated() {}
    /** Throws when something still refers to the object and must not lose it. */
    virtual void CheckUnused() const {}

    /** What Find adds to its search when an object of this class is the probe: parts of an SQL condition, in
     * which "?n" stands for the probe's n-th column. */
    struct ProbeC {
        /** Holds for every entry that Find may answer; begins with " AND". */
        std::string condition;
        /** Replaces the comparison with the key, unless an equal key is wanted: finds an id by a pattern. */
        std::string match;
    };
    virtual ProbeC GetProbe() const { return {}; }

    /** What the getter of a reference answers: the reference that the field holds, or null when the object
     * behind it is gone or lies in another database than this stored object. */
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

    /** OS_New: the object has no row yet. OS_Unloaded: its fields may be out of date, and are read again when
     * somebody asks for the object. */
    enum StateT : unsigned char { OS_Free, OS_New, OS_Stored, OS_Unloaded, OS_Deleted };

    FileEntryC* m_poFile = nullptr;
    unsigned m_uId = 0;
    /** Number of references that keep the object in memory. */
    unsigned m_uHolders = 0;
    /** Place of the object's first change in the log of ChangesC, from 1 on; 0
     * when nothing has changed it. */
    unsigned m_uFirstChange = 0;
    StateT m_eState = OS_Free;
    /** The object has changes that its row does not have yet. */
    bool m_bChanged = false;
};

/** Refers to nothing, to a stored object by its file and unique id, or to a free object, which it does not
 * own. A reference to a stored object works again when its file was closed and is reopened. */
class DbRefAnyC {
public:
    DbRefAnyC() = default;
    DbRefAnyC(const DbObjectC* object);
    DbRefAnyC(const DbRefAnyC& other);
    DbRefAnyC(DbRefAnyC&& other) noexcept;
    DbRefAnyC& operator=(DbRefAnyC other) noexcept;
    ~DbRefAnyC();

    /** True when the reference names no object. False also when the object has
     * been deleted: Ptr tells that. */
    bool IsNull() const { return !m_poObject && !m_uId; }
    /** True when the reference names a stored object that exists and whose file is open. */
    bool IsInDB() const;
    /** Of the stored object, even while its file is closed; else 0. */
    unsigned long GetUniqueId() const { return m_uId; }
    /** Null when the reference names no object, or a stored one that is deleted or whose file is closed. */
    DbObjectC* Ptr() const;
    /**
     * A reference to the same object that does not keep it in memory. The fields of stored objects hold such
     * references: otherwise two objects that refer to each other would stay in memory for ever.
     */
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

/** Asked now and then during a long selection; true ends the selection, which keeps what was found. */
class DbAbortTesterI {
public:
    virtual ~DbAbortTesterI() = default;
    virtual bool TestForAbort() = 0;
};

/**
 * A place in a selection. New objects and a changed order are sure to appear only in the next selection;
 * deleted objects are passed over. Stepping without a current entry throws. This base holds the whole state,
 * so copies through it keep the place.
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
    /** How much of the list lies before the current entry, from 0 to 1; 1 without an entry. Only for a
     * selection made without a tester. */
    double GetPart() const;
    /** Null without an entry. */
    DbRefAnyC GetElement() const;

private:
    friend class DbExtentBaseC;

    /** Takes the selection and goes to its first entry. */
    void setSelection(std::shared_ptr<const SelectionC> selection);
    /** Goes to the nearest entry whose object still exists, from the place on: forwards with
     * direction 1, backwards with -1. */
    void moveTo(long place, long direction);

    std::shared_ptr<const SelectionC> m_poSelection;
    long m_iPlace = -1;
    /** There is no current entry, but the next Advance goes to the first one. */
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
    /** The entry before that of CT_AtOrAfter, so that the next Advance goes to the one found. */
    CT_StepBefore = 4,
    /** The entry of the probe itself, whatever its key. */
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
    /** The objects of the class that belong to the owner: those that pass the filter. */
    DbExtentBaseC(const ClassC& objects, const DbObjectC& owner, std::unique_ptr<DbAnyFilterC> belonging);

    void select(const DbAnyFilterC* filter, const DbAnySortCriterionC* criterion,
                DbIterator_Ref_BaseC& iterator, DbAbortTesterI* tester) const;
    bool find(DbIterator_Ref_BaseC& iterator, const DbObjectC& probe, const DbAnySortCriterionC* criterion,
              int compareType, const DbAnySortCriterionC* listCriterion) const;
    DbRefAnyC refForId(unsigned long id) const;

    StoreC& store() const;
    /** Gives the selection to the iterator. When the tester ends the search, what was found stays in it. */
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

    /**
     * Gives the iterator the objects that pass the filter, in the order of the criterion, and sets it on the
     * first. With a tester the list is meant for the screen: unless it is sorted by distance, only the
     * entries around the current one are read.
     */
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
     * Moves the iterator to the entry whose key, the columns of `criterion`, compares with that of the probe
     * as the compare type says. Without such an entry answers false and leaves the iterator where it is. An
     * iterator without a selection first gets all objects, in the order of `listCriterion`, or of
     * `criterion` when that is null.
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
