/*
 * Remembers the codes the user last worked with and decides how lists of codes are sorted. The
 * last code type and linestyle go into a configuration record, the texts listed in TEXTS into a
 * temporary one, and the two are loaded and saved independently. Both loads set defaults first, so
 * a record that cannot be read still leaves defined values. For sorting, the wanted criterion is
 * kept apart from the one in force, because SC_ShortCut gives way to SC_CodeId in some dialogs and
 * column sets.
 */
#include "Jobs/FWK_CodeConfigSet.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Records.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Settings/FWK_CodingSettings.h"

#include "UTL_Log.h"

namespace FWK {

namespace {

constexpr unsigned long VERSION = 1;

using ODM::DbCodeDescriptorC;

}  // namespace

// The order here is the order of the fields in the temporary record: loading and saving both run
// through this table. Moving or inserting an entry makes records already stored load into the
// wrong members.
const CodeConfigSetC::TextsT CodeConfigSetC::TEXTS = {
    &CodeConfigSetC::m_LastUsedCodeGroup,
    &CodeConfigSetC::m_LastStoredFreeCode,
    &CodeConfigSetC::m_LastStoredPointCode,
    &CodeConfigSetC::m_LastStoredAutoPointCode,
    &CodeConfigSetC::m_LastStoredAutoLogOffset1PointCode,
    &CodeConfigSetC::m_LastStoredAutoLogOffset2PointCode,
    &CodeConfigSetC::m_LastStoredHiddenPointCode,
    &CodeConfigSetC::m_LastStoredLineCode,
    &CodeConfigSetC::m_LastStoredAreaCode,
};

void CodeConfigSetC::Init()
{
    m_LastUsedCodeType = DbCodeDescriptorC::IUK_PointCode;
    m_LastStoredLinestyle = 1;
}

void CodeConfigSetC::LoadConfig()
{
    Init();
    CPI::ConfigSetArchiveC record(0, SET_LAST_CODE_KIND);
    int codeType = 0;
    int linestyle = 0;
    if (ReadRecord(record, VERSION, codeType, linestyle)) {
        m_LastUsedCodeType = static_cast<DbCodeDescriptorC::IntendedUseKindT>(codeType);
        m_LastStoredLinestyle = linestyle;
    }
}

void CodeConfigSetC::SaveConfig() const
{
    CPI::ConfigSetArchiveC record(0, SET_LAST_CODE_KIND);
    UTL_CHECK(WriteRecord(record, VERSION, m_LastUsedCodeType, m_LastStoredLinestyle));
}

void CodeConfigSetC::InitTempEntries()
{
    for (const auto text : TEXTS)
        this->*text = {};
}

void CodeConfigSetC::LoadTempConfig()
{
    InitTempEntries();
    CPI::TemporaryArchiveC record(0, TMP_LAST_CODES);
    if (record.Load())
        for (const auto text : TEXTS)
            record >> this->*text;
}

void CodeConfigSetC::SaveTempConfig() const
{
    CPI::TemporaryArchiveC record(0, TMP_LAST_CODES);
    record.SetVersionNumber(VERSION);
    for (const auto text : TEXTS)
        record << this->*text;
    UTL_CHECK(record.Store());
}

ConfigLineworkT CodeConfigSetC::GetLinework() { return CodingSettings().GetLinework(); }

void CodesIteratorConfigSetC::SetSortCriterion(SortCriterionEnumT criterion)
{
    // The criterion may be a plain number cast from the job, so anything outside the enum range
    // falls back to the unique id.
    const bool known =
        criterion >= DbCodeDescriptorC::SC_UniqueId && criterion <= DbCodeDescriptorC::SC_Creation;
    m_eWantedCriterion = known ? criterion : DbCodeDescriptorC::SC_UniqueId;
    m_eSortCriterion = m_eWantedCriterion;
    // Only the time of last use sorts downwards, which puts the latest code on top.
    m_SortOrder =
        m_eWantedCriterion == DbCodeDescriptorC::SC_LastUsageTime ? ODM::SO_Descending : ODM::SO_Ascending;
    replaceUnseenCriterion();
}

void CodesIteratorConfigSetC::LoadSortCriterion(const ODM::DbDatabaseC* database)
{
    if (database) {
        SetSortCriterion(
            static_cast<SortCriterionEnumT>(database->GetJobObject()->GetCodeDescriptorSorting()));
    }
}

void CodesIteratorConfigSetC::LoadSortCriterionFromJob() { LoadSortCriterion(MeasJob()); }

void CodesIteratorConfigSetC::SetDialogType(eCodesDialogT type)
{
    m_eDialogType = type;
    replaceUnseenCriterion();
}

void CodesIteratorConfigSetC::SetFullColumnSet(bool full)
{
    m_bFullColumnSet = full;
    // SC_ShortCut is the only criterion that replaceUnseenCriterion() gives up, so it is the only
    // one to bring back.
    if (full && m_eWantedCriterion == DbCodeDescriptorC::SC_ShortCut)
        m_eSortCriterion = m_eWantedCriterion;
}

void CodesIteratorConfigSetC::replaceUnseenCriterion()
{
    // Relies on the enum keeping all line and area dialogs between these two values.
    const bool ofLinesOrAreas = m_eDialogType >= CD_LineCodes && m_eDialogType <= CD_AreaCodesWithAttributes;
    if (m_eSortCriterion == DbCodeDescriptorC::SC_ShortCut && (ofLinesOrAreas || !m_bFullColumnSet))
        m_eSortCriterion = DbCodeDescriptorC::SC_CodeId;
}

}  // namespace FWK
