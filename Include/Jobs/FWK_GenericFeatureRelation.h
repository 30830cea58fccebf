#pragma once

#include "Jobs/FWK_CommonDbListIterator.h"
#include "Jobs/FWK_JobHelper.h"

#include "GUI_ListDyn.h"
#include "ODM/Features.h"

namespace FWK {

/**
 * The features that are parts of a parent feature, and what they are to it. Without a job it works on the
 * measurement job. Database errors of the operations on roles go to the caller.
 */
class GenericFeatureRelationIteratorC : public CommonDbListIteratorC {
public:
    explicit GenericFeatureRelationIteratorC(const ODM::DbFeatureRefC& parent,
                                             ODM::DbDatabaseC* database = nullptr);

    void SetDatabase(ODM::DbDatabaseC* database) { SetIterator(database, &m_oIterator); }

    /** Selects anew, and stands on the first part. */
    virtual void Refresh() { SetupIterator(); }

    bool SetupIterator() override;
    /** Parent and order are fixed. */
    void SetFilter(ODM::DbAnyFilterC*) override {}
    void SetSorting(ODM::DbAnySortCriterionC*) override {}

    bool SearchUnique(const StringC& text, bool nearest = false) override;
    /** Id of the part. */
    const StringC& GetElementStr() override;
    /** Number of the relation. */
    const StringC& GetUniqueStr() override;
    unsigned short GetItemCount() override;

    /** Number of parts listed. */
    unsigned long SizeOfExtent() const;

    /** Null when the list stands on none. */
    ODM::DbFeatureRelationRefC GetCurrentFeatureRelationRef() const { return m_oIterator.GetElement(); }
    ODM::DbFeatureRelationC* GetCurrentFeatureRelation() const
    {
        return GetCurrentFeatureRelationRef().Ptr();
    }

    // Only while the list stands on a part

    bool IsCenterline() const { return HasRole(ODM::DbFeatureRelationC::RC_Centerline); }
    bool IsExcluded() const { return HasRole(ODM::DbFeatureRelationC::RC_Excluded); }
    void FlipExcludedFlag();
    /** No other part is the centerline then. */
    void SetAsCenterline();
    /** The part is the centerline of a road with stations. */
    bool HasChainageInformation() const;

    /** The first part that has one of the roles, or null. */
    ODM::DbFeatureRefC GetSingleChildFeatureByRoll(unsigned long roles) const;

private:
    void select(ODM::DbFeatureRelationIteratorC& iterator) const;
    bool HasRole(ODM::DbFeatureRelationC::RolesOfChildT role) const;

    ODM::DbFeatureRefC m_oParent;
    ODM::DbFeatureRelationIteratorC m_oIterator;
    JobHelperC m_oJob;
    StringC m_sElement;
    StringC m_sUnique;
};

class GenericFeatureRelationCtrlC : public GUI::ListDynCtrlC {
public:
    /** To be called before the list is shown: from then on it keeps its parent. */
    void SetParentFeature(const ODM::DbFeatureRefC& parent) { m_oParent = parent; }
    void SetDatabase(ODM::DbDatabaseC* database);

    /** Null when nothing is selected, and before the list is shown. */
    ODM::DbFeatureRelationC* GetSelectedFeatureRelation() const
    {
        return m_spParts ? m_spParts->GetCurrentFeatureRelation() : nullptr;
    }

    GUI::ListIteratorC* CreateIterator() override;

private:
    ODM::DbFeatureRefC m_oParent;
    ODM::DbDatabaseC* m_poDatabase = nullptr;
    UTL::RefPtrC<GenericFeatureRelationIteratorC> m_spParts;
};

}  // namespace FWK
