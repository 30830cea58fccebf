#include "Status/FWK_StatusInterfaces.h"

#include "Status/FWK_StatusASCIIInput.h"
#include "Status/FWK_StatusDevices.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Interfaces/FWK_BluetoothCtrl.h"
#include "Interfaces/FWK_DeviceManagement.h"
#include "Settings/FWK_DeviceOnPort.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "GUI_TableDialog.h"
#include "Tokens/Status.h"

namespace FWK {

namespace {

constexpr long CTL_DEVICE = 0;
enum ColumnT { COL_PORT, COL_DEVICE, COL_TYPE };

const ControllerCommandFactoryC<StatusBluetoothControllerC, CMD_STATUS_BLUETOOTH, 1, BLUETOOTH_LIST_TOK,
                                MENU_STATUS_BLUETOOTH_TOK>
    s_bluetooth;
const ControllerCommandFactoryC<StatusInterfacesControllerC, CMD_STATUS_INTERFACES, 1,
                                STATUS_INTERFACES_LIST_TOK, MENU_STATUS_INTERFACES_TOK>
    s_interfaces;

/** The second brand sells this radio under a name of its own. */
StringC NameOf(const CCF::ITF::DeviceProxyC& device)
{
    const StringC name = device.getName();
    return CPI::HasProperty(CPI::PROP_SECOND_BRAND) && name == L"Satelline 3AS" ? L"Fulmar" : name;
}

}  // namespace

// Bluetooth

StatusBluetoothDlgC::StatusBluetoothDlgC()
    : StatusPageC(BLUETOOTH_TITLE_TOK), m_oObserver(this, &StatusBluetoothDlgC::OnStatusChange)
{
    SetHelpTok(BLUETOOTH_HELP_TOK);
    constexpr std::size_t SHOWN = 3;
    std::vector<unsigned long> ports;
    BluetoothCtrlC::GetBluetoothPorts(&ports);
    ports.resize(std::min(ports.size(), SHOWN));
    for (const unsigned long number : ports) {
        const auto port = static_cast<unsigned int>(number);
        m_vPorts.push_back({static_cast<int>(port),
                            {AddLine(P_PORT_TOK), AddLine(P_DEVICE_TOK), AddLine(P_ID_ADDRESS_TOK)}});
        const auto& lines = m_vPorts.back().lines;
        const CCF::ITF::DeviceProxyPtrT device = DeviceOn(port);
        ShowText(lines[0], DevicesModelC::GetPortName(port));
        if (device)
            ShowText(lines[1], NameOf(*device));
        if (const auto* const serial = dynamic_cast<const CCF::ITF::RS232ProxyC*>(device.ptr()))
            ShowText(lines[2], serial->getRemoteBridgeAddr());
        InsertEmptyLineHalf();
    }
    if (auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator())
        m_oObserver.AttachHandle(configurator->getInterfController()->getPhoneStatusSubject());
}

void StatusBluetoothDlgC::RefreshControls()
{
    for (const PortT& each : m_vPorts) {
        const bool isConnected = BluetoothCtrlC::IsConnected(each.port);
        for (GUI::ComboLineCtrlC* line : each.lines)
            line->SetCtrlState(isConnected ? GUI::BaseCtrlC::CS_FocusUnable : GUI::BaseCtrlC::CS_Disabled);
    }
}

// All ports

StatusInterfacesControllerC::StatusInterfacesControllerC()
    : m_oList(this, &StatusInterfacesControllerC::OnListEvent)
{
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_F3, STATUS_KEY_TOK);
}

void StatusInterfacesControllerC::OnInitController()
{
    m_poPorts = new GUI::ListMultiColCtrlC;
    m_poPorts->AddColTok(P_PORT_TOK, 0, COL_PORT);
    m_poPorts->AddColTok(P_DEVICE_TOK, 0, COL_DEVICE);
    m_poPorts->AddColTok(T_DEV_MGNT_TYPE_TOK, 0, COL_TYPE);
    GUI::ListConfigColsC columns;
    for (const int column : {COL_PORT, COL_DEVICE, COL_TYPE})
        columns.AddCol(GUI::ListConfigColsC::CW_AUTO, GUI::ListConfigColsC::AL_LEFT, column);
    m_poPorts->AddColConfig(columns, true);
    m_poPorts->SetConfig(0);
    for (const CCF::ITF::PortListElementC& port : DevicesModelC::GetPortList()) {
        const bool isNetwork = port.kind == CCF::ITF::PortListElementC::NETWORK;
        const CCF::ITF::DeviceProxyPtrT device = DeviceOn(port.port);
        if (!device && !isNetwork)
            continue;
        m_poPorts->AddRow(port.port);
        m_poPorts->SetCellStr(COL_PORT, port.port, DevicesModelC::GetPortName(port.port));
        if (device) {
            m_poPorts->SetCellStr(COL_DEVICE, port.port, device->getName());
            m_poPorts->SetCellStr(COL_TYPE, port.port, DevicesModelC::GetDeviceTypeAsString(device.ptr()));
        }
    }
    m_oList.Attach(m_poPorts->GetSubject());
    auto* const page = new GUI::TableDialogC;
    page->SetCaptionTok(STATUS_CAPTION_TOK);
    page->SetTitleTok(MENU_STATUS_INTERFACES_TOK);
    page->SetHelpTok(INTERFACES_STATUS_HELP_TOK);
    page->AddTable(m_poPorts);
    AddDialog(0, page, true);
    ShowKeys();
}

void StatusInterfacesControllerC::ShowKeys()
{
    CCF::AsciiInputConfigC input;
    input.get();
    if (input.useDevice && input.port == m_poPorts->GetSelectedId())
        SetFunctionKey(KEY_F4, ASCII_INPUT_KEY_TOK);
    else
        HideFunctionKey(KEY_F4);
}

void StatusInterfacesControllerC::OnListEvent(unsigned short event, unsigned long)
{
    if (event == GUI::BaseCtrlC::NTF_ROW_ACCEPTED)
        OnF3Pressed();
    else if (event == GUI::BaseCtrlC::NTF_ROW_MOVED)
        ShowKeys();
}

void StatusInterfacesControllerC::OnF3Pressed()
{
    if (m_poPorts->GetSelectedId() == GUI::ListMultiColCtrlC::NOTHING_SELECTED)
        return;
    if (GUI::DialogC* const page = NewDeviceStatusPage(m_poPorts->GetSelectedId()))
        AddController(CTL_DEVICE, new StatusPageControllerC(page), true);
}

void StatusInterfacesControllerC::OnF4Pressed()
{
    if (!GetFunctionKey(KEY_F4).IsEmpty())
        AddController(CTL_DEVICE, new StatusASCIIInputControllerC, true);
}

void StatusInterfacesControllerC::OnActiveControllerClosed(long id, long) { DestroyController(id); }

}  // namespace FWK
