#include "Points/FWK_IdGenerator.h"

#include "Framework/FWK_MessageInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_FeatureListIterator.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/WaitingPoints.h"

namespace FWK {

namespace {

constexpr unsigned long MSG_BOX_POINTS = 7773;
constexpr unsigned long MSG_BOX_FEATURES = 7774;
constexpr int ID_LENGTH = DBCommonFunctionsC::POINT_ID_LENGTH;
/** Behind a code. */
constexpr int NUMBER_LENGTH = 4;

bool IsDigit(wchar_t character) { return character >= L'0' && character <= L'9'; }

bool IsNumber(const StringC& text) { return std::ranges::all_of(text.Str(), IsDigit); }

/** The template comes to this id. Others may match its pattern too, but letters and digits stay such. */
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

/** The point had no measurement under its id before. */
bool IsFirst(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job)
{
    const PointsOfIdC points(point->GetAbstractPoint()->GetPointId(), job);
    return points.GetAll().empty() || points.GetAll().front() == point;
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
    // Auto points never wait.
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

bool IdGeneratorC::wasMeasuredAgain(const StringC& id) const
{
    JobHelperC helper;
    const auto* job = openJob(helper);
    size_t count = 0;
    if (job && m_eCategory == CPI::ID_TEMPLATE_SURVEY_POINTS)
        TransactionManagerC::Read([&] { count = PointsOfIdC(id, job).GetAll().size(); });
    return count > 1;
}

// Where the job stands

bool IdGeneratorC::canGoOnFrom(StringC id, const ODM::DbDatabaseC* job)
{
    wchar_t next[ID_LENGTH + 2] = {};
    bool can = m_poTemplates->SetNewIdFromDatabase(id) && m_poTemplates->GetNextId(next);
    while (can && id != next && isPromised(job, next)) {
        m_poTemplates->SetNewIdFromDatabase(id = next);
        can = m_poTemplates->GetNextId(next);
    }
    m_poTemplates->Cancel();
    return can && !HasPoint(job, next);
}

void IdGeneratorC::SearchForCurrentPtID()
{
    // Auto points go on from the last one, whatever the job.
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
        ShowMessageBox(MsgInfoC::eMsgTypeWarning, areFeatures() ? MSG_BOX_FEATURES : MSG_BOX_POINTS,
                       DBErrorMsgInfoC(error));
    }
}

void IdGeneratorC::searchPoints(const ODM::DbDatabaseC* job, const StringC& first, const StringC& pattern,
                                CPI::eIdTemplateIncType type)
{
    const ODM::DbTechPointIdFilterC matching(pattern, true);
    // Local time may have gone back.
    const ODM::DbTechnicalPointSortCriterionC latest(ODM::SO_Descending, ODM::DbTechnicalPointC::SC_UniqueId);
    ODM::DbTechnicalPointIteratorC place;
    ODM::DbTechnicalPointExtentC(job).Select(&matching, &latest, place);
    // Ids that the user typed may only look like those of the template, and points may be measured again.
    // A gap that a deleted point left is not filled: the ids behind it belong to other points.
    for (; place.Not_done(); place.Advance()) {
        const auto point = place.GetElement();
        const auto named = point->GetAbstractPoint();
        const StringC id = named.IsNull() ? StringC() : named->GetPointId();
        if (!named.IsNull() && IsCounted(id, first, pattern, type) && canGoOnFrom(id, job) &&
            IsFirst(point, job))
            return;
    }
    // A template that is used up does not begin anew.
    goToEndOfRun(isInUse(first) ? first : StringC());
}

bool IdGeneratorC::goToEndOfRun(const StringC& start, int longest)
{
    StringC last = start;
    m_poTemplates->SetNewIdFromDatabase(last);
    wchar_t next[ID_LENGTH + 2] = {};
    // An increment of 0 stays where it is.
    for (; longest > 0 && m_poTemplates->GetNextId(next) && last != next && isInUse(next); --longest)
        m_poTemplates->SetNewIdFromDatabase(last = next);
    m_poTemplates->Cancel();
    return longest > 0;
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
    // The first one may have been deleted since.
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
