#include "Tools/FWK_FormatMemory.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_NotWritten.h"
#include "Framework/FWK_Records.h"
#include "Jobs/FWK_DTMJobManagement.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "Settings/FWK_NewComboLine.h"

#include "BSS_Files.h"
#include "CDT_Transfer.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "Tokens/Tools.h"
#include "UTL_Log.h"

namespace FWK {

using namespace BSS::HAL;
using CPI::HasProperty;
using GUI::MessageDialogC;

namespace {

constexpr unsigned long VERSION = 1;
/** In bytes: a full format of a larger card takes long. */
constexpr std::uint64_t LARGE_CARD = 512ul * 1024 * 1024;

const ControllerCommandFactoryC<FormatMemDevControllerC, CMD_FORMAT_MEMORY, 1, FORMAT_MEMORY_LIST_TOK,
                                FORMAT_MEMORY_MENU_TOK>
    s_command;

/** True also for a device that has to be formatted before it can be used. */
bool IsPresent(int device)
{
    const MemDeviceControllerC devices;
    return devices.isAvailable(device) || devices.isAvailableUnformatted(device);
}

AppSystemInfoC::eDevicesT BitOf(int device) { return AppSystemInfoC::eDevicesT(1 << device); }

void CloseCoordinateSystems()
{
    AppSystemInfoC::Instance()->ResetCrdSysDatabase();
    AppSystemInfoC::Instance()->ResetDfltCrdSysDatabase();
}

void CloseJobsOn(int device)
{
    for (const eJobModeT mode : {JM_Measurement, JM_Data})
        if (JobManagementControllerC::GetDevice(mode) == BitOf(device))
            JobManagementControllerC::ResetDatabase(mode);
    if (AppSystemInfoC::Instance()->GetDTMJobDevice() == BitOf(device))
        DTMJobManagementControllerC::ResetDTMDatabase();
}

}  // namespace

bool FormatMemoryDevice(int device, bool quick)
{
    const GUI::HourGlasC hourGlass;
    CloseCoordinateSystems();
    CloseJobsOn(device);
    const bool isDone = CDT::FormatDeviceC().formatDevice(device, quick, false) == CPI::RC_OK;
    if (isDone) {
        ODM::DbDatabaseInfoC info;
        JobManagementControllerC::CreateDefaultJob(&info, BitOf(device));
        // The new job takes the place of the chosen jobs that were there.
        JobManagementConfigSetC::ReplaceJobsOn(BitOf(device), info.GetDatabaseName());
    }
    AppSystemInfoC::Instance()->ResetCurrentTransformationSet();
    for (const auto kind : {ODM::DbJobC::JK_Job, ODM::DbJobC::JK_Codelist})
        JobHelperC::ForceDatabaseInfoRefresh(BitOf(device), kind, true);
    return isDone;
}

FormatMemDevModelC::FormatMemDevModelC()
{
    SetDevice(CCF::SensorTypePropertiesC().hasExternalCFCard() ? MEM_CARD : MEM_INTERNAL);
}

// Page

FormatMemDevDlgC::FormatMemDevDlgC(FormatMemDevModelC* model) : m_spModel(model)
{
    SetCaptionTok(TOOLS_CAPTION_TOK);
    SetTitleTok(FORMAT_MEMORY_TITLE_TOK);
    SetHelpTok(FORMAT_HELP_TOK);
}

void FormatMemDevDlgC::OnInitDialog()
{
    const bool hasChoice =
        IsPresent(MEM_CARD) && IsPresent(MEM_INTERNAL) && !HasProperty(CPI::PROP_REDUCED_GNSS);
    auto* device = NewComboLine(hasChoice ? GUI::IC_ComboBox : GUI::IC_String, MEMORY_DEVICE_TOK, 1);
    AddCtrl(device);
    if (hasChoice) {
        m_poDevice = device->GetComboBoxInputCtrl();
        for (const int number : {MEM_CARD, MEM_INTERNAL})
            m_poDevice->AddItemTok(NameTokOfDevice(number), 0, static_cast<short>(number));
    } else if (IsPresent(MEM_CARD) || IsPresent(MEM_INTERNAL)) {
        // The only device stands in for the one that the user has chosen, and is not remembered.
        m_spModel->SetDevice(IsPresent(MEM_CARD) ? MEM_CARD : MEM_INTERNAL);
        device->GetStringInputCtrl()->SetString(NameOfDevice(m_spModel->GetDevice()));
    }
    if (!hasChoice)
        device->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);

    if (HasProperty(CPI::PROP_TWO_SENSOR_MODES) || HasProperty(CPI::PROP_REDUCED_GNSS))
        return;
    auto* method = NewComboLine(GUI::IC_ComboBox, FORMAT_METHOD_TOK, 2);
    AddCtrl(method);
    m_poMethod = method->GetComboBoxInputCtrl();
    m_poMethod->AddItemTok(FORMAT_QUICKLY_TOK, 0, FormatMemDevModelC::METHOD_QUICK);
    m_poMethod->AddItemTok(FORMAT_FULLY_TOK, 0, FormatMemDevModelC::METHOD_FULL);
}

void FormatMemDevDlgC::RefreshControls()
{
    if (m_poDevice)
        m_poDevice->SetSelectedId(static_cast<short>(m_spModel->GetDevice()));
    if (m_poMethod)
        m_poMethod->SetSelectedId(static_cast<short>(m_spModel->GetMethod()));
}

void FormatMemDevDlgC::UpdateData()
{
    if (m_poDevice && m_poDevice->GetSelectedId() != m_spModel->GetDevice()) {
        m_spModel->SetDevice(m_poDevice->GetSelectedId());
        m_spModel->Modified();
    }
    if (m_poMethod)
        m_spModel->SetMethod(m_poMethod->GetSelectedId());
}

// Controller

FormatMemDevControllerC::FormatMemDevControllerC() { SetModel(new FormatMemDevModelC); }

void FormatMemDevControllerC::OnInitController()
{
    CPI::ConfigSetArchiveC record(0, SET_FORMAT_MEMORY);
    unsigned short device = 0;
    if (ReadRecord(record, VERSION, device) && (device == MEM_CARD || device == MEM_INTERNAL))
        Model().SetDevice(device);
    SetFunctionKey(KEY_F1, CONT_TOK);
    if (CCF::SensorTypePropertiesC().isApplicationLoadingEnabled())
        SetFunctionKey(KEY_F4, FORMAT_APPLICATION_MEMORY_TOK);
    SetFunctionKey(KEY_F5, FORMAT_SYSTEM_MEMORY_TOK);
    AddDialog(0, new FormatMemDevDlgC(&Model()), true);
}

bool FormatMemDevControllerC::MayFormat() const
{
    const int device = Model().GetDevice();
    while (!IsInternalMemory(device) && !IsPresent(device))
        if (ShowMessage(MsgDefC(MSG_NO_MEMORY_DEVICE)) != MessageDialogC::MR_RETRY)
            return false;
    if (ShowMessage(MsgDefC(MSG_FORMAT_DEVICE, 0, NameOfDeviceInSentence(device))) != MessageDialogC::MR_YES)
        return false;
    // Asked before anything is closed: after a no, all is as it was.
    const bool isSlow = device == MEM_CARD && Model().GetMethod() == FormatMemDevModelC::METHOD_FULL &&
                        PathMapC::getCFCardSpace() > LARGE_CARD;
    return !isSlow || ShowMessage(MsgDefC(MSG_FORMAT_LARGE_CARD)) == MessageDialogC::MR_YES;
}

void FormatMemDevControllerC::OnF1Pressed()
{
    GetActiveDialog()->UpdateData();
    if (!MayFormat())
        return;
    const int device = Model().GetDevice();
    if (!FormatMemoryDevice(device, Model().GetMethod() == FormatMemDevModelC::METHOD_QUICK)) {
        ShowNotWritten(MsgDefC(MSG_FORMATTING_FAILED), device);
        return;
    }
    if (Model().IsModified()) {
        Model().Modified(false);
        CPI::ConfigSetArchiveC record(0, SET_FORMAT_MEMORY);
        UTL_CHECK(WriteRecord(record, VERSION, static_cast<unsigned short>(device)));
    }
    Tell(MEMORY_FORMATTED_TOK);
    Close(EC_KEY_CONT);
}

void FormatMemDevControllerC::FormatSystemDevice(int device, unsigned long question,
                                                 unsigned long secondQuestion)
{
    GetActiveDialog()->UpdateData();
    for (const unsigned long number : {question, secondQuestion})
        if (ShowMessage(MsgDefC(number)) != MessageDialogC::MR_YES)
            return;
    bool isDone = false;
    {
        const GUI::HourGlasC hourGlass;
        CloseCoordinateSystems();
        const bool isQuick = Model().GetMethod() == FormatMemDevModelC::METHOD_QUICK;
        isDone = CDT::FormatDeviceC().formatDevice(device, isQuick, false) == CPI::RC_OK;
        AppSystemInfoC::Instance()->ResetCurrentTransformationSet();
    }
    if (isDone)
        GetActiveDialog()->ShowMsgTok(MEMORY_FORMATTED_TOK);
    else
        ShowNotWritten(MsgDefC(MSG_FORMATTING_FAILED), device);
}

void FormatMemDevControllerC::OnF4Pressed()
{
    FormatSystemDevice(MEM_APPLICATION, MSG_FORMAT_APPLICATION_MEMORY, MSG_FORMAT_APPLICATION_MEMORY_SURE);
}

void FormatMemDevControllerC::OnF5Pressed()
{
    FormatSystemDevice(MEM_SYSTEM, MSG_FORMAT_SYSTEM_MEMORY, MSG_FORMAT_SYSTEM_MEMORY_SURE);
}

}  // namespace FWK
