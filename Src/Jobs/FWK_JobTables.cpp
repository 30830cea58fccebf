/*
 * Shows the jobs of the internal memory and of the card on two pages under one controller, and
 * carries the user's choice into a model that both pages share. The controller first settles on a
 * usable device; without one it has no model and closes as soon as it is activated. F6 closes the
 * active page with a code, and that code decides which page becomes active next. The list
 * selection reaches the model through TakeSelected, while SHIFT F6 puts the starting device and
 * job name back.
 */
#include "Jobs/FWK_JobTables.h"

#include "Jobs/FWK_DatabaseListIterator.h"
#include "Jobs/FWK_JobModels.h"
#include "Jobs/FWK_MemoryDevices.h"

#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "Tokens/Jobs.h"

namespace FWK {

namespace {

using DevicesT = AppSystemInfoC::eDevicesT;

constexpr long PAGE_INTERNAL = 4096;
constexpr long PAGE_CARD = 4097;

/** With these codes a page closes to show that of the other memory device. */
constexpr long SWITCH_TO_CARD = 55;
constexpr long SWITCH_TO_INTERNAL = 56;

long PageOf(DevicesT device) { return device == AppSystemInfoC::MEM_Internal ? PAGE_INTERNAL : PAGE_CARD; }

bool CanSwitchDevice()
{
    // Both bits have to be there: with the card alone the masked value is not zero, yet it differs
    // from BOTH.
    constexpr int BOTH = AppSystemInfoC::MEM_Internal | AppSystemInfoC::MEM_Card;
    return (AppSystemInfoC::GetAvailableDevices() & BOTH) == BOTH &&
           !CPI::HasProperty(CPI::PROP_CARD_IS_INTERNAL_MEMORY);
}

}  // namespace

JobsMainDialogC::JobsMainDialogC(DevicesT device, ODM::DbJobC::SubKindT subKind)
    : m_poList(new DatabaseDynListC(device, ODM::DbJobC::JK_Job, subKind)), m_eDevice(device),
      m_oListObserver(this, &JobsMainDialogC::OnListEvent)
{
    SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    SetHelpTok(subKind == ODM::DbJobC::JSK_Dtm ? DTM_JOBS_HELP_TOK : JOBS_HELP_TOK);
    AddTable(m_poList);
    m_oListObserver.Attach(m_poList->GetSubject());
}

void JobsMainDialogC::OnInitDialog()
{
    // Each page holds the jobs of one device, so the starting job is selected just on the page of
    // its device.
    if (m_poModel && m_poModel->GetStartDevice() == m_eDevice)
        m_poList->SetSelected(*m_poModel->GetDbInfo());
}

void JobsMainDialogC::OnListEvent(unsigned short code, unsigned long)
{
    auto* controller = GUI::DesktopC::Instance()->GetCurrentController();
    if (code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED && controller)
        controller->OnF1Pressed();
}

JobTablesControllerC::JobTablesControllerC(GUI::ApplicationC* application, bool inComboBox, DevicesT device,
                                           ODM::DbJobC::SubKindT subKind)
    : ControllerC(application)
{
    SetInComboBoxMode(inComboBox);
    device = UsableDevice(device);
    // Leaves the model unset, which OnControllerActivated takes as the sign to close.
    if (!device)
        return;
    auto* model = new JobsModelC;
    model->SetDevice(device);
    SetModel(model);
    // Both pages exist from the start, so that F6 has one to change to; the last argument is true
    // for the page of the chosen device.
    for (const DevicesT shown : {AppSystemInfoC::MEM_Internal, AppSystemInfoC::MEM_Card}) {
        auto* page = new JobsMainDialogC(shown, subKind);
        page->SetModel(model);
        AddDialog(PageOf(shown), page, shown == device);
    }
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

JobsModelC* JobTablesControllerC::GetJobsModel() const { return static_cast<JobsModelC*>(GetModel()); }

JobsMainDialogC* JobTablesControllerC::GetPage() const
{
    return static_cast<JobsMainDialogC*>(GetActiveDialog());
}

void JobTablesControllerC::OnControllerActivated()
{
    const auto* model = GetJobsModel();
    if (!model) {
        Close(EC_KEY_BACK);
        return;
    }
    // A copy, so that the current job name can go into it while the model's own info stays
    // unchanged.
    ODM::DbDatabaseInfoC job = *model->GetDbInfo();
    job.SetJobName(model->GetJobName());
    ShowJobs(UsableDevice(model->GetDevice()), job);
    ControllerC::OnControllerActivated();
}

void JobTablesControllerC::ShowJobs(DevicesT device, const ODM::DbDatabaseInfoC& job)
{
    // The page has to be active first, as GetPage returns the active one and the list is taken
    // from it.
    SetActiveDialog(PageOf(device), false);
    GetPage()->GetJobList()->Refresh();
    GetPage()->GetJobList()->SetSelected(job);
    SetDialogTitleStr();
}

void JobTablesControllerC::TakeSelected()
{
    auto* list = GetPage()->GetJobList();
    GetJobsModel()->SetJobName(list->GetSelectedStr(false));
    GetJobsModel()->SetDevice(GetPage()->GetDevice());
    GetJobsModel()->SetDbInfo(list->GetSelectedDatabaseInfo());
    GetJobsModel()->Modified();
}

StringC JobTablesControllerC::GetTitleStr() const
{
    const auto* const page = GetPage();
    if (!page || CPI::HasProperty(CPI::PROP_CARD_IS_INTERNAL_MEMORY))
        return GetTitle();
    return GetTitle() + L" " + InBrackets(page->GetDevice());
}

// Sets F6, not a title: the key offers the device that is not shown, so this has to run after each
// change of page.
void JobTablesControllerC::SetDialogTitleStr()
{
    const bool internal = GetPage()->GetDevice() == AppSystemInfoC::MEM_Internal;
    if (CanSwitchDevice())
        SetFunctionKey(KEY_F6, internal ? SWITCH_TO_CARD_TOK : SWITCH_TO_INTERNAL_TOK);
    else
        HideFunctionKey(KEY_F6);
}

void JobTablesControllerC::OnF6Pressed()
{
    GetPage()->Close(GetPage()->GetDevice() == AppSystemInfoC::MEM_Internal ? SWITCH_TO_CARD
                                                                            : SWITCH_TO_INTERNAL);
}

void JobTablesControllerC::OnActiveDialogClosed(long, long code)
{
    if (code == SWITCH_TO_CARD || code == SWITCH_TO_INTERNAL) {
        SetActiveDialog(code == SWITCH_TO_CARD ? PAGE_CARD : PAGE_INTERNAL);
        SetDialogTitleStr();
    }
}

void JobTablesControllerC::OnSHF6Pressed()
{
    if (auto* model = GetJobsModel()) {
        model->SetDevice(model->GetStartDevice());
        model->SetJobName(model->GetStartJobName());
        model->Modified(false);
    }
    Close(EC_KEY_QUIT);
}

}  // namespace FWK
