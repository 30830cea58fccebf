#pragma once

#include "Points/FWK_PointsOfId.h"
#include "Points/FeaturesOnPoints.h"

#include "ODM/Codes.h"
#include "ODM/Database.h"
#include "ODM/Points.h"

#include <map>
#include <optional>

namespace FWK {

/**
 * Copies points of one job into another one, with their codes and notes. A measured point brings the other
 * measurements of its average, and the job forms its own mean. The id and the time make a measurement: one
 * that came before is not copied again, and replaced when it was corrected since. So is a control point, and
 * the code of both. In the job where it was made a measurement keeps its place. Reference points that are
 * there already stay, and so does the code of a point to which a measurement of another place comes. A code
 * that the other job describes otherwise may mean something else there: the point comes without it.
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
    void SetSourceDB(ODM::DbDatabaseC* job)
    {
        m_poSource = job;
        m_oHasOtherSystem.reset();
        m_oCodes.clear();
    }
    ODM::DbDatabaseC* GetDestinaionDb() const { return m_poDestination; }
    void SetDestinationDB(ODM::DbDatabaseC* job)
    {
        m_poDestination = job;
        m_oHasOtherSystem.reset();
        m_oCodes.clear();
    }

    /** What becomes of a point that is there already. Once the user has answered, this holds for all. */
    enum OverwriteBehaviourT { OB_Overwrite = 0, OB_Keep = 1, OB_Ask = 2 };
    UTL_FIELD(OverwriteBehaviourT, OverwrittingState, OB_Ask)

    /**
     * All of it or nothing. False when the user keeps what is there, when such points are not copied, or
     * after an error of which they were told. The copy is the point written last, null when none was. The
     * counter rises by each point and measurement that is dealt with.
     */
    bool CopyPointToDestinationDb(const ODM::DbTechnicalPointRefC& point, ODM::DbTechnicalPointRefC& copy,
                                  unsigned short& counter, bool asControlPoint);

    /** Copies that came without the code that the point has. */
    unsigned long GetWithoutCode() const { return m_ulWithoutCode; }
    /** The other job had no means, and averages as this one does since some came. */
    bool HasBroughtAveraging() const { return m_bBroughtAveraging; }

protected:
    /** Whether a point that is there already gives way to its copy. */
    virtual bool MayReplace(const ODM::DbTechnicalPointRefC& existing);
    /** The same when the copy lies farther away than the limits of the job. */
    virtual bool MayMove(const ODM::DbTechnicalPointRefC& existing) { return MayReplace(existing); }
    /** Whether a point may join the one that the id has there, farther away than the limits of the job. */
    virtual bool MayJoin(const ODM::DbTechnicalPointRefC& /*point*/,
                         const ODM::DbTechnicalPointRefC& /*existing*/)
    {
        return true;
    }
    /** Whether a point that came before gives up its code for the one that was corrected since. */
    virtual bool MayTakeCode(const ODM::DbCodeInstanceC& /*code*/, const ODM::DbTechnicalPointRefC& existing)
    {
        return MayReplace(existing);
    }
    /** The user has answered that no more is to be copied. */
    virtual bool IsCancelled() const { return false; }
    /** Each point written, before it gets its code. */
    virtual void OnCopied(ODM::DbTechnicalPointC& /*copy*/) {}
    /** CopyPointToDestinationDb within a transaction of the caller, who looks after backsights. */
    bool CopyPoint(const ODM::DbTechnicalPointRefC& point, ODM::DbTechnicalPointRefC& copy,
                   unsigned short& counter, bool asControlPoint);
    /** Then lines and areas run through the copies and means in place of the points that gave way to them. */
    void LetFeaturesFollow();
    /** What the source has of the id. Until another id is asked for it stays as it was read. */
    const PointsOfIdC& InSource(const StringC& id);
    /** Null also while that job shows no means, but what was measured last. */
    ODM::DbTechnicalPointRefC MeanInSource(const StringC& id);

private:
    /** What the other job has of the point's id, which is made there when it is new. */
    PointsOfIdC presentOf(const ODM::DbAbstractPointC& name);
    bool mayJoin(const ODM::DbTechnicalPointRefC& point, const PointsOfIdC& present);
    /** Of the shown point of the id, in the limits of the other job. */
    bool isElsewhere(const ODM::DbTechnicalPointRefC& point, const SDI::PositionC& shown) const;
    /** Asks for the code of a point that came before. */
    bool mayTakeCode(const ODM::DbTechnicalPointRefC& point, const ODM::DbTechnicalPointRefC& existing,
                     const PointsOfIdC& present);
    /** The mean, or what was measured last. */
    ODM::DbTechnicalPointRefC measuredInSource(const StringC& id);
    bool hasOtherSystem();
    /** As it will lie there. */
    SDI::PositionC positionOf(const ODM::DbTechnicalPointRefC& point, bool asControlPoint);
    /** The other job makes means as this one does, unless they were switched off there: then it gets only the
     * measurements in the mean. */
    void bringAveraging(const ODM::DbTechnicalPointRefC& mean,
                        const std::vector<ODM::DbTechnicalPointRefC>& measurements,
                        std::vector<ODM::DbTechnicalPointRefC>& added);
    /** Of a point: those that are not there as they are. False when nothing comes, as the user wishes. */
    bool copyMeasurements(const ODM::DbTechnicalPointRefC& point,
                          const std::vector<ODM::DbTechnicalPointRefC>& measurements,
                          const PointsOfIdC& present, ODM::DbTechnicalPointRefC& copy);
    /** Under the name that the other job has for it, if it has one. */
    ODM::DbTechnicalPointRefC copyMeasurement(const ODM::DbTechnicalPointRefC& point,
                                              ODM::DbAbstractPointRefC name, bool asControlPoint,
                                              const ODM::DbTechnicalPointRefC& replaced);
    void bringCode(const ODM::DbTechnicalPointRefC& point, const ODM::DbAbstractPointRefC& name);
    /** For a copy that has joined others, which were shown there before: they keep the code that they have.
     */
    void joinCode(const ODM::DbTechnicalPointRefC& point, const ODM::DbTechnicalPointRefC& copy,
                  const SDI::PositionC& before);

    struct CodeT {
        /** Null when the other job describes it otherwise. */
        ODM::DbCodeDescriptorRefC descriptor;
        /** By the unique ids of those that the points have. */
        std::map<unsigned long, ODM::DbCodeAttributeDescriptorRefC> attributes;
    };
    const CodeT& codeFor(const ODM::DbCodeDescriptorRefC& source);
    using ValuesT = std::vector<ODM::DbCodeAttributeInstanceC>;
    /** Nothing when the point cannot have the code there. */
    std::optional<ValuesT> valuesFor(const ODM::DbCodeInstanceC& source);
    bool isSameCode(const ODM::DbCodeInstanceC& source, const ODM::DbCodeInstanceRefC& there);
    /** False when the point cannot have it there. */
    bool copyCode(const ODM::DbCodeInstanceC& source, const ODM::DbAbstractPointRefC& name);

    ODM::DbDatabaseC* m_poSource = nullptr;
    ODM::DbDatabaseC* m_poDestination = nullptr;
    std::optional<std::pair<StringC, PointsOfIdC>> m_oInSource;
    std::optional<bool> m_oHasOtherSystem;
    /** The last id was new in the other job: so may be the next one. */
    bool m_bIdsAreNew = true;
    /** Codes of the other job, by the unique ids of those that the points have. */
    std::map<unsigned long, CodeT> m_oCodes;
    unsigned long m_ulWithoutCode = 0;
    bool m_bBroughtAveraging = false;
    /** Copies and means in the place of those that gave way. */
    SuccessorsT m_oSuccessors;
};

}  // namespace FWK
