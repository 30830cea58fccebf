#pragma once

#include "ODM/Database.h"
#include "ODM/TotalStation.h"

#include <vector>

namespace FWK {

/**
 * Setups of the total station stand on points of the job and aim at others. Where such a point gets another
 * place, they follow with all that was measured from them. That may move the next station of a traverse.
 */
class SetupsOnPointsC {
public:
    /** Remembers the places as they are now; with `first` only those of setups made after it. */
    explicit SetupsOnPointsC(ODM::DbDatabaseC* job, const ODM::DbOptoInstrumentSetupRefC& first = {});

    /** For a point that has moved before. */
    void SetFormerPlace(const ODM::DbTechnicalPointRefC& point, const SDI::PositionC& place);

    bool HaveMoved() const;

    /** Needs a transaction that writes. */
    void Follow() const;

private:
    struct PlacesT {
        ODM::DbOptoInstrumentSetupRefC setup;
        SDI::PositionC station;
        SDI::PositionC target;

        bool IsAt(const PlacesT& other) const;
    };
    PlacesT placesOf(const ODM::DbOptoInstrumentSetupRefC& setup) const;

    ODM::DbDatabaseC* m_poJob;
    std::vector<PlacesT> m_vPlaces;
};

}  // namespace FWK
