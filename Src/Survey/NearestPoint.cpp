#include "NearestPoint.h"

#include "Points/FWK_PointListIterator.h"

#include "CVT_Converter.h"
#include "MAT.h"

namespace GPM {

namespace {

using ODM::DbAnyFilterC;
using SDI::PositionC;
using ConversionT = void (CVT::ConverterC::*)(PositionC, PositionC&) const;

/** In the order in which equally near points win. */
constexpr ConversionT SYSTEMS[] = {&CVT::ConverterC::Convert2LocalGridPosition,
                                   &CVT::ConverterC::Convert2WGS84EllipsoidalPosition};

/** False, and the position stays, when the coordinate system does not lead there. */
bool Convert(ConversionT conversion, PositionC& position)
{
    try {
        (CVT::ActiveCoordSysC().*conversion)(position, position);
        return true;
    } catch (const CVT::ErrorC&) {
        return false;
    }
}

ODM::DbTechnicalPointRefC FindNearest(const ODM::DbDatabaseC* job, const PositionC& position)
{
    const auto selection = FWK::PointListIteratorC::CreateFilterList(job, nullptr, nullptr);
    ODM::DbTechnicalPointFilterListC filters;
    for (unsigned long i = 0; i < selection.filters.GetCount(); ++i)
        if (selection.filters.GetFilter(i)->GetFilterType() != DbAnyFilterC::FT_DistanceSort)
            filters.AppendFilter(*selection.filters.GetFilter(i));
    filters.AppendFilter(ODM::DbTechPointDistanceSortFilterC(position.GetCRS(), position.GetCoords()));
    const ODM::DbTechnicalPointSortCriterionC byPlace(ODM::SO_Ascending, ODM::DbTechnicalPointC::SC_Place);
    return ODM::DbTechnicalPointExtentC(job).SelectElement(&filters, &byPlace);
}

/** In the system of the position. */
double DistanceTo(const ODM::DbTechnicalPointC& point, const PositionC& position)
{
    constexpr double FAR_AWAY = 1e9;
    const bool isLocal = position.GetCRS().GetDatumKind() == SDI::CoordinateReferenceSystemC::DATUM_LOCAL;
    PositionC place = point.GetPosition();
    double azimuth = 0, zenith = 0, slope = 0, horizontal = FAR_AWAY, height = 0;
    if (Convert(SYSTEMS[isLocal ? 0 : 1], place))
        MAT::Inverse(azimuth, zenith, slope, horizontal, height, position, place);
    return horizontal;
}

}  // namespace

NearestPointT FindNearestPoint(const ODM::DbDatabaseC* job, const PositionC& position)
{
    NearestPointT nearest;
    for (const ConversionT system : SYSTEMS) {
        PositionC here = position;
        const auto candidate = Convert(system, here) ? FindNearest(job, here) : ODM::DbTechnicalPointRefC();
        const double distance = candidate.IsNull() ? 0 : DistanceTo(*candidate, position);
        if (!candidate.IsNull() && (nearest.id.IsEmpty() || distance < nearest.distance))
            nearest = {candidate->GetAbstractPoint()->GetPointId(), distance};
    }
    return nearest;
}

}  // namespace GPM
