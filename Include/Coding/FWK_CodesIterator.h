#pragma once

#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_CommonDbListIterator.h"

namespace FWK {

/**
 * The codes of a job or codelist, as a configuration selects them. Codes of different kinds may have the same
 * code id; the unique string tells them apart: it is the unique id as a number, empty for no code.
 */
class CodesIteratorC : public CommonDbListIteratorC {
public:
    /** The configuration belongs to the caller and must outlast the list; a change counts from Refresh on. */
    CodesIteratorC(ODM::DbDatabaseC* database, const CodesIteratorConfigSetC* config);
    CodesIteratorC(const CodesIteratorC& other);

    /** Lists the codes of this database from now on. */
    void SetDatabase(ODM::DbDatabaseC* database) { SetIterator(database, &m_oIterator); }
    const CodesIteratorConfigSetC* GetConfig() const { return m_poConfig; }
    virtual void Refresh() { SetupIterator(); }

    bool SetupIterator() override;
    /** Filter and order come from the configuration. */
    void SetFilter(ODM::DbAnyFilterC*) override {}
    void SetSorting(ODM::DbAnySortCriterionC*) override {}

    /** By code id. */
    bool Search(const StringC& text, bool nearest = false) override;
    bool SearchUnique(const StringC& unique, bool nearest = false) override;
    const StringC& GetElementStr() override;
    const StringC& GetUniqueStr() override;
    unsigned short GetItemCount() override { return static_cast<unsigned short>(SizeOfExtent()); }
    unsigned long SizeOfExtent() const;
    GUI::ListIteratorC* Clone() override { return new CodesIteratorC(*this); }

    bool IsDeletable() override { return true; }
    /** Deletes the code with its attributes. */
    bool Delete() override;
    /** Deletes all codes of the group. The list shows them until the caller refreshes it. */
    bool DeleteByCodeGroup(const ODM::DbCodeGroupRefC& group);

    /** Null when the list stands on none. */
    ODM::DbCodeDescriptorRefC GetCurrentCodeRef() const { return m_oIterator.GetElement(); }
    ODM::DbCodeDescriptorC* GetCurrentCode() const { return GetCurrentCodeRef().Ptr(); }

    /** Every code listed; the list stays where it stands. */
    std::vector<ODM::DbCodeDescriptorRefC> GetAll() const;

    static StringC CreateUniqueString(const ODM::DbCodeDescriptorRefC& code);
    /** Null when no code has it. */
    static ODM::DbCodeDescriptorRefC CreateRefFromUniqueString(const StringC& unique,
                                                               const ODM::DbDatabaseC* database);
    /** The code id that belongs to a unique string; empty when no code has it. Without a database the unique
     * string itself comes back. */
    static StringC CreateCodeIdFromUniqueString(const StringC& unique, const ODM::DbDatabaseC* database);

private:
    bool find(const ODM::DbCodeDescriptorC& probe, int criterion, bool nearest);
    ODM::DbCodeDescriptorFilterListC createFilter() const;

    const CodesIteratorConfigSetC* m_poConfig;
    ODM::DbCodeDescriptorIteratorC m_oIterator;
    StringC m_sElement;
    StringC m_sUnique;
};

}  // namespace FWK
