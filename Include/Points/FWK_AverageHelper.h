#pragma once

#include "Points/FeaturesOnPoints.h"

#include "ODM/Average.h"
#include "ODM/Database.h"

#include <map>

namespace FWK {

/**
 * The mean of the measurements of one point id. The job has it as averaged point while the id has at least
 * two measurements.
 *
 * Every operation that reads or writes the job has a transaction of its own, or joins the one that is active;
 * then it throws errors of the database on. Without a job or point id it does nothing and answers false.
 */
class AverageHelperC {
public:
    using EntryC = ODM::DbAveragePointListEntryC;

    ODM::DbDatabaseC* GetDatabase() const { return m_poJob; }
    void SetDatabase(ODM::DbDatabaseC* job);
    const StringC& GetPointId() const { return m_sPointId; }
    void SetPointId(const StringC& pointId);

    // The job

    /**
     * Brings the averaged point up to date after measurements of the id came, changed or went. When none of
     * those left may take part, the best of them does.
     */
    bool UpdateAverage();
    /**
     * UpdateAverage for an id of a job. True when a measurement lies outside the limits and the user has not
     * switched it off. Whoever updates many means passes successors, and calls MoveFeatures with them once at
     * the end.
     */
    static bool UpdateAverageOf(const StringC& pointId, ODM::DbDatabaseC* job,
                                SuccessorsT* successors = nullptr);
    /**
     * After averaging was switched on or off for a job: lines and areas run through what its lists show, the
     * means or the measurements stored last. Needs a transaction.
     */
    static void FollowMode(ODM::DbDatabaseC* job);
    /** In metres. What was measured farther away from a point than this, and than the limits of the job, is
     * another point, whatever its id says. */
    static constexpr double BESIDE = 1;
    /** Whether the job takes the positions for those of one point: they differ by no more than its limits, or
     * than the length given. */
    static bool IsOnePlace(const SDI::PositionC& a, const SDI::PositionC& b, const ODM::DbDatabaseC* job,
                           double atLeast = 0);
    /** Whether the point keeps its control coordinates although it was measured elsewhere. */
    static bool IsPlannedElsewhere(const ODM::DbTechnicalPointC& point, const ODM::DbDatabaseC* job);

    /** The measurement just stored, for CalculateAverage. */
    void SetRefTP(const ODM::DbTechnicalPointRefC& point) { m_oNewest = point; }
    /**
     * UpdateAverage after a further measurement; tells whether that one lies outside the limits. False when
     * there is no mean.
     */
    bool CalculateAverage(bool& limitExceeded);

    /** Null when there is none. */
    ODM::DbTechnicalPointRefC GetAveragePoint() const;
    ODM::DbJobC::AveragingModeEnumT GetAverageMode() const;
    static constexpr unsigned char DATUM_WGS84_ONLY = 1;
    static constexpr unsigned char DATUM_LOCAL_ONLY = 2;
    /** Which measurements a mean takes: only those in WGS84, only local ones, or with any other value all. */
    unsigned char GetDatumForAveraging() const;

    // The measurements as the mean was last formed, oldest first

    const std::vector<std::unique_ptr<EntryC>>& GetListOfPoints() const { return m_oList.entries(); }
    /** How many measurements there are; with inUse without those that the user has switched off. */
    unsigned long GetNumOfPoints(bool inUse) const;
    /** How many measurements make up the mean. */
    unsigned long GetNumInMean() const;
    bool IsAnyPointOutisdeLimit() const;

    // To try which measurements take part in the mean, and to store the choice

    enum UseStateT {
        US_None = 0,
        /** The limits decide. */
        US_Automatic = 1,
        US_Yes = 2,
        US_No = 3
    };
    static UseStateT GetUseState(const EntryC& entry);
    static void SetUseState(EntryC& entry, UseStateT state);
    /** False when the user has switched off every measurement that could be used. With show he is told. */
    bool ValidateUseFlags(bool show) const;

    /**
     * Reads the measurements and compares them with their mean: with the stored one, or, when use states were
     * changed, with the one that these give. The job stays as it is.
     */
    bool Recalculate();
    /** The mean with which Recalculate has compared the measurements. */
    const SDI::PositionC& GetMean() const { return m_oMean; }
    /** Writes the use states and the mean that they give. */
    bool StoreUseFlags();

    /** The job compares two measurements, and the list has just two, or two that always take part. */
    bool ConditionsForAbsDiffAreFullfilled() const { return !pairToCompare().empty(); }
    /** Bits of the ordinates, in their order, that lie outside their limit. */
    enum OutsideT : unsigned char { OUT_Ord1 = 1, OUT_Ord2 = 2, OUT_Ord3 = 4 };
    /**
     * How these two measurements differ, in the local grid and as WGS84 cartesian coordinates, each with the
     * ordinates outside their limits. A difference that cannot be computed has no coordinate system, or no
     * height. False when there are no such two.
     */
    bool CalculateAbsDiff(SDI::PositionC& grid, unsigned char& gridOutside, SDI::PositionC& cartesian,
                          unsigned char& cartesianOutside) const;

private:
    bool isReady() const { return m_poJob && !m_sPointId.IsEmpty(); }
    ODM::DbTechnicalPointRefC pointOf(SDI::PositionC::CoordinateClassEnumT coordinateClass) const;
    /** The object that computes means, with the settings of the job. */
    ODM::DbAverageManagerC createManager();
    /** Use states that the user has changed in the list stay. */
    void readList(const ODM::DbAverageManagerC& manager);
    void letBestTakePart(const ODM::DbAverageManagerC& manager);
    void storeMean(const SDI::PositionC& mean);
    void endMean();
    void update(bool& limitExceeded);
    /** Brings the mean up to date, and notes which point lists show for the id from now on. */
    void renew(bool& limitExceeded);
    void renewMean(bool& limitExceeded);
    /** Compares each measurement of the list with the mean. */
    void compare();
    /** How many measurements would make up the mean without the newest one; -1 when the list does not have
     * that one. */
    long countOthers(const ODM::DbAverageManagerC& manager);
    bool differTooMuch() const;
    /** The two measurements that the job compares; empty when there are no such two. */
    std::vector<ODM::DbTechnicalPointRefC> pairToCompare() const;

    ODM::DbDatabaseC* m_poJob = nullptr;
    StringC m_sPointId;
    ODM::DbTechnicalPointRefC m_oNewest;
    CVT::ActiveCoordSysC m_oSystem;
    ODM::DbSimpleAveragePointListC m_oList;
    /** The use states as the list was read, by the unique ids of its measurements. */
    std::map<unsigned long, unsigned short> m_oFound;
    SDI::PositionC m_oMean;
    SuccessorsT m_oSuccessors;
};

}  // namespace FWK
