#pragma once

#include "ODM/Database.h"
#include "ODM/Points.h"

namespace FWK {

/** The id that a text means: blanks and tabulators around it do not belong to it, and alone they are none. */
StringC PointIdOf(const StringC& text);

/** False for a point that is deleted, and for null. */
bool IsStored(const ODM::DbTechnicalPointRefC& point);

/** What a job has of a point id. */
class PointsOfIdC {
public:
    PointsOfIdC(const StringC& id, const ODM::DbDatabaseC* job);
    /** Of an id that was just made. */
    explicit PointsOfIdC(const ODM::DbAbstractPointRefC& name) : m_oName(name) {}

    /** Null when the id is new; a deleted point leaves it behind. */
    const ODM::DbAbstractPointRefC& GetName() const { return m_oName; }
    /** Without those that are deleted, as they were stored. */
    const std::vector<ODM::DbTechnicalPointRefC>& GetAll() const { return m_voPoints; }
    std::vector<ODM::DbTechnicalPointRefC> GetAll(SDI::PositionC::CoordinateClassEnumT coordinateClass) const;
    /** The first one of the class, or null. */
    ODM::DbTechnicalPointRefC Get(SDI::PositionC::CoordinateClassEnumT coordinateClass) const;

private:
    ODM::DbAbstractPointRefC m_oName;
    std::vector<ODM::DbTechnicalPointRefC> m_voPoints;
};

/** What the points of an id hang on, made when the job does not have it; needs a transaction. */
ODM::DbAbstractPointRefC NamedPoint(ODM::DbDatabaseC* job, const StringC& id);

}  // namespace FWK
