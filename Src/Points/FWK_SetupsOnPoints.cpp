#include "Points/FWK_SetupsOnPoints.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Points/FWK_SetupUpdateHelper.h"

#include "CVT_Converter.h"
#include "MAT.h"
#include "ODM/Setups.h"

namespace FWK {

namespace {

using SDI::PositionC;

/** As the survey takes it, also without a projection. */
PositionC PlaceOf(const PositionC& position)
{
    try {
        return PlaceInGrid(position);
    } catch (const CVT::ErrorC&) {
        return position;
    }
}

PositionC PlaceOf(const ODM::DbTechnicalPointRefC& point)
{
    return point.IsInDB() ? PlaceOf(point->GetPosition()) : PositionC();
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
    // What was aimed at before it had coordinates got them under its id.
    if (target.IsInDB() && ODM::IsUnknownBacksight(target))
        target = DBCommonFunctionsC::GetMain(DBCommonFunctionsC::GetPointId(target), m_poJob);
    const bool isPlace = target.IsInDB() && !ODM::IsUnknownBacksight(target);
    return {setup, PlaceOf(setup->GetStationTechPoint()), isPlace ? PlaceOf(target) : PositionC()};
}

void SetupsOnPointsC::Follow() const
{
    struct TurnT {
        ODM::DbOptoInstrumentSetupRefC setup;
        double angle;
    };
    // All turns come first: a setup that follows takes those behind it along.
    std::vector<TurnT> turns;
    for (const PlacesT& former : m_vPlaces)
        if (const PlacesT now = placesOf(former.setup); !now.IsAt(former))
            turns.push_back({now.setup, Turn(former.station, former.target, now.station, now.target)});
    for (const TurnT& turn : turns) {
        SDI::OptoSetupDataC data = turn.setup->GetOptoSetupData();
        data.SetDeltaAzimuthCorrection(data.GetDeltaAzimuthCorrection() + turn.angle);
        turn.setup->SetOptoSetupData(data);
        UnknownBacksightUpdaterC updater(m_poJob, turn.setup);
        updater.SetUpdateParameter(PlaceOf(turn.setup->GetStationTechPoint()),
                                   data.GetDeltaAzimuthCorrection());
        updater.UpdateSetup();
    }
}

void MoveSetups(const SuccessorsT& points, ODM::DbDatabaseC* job)
{
    const auto successorOf = [&points](const ODM::DbTechnicalPointRefC& point) {
        const bool isDeleted = point.IsInDB() && point->GetStatus() & ODM::DbTechnicalPointC::ST_Deleted;
        const auto place = isDeleted ? points.find(point->GetUniqueId()) : points.end();
        return place == points.end() ? ODM::DbTechnicalPointRefC() : place->second;
    };
    ODM::DbOptoInstrumentSetupIteratorC place;
    const ODM::DbOptoInstrumentSetupExtentC all(job);
    for (all.SetupIterator(place); place.Not_done(); place.Advance()) {
        const auto setup = place.GetElement();
        if (const auto station = successorOf(setup->GetStationTechPoint()); station.IsInDB())
            setup->SetStationTechPoint(station);
        if (const auto backsight = successorOf(setup->GetBackSideTechPoint()); backsight.IsInDB())
            setup->SetBackSideTechPoint(backsight);
    }
}

}  // namespace FWK
