#include "Status/FWK_ServiceCodes.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Survey/FWK_TestDataEngine.h"
#include "Tools/FWK_FileViewer.h"

#include "BSS_Hardware.h"
#include "CCF_Configurator.h"
#include "CCF_Devices.h"
#include "CMN_Accessor.h"
#include "CPI_Archive.h"
#include "GUI_Application.h"
#include "GUI_SubSystem.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

template <class Dialog>
void ShowDialog()
{
    auto* const application = new GUI::SingleDialogAppC;
    application->SetDialog(new Dialog);
    GUI::AppMgntC::SetActiveApp(application);
}

void ShowMemoryUsage()
{
    auto* const hardware = CMN::CommonSystemAccessorC::getCommonHWController();
    if (!hardware || hardware->getMemoryUsage() != CPI::RC_OK)
        return;
    auto viewer =
        std::make_unique<FileViewerApplicationC>(StringC(BSS::HAL::PathMapC::getCFCardPath()) + L"DBG",
                                                 L"memusage.dat", FileViewerApplicationC::MODE_FILE);
    if (viewer->GetResultState() == FileViewerApplicationC::STATE_READY)
        GUI::AppMgntC::SetActiveApp(viewer.release());
}

void ShowTestMenu()
{
    GUI::AppMgntC::CloseTop(EC_KEY_QUIT);
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_TEST_MENU);
}

template <bool enable>
void EnableDebugPort()
{
    if (auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator())
        configurator->enableApplDbgWriter(enable);
    Tell(enable ? L"Appl debug-writer port enabled." : L"Appl debug-writer port disabled.");
}

/** Switches invented positions on and, with the same code, off again: nobody is to go on measuring with
 * them. */
void ToggleTestData()
{
    const bool enable = !TestDataEngineC::IsEnabled();
    TestDataEngineC::Enable(enable);
    Tell(enable ? L"Test data enabled." : L"Test data disabled.");
}

template <unsigned long command>
void Run()
{
    CommandFactoryContainerC::Instance()->ExecuteCommand(command);
}

void RestartForDebugging()
{
    if (GUI::StopFirmwareI* const power = GUI::SubSystemC::GetStopFirmwareHandler()) {
        power->EnableDebugMode(true);
        power->Restart();
        power->EnableDebugMode(false);
    }
}

struct ServiceT {
    const wchar_t* code;
    void (*start)();
};
constexpr ServiceT SERVICES[] = {
    {L"2063", ShowDialog<FwDbgDlgC>},  {L"7426", ShowDialog<DbgDevices>},
    {L"5382", ShowMemoryUsage},        {L"9021", ShowDialog<DeviceDetectionSimC>},
    {L"6247", ShowTestMenu},           {L"3071", EnableDebugPort<true>},
    {L"3070", EnableDebugPort<false>}, {L"2951", Run<CMD_SERVICE_1>},
    {L"2950", Run<CMD_SERVICE_2>},     {L"5139", ToggleTestData},
    {L"2795", RestartForDebugging},
};
constexpr std::size_t CODE_LENGTH = 4;

const ServiceT* FindService(const StringC& typed)
{
    CPI::SystemArchiveC record(0, SYS_SERVICE_CODES);
    const bool hasOwnCodes = record.Load();
    for (const ServiceT& service : SERVICES) {
        StringC code(service.code);
        if (hasOwnCodes)
            record >> code;
        if (code == typed)
            return &service;
    }
    return nullptr;
}

}  // namespace

bool ServiceCodesC::OnKey(wchar_t key)
{
    // The digits of a pad have numbers of their own.
    constexpr wchar_t PAD = 630;
    if (key >= PAD && key < PAD + 10)
        key = L'0' + (key - PAD);
    if (key < L'0' || key > L'9')
        return true;
    m_sTyped += key;
    if (m_sTyped.size() > CODE_LENGTH)
        m_sTyped.erase(0, 1);
    const ServiceT* const service = m_sTyped.size() == CODE_LENGTH ? FindService(m_sTyped) : nullptr;
    if (service) {
        m_sTyped.clear();
        service->start();
    }
    return false;
}

// Developer page

FwDbgDlgC::FwDbgDlgC()
{
    SetCaptionTok(STATUS_CAPTION_TOK);
    SetColonPosLong(72);
    auto* const input = new GUI::ComboLineCtrlC(GUI::IC_String, 1);
    input->GetTextCtrl()->SetTextStr(L"Input");
    m_poInput = input->GetStringInputCtrl();
    m_poInput->SetCharsCountMax(27);
    AddCtrlFix(input);
    InsertEmptyLineHalfFix();
    m_poOutput = new GUI::TextBoxCtrlC(0, 0, 300, 100, 65535, L"Output");
    AddCtrlFix(m_poOutput);
    if (const auto* const developer = CMN::CommonSystemAccessorC::getDebugConfigurator())
        for (int key = KEY_F1; key < CMN::DBG::DbgConfiguratorC::KEYS; ++key)
            SetFunctionKey(static_cast<FncKeys>(key), {StringC(developer->getKeyLabel(key)), this});
}

bool FwDbgDlgC::handleFunctionKey(FncKeys key)
{
    const auto* const developer = CMN::CommonSystemAccessorC::getDebugConfigurator();
    if (key == KEY_SHIFT_F6 || !developer)
        return false;
    m_poOutput->SetTextStr(developer->command(key, m_poInput->GetString().ToNarrow()));
    return true;
}

DbgDevices::DbgDevices() : StatusPageC(MENU_STATUS_INTERFACES_TOK)
{
    constexpr unsigned int LAST_PORT = 10;
    CCF::PortDeviceConfigC devices;
    devices.get();
    for (unsigned int port = 1; port <= LAST_PORT; ++port) {
        const CCF::ITF::DeviceProxyPtrT device = devices.getDeviceOnPort(port);
        if (!device)
            continue;
        GUI::ComboLineCtrlC* const line = AddLine(MENU_STATUS_INTERFACES_TOK);
        line->GetTextCtrl()->SetTextStr(StringC().Format("Port %u", port));
        ShowText(line, device->getName());
    }
}

// Detection

DeviceDetectionSimC::DeviceDetectionSimC()
{
    SetCaptionTok(STATUS_CAPTION_TOK);
    const auto add = [this](const wchar_t* label, GUI::InputControlT kind) {
        auto* const line = new GUI::ComboLineCtrlC(kind);
        line->GetTextCtrl()->SetTextStr(label);
        AddCtrl(line);
        return line;
    };
    m_poPort = add(L"PortNo", GUI::IC_Integer)->GetIntegerInputCtrl();
    m_poPort->SetLong(0);
    m_poDevice = add(L"DeviceId", GUI::IC_Integer)->GetIntegerInputCtrl();
    m_poDevice->SetLong(1);
    m_poStatus = add(L"Status", GUI::IC_ComboBox)->GetComboBoxInputCtrl();
    m_poStatus->AddItemStr(L"Attach", 1);
    m_poStatus->AddItemStr(L"Detach", 0);
    m_poStatus->SetSelectedId(1);
    SetFunctionKey(KEY_F1, {StringC(L"START"), this});
}

void DeviceDetectionSimC::OnF1Pressed()
{
    if (auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator())
        configurator->getDeviceDetectionSubject()->notify(
            static_cast<unsigned short>((m_poPort->GetLong() & 0xFF) | (m_poDevice->GetLong() & 0xFF) << 8),
            static_cast<unsigned long>(m_poStatus->GetSelectedId()));
}

}  // namespace FWK
