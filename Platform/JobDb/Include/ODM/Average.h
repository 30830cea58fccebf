#pragma once

#include <vector>

#include "CVT_Converter.h"
#include "ODM/Points.h"

namespace ODM {

/** One measurement of an averaged point. */
class DbAveragePointListEntryC {
public:
    /** Result states; other bits are free. */
    enum ResultStateT : unsigned short { ARS_OutsidePosition = 2, ARS_OutsideHeight = 4 };

    explicit DbAveragePointListEntryC(const DbTechnicalPointRefC& point);

    DbTechnicalPointRefC GetTechnicalPoint() const { return m_oPoint; }
    void SetOrigPosistion(const SDI::PositionC& position) { m_oOriginal = position; }
    /** The position in the reference system of the mean. */
    const SDI::PositionC& GetHomoPosistion() const { return m_oHomogenized; }
    /** Distances to the mean in metres. */
    double GetDiffPos() const { return m_dDiffPos; }
    double GetDiffHgt() const { return m_dDiffHgt; }
    unsigned short GetAveragingResultState() const { return m_uResultState; }

    /** Whether the measurement takes part in the mean: 1 never, 2 always, 0 as the limits decide. */
    UTL_FIELD(unsigned short, TempAveragingStatus, 0)
    /** 0 when the measurement can take part at all. */
    UTL_FIELD(unsigned short, AveragingInternalState, 0)

private:
    friend class DbAverageManagerC;

    DbTechnicalPointRefC m_oPoint;
    SDI::PositionC m_oOriginal;
    SDI::PositionC m_oHomogenized;
    double m_dDiffPos = 0;
    double m_dDiffHgt = 0;
    unsigned short m_uResultState = 0;
};

/** The measurements of one point, with a current one. The entries belong to the list. */
class DbSimpleAveragePointListC {
public:
    virtual ~DbSimpleAveragePointListC() = default;

    /** Each of these functions makes the entry it answers the current one; null
     * when there is no such entry. */
    virtual DbAveragePointListEntryC* GetFirstEntry();
    virtual DbAveragePointListEntryC* GetCurrentEntry();
    virtual DbAveragePointListEntryC* GetNextEntry();
    virtual DbAveragePointListEntryC* GetPreviousEntry();
    virtual bool IsAtBegin();
    virtual bool IsAtEnd();

    void AddEntry(const DbAveragePointListEntryC& entry);
    /** The next entry becomes current; when the last one is removed, the entry before it. */
    void RemoveCurrentEntry();
    void RemoveAll();
    unsigned long GetCount() const { return m_apoEntries.size(); }
    /** All entries; the current one stays current. */
    const std::vector<std::unique_ptr<DbAveragePointListEntryC>>& entries() const { return m_apoEntries; }

private:
    friend class DbAverageManagerC;

    std::vector<std::unique_ptr<DbAveragePointListEntryC>> m_apoEntries;
    size_t m_uCurrent = 0;
};

/** Forms the mean of the measurements of a point. Keeps pointers to the list and the converter. */
class DbAverageManagerC {
public:
    /** The database and the prototype are not needed: each operation is given its database, and the
     * caller makes the averaged point. */
    void SetDatabase(DbDatabaseC*) {}
    void SetAveragePointPrototype(const DbTechnicalPointC*) {}
    void SetAveragePointList(DbSimpleAveragePointListC* list) { m_poList = list; }
    DbSimpleAveragePointListC* GetAveragePointList() const { return m_poList; }
    /** With true every measurement counts the same, whatever its quality. */
    void SetUseFixedWeights(bool fixed) { m_bFixedWeights = fixed; }
    void SetConverter(const CVT::ConverterC* converter) { m_poConverter = converter; }
    /** Metres. */
    void SetAvgLimitHorDist(double limit) { m_dLimitPos = limit; }
    void SetAvgLimitVertDist(double limit) { m_dLimitHgt = limit; }

    /** The averaged point with the example's point id, or null. */
    DbTechnicalPointRefC GetAveragePoint(const DbDatabaseC* database,
                                         const DbTechnicalPointRefC& example) const;
    /** Fills the list with the measured points of the example's point id that pass the filter, as they were
     * stored. */
    void BuildAvrgPointList(const DbDatabaseC* database, const DbTechnicalPointRefC& example,
                            DbSimpleAveragePointListC& list, bool, const DbTechnicalPointFilterC* filter,
                            bool) const;
    /** The mean gets the reference system of the first entry that takes part and has a height; when none has
     * a height, of the first that takes part. */
    void AutoDetermineTargetCRS(DbSimpleAveragePointListC& list,
                                const DbTechnicalPointFilterC* filter = nullptr);
    /** Converts every position into the reference system of the mean; an entry that cannot be
     * converted gets internal state 2. */
    void HomogenizeAvrgPointList(DbSimpleAveragePointListC& list) const;
    /**
     * Forms the mean and gives every entry its differences and result state. Entries that are neither
     * never nor always used, and lie outside the limits, are left out one by one, the farthest first.
     * False when no entry takes part.
     */
    bool CalculateAveragePosition(DbSimpleAveragePointListC& list, SDI::PositionC& position) const;
    /** Gives every entry its differences to a mean that was formed before, and the result state by them. */
    void CompareWith(DbSimpleAveragePointListC& list, const SDI::PositionC& mean) const;
    /** Writes the averaging status of each entry into its point. Answers 1. */
    long TransferTempStatusToTechPoints(DbSimpleAveragePointListC& list) const;

private:
    /** Sets the entry's differences to the mean, and its result state by them. */
    void compare(DbAveragePointListEntryC& entry, const SDI::PositionC& mean) const;

    DbSimpleAveragePointListC* m_poList = nullptr;
    const CVT::ConverterC* m_poConverter = nullptr;
    SDI::CoordinateReferenceSystemC m_oTarget;
    bool m_bFixedWeights = false;
    double m_dLimitPos = 1;
    double m_dLimitHgt = 1;
};

}  // namespace ODM
