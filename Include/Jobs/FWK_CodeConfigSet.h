#pragma once

#include "Settings/FWK_ConfigCoding.h"

#include "ODM/Codes.h"

#include <array>

namespace FWK {

/**
 * The codes used last. Their kind and line style belong to the configuration set, the texts last until the
 * instrument is switched off. Nothing is loaded or kept by itself.
 */
class CodeConfigSetC {
public:
    /** Kind and line style only. */
    void Init();
    void LoadConfig();
    void SaveConfig() const;

    /** The texts only. */
    void InitTempEntries();
    void LoadTempConfig();
    void SaveTempConfig() const;

    static ConfigLineworkT GetLinework();

    UTL_FIELD(ODM::DbCodeDescriptorC::IntendedUseKindT, LastUsedCodeType,
              ODM::DbCodeDescriptorC::IUK_PointCode)
    UTL_FIELD(int, LastStoredLinestyle, 1)

    UTL_FIELD(StringC, LastUsedCodeGroup, {})
    UTL_FIELD(StringC, LastStoredFreeCode, {})
    UTL_FIELD(StringC, LastStoredPointCode, {})
    UTL_FIELD(StringC, LastStoredAutoPointCode, {})
    UTL_FIELD(StringC, LastStoredAutoLogOffset1PointCode, {})
    UTL_FIELD(StringC, LastStoredAutoLogOffset2PointCode, {})
    UTL_FIELD(StringC, LastStoredHiddenPointCode, {})
    UTL_FIELD(StringC, LastStoredLineCode, {})
    UTL_FIELD(StringC, LastStoredAreaCode, {})

private:
    using TextsT = std::array<StringC CodeConfigSetC::*, 9>;
    /** In the order of the record. */
    static const TextsT TEXTS;
};

/** What a list of codes shows and in which order, and for which page it does so. */
class CodesIteratorConfigSetC {
public:
    using SortCriterionEnumT = ODM::DbCodeDescriptorC::SortCriterionEnumT;

    /** Bit = 1 << intended use. */
    enum IntendedUseFilterT : unsigned long {
        IUF_All = 2,
        IUF_FreeCodes = 4,
        IUF_PointCodes = 8,
        IUF_LineCodes = 16,
        IUF_AreaCodes = 32,
        IUF_Linework = IUF_PointCodes | IUF_LineCodes | IUF_AreaCodes
    };

    /** The page that a list stands in, or that a choice of codes opens. */
    enum eCodesDialogT {
        CD_AllCodes = 0,
        /** Stores the chosen free code. */
        CD_StoreFreeCode = 1,
        CD_LastUsed = 2,
        CD_PointCodes = 3,
        CD_PointCodesWithAttributes = 4,
        CD_LineCodes = 5,
        CD_LineCodesWithAttributes = 6,
        CD_AreaCodes = 7,
        CD_AreaCodesWithAttributes = 8,
        /** Lines and areas begin with the code of a point. */
        CD_LineworkCodes = 9,
        CD_FreeCodes = 10,
        CD_ChooseFreeCode = 11
    };

    /** All codes, by creation. */
    void Init() { *this = CodesIteratorConfigSetC(); }

    /** Codes by last use come in descending order, unless SetSortOrder follows. */
    void SetSortCriterion(SortCriterionEnumT criterion);
    /** The code id takes the place of the quick code in lists that do not show it. */
    SortCriterionEnumT GetSortCriterion() const { return m_eSortCriterion; }
    /** Takes the order that the job or codelist keeps; none leaves it as it is. */
    void LoadSortCriterion(const ODM::DbDatabaseC* database);
    /** Takes the order that the measurement job keeps. */
    void LoadSortCriterionFromJob();

    void SetDialogType(eCodesDialogT type);
    eCodesDialogT GetDialogType() const { return m_eDialogType; }
    /** Whether the list shows quick codes. */
    void SetFullColumnSet(bool full);

    UTL_FIELD(ODM::SortorderEnumT, SortOrder, ODM::SO_Ascending)
    /** Bits of IntendedUseFilterT. */
    UTL_FIELD(unsigned long, IntendedUseFilter, IUF_All)
    /** Leaves out the codes of groups that are switched off. */
    UTL_FIELD(bool, ActiveGroupsOnly, false)
    /** Offers an entry for no code. */
    UTL_FIELD(bool, NoneOption, false)

private:
    void replaceUnseenCriterion();

    SortCriterionEnumT m_eSortCriterion = ODM::DbCodeDescriptorC::SC_UniqueId;
    SortCriterionEnumT m_eWantedCriterion = ODM::DbCodeDescriptorC::SC_UniqueId;
    eCodesDialogT m_eDialogType = CD_AllCodes;
    bool m_bFullColumnSet = true;
};

}  // namespace FWK
