/*
 * Finds the instrument setup in force and tells how measured points relate to it. A point leads to
 * its setup through the application that created it, and the order of unique ids stands for the
 * order in time. The last two functions bring positions into the local grid and differ in what
 * they do when that fails.
 */
#include "Jobs/FWK_SetupInForce.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CVT_Converter.h"

namespace FWK {

// Only the latest setup is considered. If its station is missing or deleted, the result is null
// and no earlier setup takes its place.
ODM::DbOptoInstrumentSetupRefC SetupInForce(const ODM::DbDatabaseC* job)
{
    ODM::DbOptoInstrumentSetupRefC setup;
    if (!job)
        return setup;
    TransactionManagerC::Read([&] {
        const ODM::SortCriterionC<ODM::DbOptoInstrumentSetupC> latestFirst(ODM::SO_Descending, 0);
        const auto last = ODM::DbOptoInstrumentSetupExtentC(job).SelectElement(nullptr, &latestFirst);
        const auto station = last.IsNull() ? ODM::DbTechnicalPointRefC() : last->GetStationTechPoint();
        if (station.IsInDB() && !(station->GetStatus() & ODM::DbTechnicalPointC::ST_Deleted))
            setup = last;
    });
    return setup;
}

ODM::DbOptoInstrumentSetupRefC SetupOf(const ODM::DbTechnicalPointRefC& point)
{
    const auto run = point->GetCreatorApplication();
    return run.IsNull() ? ODM::DbOptoInstrumentSetupRefC() : run->GetInstrumentSetup();
}

bool IsMadeBySurvey(const ODM::DbOptoInstrumentSetupRefC& setup)
{
    return !setup.IsNull() && setup->GetOptoSetupData().GetSetupMethod() == 0 &&
           setup->GetBackSideTechPoint().IsNull();
}

// Goes through all setups of the job, so the cost grows with their number. A point counts as
// station or as backsight.
bool IsOfSetup(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job)
{
    ODM::DbOptoInstrumentSetupIteratorC setup;
    const ODM::DbOptoInstrumentSetupExtentC all(job);
    for (all.SetupIterator(setup); setup.Not_done(); setup.Advance())
        if (setup.GetElement()->GetStationTechPoint() == point ||
            setup.GetElement()->GetBackSideTechPoint() == point)
            return true;
    return false;
}

// For a setup with id 12, points measured from setup 12 or 15 count and those from 11 do not. A
// point without a setup does not count.
bool IsMeasuredSince(const ODM::DbOptoInstrumentSetupC& setup, const ODM::DbTechnicalPointRefC& point)
{
    const auto from = SetupOf(point);
    return !from.IsNull() && from->GetUniqueId() >= setup.GetUniqueId();
}

StringC StationThatDoesNotFit(const ODM::DbOptoInstrumentSetupRefC& setup,
                              const ODM::DbTechnicalPointRefC& point)
{
    const auto from = SetupOf(point);
    // The order matters: IsMadeBySurvey is false for a null setup, so the setup is dereferenced
    // only when it exists. A point without a setup fits, and is sorted out before IsMeasuredSince
    // would say no.
    const bool fits = from.IsNull() || !IsMadeBySurvey(setup) || IsMeasuredSince(*setup, point);
    return fits ? StringC() : DBCommonFunctionsC::GetPointId(from->GetStationTechPoint());
}

SDI::PositionC PlaceInGrid(const SDI::PositionC& position)
{
    constexpr int WITH_HEIGHT = 3;
    const CVT::ActiveCoordSysC active;
    SDI::PositionC place = position;
    // Stands outside the try block, so a failure here reaches the caller, while a failure with the
    // height does not.
    active.Convert2LocalGridPosition(position, place);
    try {
        if (place.GetNumOfDimensions() == WITH_HEIGHT)
            active.Transform2OrthoHgt(place);
    } catch (const CVT::ErrorC&) {
        // The position keeps its height above the ellipsoid.
    }
    return place;
}

// For callers that need a position in any case: if the grid conversion fails, the given position
// comes back unchanged.
SDI::PositionC PlaceOfSetup(const SDI::PositionC& position)
{
    try {
        return PlaceInGrid(position);
    } catch (const CVT::ErrorC&) {
        return position;
    }
}

}  // namespace FWK
