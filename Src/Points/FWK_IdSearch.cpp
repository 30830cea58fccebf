#include "Points/FWK_IdGenerator.h"

#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_FeatureListIterator.h"
#include "Points/WaitingPoints.h"

#include "CCF_Configurator.h"
#include "CCF_IdTemplates.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "ODM/UsedIds.h"

namespace FWK {

namespace {

constexpr int ID_LENGTH = DBCommonFunctionsC::POINT_ID_LENGTH;
/** Digits of the number behind a code. */
constexpr int NUMBER_LENGTH = 4;

bool IsDigit(wchar_t character) { return character >= L'0' && character <= L'9'; }

bool IsNumber(const StringC& text) { return !text.IsEmpty() && std::ranges::all_of(text.Str(), IsDigit); }

/** Whether the template reaches this id when it counts. Other ids may match the pattern, too, but have
 * letters where the template counts with digits, or the other way round. */
bool IsCounted(const StringC& id, const StringC& first, const StringC& pattern, CPI::eIdTemplateIncType type)
{
    return type == CPI::ID_TEMPLATE_NUMERIC ? IsNumber(id.Mid(pattern.GetLength() - 1))
                                            : std::ranges::equal(id.Str(), first.Str(), {}, IsDigit, IsDigit);
}

bool HasPoint(const ODM::DbDatabaseC* job, const StringC& id)
{
    return DBCommonFunctionsC::CheckIfTechPointExists(id, DBCommonFunctionsC::ALL_CLASSES, job, false);
}

bool HasFeature(const ODM::DbDatabaseC* job, const StringC& id)
{
    return !DBCommonFunctionsC::CheckIfFeatureExistsRef(id, job, false).IsNull();
}

/** A line, or an area, with this id or one behind it. */
bool HasFeatureFrom(const ODM::DbDatabaseC* job, CPI::eIdTemplateCategory category, const StringC& id)
{
    const auto kind =
        FeatureListIteratorC::CreateFilterList(category == CPI::ID_TEMPLATE_LINES ? DMF_Lines : DMF_Areas);
    const ODM::DbFeatureSortCriterionC byId(ODM::SO_Ascending, ODM::DbFeatureC::SC_FeatureId);
    ODM::DbFeatureC probe;
    probe.SetFeatureId(id);
    ODM::DbFeatureIteratorC place;
    ODM::DbFeatureExtentC(job).Select(&kind, &byId, place);
    return ODM::DbFeatureExtentC(job).Find(place, probe, &byId, ODM::CT_AtOrAfter);
}

/** The newest point whose id the template reaches; null when there is none. */
ODM::DbTechnicalPointRefC Newest(const ODM::DbDatabaseC* job, const StringC& first, const StringC& pattern,
                                 CPI::eIdTemplateIncType type, bool withoutControl)
{
    ODM::DbTechnicalPointFilterListC firstOfTemplate;
    firstOfTemplate.AppendFilter(ODM::DbTechPointIdFilterC(pattern, true));
    // Only the first measurement of each id counts: after an old point was measured again, ids do not go on
    // from there.
    firstOfTemplate.AppendFilter(ODM::DbTechPointFirstFilterC());
    if (withoutControl)
        firstOfTemplate.AppendFilter(ODM::DbTechPointCoordinateClassFilterC(
            DBCommonFunctionsC::ALL_CLASSES & ~DBCommonFunctionsC::MapCC2CCF(SDI::PositionC::CLASS_CONTROL) &
            ~DBCommonFunctionsC::MapCC2CCF(SDI::PositionC::CLASS_ESTIMATED) &
            ~DBCommonFunctionsC::MapCC2CCF(SDI::PositionC::CLASS_REFERENCE)));
    // The newest point is that with the highest unique id: the clock may have been set back.
    const ODM::DbTechnicalPointSortCriterionC latest(ODM::SO_Descending, ODM::DbTechnicalPointC::SC_UniqueId);
    ODM::DbTechnicalPointIteratorC place;
    ODM::DbTechnicalPointExtentC(job).Select(&firstOfTemplate, &latest, place);
    for (; place.Not_done(); place.Advance()) {
        const auto named = place.GetElement()->GetAbstractPoint();
        // Ids that the user typed may only look like those of the template.
        if (!named.IsNull() && IsCounted(named->GetPointId(), first, pattern, type))
            return place.GetElement();
    }
    return {};
}

}  // namespace

// Ids in use

const ODM::DbDatabaseC* IdGeneratorC::openJob(JobHelperC& helper) const
{
    return m_poJob ? m_poJob : helper.Open(JobHelperC::JUT_MeasJob);
}

bool IdGeneratorC::areFeatures() const
{
    return m_eCategory == CPI::ID_TEMPLATE_LINES || m_eCategory == CPI::ID_TEMPLATE_AREAS;
}

bool IdGeneratorC::isPromised(const ODM::DbDatabaseC* job, const StringC& id) const
{
    // Auto points never wait to be stored.
    const bool isOwn =
        m_eCategory != CPI::ID_TEMPLATE_AUTO_POINTS && m_poModel && m_poModel->GetPointId() == id;
    return !isOwn && std::ranges::count(GPM::WaitingPointC::GetIds(job), id) > 0;
}

bool IdGeneratorC::isInUse(const StringC& id) const
{
    JobHelperC helper;
    const auto* job = openJob(helper);
    return areFeatures() ? HasFeature(job, id) : HasPoint(job, id) || isPromised(job, id);
}

// Where the job stands

void IdGeneratorC::SearchForCurrentPtID()
{
    // Auto points go on from the last auto point, whatever the job.
    if (m_eCategory != CPI::ID_TEMPLATE_AUTO_POINTS)
        goToEndOfJob();
}

void IdGeneratorC::goToEndOfJob()
{
    JobHelperC helper;
    const auto* job = openJob(helper);
    if (!job)
        return;
    wchar_t pattern[ID_LENGTH + 2] = {};
    wchar_t first[ID_LENGTH + 2] = {};
    wchar_t second[ID_LENGTH + 2] = {};
    CPI::eIdTemplateIncType type{};
    m_poTemplates->GetSearchInformations(pattern, first, second, type);
    if (!first[0])
        return;
    TransactionManagerC transaction;
    try {
        transaction.BeginRead();
        if (areFeatures())
            searchFeatures(job, first, pattern);
        else
            searchPoints(job, first, pattern, type);
    } catch (const ODM::DbErrorC& error) {
        transaction.Abort();
        ShowMessageBox(MsgInfoC::eMsgTypeWarning,
                       areFeatures() ? MSG_FEATURE_IDS_NOT_SEARCHED : MSG_POINT_IDS_NOT_SEARCHED,
                       DBErrorMsgInfoC(error));
    }
}

void IdGeneratorC::searchPoints(const ODM::DbDatabaseC* job, const StringC& first, const StringC& pattern,
                                CPI::eIdTemplateIncType type)
{
    // Where ids have no letters, such as 1001 or 35-101, control points have those of the office. Only who
    // enters points under Data goes on behind them.
    const bool isOfOffice = !m_poJob && std::ranges::none_of(first.Str(), std::iswalpha);
    auto newest = Newest(job, first, pattern, type, isOfOffice);
    // A row that the user has typed goes on until he comes back to the template.
    wchar_t typed[ID_LENGTH + 2] = {};
    m_poTemplates->GetCurrentRunningId(typed);
    const std::wstring id = typed;
    const auto ofRow =
        Newest(job, id, id.substr(0, id.find_last_not_of(L"0123456789") + 1) + L"*", type, true);
    if (newest.IsNull() || (ofRow.Ptr() && ofRow->GetUniqueId() > newest->GetUniqueId()))
        newest = ofRow;
    const StringC last = DBCommonFunctionsC::GetPointId(newest);
    // A template that is used up does not begin anew.
    goToEndOfRun(last.IsEmpty() && isInUse(first) ? first : last);
}

void IdGeneratorC::goToEndOfRun(const StringC& start)
{
    // To ask the job for a single id takes little time. For thousands of ids it is faster to read all of them
    // at once.
    constexpr int ASKED_ALONE = 20;
    CDT::IDG::IdGeneratorC used;
    std::int32_t handle = CCF_IDG_INVALID_HANDLE;
    CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection()->GetCurrent(
        m_eCategory, used, &handle);
    JobHelperC helper;
    const auto* job = openJob(helper);
    std::unordered_set<std::string> ids;
    StringC last = start;
    StringC next = last.IsEmpty() ? used.GetId() : used.CountOn(last);
    // With an increment of 0 the next id is the same again.
    for (int passed = 0; !next.IsEmpty() && next != last; ++passed) {
        if (passed == ASKED_ALONE)
            ids = usedIds(job);
        if (passed < ASKED_ALONE ? !isInUse(next) : !ids.contains(next.ToNarrow()))
            break;
        last = std::exchange(next, used.CountOn(next));
    }
    m_poTemplates->SetNewIdFromDatabase(last);
}

std::unordered_set<std::string> IdGeneratorC::usedIds(const ODM::DbDatabaseC* job) const
{
    if (areFeatures())
        return ODM::DbUsedIdsC(job, ODM::DbUsedIdsC::UI_Features).GetAll();
    auto ids = ODM::DbUsedIdsC(job, ODM::DbUsedIdsC::UI_Points).GetAll();
    for (const StringC& id : GPM::WaitingPointC::GetIds(job))
        ids.insert(id.ToNarrow());
    return ids;
}

void IdGeneratorC::searchFeatures(const ODM::DbDatabaseC* job, const StringC& first, const StringC& pattern)
{
    if (IsCodeAndStringActive()) {
        SetLatestCodeBasedIdFromDb();
        return;
    }
    if (!HasFeature(job, first) && !HasFeatureFrom(job, m_eCategory, pattern)) {
        m_poTemplates->SetNewIdFromDatabase({});
        return;
    }
    // Even if the first line was deleted since, the ids go on behind the others.
    goToEndOfRun(first);
}

// Ids that begin with a code

void IdGeneratorC::SetCodeBase(const StringC& code, const StringC& text)
{
    if (!IsCodeAndStringActive())
        return;
    if (text.IsEmpty()) {
        m_sText = {};
        if (m_sCode != code) {
            m_sCode = code;
            SetLatestCodeBasedIdFromDb();
        }
        return;
    }
    m_sCode = code;
    m_sText = text;
    if ((code + text).GetLength() > ID_LENGTH) {
        m_sText = text.Left(ID_LENGTH - 1);
        m_sCode = code.Left(std::max(code.GetLength() - m_sText.GetLength() - 1, 0)) + L"~";
    }
    JobHelperC helper;
    const auto* job = openJob(helper);
    const StringC id = m_sCode + m_sText;
    m_poTemplates->SetNewId(HasFeature(job, id) ? L" " : id);
}

void IdGeneratorC::SetLatestCodeBasedIdFromDb()
{
    JobHelperC helper;
    const auto* job = openJob(helper);
    if (!job || m_sCode.IsEmpty())
        return;
    const StringC code = m_sCode.Left(ID_LENGTH - NUMBER_LENGTH);
    StringC last = code + L"0000";
    TransactionManagerC::Read([&] {
        const ODM::DbFeatureTypeFilterC ordinary(ODM::DbFeatureC::FT_Ordinary);
        const ODM::DbFeatureSortCriterionC latest(ODM::SO_Descending, ODM::DbFeatureC::SC_UniqueId);
        ODM::DbFeatureIteratorC place;
        ODM::DbFeatureExtentC(job).Select(&ordinary, &latest, place);
        for (; place.Not_done(); place.Advance()) {
            const StringC id = place.GetElement()->GetFeatureId();
            const int length = id.GetLength() - NUMBER_LENGTH;
            if (length == code.GetLength() && id.Left(length) == code && IsNumber(id.Mid(length))) {
                last = id;
                return;
            }
        }
    });
    m_poTemplates->SetNewId(last);
}

}  // namespace FWK
