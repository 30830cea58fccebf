#include "FeatureRebuilding.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"

#include "GUI_Desktop.h"

namespace FWK {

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

}  // namespace FWK
