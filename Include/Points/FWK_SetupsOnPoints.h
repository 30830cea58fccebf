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
    /** Remembers where the setups made after this one stand and aim now, before points move. */
    SetupsOnPointsC(ODM::DbDatabaseC* job, const ODM::DbOptoInstrumentSetupRefC& first);

    /** Points have moved: updates the setups that stand on them or aim at them. Needs a transaction that
     * writes. */
    void Follow() const;

private:
    struct PlacesT {
        ODM::DbOptoInstrumentSetupRefC setup;
        SDI::PositionC station;
        SDI::PositionC target;

        bool IsAt(const PlacesT& other) const;
    };
    PlacesT placesOf(const ODM::DbOptoInstrumentSetupRefC& setup) const;
    /** Updates one setup. Answers where it stands and aims now. */
    PlacesT follow(const PlacesT& former) const;

    ODM::DbDatabaseC* m_poJob;
    std::vector<PlacesT> m_vPlaces;
};

/** Setups that stood on a deleted point, or aimed at it, use the point that has taken its place. Needs a
 * transaction. */
void MoveSetups(const SuccessorsT& points, ODM::DbDatabaseC* job);

}  // namespace FWK
