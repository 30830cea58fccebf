#include "Points/FWK_IdGenerator.h"

#include "Framework/FWK_Messages.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Points/FWK_PointsOfId.h"

#include "CCF_Configurator.h"
#include "CCF_IdTemplates.h"
#include "CMN_Accessor.h"
#include "CPI_Sensor.h"

namespace FWK {

namespace {

/** Told with the category when a generator goes: the others may show an id that it has used. */
OBS::SubjectC s_oDeleted;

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
    m_oConfigObserver.Attach(GetConfigSubject());
    m_oJobObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
    m_oDeletionObserver.Attach(&s_oDeleted);
}

IdGeneratorC::~IdGeneratorC()
{
    m_oDeletionObserver.Detach();
    s_oDeleted.NotifySync(0, m_eCategory);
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
        id = mayBeInUse ? countOn() : freeFrom(countOn());
        if (id.IsEmpty()) {
            if (m_iTemplate != CCF::IDG::HANDLE_NONE)
                ShowMessage(MsgDefC(MSG_NO_NEXT_ID));
            return false;
        }
    }
    m_oSubject.Notify(NC_ON_NEXT_ID);
    return true;
}

StringC IdGeneratorC::countOn()
{
    return Read([this](auto& id) { m_poTemplates->GetNextId(id); });
}

StringC IdGeneratorC::freeFrom(const StringC& id)
{
    // Thousands of imported points are not passed one by one.
    constexpr int LONGEST_RUN = 100;
    if (!isInUse(id))
        return id;
    if (!goToEndOfRun(id, LONGEST_RUN))
        goToEndOfJob();
    return countOn();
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
    m_poModel->SetPointIdMode(m_eMode);
    m_poModel->SetPointIdTimeAndDateView(IsTimeAndDateActive());
    m_poModel->SetPointId(id);
    m_sProposed = id;
    m_bProposedFree = !isInUse(id);
    m_poModel->SetPtIdCursorPos(GetPtIdCursorPos());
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
        fillModel(firstId());
}

void IdGeneratorC::UpdateModel()
{
    StringC id;
    if (isReady()) {
        if (m_eMode == CPI::ID_TEMPLATE_INDIVIDUAL || !IsTimeAndDateActive())
            GetCurrentPtID(id, nullptr);
        fillModel(id);
    }
}

void IdGeneratorC::UpdateDataFromModel()
{
    if (isReady()) {
        if (m_eMode != m_poModel->GetPointIdMode())
            SetCurrentMode(m_poModel->GetPointIdMode());
        // Without an id it would begin anew.
        if (!m_poModel->GetPointId().IsEmpty())
            m_poTemplates->SetNewId(m_poModel->GetPointId(), m_eMode);
    }
}

bool IdGeneratorC::GenerateNextPointIdBeforeStore(const SDI::GPSTimeC* time)
{
    if (!m_poTemplates || !m_poModel)
        return false;
    StringC id;
    if (IsTimeAndDateActive() && GetCurrentPtID(id, time))
        fillModel(id);
    // Auto points or another page may have used it while it was shown.
    else if (m_bProposedFree && m_poModel->GetPointId() == m_sProposed && isInUse(m_sProposed))
        fillModel(freeFrom(m_sProposed));
    return true;
}

bool IdGeneratorC::GenerateNextPointIdAfterStore()
{
    if (!m_poTemplates || !m_poModel)
        return false;
    if (IsTimeAndDateActive()) {
        // The next point gets its own date and time. One that waits must not keep those of the last.
        fillModel({});
        return true;
    }
    const StringC stored = m_poModel->GetPointId();
    // An individual id that was left as proposed is the running one.
    const bool wasIndividual =
        m_eMode == CPI::ID_TEMPLATE_INDIVIDUAL &&
        stored != Read([this](auto& running) { m_poTemplates->GetCurrentRunningId(running); });
    SetCurrentPtID(stored, wasIndividual ? m_eMode : CPI::ID_TEMPLATE_RUNNING);
    if (wasIndividual) {
        UpdateModel();
        return true;
    }
    StringC id;
    // Whoever measures a point again may do so with the whole row.
    const bool hasNext = goOn(id, wasMeasuredAgain(stored));
    // Without an id no further point can be stored, least of all under that of the last one.
    fillModel(id);
    return hasNext;
}

bool IdGeneratorC::TogglePointIdMode()
{
    if (!m_poTemplates || !m_poModel)
        return false;
    SetCurrentMode(m_eMode == CPI::ID_TEMPLATE_INDIVIDUAL ? CPI::ID_TEMPLATE_RUNNING
                                                          : CPI::ID_TEMPLATE_INDIVIDUAL);
    StringC id;
    GetCurrentPtID(id, nullptr);
    fillModel(id);
    // What is typed next is the id: in another line it would become an antenna height.
    if (m_eMode == CPI::ID_TEMPLATE_INDIVIDUAL)
        m_poModel->FocusPointId();
    return true;
}

void IdGeneratorC::SetPointIdModel(PointIdModelC* model)
{
    m_poModel = model;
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
    init();
    if (m_poModel)
        GenerateFirstPointId();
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
    // What the user typed stays until his point is stored, and so does an id that nobody has used.
    if (category == static_cast<unsigned long>(m_eCategory) && m_poModel &&
        m_poModel->GetPointId() == m_sProposed && isInUse(m_sProposed))
        UpdateModel();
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
