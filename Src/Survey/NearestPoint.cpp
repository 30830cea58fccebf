#include "NearestPoint.h"

#include "Jobs/FWK_PointSources.h"
#include "Points/FWK_PointListIterator.h"

#include "CVT_Converter.h"
#include "MAT.h"

#include <cmath>
#include <numbers>

namespace GPM {

namespace {

using ODM::DbAnyFilterC;
using SDI::PositionC;
using ConversionT = void (CVT::ConverterC::*)(PositionC, PositionC&) const;

/** The nearest point is searched in each of these systems. Of equally near points that of the first system
 * wins. */
constexpr ConversionT SYSTEMS[] = {&CVT::ConverterC::Convert2LocalGridPosition,
                                   &CVT::ConverterC::Convert2WGS84EllipsoidalPosition};

/** False, with the position unchanged, when the coordinate system cannot convert it. */
bool Convert(ConversionT conversion, PositionC& position)
{
    try {
        (CVT::ActiveCoordSysC().*conversion)(position, position);
        return true;
    } catch (const CVT::ErrorC&) {
        return false;
    }
}

/** `half` is half the side of the square in metres. */
ODM::DbTechPointRectangleFilterC SquareAround(const PositionC& centre, double half)
{
    constexpr double EARTH_RADIUS = 6378137;
    constexpr double NEAR_POLE = 0.01;
    const bool isGrid = centre.GetCRS().GetSystemKind() == SDI::CoordinateReferenceSystemC::SYSTEM_GRID;
    const double north = isGrid ? half : half / EARTH_RADIUS;
    const double east = isGrid ? half : north / std::max(std::cos(centre.GetOrd1()), NEAR_POLE);
    ODM::DbTechPointRectangleFilterC square;
    square.AppendRectangle({{centre.GetOrd1() - north, centre.GetOrd2() - east, 0},
                            {centre.GetOrd1() + north, centre.GetOrd2() + east, 0},
                            centre.GetCRS()});
    return square;
}

/** Those that the lists show, or would show without the user's filter, in the order of their distance when
 * sorted by place. */
ODM::DbTechnicalPointFilterListC PointsAround(const ODM::DbDatabaseC* job, const PositionC& position,
                                              bool isFiltered = true)
{
    const FWK::DMPointFilterSettingC usual;
    const auto selection =
        FWK::PointListIteratorC::CreateFilterList(job, isFiltered ? nullptr : &usual, nullptr);
    ODM::DbTechnicalPointFilterListC filters;
    for (unsigned long i = 0; i < selection.filters.GetCount(); ++i)
        if (selection.filters.GetFilter(i)->GetFilterType() != DbAnyFilterC::FT_DistanceSort)
            filters.AppendFilter(*selection.filters.GetFilter(i));
    filters.AppendFilter(ODM::DbTechPointDistanceSortFilterC(position.GetCRS(), position.GetCoords()));
    return filters;
}

/** Null when only auto points lie within some 5 m. Whoever looks for an old mark does not mean the points of
 * the track that runs past it. */
template <bool isFiltered>
ODM::DbTechnicalPointRefC FindMarkBeside(const ODM::DbDatabaseC* job, const PositionC& position)
{
    constexpr double BESIDE = 5;
    ODM::DbTechnicalPointFilterListC filters = PointsAround(job, position, isFiltered);
    filters.AppendFilter(SquareAround(position, BESIDE));
    const ODM::DbTechnicalPointSortCriterionC byPlace(ODM::SO_Ascending, ODM::DbTechnicalPointC::SC_Place);
    const ODM::DbTechnicalPointExtentC points(job);
    ODM::DbTechnicalPointIteratorC place;
    for (points.Select(&filters, &byPlace, place); place.Not_done(); place.Advance())
        if (!FWK::IsAutoPoint(place.GetElement()->GetPosition().GetCoordinateSourcePos()))
            return place.GetElement();
    return {};
}

ODM::DbTechnicalPointRefC FindNearest(const ODM::DbDatabaseC* job, const PositionC& position)
{
    const ODM::DbTechnicalPointFilterListC filters = PointsAround(job, position);
    const ODM::DbTechnicalPointSortCriterionC byPlace(ODM::SO_Ascending, ODM::DbTechnicalPointC::SC_Place);
    const ODM::DbTechnicalPointExtentC points(job);
    const auto nearestWithin = [&](double half) {
        ODM::DbTechnicalPointFilterListC within = filters;
        within.AppendFilter(SquareAround(position, half));
        return points.SelectElement(&within, &byPlace);
    };
    // Sorting all points of a large job takes seconds, sorting those in a small square does not.
    constexpr double SMALLEST = 10, LARGEST = 5e6, STEP = 4;
    for (double half = SMALLEST; half < LARGEST; half *= STEP)
        if (!nearestWithin(half).IsNull()) {
            // The point may lie in a corner of the square, and a nearer one just outside one of its sides.
            return nearestWithin(half * std::numbers::sqrt2);
        }
    return points.SelectElement(&filters, &byPlace);
}

/** The horizontal distance in metres. */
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

using FindT = ODM::DbTechnicalPointRefC (*)(const ODM::DbDatabaseC*, const PositionC&);

NearestPointT FindInAllSystems(FindT find, const ODM::DbDatabaseC* job, const PositionC& position)
{
    NearestPointT nearest;
    for (const ConversionT system : SYSTEMS) {
        PositionC here = position;
        const auto candidate = Convert(system, here) ? find(job, here) : ODM::DbTechnicalPointRefC();
        const double distance = candidate.IsNull() ? 0 : DistanceTo(*candidate, position);
        if (!candidate.IsNull() && (nearest.id.IsEmpty() || distance < nearest.distance))
            nearest = {candidate->GetAbstractPoint()->GetPointId(), distance};
    }
    return nearest;
}

}  // namespace

NearestPointT FindPointBeside(const ODM::DbDatabaseC* job, const PositionC& position)
{
    return FindInAllSystems(FindMarkBeside<true>, job, position);
}

NearestPointT FindAnyPointBeside(const ODM::DbDatabaseC* job, const PositionC& position)
{
    return FindInAllSystems(FindMarkBeside<false>, job, position);
}

NearestPointT FindNearestPoint(const ODM::DbDatabaseC* job, const PositionC& position)
{
    const NearestPointT beside = FindPointBeside(job, position);
    return beside.id.IsEmpty() ? FindInAllSystems(FindNearest, job, position) : beside;
}

}  // namespace GPM
