#include "Programs/FWK_BeginPanel.h"

#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_SystemState.h"
#include "Framework/MenuHelpers.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_LineIds.h"

#include "CoordSystems/FWK_CrdSysManagement.h"
#include "DataManagement/FWK_DataManagement.h"
#include "Jobs/FWK_DTMJobManagement.h"
#include "Jobs/FWK_DatabaseListIterator.h"
#include "Jobs/FWK_JobComboBox.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_MemoryDevices.h"
#include "Settings/FWK_NewComboLine.h"

#include "CPI_Properties.h"
#include "Tokens/Programs.h"
#include "Tokens/common.h"
#include "UTL_Log.h"

namespace FWK {

using CPI::HasProperty;

namespace {

/** Reference stations send the coordinate system: the user chooses none. */
bool SystemsAreReceived() { return AskCommand(CMD_ASK_AUTO_COORDINATE_SYSTEM) == 1; }

/** The list of jobs behind the line; it stands at the chosen job. Null without a line. */
DatabaseListIteratorC* JobsOf(const GUI::ComboLineCtrlC* line)
{
    GUI::ComboBoxDynCtrlC* const box = line ? line->GetComboBoxDynInputCtrl() : nullptr;
    if (!box)
        return nullptr;
    // Before the line is shown for the first time, its list does not stand at the job that the line is going
    // to show: this call moves it there.
    box->OnPreShow();
    return static_cast<DatabaseListIteratorC*>(box->GetIterator());
}

StringC SelectionOf(const GUI::ComboLineCtrlC* line)
{
    return line ? line->GetComboBoxDynInputCtrl()->GetSelectedStr(false) : StringC();
}

ODM::DbDatabaseInfoC* InfoOf(DatabaseListIteratorC* jobs)
{
    return jobs ? jobs->GetDbDatabaseInfo() : nullptr;
}

StringC NameOf(const ODM::DbTransformationSetC& system)
{
    using SystemC = ODM::DbTransformationSetC;
    return system.GetKind() == SystemC::TSK_WGS84  ? StringC(0, WGS84_TOK)
           : system.GetKind() == SystemC::TSK_None ? StringC(0, NONE_TOK)
                                                   : system.GetName();
}

/** Adds the memory of the job to the label when there are two memories: both may hold a job of that name. */
void NameMemory(GUI::ComboLineCtrlC& line)
{
    constexpr int BOTH = AppSystemInfoC::MEM_Internal | AppSystemInfoC::MEM_Card;
    const auto* const jobs = JobsOf(&line);
    StringC text(0, MEASUREMENT_JOB_TOK);
    if (jobs && (AppSystemInfoC::GetAvailableDevices() & BOTH) == BOTH)
        text = text + L" " + InBrackets(jobs->GetDevice());
    line.GetTextCtrl()->SetTextStr(text);
}

/** Whether the chosen job is the measurement job in use. The coordinate system in force may then be another
 * one than the job keeps, as while a model file is missing. */
bool IsInUse(DatabaseListIteratorC& jobs)
{
    auto* const info = AppSystemInfoC::Instance();
    const auto* const chosen = jobs.GetDbDatabaseInfo();
    return chosen && info->GetMeasJobDatabase(true) && info->GetMeasJobDevice() == jobs.GetDevice() &&
           info->GetMeasJobDbInfo().GetDatabaseName() == chosen->GetDatabaseName();
}

}  // namespace

// The controller

bool BeginPanelControllerC::AddConfigPanelController(AppConfigControllerC* controller)
{
    return AddController(ID_ConfigPanelController, controller);
}

AppConfigControllerC* BeginPanelControllerC::configPanel() const
{
    return dynamic_cast<AppConfigControllerC*>(GetController(ID_ConfigPanelController));
}

CrdSysManagementControllerC* BeginPanelControllerC::coordSystems() const
{
    return static_cast<CrdSysManagementControllerC*>(GetController(ID_CoordSystems));
}

bool BeginPanelControllerC::IsDtmJobUsed() const { return configPanel() && configPanel()->IsDtmJobUsed(); }

void BeginPanelControllerC::SetStartFocus(long line) { m_poDialog->SetInitialFocusCtrl(line); }

ODM::DbDatabaseInfoC* BeginPanelControllerC::GetMeasJobInfo() const
{
    return InfoOf(m_poDialog->GetMeasJobIterator());
}

ODM::DbDatabaseInfoC* BeginPanelControllerC::GetStakeoutJobInfo() const
{
    return InfoOf(m_poDialog->GetStakeoutJobIterator());
}

void BeginPanelControllerC::OnInitController()
{
    if (SystemsAreReceived())
        Tell(SYSTEMS_ARE_RECEIVED_TOK);
    ControllerC::OnInitController();
}

void BeginPanelControllerC::OnControllerActivated()
{
    // Only the first program lets the user choose the job: any other one goes on with it.
    if (!SystemStateC::Instance()->ShowBeginPanel(GUI::AppMgntC::GetActiveApp())) {
        Close(EC_KEY_CONT);
        return;
    }
    GUI::HourGlasC hourGlass;
    m_oActive.emplace();
    ControllerC::OnControllerActivated();
    SetFunctionKey(KEY_F1, CONT_TOK, this);
    if (configPanel())
        SetFunctionKey(KEY_F2, CONF_TOK, this);
    if (HasProperty(CPI::PROP_REDUCED_GNSS))
        SetFunctionKey(KEY_F5, DATA_KEY_TOK, this);
    if (HasProperty(CPI::PROP_COORDINATE_SYSTEM_LINE))
        SetFunctionKey(KEY_F6, COORDINATE_SYSTEM_KEY_TOK, this, !SystemsAreReceived());
    if (!m_StakeoutJobLastUsed.IsEmpty())
        m_poDialog->SetStakeoutJobSelection(m_StakeoutJobLastUsed);
    if (!m_DtmJobLastUsed.IsEmpty())
        m_poDialog->SetDtmJobSelection(m_DtmJobLastUsed);
}

void BeginPanelControllerC::OnControllerClosed(long code)
{
    m_oActive.reset();
    // Whoever has chosen or made a job here, and leaves the page for a moment, believes that it is in use.
    // When all programs are closed for him, the card may be gone.
    const bool isLeft = code != EC_KEY_CONT && !SystemStateC::Instance()->ShutDownApplIsActive();
    const StringC inUse = AppSystemInfoC::Instance()->GetMeasJobDbInfo().GetJobName();
    if (const auto* const chosen = isLeft ? GetMeasJobInfo() : nullptr;
        chosen && !inUse.IsEmpty() && chosen->GetJobName() != inUse)
        Tell(StringC().Format(StringC(0, JOB_STAYS_TOK), inUse));
    keepLastUsed(false);
    JobHelperC::ReturnSystemName();
    ControllerC::OnControllerClosed(code);
}

void BeginPanelControllerC::keepLastUsed(bool alsoNone)
{
    const StringC stakeout = m_poDialog->GetStakeoutJobSelection();
    const StringC dtm = m_poDialog->GetDtmJobSelection();
    if (alsoNone || !stakeout.IsEmpty())
        m_StakeoutJobLastUsed = stakeout;
    if (alsoNone || !dtm.IsEmpty())
        m_DtmJobLastUsed = dtm;
}

void BeginPanelControllerC::OnF1Pressed() { keepLastUsed(true); }

void BeginPanelControllerC::OnF2Pressed()
{
    // The settings belong to the chosen configuration set.
    if (configPanel() && m_poDialog->activateConfigSet()) {
        UTL_CHECK(configPanel()->LoadConfigData());
        UTL_CHECK(SetActiveController(ID_ConfigPanelController));
    }
}

void BeginPanelControllerC::OnF5Pressed()
{
    auto* jobs = m_poDialog->GetMeasJobIterator();
    const auto* info = jobs ? jobs->GetDbDatabaseInfo() : nullptr;
    if (info && m_oDataJob.Open(*info, jobs->GetDevice(), ODM::DbJobC::JK_Job))
        AddController(ID_DataManagement, new DataManagementControllerC(m_oDataJob.GetDatabase()), true);
}

void BeginPanelControllerC::OnF6Pressed()
{
    StringC name;
    if (coordSystems()) {
        name = static_cast<CrdSysListModelC*>(coordSystems()->GetModel())->GetName();
    } else if (auto* jobs = m_poDialog->GetMeasJobIterator()) {
        // The user can also choose a coordinate system that only the job has: it is copied into the list.
        JobHelperC job;
        const auto* info = jobs->GetDbDatabaseInfo();
        if (UTL_CHECK(info && job.Open(*info, jobs->GetDevice(), ODM::DbJobC::JK_Job)))
            UTL_CHECK(job.TransferJobTrfSetToGlobal(true, false));
        const auto* system = jobs->GetDBTrfSet();
        name = system ? NameOf(*system) : StringC();
    }
    auto* const chosen = new CrdSysListModelC;
    chosen->SetName(name);
    AddController(ID_CoordSystems, new CrdSysManagementControllerC(nullptr, chosen, true), true);
}

void BeginPanelControllerC::OnActiveControllerClosed(long id, long code)
{
    if (id == ID_DataManagement) {
        DestroyController(id);
        m_oDataJob.Close();
    }
    if (id != ID_CoordSystems)
        return;
    if (code == EC_KEY_CONT) {
        // Activate gives the chosen coordinate system to the job.
        const auto& chosen = static_cast<const CrdSysListModelC&>(*coordSystems()->GetModel());
        m_poDialog->SetGlobalCoordSystem(chosen.GetName());
        // Behind CONT, the survey has its own to say.
        JobHelperC job;
        auto* const jobs = m_poDialog->GetMeasJobIterator();
        if (const auto* const info = jobs->GetDbDatabaseInfo();
            info && job.Open(*info, jobs->GetDevice(), ODM::DbJobC::JK_Job))
            m_poDialog->ShowMsgStr(FarFromMiddle({}, job.GetDatabase(), chosen.GetTransformationSet()));
    } else {
        DestroyController(ID_CoordSystems);
        m_poDialog->RefreshCoordSys();
    }
}

bool BeginPanelControllerC::Activate()
{
    GUI::HourGlasC hourGlass;
    if (!m_poDialog->ActivateComboBoxDynCtrls())
        return false;
    // The list is read again: a user who comes back to this panel finds the codes that the job has by then.
    m_poDialog->GetMeasJobIterator()->Refresh();
    if (coordSystems()) {
        const bool activated = coordSystems()->ActivateSelectedCrdSys(false);
        DestroyController(ID_CoordSystems);
        m_poDialog->RefreshCoordSys();
        if (!activated)
            return false;
    }
    if (configPanel())
        UTL_CHECK(configPanel()->LoadConfigData());
    return true;
}

// The page

BeginPanelDialogC::BeginPanelDialogC(BeginPanelControllerC* controller)
    : m_poController(controller), m_poMeasJob(new JobComboLineC),
      m_oMeasJobObserver(this, &BeginPanelDialogC::OnMeasJobChanged)
{
    controller->m_poDialog = this;
    SetHelpTok(BEGIN_HELP_TOK);
    addJobs();
    if (HasProperty(CPI::PROP_COORDINATE_SYSTEM_LINE)) {
        m_poCoordSystem = NewShownText(COORDINATE_SYSTEM_LINE_TOK, {}, LINE_COORD_SYSTEM);
        AddCtrl(m_poCoordSystem);
    }
    if (HasProperty(CPI::PROP_CODELISTS)) {
        m_poCodelist = addRegistered(LINE_CODELIST, LINE_CODELIST_CHOICE);
        m_poCodelistInfo = NewShownText(CODELIST_LINE_TOK, {}, LINE_CODELIST_INFO);
        m_upHiddenCodelist.reset(m_poCodelistInfo);
    }
    if (controller->GetConfig() & BeginPanelControllerC::CI_DtmJob) {
        m_poDtmJob = new DTMJobComboLineC;
        m_poDtmJob->SetId(LINE_DTM_JOB);
        AddCtrl(m_poDtmJob);
    }
    if (HasProperty(CPI::PROP_CONFIG_SETS) && !HasProperty(CPI::PROP_REDUCED_GNSS))
        m_poConfigSet = addRegistered(LINE_CONFIG_SET, LINE_CONFIGURATION_SET);
}

BeginPanelDialogC::~BeginPanelDialogC() = default;

void BeginPanelDialogC::addJobs()
{
    const unsigned long items = m_poController->GetConfig();
    if (items & BeginPanelControllerC::CI_StakeoutJob) {
        m_poStakeoutJob = new JobComboLineC(true);
        m_poStakeoutJob->SetId(LINE_STAKEOUT_JOB);
        m_poStakeoutJob->GetTextCtrl()->SetTextTok(STAKEOUT_JOB_TOK);
        AddCtrl(m_poStakeoutJob);
    }
    m_poMeasJob->SetId(LINE_MEAS_JOB);
    m_oMeasJobObserver.Attach(m_poMeasJob->GetSubject());
    if (items & BeginPanelControllerC::CI_MeasJob) {
        AddCtrl(m_poMeasJob);
        InsertEmptyLineHalf();
    } else {
        m_upHiddenMeasJob.reset(m_poMeasJob);
    }
}

/** Adds a line that another room has registered. Null when this instrument does not have it. */
GUI::ComboLineCtrlC* BeginPanelDialogC::addRegistered(unsigned short number, long id)
{
    auto* const line = ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(number);
    if (line) {
        line->SetId(id);
        AddCtrl(line);
    }
    return line;
}

bool BeginPanelDialogC::activateConfigSet()
{
    auto* const choice =
        m_poConfigSet ? dynamic_cast<GUI::ActivateSelectionI*>(m_poConfigSet->GetInputCtrl()) : nullptr;
    return !choice || (choice->ValidateActivate() && choice->Activate());
}

DatabaseListIteratorC* BeginPanelDialogC::GetMeasJobIterator() const { return JobsOf(m_poMeasJob); }

DatabaseListIteratorC* BeginPanelDialogC::GetStakeoutJobIterator() const { return JobsOf(m_poStakeoutJob); }

StringC BeginPanelDialogC::GetStakeoutJobSelection() const { return SelectionOf(m_poStakeoutJob); }

StringC BeginPanelDialogC::GetDtmJobSelection() const { return SelectionOf(m_poDtmJob); }

bool BeginPanelDialogC::SetStakeoutJobSelection(const StringC& name)
{
    GUI::ComboBoxDynCtrlC* const box = m_poStakeoutJob ? m_poStakeoutJob->GetComboBoxDynInputCtrl() : nullptr;
    return box && (box->SetSelectedStr(name, false) || box->SetSelectedStr(SelectionOf(m_poMeasJob), false));
}

bool BeginPanelDialogC::SetDtmJobSelection(const StringC& name)
{
    GUI::ComboBoxDynCtrlC* const box = m_poDtmJob ? m_poDtmJob->GetComboBoxDynInputCtrl() : nullptr;
    const StringC before = SelectionOf(m_poDtmJob);
    const bool isThere = box && box->SetSelectedStr(name, false);
    if (box && !isThere)
        box->SetSelectedStr(before, false);
    return isThere;
}

void BeginPanelDialogC::RefreshCoordSys()
{
    if (!m_poCoordSystem || m_poController->coordSystems())
        return;
    auto* const jobs = GetMeasJobIterator();
    const auto* system = jobs->GetDBTrfSet();
    if (system && IsInUse(*jobs))
        system = AppSystemInfoC::Instance()->GetCurrentTransformationSet();
    if (system) {
        m_poCoordSystem->GetStringInputCtrl()->SetString(NameOf(*system));
        m_poCoordSystem->SetCtrlState(SystemsAreReceived() ? GUI::BaseCtrlC::CS_Disabled
                                                           : GUI::BaseCtrlC::CS_FocusUnable);
    }
}

void BeginPanelDialogC::SetGlobalCoordSystem(const StringC& name)
{
    m_poCoordSystem->GetStringInputCtrl()->SetString(name);
    m_poCoordSystem->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
}

void BeginPanelDialogC::RefreshCodelistCtrl()
{
    if (!m_poCodelist)
        return;
    DatabaseListIteratorC& jobs = *GetMeasJobIterator();
    if (jobs.GetNrOfCodes() == 0) {
        showCodelist(m_poCodelist);
        return;
    }
    const auto* job = jobs.GetDbJob();
    const StringC codelist = job ? job->GetCodelistName() : StringC();
    m_poCodelistInfo->GetStringInputCtrl()->SetString(
        codelist.IsEmpty() ? StringC().Format("<%s>", jobs.GetElementStr()) : codelist);
    showCodelist(m_poCodelistInfo);
}

void BeginPanelDialogC::showCodelist(GUI::ComboLineCtrlC* line)
{
    if (line == m_upHiddenCodelist.get()) {
        GUI::ComboLineCtrlC* const other = line == m_poCodelist ? m_poCodelistInfo : m_poCodelist;
        ReplaceCtrl(other, m_upHiddenCodelist.release());
        m_upHiddenCodelist.reset(other);
    }
}

void BeginPanelDialogC::RefreshControls()
{
    RefreshCodelistCtrl();
    UpdateControls();
    StandardDialogC::RefreshControls();
}

void BeginPanelDialogC::UpdateControls()
{
    NameMemory(*m_poMeasJob);
    RefreshCoordSys();
    if (m_poDtmJob)
        m_poDtmJob->SetInvisible(!m_poController->IsDtmJobUsed());
}

void BeginPanelDialogC::OnMeasJobChanged(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED) {
        NameMemory(*m_poMeasJob);
        RefreshCoordSys();
        RefreshCodelistCtrl();
        // Whoever has chosen or made a job here believes that it is in use, whichever way the page is left.
        if (auto& jobs = *GetMeasJobIterator(); !m_upHiddenMeasJob && !IsInUse(jobs)) {
            // What was told in the list can still be read.
            const StringC told = GUI::DesktopC::Instance()->GetMessageText();
            ShowMsgStr((told.IsEmpty() ? told : told + L" ") +
                       StringC().Format(StringC(0, CONT_OPENS_TOK), jobs.GetElementStr()));
        }
    }
}

}  // namespace FWK
