#pragma once

#include "ODM/Database.h"
#include "ODM/Points.h"

namespace FWK {

/** The point id in a text, without blanks and tabulators around it; empty when there is nothing else. */
StringC PointIdOf(const StringC& text);

/** False for a point that is deleted, and for null. */
bool IsStored(const ODM::DbTechnicalPointRefC& point);

/** The points that a job has under one id: each measurement, their mean, and entered or imported coordinates
 * are a technical point each, and share one abstract point, which has the id. */
class PointsOfIdC {
public:
    PointsOfIdC(const StringC& id, const ODM::DbDatabaseC* job);
    /** For an id that was just made, and has no points yet. */
    explicit PointsOfIdC(const ODM::DbAbstractPointRefC& name) : m_oName(name) {}

    /** The abstract point. Null when the id is new; it stays when the points are deleted. */
    const ODM::DbAbstractPointRefC& GetName() const { return m_oName; }
    /** In the order in which they were stored, without deleted ones. */
    const std::vector<ODM::DbTechnicalPointRefC>& GetAll() const { return m_voPoints; }
    std::vector<ODM::DbTechnicalPointRefC> GetAll(SDI::PositionC::CoordinateClassEnumT coordinateClass) const;
    /** The first one of the class, or null. */
    ODM::DbTechnicalPointRefC Get(SDI::PositionC::CoordinateClassEnumT coordinateClass) const;
    /** The mean, or else the last measurement; null when the point was not measured. */
    ODM::DbTechnicalPointRefC GetMeasured() const;

private:
    ODM::DbAbstractPointRefC m_oName;
    std::vector<ODM::DbTechnicalPointRefC> m_voPoints;
};

/** Whether the receiver had no fix at the point; of a mean, at none of its measurements. */
bool WasNotFixed(const ODM::DbTechnicalPointC& point, const ODM::DbDatabaseC* job);

/** Whether the id has a place that nobody measured here: typed, or from a list. Needs a transaction. */
bool IsOfList(const StringC& id, const ODM::DbDatabaseC* job);

/** The abstract point of the id, made when the job does not have it. Needs a transaction. */
ODM::DbAbstractPointRefC NamedPoint(ODM::DbDatabaseC* job, const StringC& id);

}  // namespace FWK
