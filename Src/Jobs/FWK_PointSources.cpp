#include "Jobs/FWK_PointSources.h"

namespace FWK {

ODM::DbTechnicalPointRefC LastAutoPoint(const ODM::DbDatabaseC* job)
{
    // Whoever has stored so many other points since no longer goes on, and a large job opens as quickly.
    constexpr int LOOKED_AT = 1000;
    const ODM::DbTechnicalPointSortCriterionC latest(ODM::SO_Descending, ODM::DbTechnicalPointC::SC_UniqueId);
    ODM::DbTechnicalPointIteratorC place;
    ODM::DbTechnicalPointExtentC(job).Select(nullptr, &latest, place);
    for (int i = 0; i < LOOKED_AT && place.Not_done(); ++i, place.Advance())
        if (const auto point = place.GetElement(); IsAutoPoint(point->GetPosition().GetCoordinateSourcePos()))
            return point;
    return {};
}

}  // namespace FWK
