/*
 * Collects the stored points of a job that share one id and answers questions about them by
 * coordinate class. The constructor searches the database once, and the getters then filter the
 * list it kept, so points added later are not seen. The free functions use such a list to judge
 * the quality or origin of an id. Others clean the text of an id, or find or create the abstract
 * point that carries it.
 */
#include "Points/FWK_PointsOfId.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_PointSources.h"

#include "ODM/UsedIds.h"

#include <algorithm>

namespace FWK {

StringC PointIdOf(const StringC& text)
{
    constexpr wchar_t DELETE = 0x7F, NO_BREAK_SPACE = 0xA0;
    // Tabulators, and characters that look like a blank or like nothing, become blanks: nobody could type
    // them to find the point.
    std::wstring typed = text.Str();
    // This comes before Trim, so that a tabulator or no-break space at either end is a plain blank
    // by then. Within the text, "A", tabulator, "1" becomes "A 1".
    std::ranges::replace_if(
        typed, [](wchar_t letter) { return letter < L' ' || (DELETE <= letter && letter <= NO_BREAK_SPACE); },
        L' ');
    StringC id(typed);
    id.Trim();
    return id;
}

bool IsStored(const ODM::DbTechnicalPointRefC& point)
{
    // Both tests are needed: a point can be in the database and still carry the deleted flag.
    return point.IsInDB() && !(point->GetStatus() & ODM::DbTechnicalPointC::ST_Deleted);
}

PointsOfIdC::PointsOfIdC(const StringC& id, const ODM::DbDatabaseC* job)
{
    // For an id that is new, as most ids of an import are, this takes a quarter of the time of the search
    // below.
    if (!ODM::DbUsedIdsC(job, ODM::DbUsedIdsC::UI_Points).Count(id))
        return;
    ODM::DbTechnicalPointFilterListC filters;
    filters.AppendFilter(ODM::DbTechPointIdFilterC(id, false));
    filters.AppendFilter(ODM::DbTechPointStatusFilterC(0, 0));
    ODM::DbTechnicalPointIteratorC place;
    const ODM::DbTechnicalPointExtentC points(job);
    for (points.Select(&filters, nullptr, place); place.Not_done(); place.Advance()) {
        const ODM::DbTechnicalPointRefC point = place.GetElement();
        // Taken before the test for deleted points, so the name is known even when no point of the
        // id is kept.
        m_oName = point->GetAbstractPoint();
        if (IsStored(point))
            m_voPoints.push_back(point);
    }
}

std::vector<ODM::DbTechnicalPointRefC>
PointsOfIdC::GetAll(SDI::PositionC::CoordinateClassEnumT coordinateClass) const
{
    std::vector<ODM::DbTechnicalPointRefC> points;
    for (const auto& point : m_voPoints)
        if (point->GetCoordinateClass() == coordinateClass)
            points.push_back(point);
    return points;
}

// Gives the first point of the class in the order of the search, or a null reference when there is
// none.
ODM::DbTechnicalPointRefC PointsOfIdC::Get(SDI::PositionC::CoordinateClassEnumT coordinateClass) const
{
    const auto points = GetAll(coordinateClass);
    return points.empty() ? ODM::DbTechnicalPointRefC() : points.front();
}

ODM::DbTechnicalPointRefC PointsOfIdC::GetMeasured() const
{
    const auto mean = Get(SDI::PositionC::CLASS_AVERAGED);
    const auto measured = GetAll(SDI::PositionC::CLASS_MEASURED);
    // A mean goes before single measurements; without one, the last measured point found is taken.
    // When both are missing, the null mean is returned, so callers have to test the result.
    return mean.Ptr() || measured.empty() ? mean : measured.back();
}

bool WasNotFixed(const ODM::DbTechnicalPointC& point, const ODM::DbDatabaseC* job)
{
    using SDI::PositionC;
    if (point.GetCoordinateClass() != PositionC::CLASS_AVERAGED)
        return IsNotFixed(point.GetPosition());
    // A mean is judged by the measured points of its id: one fixed point among them is enough to
    // make the answer false.
    const auto measured = PointsOfIdC(point.GetPointId(), job).GetAll(PositionC::CLASS_MEASURED);
    // all_of is true for an empty list, so without this test a mean that has no measured points
    // would count as not fixed.
    return !measured.empty() &&
           std::ranges::all_of(measured, [](const auto& one) { return IsNotFixed(one->GetPosition()); });
}

bool IsOfList(const StringC& id, const ODM::DbDatabaseC* job)
{
    using SDI::PositionC;
    const PointsOfIdC ofId(id, job);
    return ofId.Get(PositionC::CLASS_CONTROL).Ptr() || ofId.Get(PositionC::CLASS_ESTIMATED).Ptr();
}

ODM::DbAbstractPointRefC NamedPoint(ODM::DbDatabaseC* job, const StringC& id)
{
    // The search comes first so that an id known in the job keeps its abstract point and does not
    // get a second one.
    auto named = DBCommonFunctionsC::GetAbstractPoint(id, job);
    if (named.IsNull()) {
        named = ODM::DbAbstractPointC::CreateAbstractPoint(job);
        named->SetPointId(id);
    }
    return named;
}

}  // namespace FWK
