#include "FeatureRebuilding.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CVT_Converter.h"
#include "GUI_Desktop.h"
#include "OBS_Later.h"
#include "ODM/Database.h"
#include "Tokens/Jobs.h"

#include <cmath>

namespace FWK {

namespace {

/** The place of the point in the grid; without a projection its latitude and longitude. */
SDI::PositionC PlaceOf(const ODM::DbTechnicalPointRefC& point)
{
    if (!point.IsInDB())
        return {};
    const SDI::PositionC position = point->GetPosition();
    try {
        return PlaceInGrid(position);
    } catch (const CVT::ErrorC&) {
        return position;
    }
}

bool IsElsewhere(const SDI::PositionC& a, const SDI::PositionC& b)
{
    constexpr double MILLIMETRE = 0.001;
    return std::hypot(a.GetOrd1() - b.GetOrd1(), a.GetOrd2() - b.GetOrd2()) > MILLIMETRE;
}

}  // namespace

void RebuildFeatures(ODM::DbDatabaseC* job)
{
    const GUI::HourGlasC hourglass;
    TransactionManagerC::Write([job] {
        const ODM::DbFeatureOldSystemFilterC ofOldSystem;
        ODM::DbFeatureIteratorC feature;
        ODM::DbFeatureExtentC(job).Select(&ofOldSystem, nullptr, feature);
        for (; feature.Not_done(); feature.Advance())
            DBCommonFunctionsC::RebuildFeature(feature.GetElement(), job);
    });
}

SetupPlacesT PlacesOfSetup(const ODM::DbDatabaseC* job)
{
    SetupPlacesT places;
    TransactionManagerC::Read([&] {
        if (const auto setup = SetupInForce(job); !setup.IsNull())
            places = {PlaceOf(setup->GetStationTechPoint()), PlaceOf(setup->GetBackSideTechPoint())};
    });
    return places;
}

void FollowSystem(ODM::DbDatabaseC* job, const SetupPlacesT& before)
{
    LetHeightsFollow(job);
    RebuildFeatures(job);
    // In another grid the orientation of the total station is wrong.
    const SetupPlacesT now = PlacesOfSetup(job);
    if (std::ranges::equal(now, before, std::not_fn(IsElsewhere)))
        return;
    // The page on which the user has chosen the system first tells its name.
    const StringC text = StringC().Format(StringC(0, OTHER_GRID_TOK), job->GetJobObject()->GetName());
    OBS::Later([text] { Tell(text); });
}

}  // namespace FWK
