#include "FeatureRebuilding.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"

#include "GUI_Desktop.h"
#include "OBS_Later.h"
#include "ODM/Database.h"
#include "Tokens/Jobs.h"

namespace FWK {

namespace {

/** Its eastings and northings are others in each system; typed ones are not. */
bool IsElsewhere(const ODM::DbTechnicalPointRefC& point)
{
    if (!point.IsInDB())
        return false;
    const SDI::PositionC position = point->GetPosition();
    return position.GetCRS().GetDatumKind() != SDI::CoordinateReferenceSystemC::DATUM_LOCAL ||
           position.GetCoordinateSubClass() == SDI::PositionC::SUBCLASS_HEIGHT_ONLY;
}

/** The orientation still is that of the former grid. */
bool HasToBeSetUpAgain(const ODM::DbDatabaseC* job)
{
    bool isTurned = false;
    TransactionManagerC::Read([&] {
        const auto setup = SetupInForce(job);
        isTurned = !setup.IsNull() &&
                   (IsElsewhere(setup->GetStationTechPoint()) || IsElsewhere(setup->GetBackSideTechPoint()));
    });
    return isTurned;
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

void FollowSystem(ODM::DbDatabaseC* job)
{
    LetHeightsFollow(job);
    RebuildFeatures(job);
    if (!HasToBeSetUpAgain(job))
        return;
    // Who has chosen the system tells its name first.
    const StringC text = StringC().Format(StringC(0, OTHER_GRID_TOK), job->GetJobObject()->GetName());
    OBS::Later([text] { Tell(text); });
}

}  // namespace FWK
