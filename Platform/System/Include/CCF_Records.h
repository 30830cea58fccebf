#pragma once

#include "BSS_SmartPtr.h"
#include "CCF_Fields.h"

#include <cstdint>
#include <string>

namespace CCF {

/** A record of a collection, or a new one on its way there. */
class RecordC : public BSS::UTI::RefCounterC {
public:
    virtual StringC recordName() const = 0;
    virtual void exchange(FieldsC& fields) = 0;

protected:
    bool isSameRecord(const RecordC& other) const { return m_lId != 0 && m_lId == other.m_lId; }
    /** Number of the record in its collection; 0 while it is outside. */
    std::int64_t place() const { return m_lId; }
    /** Takes the values of the stored text, and remembers them: where the record differs from them later, it
     * was changed here. */
    void take(const std::string& text)
    {
        FieldsC::read(text, *this);
        m_sText = FieldsC::write(text, *this);
    }

private:
    template <class>
    friend class RecordCollectionC;

    std::int64_t m_lId = 0;
    std::string m_sText;
};

/** Records of the instrument, outside the configuration sets, in the order in which they were added. No two
 * have the same name.
 *
 * Each record handed out is a copy: the caller changes the copy, and insert or change stores it. change
 * writes only the fields that were changed in the copy, and so keeps what others have stored meanwhile. A
 * long is 0 when the call is done. */
template <class Record>
class RecordCollectionC {
public:
    using PtrT = BSS::UTI::SmartPtrC<Record>;

    /** Null when no record has exactly this name. */
    PtrT findByName(const StringC& name) const;

    /** 0x0200001A when the name is taken. */
    long insert(const PtrT& record);
    /** The copy then has all values as they are stored, those changed by others, too. 0x0200001A when the
     * name is taken. */
    long change(const PtrT& record);
    long remove(const PtrT& record);

protected:
    /** A record with the same values that is no part of the collection. */
    PtrT copy(const PtrT& record) const;

private:
    template <class>
    friend class RecordIteratorC;

    PtrT after(std::int64_t id) const;
    PtrT after(const PtrT& record) const { return record ? after(record->m_lId) : PtrT(); }
};

/** Walks a collection. Null after the last record. */
template <class Collection>
class RecordIteratorC {
public:
    using PtrT = typename Collection::PtrT;

    explicit RecordIteratorC(const Collection* collection) : m_poCollection(collection) {}

    PtrT first() { return m_spRecord = m_poCollection->after(0); }
    PtrT next() { return m_spRecord = m_poCollection->after(m_spRecord); }

private:
    const Collection* m_poCollection;
    PtrT m_spRecord;
};

}  // namespace CCF
