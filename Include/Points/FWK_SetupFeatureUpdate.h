#pragma once

#include "ODM/Database.h"
#include "ODM/Features.h"
#include "ODM/TotalStation.h"

#include "OBS_Observer.h"

namespace FWK {

/**
 * Notes in the job which lines and areas are measured before the setup of a total station is complete. When
 * the setup is put right later, they follow their points.
 */
class SetupFeatureUpdateHelperC : public OBS::CommandC {
public:
    /** From now on, when a line or area is opened during such a setup, notes all that are open. Does nothing
     * where the instrument is no total station. */
    SetupFeatureUpdateHelperC();

    /** Lays the lines and areas noted for this setup through their points as they lie now. Needs a
     * transaction. */
    static void UpdateFeaturesGeometry(const ODM::DbOptoInstrumentSetupRefC& setup, ODM::DbDatabaseC* job);

private:
    void OnOpenLinesAreas(unsigned short count, unsigned long event);
    static void MarksOpenFeatures();

    OBS::MultipleObserverC m_oObserver{this, &SetupFeatureUpdateHelperC::OnOpenLinesAreas};
};

}  // namespace FWK
