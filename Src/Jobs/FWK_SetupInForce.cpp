#include "Jobs/FWK_SetupInForce.h"

#include "Jobs/FWK_TransactionManager.h"

namespace FWK {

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

}  // namespace FWK
