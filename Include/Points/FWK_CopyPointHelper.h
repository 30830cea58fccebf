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
 * Copies points of one job, the source, into another one, with their codes and notes.
 *
 * - A point that has a mean brings all its measurements, and the other job forms a mean of its own.
 * - Point id and time tell one measurement from another. One that was copied before is not copied again. When
 *   it was corrected since, the copy is corrected, too, unless the user keeps it. The same holds for control
 *   points, and for the codes of both.
 * - A measurement that comes back to the job where it was made keeps its place there.
 * - Reference points that exist in the other job stay as they are.
 * - A point that a copy joins keeps its code. One without a code gets that of a copy at the same place.
 * - A code that the other job describes otherwise may mean something else there: the point comes without it.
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

    /** How many copies have come without the code of their point. */
    unsigned long GetWithoutCode() const { return m_ulWithoutCode; }
    /** The other job formed no means, and has the averaging settings of the source since some came. */
    bool HasBroughtAveraging() const { return m_bBroughtAveraging; }
    /** The ids whose code in the other job stayed as it was, although the copy has another one or more
     * values. */
    const std::vector<StringC>& GetCodesKept() const { return m_vsCodesKept; }
    /** The ids that have a mean in the other job, and measurements outside its limits since a copy joined
     * them. */
    const std::vector<StringC>& GetOutsideMean() const { return m_vsOutsideMean; }

protected:
    /** Whether a point that is there already gives way to its copy. */
    virtual bool MayReplace(const ODM::DbTechnicalPointRefC& existing);
    /** As MayReplace, when the copy lies farther away from the existing point than the limits of the job. */
    virtual bool MayMove(const ODM::DbTechnicalPointRefC& existing) { return MayReplace(existing); }
    /** Whether a point may join the existing one with its id, although it lies farther away from that one
     * than the limits of the job. */
    virtual bool MayJoin(const ODM::DbTechnicalPointRefC& /*point*/,
                         const ODM::DbTechnicalPointRefC& /*existing*/)
    {
        return true;
    }
    /** Whether a point that was copied before gets the code that was corrected in the source since. */
    virtual bool MayTakeCode(const ODM::DbCodeInstanceC& /*code*/, const ODM::DbTechnicalPointRefC& existing)
    {
        return MayReplace(existing);
    }
    /** The user has answered that no more is to be copied. */
    virtual bool IsCancelled() const { return false; }
    /** Called for each point written, before it gets its code. */
    virtual void OnCopied(ODM::DbTechnicalPointC& /*copy*/) {}
    /** CopyPointToDestinationDb within a transaction of the caller, who then also sees whether setups wait
     * for the point as their backsight. */
    bool CopyPoint(const ODM::DbTechnicalPointRefC& point, ODM::DbTechnicalPointRefC& copy,
                   unsigned short& counter, bool asControlPoint);
    /** To be called after CopyPoint: lines and areas then run through the copies and means in place of the
     * points that gave way to them. */
    void LetFeaturesFollow();
    /** The points that the source has of the id. They are read once, and anew after another id. */
    const PointsOfIdC& InSource(const StringC& id);
    /** The mean of the id; null also when the source shows no means, but the last measurement. */
    ODM::DbTechnicalPointRefC MeanInSource(const StringC& id);

private:
    /** The points that the other job has of this id. A new id may be made there already. */
    PointsOfIdC presentOf(const ODM::DbAbstractPointC& name);
    bool mayJoin(const ODM::DbTechnicalPointRefC& point, const PointsOfIdC& present);
    /** The point lies farther away than the limits of the other job from the place that this one shows for
     * the id. */
    bool isElsewhere(const ODM::DbTechnicalPointRefC& point, const SDI::PositionC& shown) const;
    /** Whether a point that was copied before gets the code of the source anew; asks MayTakeCode if there is
     * a choice. */
    bool mayTakeCode(const ODM::DbTechnicalPointRefC& point, const ODM::DbTechnicalPointRefC& existing,
                     const PointsOfIdC& present);
    /** The mean, or what was measured last. */
    ODM::DbTechnicalPointRefC measuredInSource(const StringC& id);
    bool hasOtherSystem();
    /** The position that the point gets in the other job. */
    SDI::PositionC positionOf(const ODM::DbTechnicalPointRefC& point, bool asControlPoint);
    /** Gives the other job the averaging settings of the source if it neither forms means nor has any. When
     * means were switched off there, it gets only those measurements that are in the mean: the others leave
     * `added`. */
    void bringAveraging(const ODM::DbTechnicalPointRefC& mean,
                        const std::vector<ODM::DbTechnicalPointRefC>& measurements,
                        std::vector<ODM::DbTechnicalPointRefC>& added);
    /** Copies those measurements of a point that the other job does not have, or has otherwise. False when
     * the user wants none of them. */
    bool copyMeasurements(const ODM::DbTechnicalPointRefC& point,
                          const std::vector<ODM::DbTechnicalPointRefC>& measurements,
                          const PointsOfIdC& present, ODM::DbTechnicalPointRefC& copy);
    /** Copies one measurement. The name is that of its id in the other job; null makes a new one. The copy
     * takes the place of the replaced point, if there is one. */
    ODM::DbTechnicalPointRefC copyMeasurement(const ODM::DbTechnicalPointRefC& point,
                                              ODM::DbAbstractPointRefC name, bool asControlPoint,
                                              const ODM::DbTechnicalPointRefC& replaced);
    void bringCode(const ODM::DbTechnicalPointRefC& point, const ODM::DbAbstractPointRefC& name);
    /** To be called when the other job keeps its code, or none, for the id of the point. */
    void noteKeptCode(const ODM::DbTechnicalPointRefC& point, const ODM::DbCodeInstanceRefC& kept);
    /** To be called when some measurement of the id lies outside the limits. `before` is the place that was
     * shown for the id until the copies came. */
    void noteOutsideMean(const StringC& id, const std::vector<ODM::DbTechnicalPointRefC>& copied,
                         const SDI::PositionC& before);
    /** Gives a copy that has joined other points its code, unless these have one already or lie elsewhere.
     * `before` is the place that was shown for the id until then. */
    void joinCode(const ODM::DbTechnicalPointRefC& point, const ODM::DbTechnicalPointRefC& copy,
                  const SDI::PositionC& before);

    struct CodeT {
        /** Null when the other job describes it otherwise. */
        ODM::DbCodeDescriptorRefC descriptor;
        /** Attributes of the other job, by the unique ids of those in the source. */
        std::map<unsigned long, ODM::DbCodeAttributeDescriptorRefC> attributes;
    };
    const CodeT& codeFor(const ODM::DbCodeDescriptorRefC& source);
    using ValuesT = std::vector<ODM::DbCodeAttributeInstanceC>;
    /** The values as the other job describes them; nothing when the point cannot have the code there. */
    std::optional<ValuesT> valuesFor(const ODM::DbCodeInstanceC& source);
    bool isSameCode(const ODM::DbCodeInstanceC& source, const ODM::DbCodeInstanceRefC& there);
    /** False when the point cannot have the code in the other job. */
    bool copyCode(const ODM::DbCodeInstanceC& source, const ODM::DbAbstractPointRefC& name);

    ODM::DbDatabaseC* m_poSource = nullptr;
    ODM::DbDatabaseC* m_poDestination = nullptr;
    std::optional<std::pair<StringC, PointsOfIdC>> m_oInSource;
    std::optional<bool> m_oHasOtherSystem;
    /** The last id was new in the other job: so may be the next one. */
    bool m_bIdsAreNew = true;
    /** Codes of the other job, by the unique ids of those in the source. */
    std::map<unsigned long, CodeT> m_oCodes;
    unsigned long m_ulWithoutCode = 0;
    bool m_bBroughtAveraging = false;
    std::vector<StringC> m_vsCodesKept;
    std::vector<StringC> m_vsOutsideMean;
    /** Copies and means, by the points that gave way to them. */
    SuccessorsT m_oSuccessors;
};

}  // namespace FWK
