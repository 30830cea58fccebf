#include "Points/FWK_IdGenerator.h"

#include "Framework/FWK_Messages.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_SurveyModel.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/WaitingPoints.h"
#include "Points/WayBetween.h"

#include "BSS_Time.h"
#include "CCF_Configurator.h"
#include "CCF_IdTemplates.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Sensor.h"
#include "GUI_Edit.h"
#include "MAT.h"
#include "OBS_Later.h"
#include "Tokens/Points.h"

namespace FWK {

namespace {

/** Tells, with the category, that a generator is gone: the others may show an id that it has used. */
OBS::SubjectC s_oDeleted;

struct RenamedT {
    const ODM::DbDatabaseC* job;
    StringC from;
    StringC to;
};
OBS::SubjectC s_oRenamed;

/** Reads one id out of the template generator. */
template <class Ask>
StringC Read(const Ask& ask)
{
    wchar_t id[18] = {};
    ask(id);
    return id;
}

int TemplateOf(CPI::eIdTemplateCategory category)
{
    CDT::IDG::IdGeneratorC entry;
    std::int32_t handle = CCF_IDG_INVALID_HANDLE;
    CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection()->GetCurrent(
        category, entry, &handle);
    return handle;
}

/** How far the measured point lies from the one that has the id. Empty when it may be that point, measured
 * again. Heights do not tell: whole rows are measured again because the pole had a wrong one. */
StringC WayTo(const StringC& id, const PointIdModelC* model, const ODM::DbDatabaseC* job)
{
    constexpr auto PLACE = SDI::PositionC::CQ_POSITION;
    constexpr double BESIDE_OTHER_CODE = 0.2, LONGEST = 1e7;
    constexpr int METRES = 4, WITH_DECIMALS = 7;
    const auto* const measured = dynamic_cast<const SurveyModelC*>(model);
    const auto known = DBCommonFunctionsC::GetMain(id, job);
    if (!measured || known.IsNull())
        return {};
    const SDI::PositionC here = measured->GetPosition();
    SDI::PositionC there = known->GetPosition();
    const EnteredCodeC& entered = measured->GetEnteredCode();
    bool hasOtherCode = false;
    TransactionManagerC::Read([&] {
        there = PlaceNear(here, known, job);
        // A line has its code itself, not the corners that it runs through. Control points are visited with
        // whatever code the page has.
        const auto kind = entered.GetKind();
        const bool isOfPoint =
            kind == ODM::DbCodeDescriptorC::IUK_PointCode || kind == ODM::DbCodeDescriptorC::IUK_None;
        const auto code = CodeOf(known);
        hasOtherCode = isOfPoint && !entered.GetText().IsEmpty() &&
                       known->GetCoordinateClass() != SDI::PositionC::CLASS_CONTROL &&
                       (code.IsNull() || code->GetDescriptor()->GetCodeId() != entered.GetText());
    });
    const double beside = hasOtherCode ? BESIDE_OTHER_CODE : AverageHelperC::BESIDE;
    SDI::OptoMeasDataC way;
    if (MAT::SamePosition(here, there, PLACE, 0, beside, 0) != MAT::PLACE_DIFFERS ||
        !MAT::IsWay(here, there, PLACE) || MAT::Inverse(way, here, there) == MAT::IMPOSSIBLE)
        return {};
    const double distance = way.GetHorizontalDistance();
    return GUI::EditDistanceCtrlC::Value2String(distance, LONGEST,
                                                distance < AverageHelperC::BESIDE ? WITH_DECIMALS : METRES);
}

/** Whether the point stays in the lists when something else is measured under its id: where no means are
 * formed, only a control point does. */
bool StaysShown(const StringC& id, const ODM::DbDatabaseC* job)
{
    bool isShown = false;
    const auto look = [&] {
        isShown = (CPI::HasProperty(CPI::PROP_POINT_AVERAGING) &&
                   job->GetJobObject()->GetAveragingMode() != ODM::DbJobC::AM_None) ||
                  IsOfList(id, job);
    };
    return TransactionManagerC::Read(look) && isShown;
}

}  // namespace

IdGeneratorC::IdGeneratorC(CPI::eIdTemplateCategory category, PointIdModelC* model, ODM::DbDatabaseC* job)
    : m_eCategory(category),
      m_poTemplates(CPI::Sensor()->GetTemplateCategories()->GetIdTemplateGenerator(category)),
      m_poModel(model), m_poJob(job), m_iTemplate(CCF_IDG_INVALID_HANDLE),
      m_oConfigObserver(this, &IdGeneratorC::OnIdTemplateConfigChanged),
      m_oJobObserver(this, &IdGeneratorC::OnMeasJobChanged),
      m_oDeletionObserver(this, &IdGeneratorC::OnIdGeneratorDeleted)
{
    init();
    // The observer is told at once: a moment later somebody else may have used the id.
    m_oPointIdObserver.SetUpdateMode(true);
    followModel();
    m_oConfigObserver.Attach(GetConfigSubject());
    m_oJobObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
    m_oDeletionObserver.Attach(&s_oDeleted);
    m_oRenamedObserver.Attach(&s_oRenamed);
}

IdGeneratorC::~IdGeneratorC()
{
    m_oDeletionObserver.Detach();
    s_oDeleted.NotifySync(0, m_eCategory);
}

void IdGeneratorC::followModel()
{
    m_oPointIdObserver.Attach(m_poModel ? m_poModel->GetPointIdSubject() : nullptr);
    m_sShown = m_poModel ? m_poModel->GetPointId() : StringC();
    m_bProposed = m_bNew = m_sShown.IsEmpty() || !isInUse(m_sShown);
}

void IdGeneratorC::init()
{
    if (!m_poTemplates)
        return;
    CPI::eIdTemplateIncType type{};
    std::int32_t increment = 0;
    std::uint8_t cursor = 0;
    Read([&](auto& id) { m_poTemplates->GetIdGeneratorAttributes(id, type, increment, cursor, m_eMode); });
    m_iTemplate = TemplateOf(m_eCategory);
    if (m_iTemplate != CCF::IDG::HANDLE_NONE && !(IsCodeAndStringActive() && m_sCode.IsEmpty()))
        SearchForCurrentPtID();
}

bool IdGeneratorC::isReady() const
{
    if (m_poTemplates && m_poModel)
        return true;
    ShowMessage(MsgDefC(MSG_NO_NEXT_ID));
    return false;
}

bool IdGeneratorC::IsTimeAndDateActive() const
{
    return m_poTemplates && m_iTemplate == CCF::IDG::HANDLE_TIME_AND_DATE;
}

bool IdGeneratorC::IsCodeAndStringActive() const
{
    return m_poTemplates && m_iTemplate == CCF::IDG::HANDLE_CODE_STRING;
}

bool IdGeneratorC::AreFromCodes(CPI::eIdTemplateCategory category)
{
    return TemplateOf(category) == CCF::IDG::HANDLE_CODE_STRING;
}

// Ids

bool IdGeneratorC::GetCurrentPtID(StringC& id, const SDI::GPSTimeC* time) const
{
    if (!m_poTemplates)
        return false;
    id = Read([&](auto& text) {
        if (m_eMode == CPI::ID_TEMPLATE_INDIVIDUAL)
            m_poTemplates->GetCurrentIndividuialId(text);
        else if (IsTimeAndDateActive())
            m_poTemplates->GetTimeDateId(text, time);
        else
            m_poTemplates->GetCurrentRunningId(text);
    });
    return true;
}

bool IdGeneratorC::GetNextPtID(StringC& id) { return goOn(id, false); }

bool IdGeneratorC::goOn(StringC& id, bool mayBeInUse)
{
    if (m_eMode == CPI::ID_TEMPLATE_INDIVIDUAL)
        return GetCurrentPtID(id, nullptr);
    if (!m_poTemplates)
        return false;
    if (IsCodeAndStringActive() && !m_sText.IsEmpty()) {
        id = m_sCode + m_sText;
        return true;
    }
    if (IsTimeAndDateActive()) {
        GetCurrentPtID(id, nullptr);
    } else {
        if (IsCodeAndStringActive())
            SetLatestCodeBasedIdFromDb();
        id = countOn();
        JobHelperC helper;
        if (!mayBeInUse || !StaysShown(id, openJob(helper)))
            id = freeFrom(id);
        if (id.IsEmpty()) {
            if (m_iTemplate != CCF::IDG::HANDLE_NONE)
                ShowMessage(MsgDefC(MSG_NO_NEXT_ID));
            return false;
        }
    }
    m_oSubject.Notify(NC_ON_NEXT_ID);
    return true;
}

bool IdGeneratorC::wasMeasuredAgain(const StringC& id) const
{
    JobHelperC helper;
    const auto* job = openJob(helper);
    unsigned long count = 0;
    const ODM::DbTechPointIdFilterC ofId(id, false);
    if (job && m_eCategory == CPI::ID_TEMPLATE_SURVEY_POINTS && StaysShown(id, job))
        TransactionManagerC::Read([&] { count = ODM::DbTechnicalPointExtentC(job).Cardinality(&ofId); });
    return count > 1;
}

StringC IdGeneratorC::countOn()
{
    return Read([this](auto& id) { m_poTemplates->GetNextId(id); });
}

StringC IdGeneratorC::freeFrom(const StringC& id)
{
    if (!isInUse(id))
        return id;
    goToEndOfRun(id);
    const StringC next = countOn();
    return m_eCategory == CPI::ID_TEMPLATE_AUTO_POINTS && isInUse(next) ? StringC() : next;
}

StringC IdGeneratorC::freeTimeId(const SDI::GPSTimeC* time) const
{
    // When the clock is set back, an hour comes twice, and its ids are in use. An id counts hundredths of a
    // second.
    constexpr long long STEP = 10;
    BSS::TIM::GpsTimeC now;
    now.setFromCurrentTime();
    SDI::GPSTimeC moment = time ? *time : SDI::GPSTimeC(BSS::TIM::GpsC(now));
    const auto idOf = [this](const SDI::GPSTimeC& of) {
        return Read([&](auto& id) { m_poTemplates->GetTimeDateId(id, &of); });
    };
    while (isInUse(idOf(moment)))
        moment = SDI::GPSTimeC::FromTotal(moment.GetTotal() + STEP);
    return idOf(moment);
}

bool IdGeneratorC::SetCurrentPtID(const StringC& id, CPI::eIdTemplateMode mode)
{
    if (!m_poTemplates || !m_poTemplates->SetNewId(id, mode))
        return false;
    if (m_eMode == CPI::ID_TEMPLATE_INDIVIDUAL)
        SetCurrentMode(CPI::ID_TEMPLATE_RUNNING);
    return true;
}

void IdGeneratorC::Cancel()
{
    if (m_poTemplates)
        m_poTemplates->Cancel();
}

void IdGeneratorC::SetCurrentMode(CPI::eIdTemplateMode mode)
{
    if (m_poTemplates) {
        m_eMode = mode;
        m_iTemplate = mode == CPI::ID_TEMPLATE_RUNNING ? TemplateOf(m_eCategory) : CCF::IDG::HANDLE_NONE;
        m_oSubject.Notify(NC_ON_MODE_CHANGED);
    }
}

unsigned char IdGeneratorC::GetPtIdCursorPos() const
{
    std::uint8_t cursor = 0;
    if (m_poTemplates && m_iTemplate != CCF::IDG::HANDLE_NONE) {
        CPI::eIdTemplateIncType type{};
        std::int32_t increment = 0;
        CPI::eIdTemplateMode mode{};
        Read([&](auto& id) { m_poTemplates->GetIdGeneratorAttributes(id, type, increment, cursor, mode); });
    }
    return cursor;
}

// The model

void IdGeneratorC::fillModel(const StringC& id)
{
    // Only what the user types changes whether the next point is measured again, too.
    const StringC again = m_sAgain;
    m_poModel->SetPointIdMode(m_eMode);
    m_poModel->SetPointIdTimeAndDateView(IsTimeAndDateActive());
    m_poModel->SetPointId(id);
    m_sAgain = again;
    m_poModel->SetPtIdCursorPos(GetPtIdCursorPos());
}

void IdGeneratorC::propose(const StringC& id)
{
    fillModel(id);
    m_bProposed = true;
    m_sAgain = {};
}

void IdGeneratorC::OnPointIdChanged(unsigned short code, unsigned long)
{
    // Who types the id that is proposed means the point that has it.
    if (code == PointIdModelC::NC_ON_VALUE_CHANGED)
        m_sAgain = {};
    const StringC before = std::exchange(m_sShown, m_poModel->GetPointId());
    if (m_sShown != before) {
        m_bProposed = false;
        m_bNew = !isInUse(m_sShown);
    }
}

bool IdGeneratorC::isLost(bool isProposed) const
{
    // An id in use was proposed because the point before it had been measured again. That measurement may
    // have got another id since, or be deleted: then the next point needs a free id.
    const bool isOutOfRow = isProposed && !m_sAgain.IsEmpty() && !wasMeasuredAgain(m_sAgain);
    return (m_bNew || isOutOfRow) && m_bProposed == isProposed && isInUse(m_sShown);
}

StringC IdGeneratorC::firstId()
{
    StringC id;
    if (m_eMode == CPI::ID_TEMPLATE_INDIVIDUAL) {
        GetCurrentPtID(id, nullptr);
    } else if (m_iTemplate == CCF::IDG::HANDLE_NONE || (IsCodeAndStringActive() && m_sCode.IsEmpty())) {
        m_poTemplates->SetNewId(L" ");
    } else if (IsCodeAndStringActive()) {
        GetNextPtID(id);
    } else if (!IsTimeAndDateActive()) {
        if (m_eCategory == CPI::ID_TEMPLATE_AUTO_POINTS)
            GetCurrentPtID(id, nullptr);
        else
            id = countOn();
        id = freeFrom(id);
    }
    return id;
}

void IdGeneratorC::GenerateFirstPointId()
{
    if (isReady())
        propose(firstId());
}

void IdGeneratorC::UpdateModel()
{
    if (!isReady())
        return;
    StringC id;
    if (m_eMode == CPI::ID_TEMPLATE_INDIVIDUAL || !IsTimeAndDateActive())
        GetCurrentPtID(id, nullptr);
    const bool isShown = id == m_poModel->GetPointId() && !isLost(true);
    if (isShown || id.IsEmpty())
        fillModel(id);
    else if (m_eMode == CPI::ID_TEMPLATE_INDIVIDUAL)
        fillModel(isInUse(id) ? StringC(m_poModel->GetPointId()) : id);
    else
        // Other points may have got the id while it was not shown.
        propose(freeFrom(id));
}

void IdGeneratorC::UpdateDataFromModel()
{
    if (isReady()) {
        if (m_eMode != m_poModel->GetPointIdMode())
            SetCurrentMode(m_poModel->GetPointIdMode());
        // With an empty id the template would begin anew.
        if (!m_poModel->GetPointId().IsEmpty())
            m_poTemplates->SetNewId(m_poModel->GetPointId(), m_eMode);
    }
}

StringC IdGeneratorC::GetWayToProposed() const
{
    JobHelperC helper;
    return m_bProposed && !m_sAgain.IsEmpty() ? WayTo(m_poModel->GetPointId(), m_poModel, openJob(helper))
                                              : StringC();
}

bool IdGeneratorC::IsProposedUnchecked() const
{
    JobHelperC helper;
    const auto* const measured = dynamic_cast<const SurveyModelC*>(m_poModel);
    if (!m_bProposed || m_sAgain.IsEmpty() || !measured)
        return false;
    const auto known = DBCommonFunctionsC::GetMain(m_poModel->GetPointId(), openJob(helper));
    SDI::OptoMeasDataC way;
    return known.Ptr() && MAT::Inverse(way, measured->GetPosition(), known->GetPosition()) == MAT::IMPOSSIBLE;
}

bool IdGeneratorC::GenerateNextPointIdBeforeStore(const SDI::GPSTimeC* time)
{
    if (!m_poTemplates || !m_poModel)
        return false;
    if (IsTimeAndDateActive()) {
        fillModel(freeTimeId(time));
        return true;
    }
    const bool isAuto = m_eCategory == CPI::ID_TEMPLATE_AUTO_POINTS;
    const StringC shown = m_poModel->GetPointId();
    if (isAuto ? isInUse(shown) : isLost(true)) {
        // Auto points or another page have used the id while it was shown.
        propose(freeFrom(shown));
    } else if (const StringC way = GetWayToProposed(); !way.IsEmpty()) {
        // An id in use behind a point measured again is for whoever has gone on to the point that has it. The
        // free one stays, wherever the next measurement lies: no point joins another than the page shows.
        propose(freeFrom(shown));
        const StringC text =
            StringC().Format(StringC(0, ID_IS_ELSEWHERE_TOK), shown, way, m_poModel->GetPointId());
        // The point may be stored at once: what is told after that stands beside it.
        OBS::Later([text] { Tell(text); });
    }
    if (!isAuto || !m_poModel->GetPointId().IsEmpty())
        return true;
    ShowMessage(MsgDefC(MSG_NO_NEXT_ID));
    return false;
}

bool IdGeneratorC::GiveUpLostId()
{
    if (!m_poTemplates || !m_poModel || !isLost(false))
        return false;
    SetCurrentMode(CPI::ID_TEMPLATE_RUNNING);
    SearchForCurrentPtID();
    propose(firstId());
    return true;
}

bool IdGeneratorC::GenerateNextPointIdAfterStore()
{
    if (!m_poTemplates || !m_poModel)
        return false;
    if (IsTimeAndDateActive()) {
        // The next point gets its own date and time. While it waits to be stored, it must not have the id of
        // the last point.
        fillModel({});
        return true;
    }
    const StringC stored = m_poModel->GetPointId();
    m_bNew = false;
    // When the user has left the individual id as it was proposed, it is the running one.
    const bool wasIndividual =
        m_eMode == CPI::ID_TEMPLATE_INDIVIDUAL &&
        stored != Read([this](auto& running) { m_poTemplates->GetCurrentRunningId(running); });
    SetCurrentPtID(stored, wasIndividual ? m_eMode : CPI::ID_TEMPLATE_RUNNING);
    if (wasIndividual) {
        UpdateModel();
        return true;
    }
    StringC id;
    // Whoever measures a point again may do so with the whole row: the id behind it may be in use.
    const bool isAgain = wasMeasuredAgain(stored);
    const bool hasNext = goOn(id, isAgain);
    // Without a next id the model gets an empty one: otherwise the next point would be stored under the id of
    // this one.
    propose(id);
    m_sAgain = isAgain ? stored : StringC();
    return hasNext;
}

bool IdGeneratorC::TogglePointIdMode()
{
    if (!m_poTemplates || !m_poModel)
        return false;
    SetCurrentMode(m_eMode == CPI::ID_TEMPLATE_INDIVIDUAL ? CPI::ID_TEMPLATE_RUNNING
                                                          : CPI::ID_TEMPLATE_INDIVIDUAL);
    UpdateModel();
    // What is typed next is the id: in another line it would become an antenna height.
    if (m_eMode == CPI::ID_TEMPLATE_INDIVIDUAL)
        m_poModel->FocusPointId();
    return true;
}

void IdGeneratorC::SetPointIdModel(PointIdModelC* model)
{
    m_poModel = model;
    followModel();
    if (model)
        m_eMode = model->GetPointIdMode();
}

// What changes around it

void IdGeneratorC::DetachObservers()
{
    m_oConfigObserver.Detach();
    m_oJobObserver.Detach();
}

void IdGeneratorC::ReAttachObservers()
{
    m_oConfigObserver.Attach(GetConfigSubject());
    m_oJobObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
    OnIdTemplateConfigChanged(0, CCF::NEW_CONFIG_SET);
}

void IdGeneratorC::OnIdTemplateConfigChanged(unsigned short, unsigned long item)
{
    if (item != CCF::NEW_ID_TEMPLATES && item != CCF::NEW_CONFIG_SET)
        return;
    // An id that the user has entered stays for this point; the ids after it follow the new template.
    const bool isEntered = m_poModel && m_eCategory != CPI::ID_TEMPLATE_AUTO_POINTS &&
                           !m_poModel->GetPointId().IsEmpty() && !m_bProposed;
    init();
    if (isEntered) {
        m_poModel->SetPointIdMode(CPI::ID_TEMPLATE_INDIVIDUAL);
        UpdateDataFromModel();
        fillModel(m_poModel->GetPointId());
    } else if (m_poModel) {
        GenerateFirstPointId();
    }
    m_oSubject.Notify(NC_ON_TEMPLATES_CHANGED);
}

void IdGeneratorC::OnMeasJobChanged(unsigned short code, unsigned long)
{
    if (code == AppSystemInfoC::NC_ON_MEAS_JOB_CHANGED && !m_poJob) {
        init();
        if (m_poModel)
            GenerateFirstPointId();
    }
}

void IdGeneratorC::OnIdGeneratorDeleted(unsigned short, unsigned long category)
{
    // An id that the user has typed stays until the point is stored, and so does a proposed one that nobody
    // else has used.
    if (category == static_cast<unsigned long>(m_eCategory))
        giveWay();
}

void IdGeneratorC::giveWay()
{
    if (m_poModel && isLost(true))
        propose(freeFrom(m_poModel->GetPointId()));
}

void IdGeneratorC::FollowPoint(const ODM::DbDatabaseC* job, const StringC& from, const StringC& to)
{
    GPM::WaitingPointC::FollowPoint(job, from, to);
    const RenamedT renamed{job, from, to};
    s_oRenamed.NotifySync(0, reinterpret_cast<unsigned long>(&renamed));
}

void IdGeneratorC::FollowDeleted() { s_oDeleted.NotifySync(0, CPI::ID_TEMPLATE_SURVEY_POINTS); }

void IdGeneratorC::OnPointRenamed(unsigned short, unsigned long data)
{
    JobHelperC helper;
    const auto& renamed = *reinterpret_cast<const RenamedT*>(data);
    giveWay();
    if (!m_poModel || m_bNew || areFeatures() || m_sShown != renamed.from || openJob(helper) != renamed.job)
        return;
    if (m_bProposed) {
        // Only an id that somebody has typed means that point, and follows it to its new name. A proposed one
        // stays, and may be free now.
        m_bNew = !isInUse(m_sShown);
        return;
    }
    m_poModel->SetPointId(renamed.to, true);
    UpdateDataFromModel();
}

bool HasPointId(PointIdModelC& point)
{
    if (point.IsPointIdTimeAndDateView() || !PointIdOf(point.GetPointId()).IsEmpty())
        return true;
    ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, POINT_ID_TOK)));
    point.FocusPointId();
    return false;
}

}  // namespace FWK
