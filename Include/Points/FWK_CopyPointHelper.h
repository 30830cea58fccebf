#pragma once

#include "ODM/Codes.h"
#include "ODM/Database.h"
#include "ODM/Points.h"

namespace FWK {

/**
 * Copies points of one job into another one, with their codes. A measured point brings the other measurements
 * of its average, and the job forms its own mean. Reference points that are there already stay.
 */
class CopyPointHelperC {
public:
    CopyPointHelperC() = default;
    CopyPointHelperC(ODM::DbDatabaseC* source, ODM::DbDatabaseC* destination)
        : m_poSource(source), m_poDestination(destination)
    {
    }
    virtual ~CopyPointHelperC() = default;

    ODM::DbDatabaseC* GetSourceDb() const { return m_poSource; }
    void SetSourceDB(ODM::DbDatabaseC* job) { m_poSource = job; }
    ODM::DbDatabaseC* GetDestinaionDb() const { return m_poDestination; }
    void SetDestinationDB(ODM::DbDatabaseC* job) { m_poDestination = job; }

    /** What becomes of a point that is there already. Once the user has answered, this holds for all. */
    enum OverwriteBehaviourT { OB_Overwrite = 0, OB_Keep = 1, OB_Ask = 2 };
    UTL_FIELD(OverwriteBehaviourT, OverwrittingState, OB_Ask)

    /**
     * All of it or nothing. False when the user keeps what is there, when such points are not copied, or
     * after an error of which he was told. The copy is the point written last, null when none was. The
     * counter rises by each point and measurement that is dealt with.
     */
    bool CopyPointToDestinationDb(const ODM::DbTechnicalPointRefC& point, ODM::DbTechnicalPointRefC& copy,
                                  unsigned short& counter, bool asControlPoint);

protected:
    /** Whether a point that is there already gives way to its copy. */
    virtual bool MayReplace(const ODM::DbTechnicalPointRefC& existing);
    /** Each point written, before it gets its code. */
    virtual void OnCopied(ODM::DbTechnicalPointC& /*copy*/) const {}

private:
    bool copyPoint(const ODM::DbTechnicalPointRefC& point, ODM::DbTechnicalPointRefC& copy,
                   unsigned short& counter, bool asControlPoint);
    ODM::DbTechnicalPointRefC CopyTechPoint2DestDb(const ODM::DbTechnicalPointRefC& point,
                                                   bool asControlPoint) const;
    void CopyCodeOfTechPoint(const ODM::DbAbstractPointRefC& from, const ODM::DbAbstractPointRefC& to) const;

    ODM::DbDatabaseC* m_poSource = nullptr;
    ODM::DbDatabaseC* m_poDestination = nullptr;
};

}  // namespace FWK
