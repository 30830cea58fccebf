/*
 * Creates new jobs and edits existing ones with the same set of pages. On activation a subclass
 * opens a job in Begin, the template for a new job or the job itself for an edit, and its data
 * goes through the pages once before a snapshot of the model is kept. F1 takes the pages over,
 * validates them and calls the subclass's Store, which uses the snapshot to tell what the user has
 * changed. While the pages are open, a coordinate system that arrives from elsewhere replaces the
 * one shown, unless the user has chosen another. The database and its connection live until the
 * controller closes.
 */
#include "DataManagement/FWK_JobEditing.h"

#include "Jobs/DatabaseErrors.h"
#include "Jobs/FWK_DefaultSystem.h"
#include "Jobs/JobDefaults.h"

#include "Coding/FWK_CodelistManagement.h"
#include "Coding/FWK_CodesController.h"
#include "Coding/FWK_TapsetsCodeBlock.h"
#include "CoordSystems/FWK_CrdSysManagement.h"
#include "DataManagement/FWK_DataLog.h"
#include "DataManagement/FWK_DataManagement.h"
#include "DataManagement/FWK_JobPages.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_UserChanges.h"
#include "Jobs/FWK_DatabaseListIterator.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_JobModels.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_OdmCvtAssignment.h"
#include "Jobs/FWK_SystemOfJob.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Jobs/FWK_Transfer.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_AverageHelper.h"

#include "CPI_Properties.h"
#include "ODM/Codes.h"
#include "Tokens/DataManagement.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

using SystemC = ODM::DbTransformationSetC;

constexpr unsigned short JOB_EDITED = 1;

constexpr long CTL_IMPORT = 0;
constexpr long CTL_EXPORT = 1;
constexpr long CTL_CODES = 2;

// Carries into job only what differs between shown and edited, so that a value which somebody else
// has changed in the job meanwhile is not overwritten by an old one from the pages.
void TakeChanges(const ODM::DbJobC& shown, const ODM::DbJobC& edited, ODM::DbJobC& job)
{
    const UserChangesC changes(shown, edited, job);
    changes.Take(&ODM::DbJobC::GetCreator, &ODM::DbJobC::SetCreator);
    changes.Take(&ODM::DbJobC::GetComment, &ODM::DbJobC::SetComment);
    changes.Take(&ODM::DbJobC::GetAveragingMode, &ODM::DbJobC::SetAveragingMode);
    for (const LimitT& limit : LIMITS)
        changes.Take(limit.get, limit.set);
    // The second argument is the complement of the first, so the whole byte is given: for systems
    // 1 the call passes 1 and 254.
    const unsigned char systems = edited.GetDatumForAveraging();
    if (systems != shown.GetDatumForAveraging())
        job.ModifyDatumForAveraging(systems, static_cast<unsigned char>(~systems));
}

/** To call when the user has chosen another system for the job. A new one has no points: null. */
void TellWhenFar(JobModelC& job, const ODM::DbDatabaseC* points)
{
    const StringC far = FarFromMiddle(job.GetDbInfo().GetJobName(), points, *job.GetTransformationSet());
    if (!far.IsEmpty())
        Tell(far);
}

/** What to tell of the means in the job, or 0. */
unsigned short AboutMeans(ODM::DbJobC::AveragingModeEnumT former, ODM::DbJobC::AveragingModeEnumT now)
{
    if (now != ODM::DbJobC::AM_None)
        return former != ODM::DbJobC::AM_None ? MEANS_STAY_TOK : MEANS_COUNT_TOK;
    return former != ODM::DbJobC::AM_None ? LAST_MEASUREMENT_COUNTS_TOK : 0;
}

const ControllerCommandFactoryC<EditJobControllerC, CMD_EDIT_JOB, 0, EDIT_JOB_LIST_TOK, EDIT_JOB_MENU_TOK, 0,
                                JobManagementExecTesterC>
    s_editJob;

/** Copies the codes of the chosen codelist into the job, with its code blocks. */
void TakeCodelist(JobModelC& model)
{
    // Without a chosen codelist the pointer is null and the job keeps the codes it has.
    if (const auto* codelist = model.GetCodelistDbInfo()) {
        JobManagementControllerC::ImportCodes(codelist, AppSystemInfoC::MEM_System, &model.GetDbInfo(),
                                              model.GetDevice(), true, false);
        JobManagementControllerC::CopyTapsetBlocks(codelist, AppSystemInfoC::MEM_System, &model.GetDbInfo(),
                                                   model.GetDevice());
    }
}

/** Copies the codes that the user has made in the pattern into the new job, with the keys of its code blocks.
 * Whoever has codelists chooses one when the work begins: codes that are in the job already would keep those
 * of the same name out. */
void TakeOwnCodes(const ODM::DbDatabaseC& pattern, ODM::DbDatabaseC& job)
{
    DatabaseListIteratorC codelists(AppSystemInfoC::MEM_System, ODM::DbJobC::JK_Codelist,
                                    ODM::DbJobC::JSK_Ordinary);
    // The list begins with the entry for none.
    if (!pattern.GetJobObject()->GetCodelistName().IsEmpty() || codelists.GetItemCount() > 1)
        return;
    ODM::DbCodeDescriptorIteratorC code;
    const ODM::DbCodeDescriptorExtentC codes(&pattern);
    for (codes.SetupIterator(code); code.Not_done(); code.Advance()) {
        // Codes from a codelist are copied, and so are those that came with a point if they have
        // attributes. One that came with a point and has none is skipped, as is any other origin.
        const CodeOriginT origin = OriginOf(code.GetElement());
        // A file of points brings only the name of a code: its fields are the user's work.
        const bool hasOwnFields = origin == CO_WithPoint && !AttributesOf(*code.GetElement()).empty();
        if (origin != CO_Codelist && !hasOwnFields)
            continue;
        auto* const copy = ODM::DbJobC::ImportCodeDescriptor(*code.GetElement(), &job);
        if (origin == CO_Codelist)
            copy->ModifyStatus(0, ODM::DbCodeDescriptorC::ST_CameWithPoint);
        // The usage time belongs to the pattern; in the new job the code has not been used yet.
        copy->SetLastUsageTime(0);
    }
    TapsetBlockCollectionC::CopyAttachments(&pattern, &job);
}

}  // namespace

// m_sName is usually the name of the job that the text mentions, but with MSG_ANY_TEXT it is the
// whole text.
StringC JobMsgInfoC::GetMessageA() const
{
    switch (GetMsgType()) {
    case eMsgTypeQuestion:
        return GetMsgNumber() == MSG_DELETE ? StringC().Format(StringC(0, DELETE_JOB_TOK), m_sName)
                                            : StringC(L"Unknown Confirmation number.\n->Formatting unknown.");
    case eMsgTypeError:
        return GetMsgNumber() == MSG_NR_ALREADY_EXISTS
                   ? StringC().Format(StringC(0, JOB_EXISTS_TOK), m_sName)
                   : StringC(L"Unknown Warning number.\n->Formatting unknown.");
    default:
        return GetMsgNumber() == MSG_NOT_DELETED
                   ? StringC().Format(L"It is not possible to delete the %s.", m_sName)
               : GetMsgNumber() == MSG_ANY_TEXT
                   ? m_sName
                   : StringC(L"Unknown Information number.\n->Formatting unknown.");
    }
}

// A null editor means that a job is being created; the pages then leave out what needs an existing
// job. The pages get the model before they are added as a dialog, since they read it when they are
// activated.
JobEditingControllerC::JobEditingControllerC(GUI::ControllerC* parent, EditJobControllerC* editor)
    : ControllerC(parent), m_poPages(new JobTabbedDialogC(editor)),
      m_oSystemObserver(this, &JobEditingControllerC::OnSystemInfo)
{
    m_oSystemObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
    SetModel(new JobModelC);
    m_poPages->SetModel(GetJobModel());
    AddDialog(0, m_poPages, true);
    SetFunctionKey(KEY_F1, STORE_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

JobModelC* JobEditingControllerC::GetJobModel() const { return static_cast<JobModelC*>(GetModel()); }

// Returns false without a message when there is no connection to the device, and with
// messageNumber when the database raises an error. After a failure m_upJob is null, which the
// other methods test before they use the job.
bool JobEditingControllerC::OpenJob(const ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device,
                                    int access, unsigned long messageNumber)
{
    m_upConnection = JobManagementControllerC::CreateConnection(device, ODM::DbJobC::JK_Job);
    if (!m_upConnection)
        return false;
    m_upJob = std::make_unique<ODM::DbDatabaseC>();
    try {
        // The database works through this connection without owning it, so m_upConnection must
        // outlive m_upJob.
        m_upJob->UseConnection(m_upConnection.get());
        m_upJob->Open(info, access);
        // Inside the try block on purpose: a DbErrorC raised while the system is read or copied
        // counts as a failure to open, and the job is let go again.
        TakeSystemOfJob();
        return true;
    } catch (const ODM::DbErrorC& error) {
        m_upJob.reset();
        TellError(error, messageNumber);
        return false;
    }
}

/** The user chooses from the coordinate systems of the instrument: the job's own system is copied there
 * first. */
void JobEditingControllerC::TakeSystemOfJob()
{
    const SystemC system = SystemInJob(m_upJob.get());
    // Read here to tell the user at once when a part of the system is damaged.
    CVT::TransformationSetC whole;
    OdmCvtAssignmentC::OdmTrfSet2CvtTrsSet(system, whole);
    TransferC(m_upJob.get(), AppSystemInfoC::Instance()->GetCoordSysDatabase(), false)
        .TransferTransformationSet(false, false, &system);
    GetJobModel()->SetTransformationSet(system);
}

/** Another page, or the network, has given the job another coordinate system, which these pages then show. A
 * system that the user has chosen here stays, and so does the list in which the user is choosing. */
void JobEditingControllerC::OnSystemInfo(unsigned short code, unsigned long)
{
    if (code != AppSystemInfoC::NC_ON_COORDSYSTEM_CHANGED || !m_upJob || GetPages()->IsChoosingSystem())
        return;
    // The choice on the page has to be in the model first, because KeepsSystem compares the model
    // and not the controls.
    GetPages()->TakeSystem();
    if (!KeepsSystem())
        return;
    TakeSystemOfJob();
    // The snapshot follows too. Otherwise the system that has just arrived would differ from it,
    // and KeepsSystem would take it for a choice of the user.
    GetShown().SetTransformationSet(*GetJobModel()->GetTransformationSet());
    GetPages()->ShowSystem();
}

// True while the job's own system is still the chosen one. The name alone is not enough: a system
// of the same name with other values counts as another. A job without a stored system also gives
// false, even if the user has touched nothing, so Store then copies the chosen one into it.
bool JobEditingControllerC::KeepsSystem() const
{
    const SystemC& chosen = *GetJobModel()->GetTransformationSet();
    const SystemC& shown = *m_spShown->GetTransformationSet();
    return m_upJob && FirstRecordByName<SystemC>(m_upJob.get()).IsInDB() &&
           chosen.GetName() == shown.GetName() && HasSameValues(chosen, shown);
}

void JobEditingControllerC::OnControllerActivated()
{
    const GUI::HourGlasC hourGlass;
    Begin();
    if (AskCommand(CMD_ASK_AUTO_COORDINATE_SYSTEM) == 1)
        Tell(SYSTEMS_ARE_RECEIVED_TOK);
    ControllerC::OnControllerActivated();
    // The pages alter some values merely by showing them: a limit of 0 becomes the usual limit,
    // and a comment "A" comes back as "A" with a line break. Reading them back before the snapshot
    // puts these forms on both sides of the later comparison, so they do not pass for changes by
    // the user.
    m_poPages->UpdateData();
    m_spShown = new JobModelC(*GetJobModel());
}

void JobEditingControllerC::OnF1Pressed()
{
    // Validation reads the name from the model, so the input must be taken over before it.
    m_poPages->UpdateData();
    if (!m_poPages->ValidatePages())
        return;
    const GUI::HourGlasC hourGlass;
    // After a failed Store the dialog stays open with the user's input, and the device is named as
    // the cause.
    if (!Store()) {
        TellDeviceNotUsable(GetJobModel()->GetDevice());
        return;
    }
    GetJobModel()->Modified();
    Close(EC_KEY_CONT);
}

// The order matters: the model first drops its pointer to the database, then the database goes,
// and last the connection that it uses.
void JobEditingControllerC::OnControllerClosed(long)
{
    GetJobModel()->SetJobDatabase(nullptr);
    m_upJob.reset();
    m_upConnection.reset();
}

// New

NewJobControllerC::NewJobControllerC(GUI::ControllerC* parent) : JobEditingControllerC(parent, nullptr) {}

// The template is opened for reading only, as the source of the coordinate system and of the
// user's own codes. If it does not open, GetJob() stays null and finish() leaves out both copies.
void NewJobControllerC::Begin()
{
    OpenJob(*GetJobModel()->GetTemplateDbInfo(), GetJobModel()->GetDevice(), ODM::DbDatabaseC::AS_Read,
            MSG_TEMPLATE_JOB_NOT_OPENED);
}

// Hands finish() to CreateNewJob as the step that fills the job. A new job has no points yet, so
// the distance check gets null.
bool NewJobControllerC::Store()
{
    JobModelC& model = *GetJobModel();
    if (!JobManagementControllerC::CreateNewJob(&model, false, [this] { finish(); }))
        return false;
    if (!KeepsSystem())
        TellWhenFar(model, nullptr);
    return true;
}

// Fills the new job: weighting, then coordinate system, then codes. The codes come from one source
// at most, the chosen codelist or, if none is chosen, the template.
void NewJobControllerC::finish()
{
    JobModelC& model = *GetJobModel();
    JobManagementControllerC::SetAverageWeighting(&model.GetDbInfo(), model.GetDevice(),
                                                  model.IsAverageWeightingUsed());
    JobHelperC created;
    if (GetJob() && created.Open(model.GetDbInfo(), model.GetDevice(), ODM::DbJobC::JK_Job)) {
        // Copied from the template job, because the instrument may have another coordinate system of this
        // name.
        if (KeepsSystem())
            TransferC(GetJob(), created.GetDatabase(), false)
                .TransferTransformationSet(true, false, FirstRecordByName<SystemC>(GetJob()).Ptr());
        if (!model.GetCodelistDbInfo())
            TakeOwnCodes(*GetJob(), *created.GetDatabase());
        // Closed before TakeCodelist, which addresses the same job by its info and device instead
        // of through this helper.
        created.Close();
    }
    TakeCodelist(model);
}

void NewJobControllerC::OnSHF6Pressed()
{
    GetJobModel()->Modified(false);
    Close(EC_KEY_QUIT);
}

// Edit

EditJobControllerC::EditJobControllerC(GUI::ControllerC* parent) : JobEditingControllerC(parent, this)
{
    if (!CPI::HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        SetFunctionKey(KEY_F5, DATA_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F5, DATA_LOG_KEY_TOK);
}

void EditJobControllerC::OnF5Pressed()
{
    // Null stands for the measurement job: only there a typed point joins the open lines.
    if (GetJob())
        GUI::AppMgntC::SetActiveApp(new DataManagementAppC(isInUse(JM_Measurement) ? nullptr : GetJob()));
}

void EditJobControllerC::OnSHF5Pressed()
{
    if (GetJob())
        StartController(new DataLogControllerC(GetJob()), CMD_DATA_LOG);
}

bool EditJobControllerC::isInUse(eJobModeT mode) const
{
    return JobManagementControllerC::IsInUse(mode, GetJobModel()->GetDbInfo(), GetJobModel()->GetDevice());
}

// An empty database name means that no job was picked beforehand; the measurement job is then
// edited, if there is one. Its info, device and weighting are copied into the model together,
// because opening and storing rely on them matching.
void EditJobControllerC::Begin()
{
    JobModelC& model = *GetJobModel();
    if (model.GetDbInfo().GetDatabaseName().empty() &&
        JobManagementControllerC::GetDatabase(JM_Measurement, false)) {
        model.SetDbInfo(*JobManagementControllerC::GetDBInfo(JM_Measurement));
        model.SetDevice(JobManagementControllerC::GetDevice(JM_Measurement));
        model.SetAverageWeightingUsed(
            JobManagementControllerC::IsAverageWeightingEnabled(&model.GetDbInfo(), model.GetDevice()));
    }
    if (!OpenJob(model.GetDbInfo(), model.GetDevice(), ODM::DbDatabaseC::AS_Write,
                 MSG_JOB_NOT_OPENED_TO_EDIT)) {
        Close(EC_KEY_BACK);
        return;
    }
    // Set only after a successful open. The pages take from the model whether the system may be
    // changed, the size of the database and the number of codes.
    model.SetJob(GetJob()->GetJobObject());
    model.SetJobInUse(isInUse(JM_Measurement) || isInUse(JM_Data));
    model.SetJobDatabase(GetJob());
    countCodes();
}

// The count decides which form the codelist page takes: 0 offers a choice of codelists, anything
// else shows the name and the keys. The name is read again from the job's record, as an import may
// have changed it.
void EditJobControllerC::countCodes()
{
    GetJobModel()->SetCodeCount(ODM::DbCodeDescriptorExtentC(GetJob()).Cardinality());
    GetJobModel()->GetJob()->SetCodelistName(GetJob()->GetJobObject()->GetCodelistName());
}

void EditJobControllerC::StartCodelistImport() { chooseCodelist(CTL_IMPORT); }

void EditJobControllerC::StartCodelistExport() { chooseCodelist(CTL_EXPORT); }

// The id says later, in OnActiveControllerClosed, in which direction the codes are to be copied.
void EditJobControllerC::chooseCodelist(long id)
{
    auto* codelists = new CodelistManagementControllerC(nullptr, true);
    codelists->RequireCodelist();
    AddController(id, codelists, true);
}

void EditJobControllerC::StartCodes()
{
    auto* codes = new CodesControllerC(GetJob());
    codes->SetTitleTok(0, CODES_TITLE_TOK);
    codes->OpenWithEnter();
    AddController(CTL_CODES, codes, true);
}

// Runs after the codelist choice and after the codes dialog alike. Codes are copied only if the
// closed controller has a codelist model and was confirmed; the count and the page are renewed in
// any case, since the codes may have changed.
void EditJobControllerC::OnActiveControllerClosed(long id, long code)
{
    auto* chosen = dynamic_cast<CodelistModelC*>(GetController(id)->GetModel());
    if (chosen && code == EC_KEY_CONT) {
        JobModelC& job = *GetJobModel();
        // A copy of the info, because the controller that holds the model is destroyed below.
        const ODM::DbDatabaseInfoC codelist = *chosen->GetDbInfo();
        if (id == CTL_IMPORT) {
            JobManagementControllerC::ImportCodes(&codelist, AppSystemInfoC::MEM_System, &job.GetDbInfo(),
                                                  job.GetDevice(), true, true);
        } else {
            JobManagementControllerC::ImportCodes(&job.GetDbInfo(), job.GetDevice(), &codelist,
                                                  AppSystemInfoC::MEM_System, false, true);
            JobManagementControllerC::CopyTapsetBlocks(&job.GetDbInfo(), job.GetDevice(), &codelist,
                                                       AppSystemInfoC::MEM_System);
        }
    }
    DestroyController(id);
    countCodes();
    GetPages()->RefreshControls();
}

bool EditJobControllerC::Store()
{
    if (!GetJob())
        return false;
    JobModelC& model = *GetJobModel();
    const StringC chosen = model.GetTransformationSet()->GetName();
    // Determined before anything is written: once the system has been copied into a job that had
    // none, KeepsSystem could answer differently.
    const bool otherSystem = !KeepsSystem();
    unsigned short aboutMeansTok = 0;
    // The job is written inside one transaction. Messages, notifications and the instrument's
    // current system wait until it has succeeded, so a failed write announces nothing.
    const bool stored = TransactionManagerC::Write(
        [&] {
            ODM::DbJobC& job = *GetJob()->GetJobObject();
            if (model.GetDbInfo().GetJobName() != GetShown().GetDbInfo().GetJobName())
                job.SetName(model.GetDbInfo().GetJobName());
            // The user's changes are merged into a copy of the record as it is now, so that
            // CopyAveraging can compare the merged settings with the present ones and return
            // whether they differ.
            ODM::DbJobC changed = job;
            TakeChanges(*GetShown().GetJob(), *model.GetJob(), changed);
            job.SetCreator(changed.GetCreator());
            job.SetComment(changed.GetComment());
            // Must be read before CopyAveraging, which overwrites it.
            const auto formerMode = job.GetAveragingMode();
            const bool otherWeighting = model.IsAverageWeightingUsed() != GetShown().IsAverageWeightingUsed();
            const bool isOther = CopyAveraging(changed, job) || otherWeighting;
            // True only when averaging goes from off to on or from on to off. Changing from
            // averages to differences leaves both sides false, and FollowMode is not called.
            if ((formerMode == ODM::DbJobC::AM_None) != (job.GetAveragingMode() == ODM::DbJobC::AM_None)) {
                // Named so that it lives until the end of the block and thus during FollowMode.
                const SystemOfJobC system(GetJob());
                AverageHelperC::FollowMode(GetJob());
            }
            // Only a job that holds means has something to report. The token is kept outside the
            // lambda and told after the transaction.
            if (isOther && HoldsMeans(GetJob()))
                aboutMeansTok = AboutMeans(formerMode, job.GetAveragingMode());
            if (otherWeighting)
                JobManagementControllerC::SetAverageWeighting(&model.GetDbInfo(), model.GetDevice(),
                                                              model.IsAverageWeightingUsed());
            if (otherSystem) {
                JobHelperC helper;
                if (UTL_CHECK(helper.AttachDatabase(GetJob())))
                    helper.TransferGlobalTrfSetToJob(chosen, true, false);
            }
            TakeCodelist(model);
        },
        false);
    if (!stored)
        return false;
    if (aboutMeansTok)
        Tell(aboutMeansTok);
    // Others may have renamed the job.
    model.GetDbInfo().SetJobName(GetJob()->GetJobObject()->GetName());
    // The job in use has an info of its own in each mode, which would otherwise keep the former
    // name.
    for (const eJobModeT mode : {JM_Measurement, JM_Data})
        if (isInUse(mode))
            JobManagementControllerC::GetDBInfo(mode)->SetJobName(model.GetDbInfo().GetJobName());
    JobManagementControllerC::GetJobManagementSubject()->Notify(JOB_EDITED);
    // The measurement job's system is also the current one of the instrument, so it follows. The
    // record is taken from the job, where the transaction has just put it.
    if (otherSystem && isInUse(JM_Measurement)) {
        AppSystemInfoC::Instance()->SetCurrentTransformationSet(FirstRecordByName<SystemC>(GetJob()).Ptr(),
                                                                false);
    }
    if (otherSystem)
        TellWhenFar(model, GetJob());
    return true;
}

}  // namespace FWK
