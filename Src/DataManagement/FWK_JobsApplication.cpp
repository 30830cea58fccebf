/*
 * Shows the list of jobs, from which the user takes a job into use, makes, edits or deletes one,
 * or looks at its data. The handlers of the function keys first settle which job is selected; then
 * they act on it, or fill the model of a child controller and activate that. When a child closes,
 * the list takes over its result and shows the job. A subject and two flags are shared by all
 * lists: the closing of one list resets the flags and notifies the others, which then read their
 * jobs again.
 */
#include "Jobs/FWK_JobManagement.h"

#include "Framework/FWK_Refusal.h"
#include "Jobs/DatabaseErrors.h"

#include "DataManagement/FWK_DataManagement.h"
#include "DataManagement/FWK_JobEditing.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_CommandListing.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_SensorManager.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_DatabaseListIterator.h"
#include "Jobs/FWK_JobModels.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "Tokens/DataManagement.h"
#include "Tokens/common.h"
#include "UTL_Names.h"

namespace FWK {

namespace {

// The ids also stand for the types of the children: handlers cast what GetController returns for
// them without a check, so id and class must stay paired as in the constructor.
constexpr long CTL_NEW = 0;
constexpr long CTL_EDIT = 1;
/** Bytes that a new or changed job may need. */
constexpr unsigned long SPACE_NEEDED = 30000;

const ApplicationCommandFactoryC<JobManagementAppC, CMD_JOBS, 0, JOBS_LIST_TOK, JOBS_MENU_TOK, 0,
                                 JobManagementExecTesterC>
    s_jobs;

OBS::SubjectC s_closed;
bool s_bRunning = false;
// Holds for one run only: the closing of a list clears it. It is read when the function keys are
// set, so it has to be set before that.
bool s_bNoDelete = false;

bool HasMemory()
{
    // The available devices come as bits, so one of the two is enough.
    constexpr int JOBS = AppSystemInfoC::MEM_Internal | AppSystemInfoC::MEM_Card;
    return AppSystemInfoC::GetAvailableDevices() & JOBS;
}

}  // namespace

OBS::SubjectC* JobManagementControllerC::GetJobManagementSubject() { return &s_closed; }

bool JobManagementControllerC::IsRunning() { return s_bRunning; }

void JobManagementControllerC::setDeactivateDelFK(bool deactivate) { s_bNoDelete = deactivate; }

JobManagementControllerC::JobManagementControllerC(GUI::ApplicationC* application, bool inComboBox,
                                                   eJobModeT mode)
    : JobTablesControllerC(application, inComboBox, GetDevice(mode), ODM::DbJobC::JSK_Ordinary),
      m_eMode(mode), m_oClosedObserver(this, &JobManagementControllerC::OnDataManagementClosed),
      m_oJobsObserver(this, &JobManagementControllerC::OnJobsClosed)
{
    // Without a jobs model there are no children, which is why OnControllerClosed tests the one
    // for new jobs for null.
    if (GetJobsModel()) {
        m_oJobsObserver.Attach(GetJobManagementSubject());
        AddController(CTL_NEW, new NewJobControllerC(this));
        AddController(CTL_EDIT, new EditJobControllerC(this));
    }
}

StringC JobManagementControllerC::GetTitle() const
{
    return StringC(0, m_eMode == JM_Measurement ? JOBS_LIST_TOK : DATA_JOB_TOK);
}

void JobManagementControllerC::SetDialogTitleStr()
{
    JobTablesControllerC::SetDialogTitleStr();
    // The space must be greater than the limit: with exactly 30000 bytes free, F2 and F3 stay
    // disabled. Deleting does not depend on space.
    const bool hasSpace = AppSystemInfoC::GetFreeSpaceOnDevice(GetPage()->GetDevice()) > SPACE_NEEDED;
    SetFunctionKey(KEY_F2, NEW_KEY_TOK, this, hasSpace);
    SetFunctionKey(KEY_F3, EDIT_KEY_TOK, this, hasSpace);
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK, this, !s_bNoDelete);
    if (!CPI::HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        SetFunctionKey(KEY_F5, DATA_KEY_TOK);
}

void JobManagementControllerC::OnControllerActivated()
{
    const GUI::HourGlasC hourGlass;
    s_bRunning = true;
    // A combo box has written its own choice into the model.
    if (auto* model = GetJobsModel(); model && !GetInComboBoxMode() && GetDatabase(m_eMode, false)) {
        // The job in use becomes both the chosen job and the start job. The start values stay
        // comparable with what is in use later, when the choice may have changed.
        model->SetDevice(GetDevice(m_eMode));
        model->SetStartDevice(GetDevice(m_eMode));
        model->SetDbInfo(GetDBInfo(m_eMode));
        model->SetJobName(GetDBInfo(m_eMode)->GetJobName());
        model->SetStartJobName(GetDBInfo(m_eMode)->GetJobName());
    }
    JobTablesControllerC::OnControllerActivated();
}

void JobManagementControllerC::OnControllerClosed(long code)
{
    // Whoever makes a job means to measure in it.
    const auto* const made = static_cast<NewJobControllerC*>(GetController(CTL_NEW));
    // OnF2Pressed sets only a job name in the info that it hands over, so a database name in it is
    // the sign that a job was made.
    const bool isMade = made && !made->GetJobModel()->GetDbInfo().GetDatabaseName().empty();
    // When all programs are closed for the user, the card may be gone.
    const bool isLeft = code != EC_KEY_CONT && !SystemStateC::Instance()->ShutDownApplIsActive();
    // Making a job does not take it into use; F1 does, and closes with EC_KEY_CONT. Whoever makes
    // a job and leaves in another way is told which job is still in use.
    if (isLeft && m_eMode == JM_Measurement && isMade) {
        const StringC inUse = GetDBInfo(m_eMode)->GetJobName();
        const StringC told = StringC().Format(StringC(0, JOB_STAYS_TOK), inUse);
        if (!GetInComboBoxMode())
            Tell(told);
        // The next key may take another job into use: the text ends with it. The page behind the list may
        // also show another one already.
        else if (GetJobsModel()->GetStartJobName() == inUse)
            OBS::Later([told] {
                // This runs after the list has closed, so the text was captured as a copy and the
                // page is asked for only now. Without a page nothing is shown.
                if (GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage())
                    page->ShowMsgStr(told);
            });
    }
    // Reset before the notification, so that an observer who asks IsRunning is already told false.
    s_bRunning = false;
    s_bNoDelete = false;
    s_closed.Notify(0, static_cast<unsigned long>(code));
}

// Returns the selected job if it can be used on the shown device, otherwise null, on which the
// handlers just return. The result is the list's own entry, so copy it if it must outlive a change
// of the list.
ODM::DbDatabaseInfoC* JobManagementControllerC::selectUsable()
{
    auto* list = GetPage()->GetJobList();
    if (!list->GetSelectedDatabaseInfo()) {
        // Without free space the device could not get its first job. There may be space by now.
        list->Refresh();
    }
    auto* selected = list->GetSelectedDatabaseInfo();
    if (!selected) {
        TellDeviceNotUsable(GetPage()->GetDevice());
        return nullptr;
    }
    return CheckCompatibility(selected, GetPage()->GetDevice(), true) ? selected : nullptr;
}

void JobManagementControllerC::OnF1Pressed()
{
    // When no job begins with what was typed, the mark stands on another one.
    auto* const list = GetPage()->GetJobList();
    const StringC marked = list->GetSelectedStr(false), typed = list->GetSearchStr();
    if (!marked.IsEmpty() && UTL::PlainName(marked).Find(UTL::PlainName(typed)) < 0) {
        GetPage()->ShowMsgStr(StringC().Format(StringC(0, NO_SUCH_JOB_TOK), typed));
        return;
    }
    // A job that only serves as a source needs no check of compatibility. If none is selected,
    // selectUsable still runs, to refresh the list once and tell the user when that does not help.
    const bool isSource = GetInComboBoxMode() && GetJobsModel()->GetForSource();
    if (!(isSource && list->GetSelectedDatabaseInfo()) && !selectUsable())
        return;
    // Comes before ActivateJob, which works from the jobs model. In a combo box the job is only
    // chosen, not activated.
    TakeSelected();
    if (!GetInComboBoxMode()) {
        if (!ActivateJob(GetJobsModel(), m_eMode))
            return;
        // The user has chosen this job now, even if it only stood in for a missing one before.
        JobManagementConfigSetC::NoteJob(m_eMode, GetDevice(m_eMode), GetDBInfo(m_eMode)->GetDatabaseName());
    }
    Close(EC_KEY_CONT);
}

void JobManagementControllerC::OnF2Pressed()
{
    auto* list = GetPage()->GetJobList();
    const auto* selected = selectUsable();
    if (!selected)
        return;
    // The child and its model live as long as the list, so values from the last new job would
    // still be there if they were not set again here. The selected job serves as the template.
    JobModelC& job = *static_cast<NewJobControllerC*>(GetController(CTL_NEW))->GetJobModel();
    job.SetDevice(GetPage()->GetDevice());
    job.SetJobList(list->GetDatabaseListIterator());
    job.SetJob(list->GetSelectedDBJob());
    job.SetTemplateDbInfo(*selected);
    job.SetAverageWeightingUsed(IsAverageWeightingEnabled(selected, job.GetDevice()));
    job.SetCodelistDbInfo(nullptr);
    // A fresh info that carries only the text typed into the search, as the name to begin with.
    ODM::DbDatabaseInfoC info;
    info.SetJobName(list->GetSearchStr());
    job.SetDbInfo(info);
    SetActiveController(CTL_NEW);
}

void JobManagementControllerC::OnF3Pressed()
{
    const auto* selected = selectUsable();
    if (!selected)
        return;
    // Must come before FillJobModel, which reads the jobs model and not the selection in the list.
    TakeSelected();
    JobModelC& job = *static_cast<EditJobControllerC*>(GetController(CTL_EDIT))->GetJobModel();
    job.SetJobList(GetPage()->GetJobList()->GetDatabaseListIterator());
    job.SetAverageWeightingUsed(IsAverageWeightingEnabled(selected, GetPage()->GetDevice()));
    if (FillJobModel(&job))
        SetActiveController(CTL_EDIT);
}

bool JobManagementControllerC::FillJobModel(JobModelC* model)
{
    const auto* chosen = GetJobsModel();
    // An iterator of its own, so that the search does not move the one of the list. If the job is
    // not found or cannot be had, the model stays as it was and the editor does not open.
    const UTL::RefPtrC<DatabaseListIteratorC> jobs(
        new DatabaseListIteratorC(chosen->GetDevice(), ODM::DbJobC::JK_Job, ODM::DbJobC::JSK_Ordinary));
    if (!jobs->Find(*chosen->GetDbInfo()) || !jobs->GetDbJob())
        return false;
    model->SetDbInfo(*jobs->GetDbDatabaseInfo());
    model->SetDevice(chosen->GetDevice());
    model->SetJob(jobs->GetDbJob());
    model->SetCodelistDbInfo(nullptr);
    // Clears what an earlier edit may have left, as the same model is used each time.
    model->SetNameChanged(false);
    model->SetNameBeforeEdit({});
    return true;
}

void JobManagementControllerC::OnF4Pressed()
{
    auto* list = GetPage()->GetJobList();
    const auto* selected = list->GetSelectedDatabaseInfo();
    if (!selected)
        return;
    // A copy, because the list follows what others do with jobs, even while the question is open.
    const ODM::DbDatabaseInfoC job = *selected;
    if (ShowMessageBox(MsgInfoC::eMsgTypeQuestion, MSG_DELETE, JobMsgInfoC(job.GetJobName())) !=
        GUI::MessageDialogC::MR_YES)
        return;
    const GUI::HourGlasC hourGlass;
    const AppSystemInfoC::eDevicesT device = GetPage()->GetDevice();
    // Checked after the question, because somebody may have begun to work on the job while it was
    // open.
    if (IsWorkedOn(device, job.GetDatabaseName())) {
        ShowMessage(MsgDefC(MSG_NOT_NOW));
        return;
    }
    // Only logging into this job ends.
    if (SensorManagerC::IsBackGroundLogging() && IsInUse(JM_Measurement, job, device))
        SensorManagerC::StopBackgroundLogging();
    auto* jobs = list->GetDatabaseListIterator();
    // The iterator is put on the job first, so that a neighbour can be shown afterwards. Of A, B
    // and C, deleting B steps back to A; deleting A finds nothing before it and advances to B. If
    // the deletion fails, the place stays.
    jobs->Find(job);
    if (DeleteJob(&job, device) && !jobs->StepBack())
        jobs->Advance();
    ShowJobs(device, ODM::DbDatabaseInfoC(*jobs->GetDbDatabaseInfo()));
}

void JobManagementControllerC::OnF5Pressed()
{
    auto* list = GetPage()->GetJobList();
    const auto* selected = selectUsable();
    if (!selected)
        return;
    const GUI::HourGlasC hourGlass;
    // The list tells the user why a job cannot be opened; the helper does not.
    auto* job = list->GetSelectedDBJob() ? m_oJob.Open(*selected, GetPage()->GetDevice(), ODM::DbJobC::JK_Job)
                                         : nullptr;
    if (!job)
        return;
    if (CPI::HasProperty(CPI::PROP_REDUCED_GNSS))
        TransactionManagerC::Write([job] {
            // The averaging mode stays: the user only looks at this job.
            const auto averaging = job->GetJobObject()->GetAveragingMode();
            CheckJobParameter(job);
            job->GetJobObject()->SetAveragingMode(averaging);
        });
    auto* data = new DataManagementAppC(job);
    // The job must stay open while the other application uses it; OnDataManagementClosed closes
    // it. Attached before the application starts, so that its closing cannot be missed.
    m_oClosedObserver.Attach(data->GetOnApplicationClosedSubject());
    GUI::AppMgntC::SetActiveApp(data);
}

void JobManagementControllerC::OnJobsClosed(unsigned short, unsigned long)
{
    // The subject serves all lists, so a notification can arrive when this one has no page.
    if (!GetPage())
        return;
    auto* list = GetPage()->GetJobList();
    const auto* selected = list->GetSelectedDatabaseInfo();
    // Copied before the refresh, which may replace the entry. With nothing selected, an empty info
    // is used.
    const ODM::DbDatabaseInfoC job = selected ? *selected : ODM::DbDatabaseInfoC();
    list->Refresh();
    list->SetSelected(job);
}

void JobManagementControllerC::OnDataManagementClosed(unsigned short, unsigned long) { m_oJob.Close(); }

void JobManagementControllerC::OnActiveControllerClosed(long id, long code)
{
    // Quitting a child quits the list as well; any other code leads back to it.
    if (code == EC_KEY_QUIT) {
        Close(EC_KEY_QUIT);
        return;
    }
    const GUI::HourGlasC hourGlass;
    JobModelC& job = *static_cast<JobEditingControllerC*>(GetController(id))->GetJobModel();
    if (code == EC_KEY_CONT) {
        // The job may be on another device than the one shown, so the list changes to that device.
        GetJobsModel()->SetDevice(job.GetDevice());
        ShowJobs(job.GetDevice(), job.GetDbInfo());
    } else {
        SetDialogTitleStr();
    }
}

JobManagementAppC::JobManagementAppC()
{
    SetType(CMD_JOBS);
    AddController(0, new JobManagementControllerC(this, false, JM_Measurement), true);
}

void JobManagementAppC::OnActiveControllerClosed(long, long code) { Close(code); }

bool JobManagementExecTesterC::CanExecute() const
{
    // Asks again after each answer, so that the user can insert a card. With messages disabled
    // nobody could answer and the loop would not end, hence that test comes first.
    while (!HasMemory())
        if (MessagesDisabled() ||
            ShowMessage(MsgDefC(MSG_NO_MEMORY_DEVICE)) == GUI::MessageDialogC::MR_GIVE_UP)
            return false;
    const auto* state = SystemStateC::Instance();
    // One of these conditions is enough to refuse the start. Only if none holds does the base
    // class decide.
    const bool locked =
        state->MeasJobLocked() || state->ConfigSetLocked() ||
        GUI::AppMgntC::IsAppRunning(CMD_DATA_MANAGEMENT) || GUI::LockCoordSysCmdExecuteC::IsLocked() ||
        GUI::AppMgntC::GetNumberOfRunningCmdTypes(COMMANDS_PROGRAMS, CommandListingC::Instance()) > 0;
    return locked ? Refuse(*this, MsgDefC(MSG_NOT_NOW)) : DefaultExecuteTesterC::CanExecute();
}

}  // namespace FWK
