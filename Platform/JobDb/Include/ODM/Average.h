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

    /** 1 never, 2 always, 0 as the limits decide. */
    UTL_FIELD(unsigned short, TempAveragingStatus, 0)
    /** 0: can take part. */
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

    /** Each makes its entry the current one, or answers null. */
    virtual DbAveragePointListEntryC* GetFirstEntry();
    virtual DbAveragePointListEntryC* GetCurrentEntry();
    virtual DbAveragePointListEntryC* GetNextEntry();
    virtual DbAveragePointListEntryC* GetPreviousEntry();
    virtual bool IsAtBegin();
    virtual bool IsAtEnd();

    void AddEntry(const DbAveragePointListEntryC& entry);
    /** The next entry becomes current, after the last one the one before it. */
    void RemoveCurrentEntry();
    void RemoveAll();
    unsigned long GetCount() const { return m_apoEntries.size(); }
    /** All of them; the current one stays. */
    const std::vector<std::unique_ptr<DbAveragePointListEntryC>>& entries() const { return m_apoEntries; }

private:
    friend class DbAverageManagerC;

    std::vector<std::unique_ptr<DbAveragePointListEntryC>> m_apoEntries;
    size_t m_uCurrent = 0;
};

/** Forms the mean of the measurements of a point. Keeps pointers to the list and the converter. */
class DbAverageManagerC {
public:
    /** Not needed, like the prototype: each operation is given its database, and the caller makes the point.
     */
    void SetDatabase(DbDatabaseC*) {}
    void SetAveragePointPrototype(const DbTechnicalPointC*) {}
    void SetAveragePointList(DbSimpleAveragePointListC* list) { m_poList = list; }
    DbSimpleAveragePointListC* GetAveragePointList() const { return m_poList; }
    /** Every measurement counts the same. */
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
    /** The reference system of the first entry that takes part becomes that of the mean: of the first with a
     * height, when there is one. */
    void AutoDetermineTargetCRS(DbSimpleAveragePointListC& list,
                                const DbTechnicalPointFilterC* filter = nullptr);
    /** Converts every position into it; an entry that cannot be converted gets internal state 2. */
    void HomogenizeAvrgPointList(DbSimpleAveragePointListC& list) const;
    /**
     * Forms the mean and gives every entry its differences and result state. Automatic entries outside the
     * limits leave one by one, the farthest first. False when nothing takes part.
     */
    bool CalculateAveragePosition(DbSimpleAveragePointListC& list, SDI::PositionC& position) const;
    /** Gives every entry its differences to a mean that was formed before, and the result state by them. */
    void CompareWith(DbSimpleAveragePointListC& list, const SDI::PositionC& mean) const;
    /** Writes the use flags into the points. Answers 1. */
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
