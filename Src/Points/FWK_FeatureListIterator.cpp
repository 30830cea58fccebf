/*
 * Selects the lines or areas of a job for a list, following the setting stored for the job and an
 * optional one from the caller. Select builds one filter list: ordinary features of the right
 * geometry, then codes, then either references or a rectangle. For a rectangle the shapes
 * themselves are examined, and the features found go into the final query as a filter on their
 * ids. The other methods count the features, delete the current one or copy the iterator with its
 * position.
 */
#include "Points/FWK_FeatureListIterator.h"

#include "ListFilters.h"

#include "Jobs/FWK_FilterAccessors.h"
#include "Points/FeatureDeleting.h"

namespace FWK {

namespace {

using FeatureC = ODM::DbFeatureC;
using ChoicesT = FilterChoicesC;

/** Bits of the geometry types. */
constexpr unsigned long LINES =
    1 << GMP::GeometryBaseC::GT_POLYLINE_2D | 1 << GMP::GeometryBaseC::GT_POLYLINE_3D;
constexpr unsigned long AREAS = 1 << GMP::GeometryBaseC::GT_AREA;

// Lines and areas have accessors of their own. Returning the common type spares Select a
// distinction here.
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
    // The default is the latest change first. It also catches a value without a case, so there is
    // always a criterion.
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
    default:
        return ODM::DbFeatureSortCriterionC(ODM::SO_Descending, FeatureC::SC_ModificationTime);
    }
}

using PlaceT = std::pair<double, double>;

/** Which side of the line from a to b the place lies on. */
double Side(const PlaceT& a, const PlaceT& b, const PlaceT& place)
{
    // The cross product: its sign tells the side, and 0 means on the line. From (0, 0) to (10, 0),
    // the place (5, 3) gives 10 * 3 - 0 * 5 = 30 and (5, -3) gives -30.
    return (b.first - a.first) * (place.second - a.second) - (b.second - a.second) * (place.first - a.first);
}

bool Meet(const PlaceT& a, const PlaceT& b, const PlaceT& c, const PlaceT& d)
{
    // A product is negative when the two ends lie on different sides of the other line, and 0 when
    // one lies on it, so touching counts. Both lines have to be tested: a short side may end
    // before it reaches the other.
    return Side(a, b, c) * Side(a, b, d) <= 0 && Side(c, d, a) * Side(c, d, b) <= 0;
}

/** Whether a side of the shape lies in the rectangle or crosses it; an area around it does not count. */
bool RunsThrough(const GMP::GeometryC& shape, const SDI::RectangleC& rectangle)
{
    // A place has Ord2 first and Ord1 second; both corners have to be built in the same order.
    const PlaceT low(rectangle.GetBottomLeft().GetOrd2(), rectangle.GetBottomLeft().GetOrd1());
    const PlaceT high(rectangle.GetTopRight().GetOrd2(), rectangle.GetTopRight().GetOrd1());
    // The edges belong to the rectangle. This test is needed beside the diagonals, as a short side
    // may lie inside without crossing either of them.
    const auto contains = [&](const PlaceT& place) {
        return place.first >= low.first && place.first <= high.first && place.second >= low.second &&
               place.second <= high.second;
    };
    constexpr double PARTS = 20;
    // The argument grows with the rectangle: a height of 40 gives 40 / 20 = 2.
    for (const auto& chain : shape.GetPath((high.second - low.second) / PARTS)) {
        // Each side joins a place to the one before it, so a chain with fewer than two places has
        // none and is passed over.
        for (size_t i = 1; i < chain.size(); ++i) {
            const PlaceT& from = chain[i - 1];
            const PlaceT& to = chain[i];
            // What crosses a rectangle crosses one of its diagonals.
            if (contains(from) || contains(to) || Meet(from, to, low, high) ||
                Meet(from, to, {low.first, high.second}, {high.first, low.second}))
                return true;
        }
    }
    return false;
}

/** The features that run through the rectangle, of those that pass the filters. */
ODM::ReferencesFilterC<FeatureC> ThoseThrough(const SDI::RectangleC& rectangle,
                                              ODM::DbFeatureFilterListC filters, const ODM::DbDatabaseC* job)
{
    // The database narrows the choice first, so that only the remaining shapes have to be read and
    // examined. The filters came by value: the caller's list does not get this one.
    ODM::DbFeatureRectangleFilterC near;
    near.SetRectangle(rectangle);
    filters.AppendFilter(near);
    std::vector<unsigned long> ids;
    ODM::DbFeatureIteratorC place;
    const ODM::DbFeatureExtentC features(job);
    // No sort criterion, because only the ids are collected.
    for (features.Select(&filters, nullptr, place); place.Not_done(); place.Advance()) {
        const auto shape = place.GetElement()->GetGeometry();
        // A feature without geometry is left out.
        if (shape && RunsThrough(*shape, rectangle))
            ids.push_back(place.GetElement()->GetUniqueId());
    }
    return ODM::ReferencesFilterC<FeatureC>(ids);
}

}  // namespace

ODM::DbFeatureFilterListC FeatureListIteratorC::CreateFilterList(DMFeatureTypeT type)
{
    // The base of each selection. SizeOfExtent uses it alone, while Select adds to it.
    ODM::DbFeatureFilterListC filters;
    filters.AppendFilter(ODM::DbFeatureTypeFilterC(FeatureC::FT_Ordinary));
    filters.AppendFilter(ODM::DbFeatureGeometryTypeFilterC(type == DMF_Areas ? AREAS : LINES));
    return filters;
}

FeatureListIteratorC::FeatureListIteratorC(DMFeatureTypeT type, ODM::DbDatabaseC* database,
                                           const DMFeatureFilterSettingC* setting, bool fast)
    : JobListIteratorC(fast), m_eType(type)
{
    // Select reads the caller's setting, so it has to be in place before Begin.
    if (setting)
        m_oCaller = *setting;
    Begin(database);
}

FeatureListIteratorC::FeatureListIteratorC(const FeatureListIteratorC& other)
    : JobListIteratorC(other), m_eType(other.m_eType), m_oCaller(other.m_oCaller)
{
    // The copy finds its place again by the unique string of the other's current feature, which
    // needs the database first.
    SetDatabase(other.GetDatabase());
    SearchUnique(CreateUniqueString(other.GetCurrentRef()));
}

void FeatureListIteratorC::Select(ODM::DbFeatureIteratorC& iterator)
{
    const DMFeatureFilterSettingC stored = StoredSetting(m_eType, GetDatabase());
    // Only the stored filter counts for this flag, whereas the codes are filtered for the caller's
    // as well.
    m_bFilterSet = stored.GetFilter() != ChoicesT::FF_None;
    const bool filtersCodes = m_bFilterSet || (m_oCaller && m_oCaller->GetFilter() != ChoicesT::FF_None);
    // A sort order of 0 from the caller means that it has no wish, and the stored one applies.
    const auto order =
        m_oCaller && m_oCaller->GetSortOrder() ? m_oCaller->GetSortOrder() : stored.GetSortOrder();

    ODM::DbFeatureFilterListC filters = CreateFilterList(m_eType);
    if (filtersCodes) {
        AppendCodeFilter<ODM::DbFeatureCodeDescriptorFilterC>(filters, GetDatabase(),
                                                              m_eType == DMF_Areas
                                                                  ? CodesIteratorConfigSetC::IUF_AreaCodes
                                                                  : CodesIteratorConfigSetC::IUF_LineCodes);
    }
    const auto mode = m_oCaller ? m_oCaller->GetFunctionalityMode() : ChoicesT::FM_None;
    auto criterion = SortCriterionOf(order);
    // References are shown in the order of their place, whatever order was chosen above.
    if (mode == ChoicesT::FM_References) {
        filters.AppendFilter(ODM::ReferencesFilterC<FeatureC>(m_oCaller->GetReferencesToShow()));
        criterion = SortCriterionOf(ChoicesT::FSO_Place);
    } else if ((mode == ChoicesT::FM_CountInRectangle || mode == ChoicesT::FM_InRectangle) &&
               m_oCaller->GetFocusSelectRectangle().GetCRS().GetSystemKind()) {
        // Reached only when the rectangle has a coordinate system; without one it does not
        // restrict the list. The filters gathered so far go along, so features with other codes
        // are not examined.
        filters.AppendFilter(ThoseThrough(m_oCaller->GetFocusSelectRectangle(), filters, GetDatabase()));
    }
    EscapeTesterC escape;
    ODM::DbFeatureExtentC(GetDatabase()).Select(&filters, &criterion, iterator, &escape);
}

short FeatureListIteratorC::GetRectFilterSize(ODM::DbFeatureRefC& single) const
{
    // The reference is set only for a count of exactly 1. Otherwise it is emptied, so that no
    // earlier value remains.
    const short count = CountUpToTwo();
    single = count == 1 ? GetCurrentRef() : ODM::DbFeatureRefC();
    return count;
}

unsigned long FeatureListIteratorC::SizeOfExtent() const
{
    // Counts all ordinary features of the type, without codes, references or rectangle. An
    // iterator that is not initialized gives 0.
    return IsInitialized() ? ReadForList([this] {
        const auto all = CreateFilterList(m_eType);
        return ODM::DbFeatureExtentC(GetDatabase()).Cardinality(&all);
    })
                           : 0;
}

bool FeatureListIteratorC::Delete()
{
    // The list is read anew only when the feature was in the database and has really been deleted.
    const auto feature = GetCurrentRef();
    const bool deleted = feature.IsInDB() && DeleteFeature(feature, GetDatabase());
    if (deleted)
        Refresh();
    return deleted;
}

}  // namespace FWK
