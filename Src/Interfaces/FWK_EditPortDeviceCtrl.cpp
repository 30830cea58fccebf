/*
 * Lets the user assign a port and the device on it to one interface, in up to three lines of a
 * dialog: port, device and Bluetooth address. Port changes, SetDevice and RefreshDevices lead to
 * showChoice, which copies the selection into m_spDevices and then redraws the lines and keys.
 * Devices picked but not yet stored wait in m_mChosen by port. ActivateSelectedPort hands the
 * result to a port check and writes the bridge address afterwards. The interface id and the F4
 * switch must be set before the lines join a dialog.
 */
#include "Interfaces/FWK_EditPortDeviceCtrl.h"

#include "PortOffers.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Interfaces/FWK_BluetoothCtrl.h"
#include "Interfaces/FWK_PortCheck.h"
#include "Settings/FWK_DeviceOnPort.h"
#include "Settings/FWK_NewComboLine.h"

#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "Tokens/Interfaces.h"
#include "UTL_Log.h"

namespace FWK {

using CCF::ITF::DeviceProxyPtrT;
using CCF::ITF::NO_PORT;
using CCF::ITF::PortListElementC;
using CCF::ITF::RS232ProxyC;
using GUI::BaseCtrlC;

namespace {

/** A part of the name of each GNSS antenna that goes with a total station. */
constexpr const char* HALO_ANTENNA = "Falcon";

GUI::ComboLineCtrlC* PortLine(GUI::InputControlT kind, unsigned short label, BaseCtrlC::CtrlStateT state)
{
    auto* const line = NewComboLine(kind, label);
    line->SetCtrlState(state);
    line->SetEmptyAllowed(true);
    return line;
}

}  // namespace

bool EditPortDeviceCtrlC::HasPortFor(InterfaceT interface)
{
    // The | binds tighter than the ?:, so Halo asks for its own kind of port alone and the others
    // for ordinary and network ports together.
    return !OfferedPorts(interface == IFC_HALO ? PORTS_HALO : PORTS_ORDINARY | PORTS_NETWORK, interface)
                .empty();
}

EditPortDeviceCtrlC::EditPortDeviceCtrlC()
    : m_poPort(PortLine(GUI::IC_ComboBox, P_PORT_TOK, BaseCtrlC::CS_ReadWrite)),
      m_poDevice(PortLine(GUI::IC_String, P_DEVICE_TOK, BaseCtrlC::CS_FocusUnable)),
      m_poAddress(PortLine(GUI::IC_String, BLUETOOTH_ADDRESS_TOK, BaseCtrlC::CS_Disabled)),
      m_spDevices(new DevicesModelC), m_oPortObserver(this, &EditPortDeviceCtrlC::OnPortChanged),
      m_oDevicesObserver(this, &EditPortDeviceCtrlC::OnDeviceMgntClosed)
{
    m_spDevices->SetPort(1);
    m_oPortObserver.Attach(m_poPort->GetSubject());
}

EditPortDeviceCtrlC::~EditPortDeviceCtrlC()
{
    if (m_unInterface == IFC_HALO)
        CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_HALO_PORT_LEFT);
    // The dialog owns the lines that were added to it, so they are deleted here only when there is
    // no dialog.
    if (!m_poDialog) {
        delete m_poPort;
        delete m_poDevice;
    }
    // The address line joins the dialog only with m_bF4. With a dialog but without F4 it still
    // belongs to this object, while the other two are left to the dialog.
    if (!m_poDialog || !m_bF4)
        delete m_poAddress;
}

void EditPortDeviceCtrlC::EnableF4OnParent(DevicesModelC::DMC_DeviceMgntConfig purpose, bool enable)
{
    m_spDevices->SetMgntConfig(purpose);
    // add, RemoveFromDialog and the destructor read this flag to tell whether the dialog has the
    // address line, so it must not change while the lines are in a dialog.
    m_bF4 = enable;
}

void EditPortDeviceCtrlC::EnableF5OnParent(DevicesModelC::DMC_DeviceMgntConfig purpose, bool enable)
{
    m_spDevices->SetMgntConfig(purpose);
    m_bF5 = enable;
}

void EditPortDeviceCtrlC::SetInterfaceConfigID(unsigned long id)
{
    // The port list is not refilled here. SetPortType reads the id when it asks for the offered
    // ports, so the id has to be set first.
    m_unInterface = static_cast<unsigned short>(id);
}

void EditPortDeviceCtrlC::SetPortType(unsigned long kinds)
{
    m_ulKinds = kinds;
    GUI::ComboBoxCtrlC* const box = m_poPort->GetComboBoxInputCtrl();
    box->SetEmpty();
    // The port number doubles as the item id, which lets SetPort and GetPort work on ids without a
    // table.
    for (const PortListElementC& port : OfferedPorts(kinds, m_unInterface))
        box->AddItemStr(DevicesModelC::GetPortName(port.port), port.port);
    RefreshDevices();
}

void EditPortDeviceCtrlC::RefreshDevices()
{
    // Drops the devices picked but not stored, so chosenOn falls back to the stored ones when
    // SetPort redraws the lines.
    m_mChosen.clear();
    SetPort(m_spDevices->GetPort());
}

void EditPortDeviceCtrlC::SetPort(unsigned int port)
{
    GUI::ComboBoxCtrlC* const box = m_poPort->GetComboBoxInputCtrl();
    if (!box->SetSelectedId(static_cast<short>(port)))
        box->SetSelectedIndex(0);
    showChoice();
}

unsigned int EditPortDeviceCtrlC::GetPort() const
{
    const short selected = m_poPort->GetComboBoxInputCtrl()->GetSelectedId();
    // A negative id means that nothing is selected; cast as it is, it would become a huge port
    // number.
    return selected < 0 ? NO_PORT : static_cast<unsigned int>(selected);
}

DevicesModelC::PT_PortType EditPortDeviceCtrlC::GetPortType(unsigned int port) const
{
    const PortListElementC* const found = DevicesModelC::FindPort(port);
    if (!found)
        return DevicesModelC::PT_NoPort;
    if (found->kind == PortListElementC::NETWORK)
        return DevicesModelC::PT_OtherPort;
    return chosenOn(port) ? DevicesModelC::PT_DevicePort : DevicesModelC::PT_FreePort;
}

DeviceProxyPtrT EditPortDeviceCtrlC::GetDevice() const
{
    return GetPortType(GetPort()) == DevicesModelC::PT_DevicePort ? m_spDevices->GetDevice()
                                                                  : DeviceProxyPtrT();
}

DeviceProxyPtrT EditPortDeviceCtrlC::chosenOn(unsigned int port) const
{
    // An entry wins even if its pointer is null, since null records the choice of no device. Only
    // a port without an entry is looked up in the configuration.
    const auto chosen = m_mChosen.find(port);
    return chosen != m_mChosen.end() ? chosen->second : GetDevice(port);
}

CCF::ConfigSetProxyPtrT EditPortDeviceCtrlC::configSet() const
{
    const ConfigModelC* const page = GetConfigModel();
    return page ? page->GetConfigSetProxy() : CCF::ConfigSetProxyPtrT();
}

DeviceProxyPtrT EditPortDeviceCtrlC::GetDevice(unsigned int port) const
{
    return DeviceOn(port, configSet());
}

StringC EditPortDeviceCtrlC::GetDeviceName(unsigned int port) const
{
    const DeviceProxyPtrT device = GetDevice(port);
    return device ? device->getName() : StringC();
}

void EditPortDeviceCtrlC::SetDevice(const DeviceProxyPtrT& device)
{
    m_mChosen[GetPort()] = device;
    showChoice();
}

void EditPortDeviceCtrlC::SetBtAddress(const StringC& address)
{
    m_poAddress->GetStringInputCtrl()->SetString(address.Left(RS232ProxyC::BRIDGE_ADDRESS_LENGTH));
}

void EditPortDeviceCtrlC::SetEmpty()
{
    m_poDevice->GetStringInputCtrl()->SetEmpty();
    m_poAddress->GetStringInputCtrl()->SetEmpty();
}

// The lines

void EditPortDeviceCtrlC::add(GUI::StandardDialogC* dialog, AddT addLine)
{
    if (m_poDialog)
        return;
    m_poDialog = dialog;
    // Must be read before SetPortType below, which runs updateKeys and may replace F4. updateKeys
    // and RemoveFromDialog put this key back.
    m_oPageF4 = dialog->GetFunctionKey(KEY_F4);
    (dialog->*addLine)(m_poPort);
    (dialog->*addLine)(m_poDevice);
    if (m_bF4)
        (dialog->*addLine)(m_poAddress);
    SetPortType(m_ulKinds);
}

void EditPortDeviceCtrlC::RemoveFromDialog()
{
    if (!m_poDialog)
        return;
    m_poDialog->RemoveCtrl(m_poPort);
    m_poDialog->RemoveCtrl(m_poDevice);
    if (m_bF4) {
        m_poDialog->RemoveCtrl(m_poAddress);
        m_poDialog->SetFunctionKey(KEY_F4, m_oPageF4);
    }
    if (m_bF5)
        m_poDialog->SetFunctionKey(KEY_F5, FKDef());
    // From here on the destructor deletes the lines itself, and add accepts a dialog again.
    m_poDialog = nullptr;
}

bool EditPortDeviceCtrlC::SetCtrlState(BaseCtrlC::CtrlStateT state)
{
    m_poPort->SetCtrlState(state);
    // The device is shown but not typed: min caps the state at CS_FocusUnable and lets lower
    // states through, which relies on the order of the enumerators.
    m_poDevice->SetCtrlState(std::min(state, BaseCtrlC::CS_FocusUnable));
    showAddress();
    updateKeys();
    return m_poDialog;
}

bool EditPortDeviceCtrlC::isBridge() const
{
    const PortListElementC* const port = DevicesModelC::FindPort(GetPort());
    return port && port->role == PortListElementC::BLUETOOTH_BRIDGE;
}

bool EditPortDeviceCtrlC::canSearch() const
{
    return m_bF4 && isBridge() && GetDevice() && GetCtrlState() == BaseCtrlC::CS_ReadWrite;
}

bool EditPortDeviceCtrlC::canChooseDevice() const
{
    const auto type = GetPortType(GetPort());
    return m_bF5 && GetCtrlState() == BaseCtrlC::CS_ReadWrite &&
           (type == DevicesModelC::PT_DevicePort || type == DevicesModelC::PT_FreePort);
}

// Brings first the model and then the lines into step with the selected port. showAddress and
// updateKeys come last because canSearch asks GetDevice, which reads the model set here.
void EditPortDeviceCtrlC::showChoice()
{
    const unsigned int port = GetPort();
    const bool network = GetPortType(port) == DevicesModelC::PT_OtherPort;
    const DeviceProxyPtrT device = chosenOn(port);
    m_spDevices->SetConfigSetProxy(configSet());
    m_spDevices->SetPort(port);
    m_spDevices->SetDevice(network ? DeviceProxyPtrT() : device);
    // Clears what the previous port left, because the address is written again only for a serial
    // device on a bridge.
    SetEmpty();
    if (network) {
        m_poDevice->GetStringInputCtrl()->SetString(StringC(0, NETWORK_TOK));
    } else if (port != NO_PORT) {
        m_poDevice->GetStringInputCtrl()->SetString(
            device ? device->getName() : DevicesModelC::GetDeviceTypeAsString(nullptr, port));
    }
    if (const auto* serial = dynamic_cast<RS232ProxyC*>(device.ptr()); serial && isBridge())
        SetBtAddress(serial->getRemoteBridgeAddr());
    showAddress();
    updateKeys();
}

void EditPortDeviceCtrlC::showAddress()
{
    m_poAddress->SetCtrlState(canSearch() ? BaseCtrlC::CS_FocusUnable : BaseCtrlC::CS_Disabled);
    m_poAddress->SetInvisible(m_bHide && !canSearch());
}

void EditPortDeviceCtrlC::updateKeys()
{
    if (!m_poDialog)
        return;
    if (m_bF5)
        m_poDialog->SetFunctionKey(KEY_F5, FKDef(DEVICE_KEY_TOK, this, canChooseDevice()));
    // With m_bHide, F4 goes back to the page while no search is possible. Without it the search
    // key stays, and canSearch decides its state.
    if (m_bF4) {
        m_poDialog->SetFunctionKey(
            KEY_F4, m_bHide && !canSearch() ? m_oPageF4 : FKDef(SEARCH_KEY_TOK, this, canSearch()));
    }
}

void EditPortDeviceCtrlC::OnPortChanged(unsigned short code, unsigned long)
{
    if (code == BaseCtrlC::NTF_SELECTION_CHANGED)
        showChoice();
}

// Choosing a device

void EditPortDeviceCtrlC::OnF4Pressed()
{
    if (m_unInterface == IFC_HALO)
        CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_HALO_PORT_SEARCHED);
    BluetoothDevicesT found;
    {
        // Lives only in this block, so the hourglass ends before a message or the pick list
        // appears.
        const GUI::HourGlasC hourGlass;
        const auto* const ports = CMN::CommonSystemAccessorC::getCommonConfigurator()->getInterfController();
        if (const auto* port = ports ? ports->getPortInfo(GetPort()) : nullptr)
            port->searchBluetoothDevices(found);
    }
    const bool halo = m_spDevices->GetMgntConfig() == DevicesModelC::DMC_Halo;
    if (halo)
        std::erase_if(found, [](const auto& device) { return !std::strstr(device.name, HALO_ANTENNA); });
    if (found.empty()) {
        Tell(halo ? NO_HALO_ANTENNA_TOK : NO_BLUETOOTH_DEVICE_TOK);
        return;
    }
    // The picked address only goes into the line; ActivateSelectedPort writes it to the device.
    PickBluetoothDevice(found, m_poAddress->GetStringInputCtrl()->GetString(), *this,
                        [this](const auto& device) { SetBtAddress(device.address); });
}

void EditPortDeviceCtrlC::OnF5Pressed()
{
    GUI::ControllerC* const page = ControllerFactoryContainerC::Instance()->CreateController(CTL_DEVICES);
    if (!page || !UTL_CHECK(page->SetModel(m_spDevices.get())))
        return;
    auto* const application = new GUI::SingleControllerAppC;
    application->SetController(page);
    // Attached before the application becomes active, so that its end is not missed. The page
    // works on m_spDevices itself, which is where OnDeviceMgntClosed finds the chosen device.
    m_oDevicesObserver.Attach(application->GetOnApplicationClosedSubject());
    GUI::AppMgntC::SetActiveApp(application);
}

void EditPortDeviceCtrlC::OnDeviceMgntClosed(unsigned short, unsigned long code)
{
    const DeviceProxyPtrT before = chosenOn(GetPort());
    const StringC address = m_poAddress->GetStringInputCtrl()->GetString();
    if (code == EC_KEY_CONT)
        m_mChosen[GetPort()] = m_spDevices->GetDevice();
    // The user may have deleted chosen devices in the list.
    std::erase_if(m_mChosen,
                  [](const auto& chosen) { return chosen.second && chosen.second->refresh() != RC_OK; });
    // An erased entry makes chosenOn return the stored device again, while an entry of null stays.
    // The listeners run within this call, before the address is put back.
    GetSubject()->NotifySync(BaseCtrlC::NTF_SELECTION_CHANGED);
    // The line shows the stored address again. An address that a search has just found is not stored yet: it
    // comes back.
    if (before && before->isSameDevice(chosenOn(GetPort()).ptr()))
        SetBtAddress(address);
}

/** Tells the user that the network port has no host yet. The page may close all the same, because the host is
 * chosen on another page. */
void EditPortDeviceCtrlC::tellMissingHost() const
{
    // The index is unsigned, so a port below NET_PORT_1 wraps to a huge value and fails the size
    // test. NET_PORT_1 itself gives index 0 and is called 1 in the message.
    const unsigned int net = GetPort() - CCF::ITF::NET_PORT_1;
    CCF::NetConfigC network;
    network.get();
    if (net < std::size(network.ports) && network.ports[net].mode == CCF::NetPortConfigT::MODE_CLIENT &&
        network.ports[net].hostName.IsEmpty())
        Tell(StringC().Format(StringC(0, NO_HOST_TOK), int(net + 1)));
}

bool EditPortDeviceCtrlC::ActivateSelectedPort()
{
    const auto check = CreatePortCheck();
    if (!check)
        return false;
    check->SetPort(GetPort());
    check->SetCommonConfigSetProxy(configSet());
    check->SetInterfaceConfigID(m_unInterface);
    check->SetInterfaceConfig(m_spDevices->GetMgntConfig());
    check->SetVisitorDevice(m_spDevices->GetDevice());
    // Reading the request also clears it, so a later call does not repeat the removal, even if
    // Apply fails.
    const bool removes = std::exchange(m_bRemove, false);
    if (removes)
        check->RemoveDevice();
    if (!check->Apply())
        return false;
    tellMissingHost();
    if (!removes && m_spDevices->GetPortType(GetPort()) == DevicesModelC::PT_FreePort)
        Tell(StringC().Format(StringC(0, NO_DEVICE_ON_PORT_TOK), DevicesModelC::GetPortName(GetPort())));
    auto* const serial = dynamic_cast<RS232ProxyC*>(m_spDevices->GetDevice().ptr());
    const StringC address = m_poAddress->GetStringInputCtrl()->GetString();
    // True also when there is no serial device or no address to write. activateChanges runs only
    // after the address was accepted.
    return !serial || address.IsEmpty() ||
           (serial->setRemoteBridgeAddr(address) == RC_OK && serial->activateChanges() == RC_OK);
}

}  // namespace FWK
