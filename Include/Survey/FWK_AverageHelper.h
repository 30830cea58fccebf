#pragma once

#include "ODM/Average.h"
#include "ODM/Database.h"

namespace FWK {

/**
 * Keeps the averaged point of one point id up to date. It exists while the id has at least two measured
 * points.
 */
class AverageHelperC {
public:
    void SetDatabase(ODM::DbDatabaseC* job) { m_poJob = job; }
    void SetPointId(const StringC& pointId) { m_sPointId = pointId; }

    /**
     * Forms the mean anew after measurements of the id came or went. When none of those left may take part,
     * the best of them does. False without a job or point id; needs a transaction, and throws errors of the
     * database.
     */
    bool UpdateAverage();

private:
    ODM::DbTechnicalPointRefC pointOf(SDI::PositionC::CoordinateClassEnumT coordinateClass) const;
    void readSettings(ODM::DbAverageManagerC& manager) const;
    void buildList(ODM::DbAverageManagerC& manager, const ODM::DbTechnicalPointRefC& example);
    void letBestTakePart(ODM::DbAverageManagerC& manager);
    void storeMean(const SDI::PositionC& mean, const ODM::DbTechnicalPointRefC& example) const;

    ODM::DbDatabaseC* m_poJob = nullptr;
    StringC m_sPointId;
    ODM::DbSimpleAveragePointListC m_oList;
};

}  // namespace FWK
