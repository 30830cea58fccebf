/*
 * Lets the user choose, open and delete the terrain model job and pick one of its layers. The open
 * model lives in two file-level pointers, a connection and the database that uses it, and
 * AppSystemInfoC holds a plain pointer to the same database, so the static methods change both
 * sides together. The job controller hands its choice to SetDTMDatabase, which replaces the model
 * in use. The layer controller reads the chosen job through a connection of its own and returns
 * only a layer name, through its model.
 */
#include "Jobs/FWK_DTMJobManagement.h"

#include "JobCheck.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Records.h"
#include "Jobs/FWK_DatabaseListIterator.h"
#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_GenericFeatureList.h"
#include "Jobs/FWK_JobComboBox.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_JobModels.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_Form.h"
#include "Tokens/Jobs.h"

#include "GUI_Desktop.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

using eDevicesT = AppSystemInfoC::eDevicesT;

constexpr unsigned long VERSION = 1;

constexpr long DLG_LAYERS = 1;
constexpr long CTL_LAYERS = 0;

constexpr unsigned short LIST_ROW_ACCEPTED = 2;
constexpr long LINE_WIDGET = 4716;

ComboLineFactoryC<DTMJobComboLineC, LINE_DTM_JOB, DTM_JOB_TOK> s_lineFactory;

/** The terrain model in use. AppSystemInfoC refers to it, too. */
std::unique_ptr<ODM::DbConnectionC> s_upConnection;
// Declared after the connection, so at program end it is destroyed before the connection it uses.
std::unique_ptr<ODM::DbDatabaseC> s_upDatabase;

/** ENTER and a tap on the selected row count as F1. */
void AcceptRow(unsigned short code)
{
    auto* controller = GUI::DesktopC::Instance()->GetCurrentController();
    // Works on whichever controller is current, so any list shown by it can share this function.
    // Other codes are ignored, and so is a row accepted while there is no controller.
    if (code == LIST_ROW_ACCEPTED && controller)
        controller->OnF1Pressed();
}

}  // namespace

// Starts from a default object, so a record that cannot be loaded leaves defaults and not the
// values of an earlier call.
void DTMJobManagementConfigSetC::LoadLastDtmJob()
{
    *this = DTMJobManagementConfigSetC();
    CPI::SystemArchiveC record(0, SYS_LAST_DTM_JOB);
    // The values must be read in the order in which StoreLastDtmJob writes them: device, database
    // name, layer name.
    if (record.Load())
        record.Read(m_eDevice, AppSystemInfoC::MEM_Card) >> m_sDatabaseName >> m_sLayerName;
}

void DTMJobManagementConfigSetC::StoreLastDtmJob() const
{
    CPI::SystemArchiveC record(0, SYS_LAST_DTM_JOB);
    UTL_CHECK(WriteRecord(record, VERSION, long(m_eDevice), m_sDatabaseName, m_sLayerName));
}

// The observer passes the list's notifications to OnListNotify, which is how accepting a row ends
// up as F1 in the current controller.
DTMLayerMainDialogC::DTMLayerMainDialogC()
    : m_poList(new GenericFeatureListCtrlC(ODM::DbFeatureC::FT_None)),
      m_oListObserver(this, &DTMLayerMainDialogC::OnListNotify)
{
    AddTable(m_poList);
    m_oListObserver.Attach(m_poList->GetSubject());
}

// The dialog does not own the database. The layer controller sets null here before it destroys the
// database.
void DTMLayerMainDialogC::SetDatabase(ODM::DbDatabaseC* database) { m_poList->SetDatabase(database); }

void DTMLayerMainDialogC::OnDialogActivated()
{
    SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    // The rows are loaded first, because the layer of the model can only be selected by name once
    // its row exists.
    m_poList->Refresh();
    m_poList->SetSelectedStr(m_poModel->GetDtmLayerName(), false);
    DialogC::OnDialogActivated();
}

void DTMLayerMainDialogC::OnListNotify(unsigned short code, unsigned long) { AcceptRow(code); }

OBS::SubjectC* DTMJobManagementControllerC::GetDTMJobManagementSubject()
{
    // One subject shared by all controllers of this kind and created at the first call, so an
    // observer can attach before any dialog has been opened.
    static OBS::SubjectC s_subject;
    return &s_subject;
}

eDevicesT DTMJobManagementControllerC::GetDTMDevice()
{
    return AppSystemInfoC::Instance()->GetDTMJobDevice();
}

ODM::DbDatabaseC* DTMJobManagementControllerC::GetDTMDatabase(bool noRestore)
{
    return AppSystemInfoC::Instance()->GetDTMJobDatabase(noRestore);
}

ODM::DbDatabaseInfoC* DTMJobManagementControllerC::GetDTMDbInfo()
{
    return &AppSystemInfoC::Instance()->GetDTMJobDbInfo();
}

// Replaces the terrain model in use. The former one is let go before the new one is checked, so
// after a false nothing is open. A failed check or opening does not bring the former model back.
bool DTMJobManagementControllerC::SetDTMDatabase(const ODM::DbDatabaseInfoC* info, eDevicesT device,
                                                 const StringC& layer)
{
    // Copied before the reset, because the caller may pass the pointer from GetDTMDbInfo, which
    // refers to the very data that ResetDTMDatabase changes.
    const ODM::DbDatabaseInfoC wanted = info ? *info : ODM::DbDatabaseInfoC();
    ResetDTMDatabase();
    // An info without any name means that no model is wanted. That counts as success if the caller
    // passed an info, and as false if it passed null.
    if (wanted.GetJobName().IsEmpty() && wanted.GetDatabaseName().empty()) {
        AppSystemInfoC::Instance()->SetDTMJobDatabase(nullptr, &wanted, device, {});
        return info;
    }
    ODM::DbDatabaseInfoC found = wanted;
    if (!CheckJob(found, device, ODM::DbJobC::JSK_Dtm, false))
        return false;
    try {
        auto connection = JobManagementControllerC::CreateConnection(device, ODM::DbJobC::JK_Job);
        if (!connection)
            return false;
        // Local pointers own both objects until Open has succeeded. If it throws, the database
        // goes before its connection and the file-level pointers stay empty.
        auto database = std::make_unique<ODM::DbDatabaseC>();
        database->UseConnection(connection.get());
        database->Open(found, ODM::DbDatabaseC::AS_Write);
        s_upConnection = std::move(connection);
        s_upDatabase = std::move(database);
    } catch (const ODM::DbErrorC& error) {
        TransactionManagerC::HandleErrorTransaction(error, 0, true);
        return false;
    }
    // Registered last, when the file-level pointer already owns the open database that
    // AppSystemInfoC is to refer to.
    AppSystemInfoC::Instance()->SetDTMJobDatabase(s_upDatabase.get(), &found, device, layer);
    return true;
}

bool DTMJobManagementControllerC::ActivateDTMJob(const JobsModelC* model)
{
    const GUI::HourGlasC hourglass(true);
    return SetDTMDatabase(model->GetDbInfo(), model->GetDevice(), model->GetDtmLayerName());
}

void DTMJobManagementControllerC::OpenDTMDatabase()
{
    // Only a model that CloseDTMDatabase has closed is opened again; with no model, or one that is
    // still open, there is nothing to do.
    if (!s_upDatabase || s_upDatabase->GetAccessStatus())
        return;
    auto* system = AppSystemInfoC::Instance();
    try {
        s_upDatabase->Open(*GetDTMDbInfo(), ODM::DbDatabaseC::AS_Write);
        // Another version may have other layers.
        system->setDtmLayer(StringC(system->GetDTMLayerName()));
    } catch (const ODM::DbErrorC& error) {
        // The model is dropped before the error is handled, so AppSystemInfoC no longer refers to
        // a database that could not be opened.
        ResetDTMDatabase();
        TransactionManagerC::HandleErrorTransaction(error, 0, true);
    }
}

void DTMJobManagementControllerC::CloseDTMDatabase()
{
    // Unlike ResetDTMDatabase this keeps the object and its registration, so OpenDTMDatabase can
    // open the same job again.
    if (s_upDatabase)
        s_upDatabase->Close();
}

void DTMJobManagementControllerC::ResetDTMDatabase()
{
    if (s_upDatabase) {
        // The order follows the references: first AppSystemInfoC forgets the database, then the
        // database goes, and last the connection it uses.
        AppSystemInfoC::Instance()->SetDTMJobDatabase(nullptr, nullptr, AppSystemInfoC::MEM_None, {});
        s_upDatabase.reset();
        s_upConnection.reset();
    }
}

// A null info or one without a job name passes, as choosing no terrain model must be possible.
// Callers that need a real job have to test for null themselves, as OnF3Pressed does.
bool DTMJobManagementControllerC::CheckCompatibility(ODM::DbDatabaseInfoC* info, eDevicesT device,
                                                     bool showMessage)
{
    return !info || info->GetJobName().IsEmpty() ||
           CheckJob(*info, device, ODM::DbJobC::JSK_Dtm, showMessage);
}

DTMJobManagementControllerC::DTMJobManagementControllerC(GUI::ApplicationC* application, bool inComboBox)
    : JobTablesControllerC(application, inComboBox, GetDTMDevice(), ODM::DbJobC::JSK_Dtm)
{
    SetFunctionKey(KEY_F3, LAYER_KEY_TOK);
}

StringC DTMJobManagementControllerC::GetTitle() const { return StringC(0, DTM_JOB_TOK); }

void DTMJobManagementControllerC::OnControllerActivated()
{
    // Only an empty name is filled in, so a layer that was already chosen in this model survives
    // another activation.
    if (auto* model = GetJobsModel(); model && model->GetDtmLayerName().IsEmpty())
        model->SetDtmLayerName(AppSystemInfoC::Instance()->GetDTMLayerName());
    JobTablesControllerC::OnControllerActivated();
}

void DTMJobManagementControllerC::OnF1Pressed()
{
    if (!CheckCompatibility(GetPage()->GetJobList()->GetSelectedDatabaseInfo(), GetPage()->GetDevice(), true))
        return;
    TakeSelected();
    // Inside a combo box the choice only goes into the model and nothing is opened. Otherwise the
    // dialog closes only if the job could be opened, so after a failure the user can pick another
    // one.
    if (GetInComboBoxMode() || ActivateDTMJob(GetJobsModel()))
        Close(EC_KEY_CONT);
}

void DTMJobManagementControllerC::OnF3Pressed()
{
    auto* list = GetPage()->GetJobList();
    auto* info = list->GetSelectedDatabaseInfo();
    const eDevicesT device = GetPage()->GetDevice();
    if (!info || !CheckCompatibility(info, device, true))
        return;
    auto* layers = new DTMLayerManagementControllerC;
    // The layer dialog has a model of its own, so leaving it without a choice does not touch the
    // layer in this controller's model.
    auto* model = static_cast<JobsModelC*>(layers->GetModel());
    model->SetJobName(list->GetSelectedStr(false));
    model->SetDevice(device);
    model->SetDbInfo(info);
    model->SetDtmLayerName(GetJobsModel()->GetDtmLayerName());
    AddController(CTL_LAYERS, layers, true);
}

void DTMJobManagementControllerC::OnActiveControllerClosed(long id, long code)
{
    if (id == CTL_LAYERS) {
        if (code == EC_KEY_CONT) {
            // The name has to be taken over before DestroyController, because it is read from the
            // child's model.
            const auto* chosen = static_cast<const JobsModelC*>(GetController(id)->GetModel());
            GetJobsModel()->SetDtmLayerName(chosen->GetDtmLayerName());
        }
        DestroyController(id);
    }
    // Quitting a child quits this controller too; any other code returns to the job list.
    if (code == EC_KEY_QUIT)
        Close(EC_KEY_QUIT);
}

void DTMJobManagementControllerC::OnF4Pressed()
{
    auto* list = GetPage()->GetJobList();
    const auto* selected = list->GetSelectedDatabaseInfo();
    if (!selected)
        return;
    // A copy, because the selected info belongs to the list and is still needed after the attempt
    // to delete its row.
    const ODM::DbDatabaseInfoC info = *selected;
    const StringC what = Named(DTM_JOB_TOK, info.GetJobName());
    if (ShowMessage(MsgDefC(MSG_DELETE, 0, what)) != GUI::MessageDialogC::MR_YES)
        return;
    const eDevicesT device = GetPage()->GetDevice();
    // Also copied in advance: ResetDTMDatabase registers an empty layer name.
    const StringC layer = AppSystemInfoC::Instance()->GetDTMLayerName();
    // The names alone do not suffice, since two devices can hold databases of the same name.
    const bool inUse =
        GetDTMDevice() == device && IsSameDatabase(GetDTMDbInfo()->GetDatabaseName(), info.GetDatabaseName());
    if (inUse)
        ResetDTMDatabase();
    // If the job in use could not be deleted, it is opened again with its former layer.
    if (!list->DeleteSelectedItem() && inUse)
        SetDTMDatabase(&info, device, layer);
}

void DTMJobManagementControllerC::OnControllerClosed(long code)
{
    // Observers are told of every closing and have to tell from the code whether a choice was
    // made.
    GetDTMJobManagementSubject()->Notify(0, static_cast<unsigned long>(code));
}

// Controller and dialog share one model: the caller fills it after construction, the dialog reads
// the layer to select from it, and F1 writes the answer back.
DTMLayerManagementControllerC::DTMLayerManagementControllerC()
{
    auto* model = new JobsModelC;
    SetModel(model);
    auto* page = new DTMLayerMainDialogC;
    page->SetModel(model);
    page->SetHelpTok(LAYERS_HELP_TOK);
    AddDialog(DLG_LAYERS, page, true);
    SetTitleTok(0, LAYER_TITLE_TOK);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

JobsModelC* DTMLayerManagementControllerC::GetJobsModel() const
{
    return static_cast<JobsModelC*>(GetModel());
}

void DTMLayerManagementControllerC::OnControllerActivated()
{
    const auto* model = GetJobsModel();
    try {
        m_upConnection = JobManagementControllerC::CreateConnection(model->GetDevice(), ODM::DbJobC::JK_Job);
        m_upDatabase = std::make_unique<ODM::DbDatabaseC>();
        m_upDatabase->UseConnection(m_upConnection.get());
        // Opened for reading only, as the dialog does no more than list layers; the model in use
        // is opened for writing.
        m_upDatabase->Open(*model->GetDbInfo(), ODM::DbDatabaseC::AS_Read);
    } catch (const ODM::DbErrorC& error) {
        TransactionManagerC::HandleErrorTransaction(error, 0, true);
        // With this code the job controller neither takes over a layer nor closes itself.
        Close(EC_KEY_BACK);
        return;
    }
    static_cast<DTMLayerMainDialogC*>(GetDialog(DLG_LAYERS))->SetDatabase(m_upDatabase.get());
    GUI::ControllerC::OnControllerActivated();
}

void DTMLayerManagementControllerC::OnF1Pressed()
{
    auto* page = static_cast<DTMLayerMainDialogC*>(GetDialog(DLG_LAYERS));
    GetJobsModel()->SetDtmLayerName(page->GetLayerList()->GetSelectedStr(false));
    GetJobsModel()->Modified();
    Close(EC_KEY_CONT);
}

void DTMLayerManagementControllerC::OnSHF6Pressed()
{
    GetJobsModel()->Modified(false);
    Close(EC_KEY_QUIT);
}

void DTMLayerManagementControllerC::OnControllerClosed(long)
{
    // The list must let go of the database before it is destroyed, and the database must go before
    // its connection.
    static_cast<DTMLayerMainDialogC*>(GetDialog(DLG_LAYERS))->SetDatabase(nullptr);
    m_upDatabase.reset();
    m_upConnection.reset();
}

DTMJobComboLineC::DTMJobComboLineC() : GUI::ComboLineCtrlC(IC_ComboBoxDyn)
{
    SetId(LINE_WIDGET);
    SetInputCtrl(new DTMJobComboBoxC, IC_ComboBoxDyn);
    GetTextCtrl()->SetTextTok(DTM_JOB_TOK);
    SetCtrlState(CS_ReadWrite);
}

}  // namespace FWK
