#pragma once

#include "Jobs/FWK_CommonDbListIterator.h"

#include "ODM/Codes.h"

namespace FWK {

/** The code groups of a job or codelist, by name. Without a database those of the measurement job. */
class CodeGroupsIteratorC : public CommonDbListIteratorC {
public:
    explicit CodeGroupsIteratorC(ODM::DbDatabaseC* database = nullptr);
    CodeGroupsIteratorC(const CodeGroupsIteratorC& other);

    void SetDatabase(ODM::DbDatabaseC* database) { SetIterator(database, &m_oIterator); }
    virtual void Refresh() { SetupIterator(); }

    bool SetupIterator() override;
    /** There is no filter and no other order: the list always has all groups by name. */
    void SetFilter(ODM::DbAnyFilterC*) override {}
    void SetSorting(ODM::DbAnySortCriterionC*) override {}

    bool Search(const StringC& name, bool nearest = false) override;
    const StringC& GetElementStr() override;
    unsigned short GetItemCount() override { return static_cast<unsigned short>(GetTotalCount()); }
    unsigned long GetTotalCount() const;
    GUI::ListIteratorC* Clone() override { return new CodeGroupsIteratorC(*this); }

    bool IsDeletable() override { return true; }
    /** Deletes the group with all its codes. */
    bool Delete() override;

    /** Null when the list stands on none. */
    ODM::DbCodeGroupRefC GetCurrentCodeGroupRef() const { return m_oIterator.GetElement(); }
    ODM::DbCodeGroupC* GetCurrentCodeGroup() const { return GetCurrentCodeGroupRef().Ptr(); }

private:
    ODM::DbCodeGroupIteratorC m_oIterator;
    StringC m_sName;
};

}  // namespace FWK
