#include "Points/FWK_SetupsOnPoints.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Points/FWK_SetupUpdateHelper.h"

#include "MAT.h"
#include "ODM/Setups.h"

namespace FWK {

namespace {

using SDI::PositionC;

PositionC PlaceOf(const ODM::DbTechnicalPointRefC& point)
{
    return point.IsInDB() ? PlaceOfSetup(point->GetPosition()) : PositionC();
}

bool IsSamePlace(const PositionC& a, const PositionC& b)
{
    return a.GetCRS() == b.GetCRS() && a.GetCoords() == b.GetCoords();
}

/** How far the direction from the station to its backsight has turned. */
double Turn(const PositionC& station, const PositionC& target, const PositionC& newStation,
            const PositionC& newTarget)
{
    SDI::OptoMeasDataC before;
    SDI::OptoMeasDataC after;
    const auto isDirection = [](int result) {
        return result != MAT::IMPOSSIBLE && result != MAT::SAME_PLACE;
    };
    const bool isKnown = isDirection(MAT::Inverse(before, station, target)) &&
                         isDirection(MAT::Inverse(after, newStation, newTarget));
    return isKnown ? after.GetHorizontalAngle() - before.GetHorizontalAngle() : 0;
}

}  // namespace

bool SetupsOnPointsC::PlacesT::IsAt(const PlacesT& other) const
{
    return IsSamePlace(station, other.station) && IsSamePlace(target, other.target);
}

SetupsOnPointsC::SetupsOnPointsC(ODM::DbDatabaseC* job, const ODM::DbOptoInstrumentSetupRefC& first)
    : m_poJob(job)
{
    ODM::DbOptoInstrumentSetupIteratorC setup;
    const ODM::DbOptoInstrumentSetupExtentC setups(job);
    for (setups.SetupIterator(setup); setup.Not_done(); setup.Advance())
        if (setup.GetElement()->GetUniqueId() > first->GetUniqueId())
            m_vPlaces.push_back(placesOf(setup.GetElement()));
}

SetupsOnPointsC::PlacesT SetupsOnPointsC::placesOf(const ODM::DbOptoInstrumentSetupRefC& setup) const
{
    auto target = setup->GetBackSideTechPoint();
    // The setup may have aimed at a point without coordinates. Another point of the same id has got them
    // since.
    if (target.IsInDB() && ODM::IsUnknownBacksight(target))
        target = DBCommonFunctionsC::GetMain(DBCommonFunctionsC::GetPointId(target), m_poJob);
    const bool isPlace = target.IsInDB() && !ODM::IsUnknownBacksight(target);
    return {setup, PlaceOf(setup->GetStationTechPoint()), isPlace ? PlaceOf(target) : PositionC()};
}

void SetupsOnPointsC::Follow() const
{
    // The setups are updated in the order in which they were made: all that were made before one lie where
    // they belong by then. Only a backsight whose coordinates were measured from a later setup lies there in
    // the second round.
    std::vector<PlacesT> places = m_vPlaces;
    for (int round = 0; round < 2; ++round)
        for (PlacesT& former : places)
            former = follow(former);
}

SetupsOnPointsC::PlacesT SetupsOnPointsC::follow(const PlacesT& former) const
{
    const PlacesT now = placesOf(former.setup);
    if (now.IsAt(former) || now.station.GetNumOfDimensions() < 2)
        return now;
    SDI::OptoSetupDataC data = now.setup->GetOptoSetupData();
    data.SetDeltaAzimuthCorrection(data.GetDeltaAzimuthCorrection() +
                                   Turn(former.station, former.target, now.station, now.target));
    now.setup->SetOptoSetupData(data);
    UnknownBacksightUpdaterC updater(m_poJob, now.setup);
    updater.SetUpdateParameter(now.station, data.GetDeltaAzimuthCorrection());
    updater.Recompute();
    return now;
}

void MoveSetups(const SuccessorsT& points, ODM::DbDatabaseC* job)
{
    ODM::DbOptoInstrumentSetupIteratorC place;
    const ODM::DbOptoInstrumentSetupExtentC all(job);
    for (all.SetupIterator(place); place.Not_done(); place.Advance()) {
        const auto setup = place.GetElement();
        const auto successorOf = [&](const ODM::DbTechnicalPointRefC& point) {
            const bool isDeleted = point.IsInDB() && point->GetStatus() & ODM::DbTechnicalPointC::ST_Deleted;
            const auto successor = isDeleted ? points.find(point->GetUniqueId()) : points.end();
            const bool isKnown = successor != points.end() && successor->second.IsInDB();
            // A setup cannot stand on a point that was measured from it, or later: that point moves with the
            // setup. The setup then keeps its deleted measurement, which is still there. But a deleted mean
            // is gone, and any successor is taken.
            const bool carries = isKnown && (point->GetCoordinateClass() == PositionC::CLASS_AVERAGED ||
                                             !IsMeasuredSince(*setup, successor->second));
            return carries ? successor->second : ODM::DbTechnicalPointRefC();
        };
        if (const auto station = successorOf(setup->GetStationTechPoint()); station.IsInDB())
            setup->SetStationTechPoint(station);
        if (const auto backsight = successorOf(setup->GetBackSideTechPoint()); backsight.IsInDB())
            setup->SetBackSideTechPoint(backsight);
    }
}

}  // namespace FWK
