/*
 * Lists the lines or the areas of a job in a chosen order and deletes the current one with all
 * that hangs on it. Select merges the filter settings stored for the job with those the caller may
 * have passed, and the helpers above it turn the result into database filters and a sort
 * criterion. SizeOfExtent counts with the same basic filters but without the code filter, so it
 * can be larger than the number of entries shown.
 */
#include "DataManagement/FWK_FeatureListIterator.h"

#include "DataManagement/FWK_FilterAccessors.h"
#include "ListFilters.h"

#include "Coding/FWK_CodesStore.h"

namespace FWK {

namespace {

using FeatureC = ODM::DbFeatureC;
using ChoicesT = FilterChoicesC;

/** Bits of the geometry types. */
constexpr unsigned long LINES =
    1 << GMP::GeometryBaseC::GT_POLYLINE_2D | 1 << GMP::GeometryBaseC::GT_POLYLINE_3D;
// Type number n becomes bit 1 << n, so a number of 3 would give 8. Lines need two such bits, areas
// one.
constexpr unsigned long AREAS = 1 << GMP::GeometryBaseC::GT_AREA;

// Reads the setting through the accessor of its own kind, but returns the common feature setting,
// so callers see just what lines and areas share.
DMFeatureFilterSettingC StoredSetting(DMFeatureTypeT type, const ODM::DbDatabaseC* job)
{
    if (type == DMF_Areas) {
        DMAreaFilterSettingC areas;
        areas = DMAreaFilterAccessorC(job);
        return areas;
    }
    DMLineFilterSettingC lines;
    lines = DMLineFilterAccessorC(job);
    return lines;
}

ODM::DbFeatureSortCriterionC SortCriterionOf(ChoicesT::FeatureSortOrderT order)
{
    switch (order) {
    case ChoicesT::FSO_IdRising:
        return ODM::DbFeatureSortCriterionC(ODM::SO_Ascending, FeatureC::SC_TypeAndId);
    case ChoicesT::FSO_IdFalling:
        return ODM::DbFeatureSortCriterionC(ODM::SO_Descending, FeatureC::SC_TypeAndId);
    case ChoicesT::FSO_CreationRising:
        return ODM::DbFeatureSortCriterionC(ODM::SO_Ascending, FeatureC::SC_CreationTime);
    case ChoicesT::FSO_CreationFalling:
        return ODM::DbFeatureSortCriterionC(ODM::SO_Descending, FeatureC::SC_CreationTime);
    case ChoicesT::FSO_ChangeRising:
        return ODM::DbFeatureSortCriterionC(ODM::SO_Ascending, FeatureC::SC_ModificationTime);
    case ChoicesT::FSO_StorageRising:
        return ODM::DbFeatureSortCriterionC(ODM::SO_Ascending, FeatureC::SC_UniqueId);
    case ChoicesT::FSO_StorageFalling:
        return ODM::DbFeatureSortCriterionC(ODM::SO_Descending, FeatureC::SC_UniqueId);
    case ChoicesT::FSO_Place:
        return ODM::DbFeatureSortCriterionC(ODM::SO_Ascending, FeatureC::SC_Place);
    // Any order without a case of its own sorts by the last change, newest first.
    default:
        return ODM::DbFeatureSortCriterionC(ODM::SO_Descending, FeatureC::SC_ModificationTime);
    }
}

// The basic filters that Select and SizeOfExtent share; a change here affects both the list and
// its count.
ODM::DbFeatureFilterListC AllOf(DMFeatureTypeT type)
{
    ODM::DbFeatureFilterListC filters;
    filters.AppendFilter(ODM::DbFeatureTypeFilterC(FeatureC::FT_Ordinary));
    filters.AppendFilter(ODM::DbFeatureGeometryTypeFilterC(type == DMF_Areas ? AREAS : LINES));
    return filters;
}

}  // namespace

FeatureListIteratorC::FeatureListIteratorC(DMFeatureTypeT type, ODM::DbDatabaseC* database,
                                           const DMFeatureFilterSettingC* setting, bool fast)
    : JobListIteratorC(fast), m_eType(type)
{
    // Without a setting m_oCaller stays empty, and Select goes by the stored one alone. It is
    // filled before Begin, so that the first selection can already use it.
    if (setting) {
        m_oCaller = *setting;
    }
    Begin(database);
}

FeatureListIteratorC::FeatureListIteratorC(const FeatureListIteratorC& other)
    : JobListIteratorC(other), m_eType(other.m_eType), m_oCaller(other.m_oCaller)
{
    // The copy needs the job before it can search. It then looks for the entry on which the other
    // iterator stands, so both point to the same feature.
    SetDatabase(other.GetDatabase());
    SearchUnique(CreateUniqueString(other.GetCurrentRef()));
}

void FeatureListIteratorC::Select(ODM::DbFeatureIteratorC& iterator)
{
    const DMFeatureFilterSettingC stored = StoredSetting(m_eType, GetDatabase());
    // Tells of the stored filter only. A filter of the caller narrows the list too, but leaves
    // this flag false.
    m_bFilterSet = stored.GetFilter() != ChoicesT::FF_None;
    const bool filtersCodes = m_bFilterSet || (m_oCaller && m_oCaller->GetFilter() != ChoicesT::FF_None);
    // A sort order of 0 from the caller counts as not given: 0 with a stored FSO_Place sorts by
    // place, while a nonzero order overrides the stored one.
    const auto order =
        m_oCaller && m_oCaller->GetSortOrder() ? m_oCaller->GetSortOrder() : stored.GetSortOrder();

    ODM::DbFeatureFilterListC filters = AllOf(m_eType);
    if (filtersCodes) {
        AppendCodeFilter<ODM::DbFeatureCodeDescriptorFilterC>(filters, GetDatabase(),
                                                              m_eType == DMF_Areas
                                                                  ? CodesIteratorConfigSetC::IUF_AreaCodes
                                                                  : CodesIteratorConfigSetC::IUF_LineCodes);
    }
    const auto criterion = SortCriterionOf(order);
    EscapeTesterC escape;
    ODM::DbFeatureExtentC(GetDatabase()).Select(&filters, &criterion, iterator, &escape);
}

unsigned long FeatureListIteratorC::SizeOfExtent() const
{
    return IsInitialized() ? ReadForList([this] {
        const auto all = AllOf(m_eType);
        return ODM::DbFeatureExtentC(GetDatabase()).Cardinality(&all);
    })
                           : 0;
}

bool FeatureListIteratorC::Delete()
{
    auto feature = GetCurrentRef();
    // A feature that is already gone returns false without starting a transaction. Otherwise
    // codes, results and the feature go in one transaction, the feature last, because the steps
    // before it still need the reference.
    const bool deleted = feature.IsInDB() && TransactionManagerC::Write([&] {
                             CodesStoreC codes;
                             codes.AttachToFeature(feature, m_eType == DMF_Lines);
                             codes.DeleteCodeInstanceOnFeature();
                             ODM::DbFeatureResultIteratorC result;
                             const ODM::DbFeatureResultExtentC results(GetDatabase());
                             // The results of the whole job are walked, and those that refer to
                             // this feature are deleted.
                             for (results.SetupIterator(result); result.Not_done(); result.Advance()) {
                                 if (result.GetElement()->GetFeature() == feature) {
                                     result.GetElement().DeleteObject();
                                 }
                             }
                             feature.DeleteObject();
                         });
    // The iterator leaves the entry only after a successful write; after a failure it still stands
    // on the existing feature.
    if (deleted) {
        LeaveDeleted();
    }
    return deleted;
}

}  // namespace FWK
