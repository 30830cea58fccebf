#pragma once

#include "Points/FeaturesOnPoints.h"

#include "ODM/Database.h"
#include "ODM/TotalStation.h"

#include <vector>

namespace FWK {

/**
 * A corrected setup of the total station moves the points measured from it. The next setups of a traverse
 * stand on such points or aim at them: they follow, with all that was measured from them.
 */
class SetupsOnPointsC {
public:
    /** Remembers the places, as they are now, of the setups made after this one. */
    SetupsOnPointsC(ODM::DbDatabaseC* job, const ODM::DbOptoInstrumentSetupRefC& first);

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
    /** Answers the places of now. */
    PlacesT follow(const PlacesT& former) const;

    ODM::DbDatabaseC* m_poJob;
    std::vector<PlacesT> m_vPlaces;
};

/** Setups stand on, and aim at, what has taken the place of a deleted point. Needs a transaction. */
void MoveSetups(const SuccessorsT& points, ODM::DbDatabaseC* job);

}  // namespace FWK
