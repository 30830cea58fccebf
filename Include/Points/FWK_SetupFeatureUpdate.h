#pragma once

#include "ODM/Database.h"
#include "ODM/Features.h"
#include "ODM/TotalStation.h"

#include "OBS_Observer.h"

namespace FWK {

/**
 * Lines and areas measured before the setup of a total station is complete. The job notes their setup, so
 * that they follow their points when it is put right later.
 */
class SetupFeatureUpdateHelperC : public OBS::CommandC {
public:
    /** On a total station it notes from then on every line and area that is open during such a setup. */
    SetupFeatureUpdateHelperC();

    /** Lays those of the setup through their points as they lie now; needs a transaction. */
    static void UpdateFeaturesGeometry(const ODM::DbOptoInstrumentSetupRefC& setup, ODM::DbDatabaseC* job);

private:
    void OnOpenLinesAreas(unsigned short count, unsigned long event);
    static void MarksOpenFeatures();

    OBS::MultipleObserverC m_oObserver{this, &SetupFeatureUpdateHelperC::OnOpenLinesAreas};
};

}  // namespace FWK
