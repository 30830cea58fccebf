/*
 * Finds Bluetooth partners for the devices on the ports, keeps their addresses and watches the
 * links. Both kinds of search line gather the devices found and may pass them to
 * PickBluetoothDevice, which shows a list page and calls back with the row taken. The chosen
 * address stays in its input line until Store or Activate writes it to the serial device. Apart
 * from that, one shared object holds a status for each port, notifies observers of changes and, on
 * some instruments, counts down by timer to a warning about a missing link.
 */
#include "Interfaces/FWK_BluetoothCtrl.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_ListPage.h"
#include "Framework/FWK_ListView.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Interfaces/FWK_DeviceManagement.h"
#include "Settings/FWK_DeviceOnPort.h"
#include "Settings/FWK_NewComboLine.h"

#include "CCF_Configurator.h"
#include "CCF_Gateways.h"
#include "CCF_Radios.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "Tokens/Interfaces.h"

#include <algorithm>
#include <cstring>

namespace FWK {

using BSS::HAL::DevNameAddressPairT;
using CCF::ITF::DeviceProxyPtrT;
using CCF::ITF::RS232ProxyC;
using GUI::BaseCtrlC;

namespace {

// Lives for the whole run of the program and so keeps the page registered under its number.
const ControllerFactoryC<BluetoothDevicesControllerC, CTL_BLUETOOTH_DEVICES> s_controller;

/** These instruments bind Bluetooth devices themselves: the user need not see how. */
bool HidesBluetooth()
{
    return CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES) ||
           CPI::HasProperty(CPI::PROP_SECOND_BRAND_FULL_MENUS);
}

GUI::ComboLineCtrlC* TextLine(unsigned short label, BaseCtrlC::CtrlStateT state)
{
    auto* const line = NewComboLine(GUI::IC_String, label);
    line->SetCtrlState(state);
    line->SetEmptyAllowed(true);
    return line;
}

void ShowAboutPort(unsigned short token, int port)
{
    Tell(StringC().Format(StringC(0, token), DevicesModelC::GetPortShortName(port)));
}

}  // namespace

// The devices found

BluetoothDevicesControllerC::BluetoothDevicesControllerC() : m_poList(new GUI::ListMultiColCtrlC)
{
    // AddBluetoothDevices fills the cells with plain 0 and 1, so these numbers must stay in step
    // with it.
    enum { COL_NAME, COL_ADDRESS };
    m_poList->AddColTok(NAME_TOK, 0, COL_NAME);
    m_poList->AddColTok(P_ID_ADDRESS_TOK, 0, COL_ADDRESS);
    AddView(*m_poList, {{ListColsT::CW_AUTO, ListColsT::AL_LEFT, COL_NAME},
                        {ListColsT::CW_16, ListColsT::AL_RIGHT, COL_ADDRESS}});
    m_poList->SetConfig(0);
    auto* const page = new ListPageC(*this, m_poList);
    page->SetCaptionTok(CONFIG_CAPTION_TOK);
    page->SetTitleTok(BLUETOOTH_FOUND_TITLE_TOK);
    page->SetHelpTok(BLUETOOTH_DEVICES_HELP_TOK);
    AddDialog(0, page, true);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void BluetoothDevicesControllerC::AddBluetoothDevices(const BluetoothDevicesT& found)
{
    // The row id is the place in the list of devices. PickBluetoothDevice relies on this when it
    // uses the row taken as an index, so the rows must not be numbered otherwise.
    for (std::size_t place = 0; place < found.size(); ++place) {
        const auto row = static_cast<unsigned short>(place);
        m_poList->AddRow(row);
        m_poList->SetCellStr(0, row, found[place].name);
        m_poList->SetCellStr(1, row, found[place].address);
    }
}

void BluetoothDevicesControllerC::SetSelectedId(unsigned short row) { m_poList->SetSelectedId(row); }

void BluetoothDevicesControllerC::OnF1Pressed()
{
    // With nothing selected, as in an empty table, the key does nothing and the page stays open.
    const unsigned short row = m_poList->GetSelectedId();
    if (row == GUI::ListMultiColCtrlC::NOTHING_SELECTED)
        return;
    if (m_fTaken)
        m_fTaken(row);
    Close(EC_KEY_CONT);
}

// Opens the list with the row of the current address selected, or the first row when no device has
// that address: a match in third place selects row 2. The device taken is handed to the callback,
// and nothing is called when the user quits.
void PickBluetoothDevice(const BluetoothDevicesT& found, const StringC& address, const OBS::CommandC& owner,
                         const std::function<void(const DevNameAddressPairT&)>& taken)
{
    auto* const page = new BluetoothDevicesControllerC;
    page->AddBluetoothDevices(found);
    const auto same =
        std::ranges::find_if(found, [&](const DevNameAddressPairT& one) { return address == one.address; });
    page->SetSelectedId(same == found.end() ? 0 : static_cast<unsigned short>(same - found.begin()));
    // The list and the callback are captured by value, because the caller's list is a local
    // variable. The callback usually holds a pointer to its owner, so it is skipped once the
    // owner's life has expired.
    page->OnTaken([found, taken, life = owner.GetLife()](std::size_t place) {
        if (!life.expired())
            taken(found[place]);
    });
    page->Run();
}

// The lines of a device page

BluetoothCtrlC::BluetoothCtrlC(GUI::StandardDialogC* dialog)
    : m_poDialog(dialog), m_poBluetooth(TextLine(P_BLUETOOTH_TOK, BaseCtrlC::CS_FocusUnable)),
      m_poAddress(TextLine(P_ID_ADDRESS_TOK, BaseCtrlC::CS_ReadWrite)),
      m_oDetection(this, &BluetoothCtrlC::OnDeviceDetectionChanged)
{
    m_poAddress->GetStringInputCtrl()->SetCharsCountMax(RS232ProxyC::BRIDGE_ADDRESS_LENGTH);
    m_poBluetooth->SetInvisible(HidesBluetooth());
    dialog->AddCtrl(m_poBluetooth);
    dialog->AddCtrl(m_poAddress);
    if (auto* configurator = CMN::CommonSystemAccessorC::getCommonConfigurator())
        m_oDetection.AttachHandle(configurator->getDeviceDetectionSubject());
}

// Null is allowed: the address line then keeps its old text, but show() hides it and takes F4
// away.
void BluetoothCtrlC::SetProxy(const BSS::UTI::SmartPtrC<RS232ProxyC>& device)
{
    m_spDevice = device;
    if (m_spDevice)
        m_poAddress->GetStringInputCtrl()->SetString(m_spDevice->getRemoteBridgeAddr());
    show();
}

void BluetoothCtrlC::SetCtrlState(BaseCtrlC::CtrlStateT state)
{
    // Kept because show() and Store() both decide by it, and show() runs again whenever the device
    // changes.
    m_eState = state;
    show();
}

void BluetoothCtrlC::show()
{
    // The device is tested first, since the port number is read from it. Without a device, on an
    // instrument that hides Bluetooth, or on a port without it, the page says no and the address
    // disappears.
    const bool bluetooth = m_spDevice && !HidesBluetooth() && IsBluetoothDetected(m_spDevice->getPortNum());
    const bool editable = bluetooth && m_eState == BaseCtrlC::CS_ReadWrite;
    m_poBluetooth->GetStringInputCtrl()->SetString(StringC(0, bluetooth ? YES_CHOICE_TOK : NO_CHOICE_TOK));
    m_poAddress->SetInvisible(!bluetooth);
    m_poAddress->SetCtrlState(m_eState);
    // F4 is offered only with a device present and the line writable. OnF4Pressed depends on that,
    // as it uses the device without testing it.
    m_poDialog->SetFunctionKey(KEY_F4, editable ? FKDef(SEARCH_KEY_TOK, this) : FKDef());
}

// Answers true also when there is nothing to store, that is, when the address is hidden or not
// writable. False means that the device refused the address; the message is then shown and the
// focus is back on the line, so the page should stay open.
bool BluetoothCtrlC::Store()
{
    const bool editable = !m_poAddress->IsInvisible() && m_eState == BaseCtrlC::CS_ReadWrite;
    // The test for editable must come first: a missing device hides the address, and so the
    // pointer is not used.
    if (!editable || m_spDevice->setRemoteBridgeAddr(m_poAddress->GetStringInputCtrl()->GetString()) == RC_OK)
        return true;
    m_poDialog->ShowMsgTok(NO_BLUETOOTH_ADDRESS_TOK);
    m_poAddress->SetFocus();
    return false;
}

void BluetoothCtrlC::OnF4Pressed()
{
    BluetoothDevicesT found;
    bool isSearched = false;
    {
        // The block ends the hourglass before a message or the list page appears.
        const GUI::HourGlasC hourGlass;
        isSearched = m_spDevice->searchBluetoothDevices(found) == RC_OK;
    }
    if (!isSearched || found.empty()) {
        // A search that failed and a search that found nobody have different messages.
        m_poDialog->ShowMsgTok(isSearched ? NO_BLUETOOTH_DEVICE_TOK : BLUETOOTH_SEARCH_FAILED_TOK);
        return;
    }
    PickBluetoothDevice(
        found, m_poAddress->GetStringInputCtrl()->GetString(), *this,
        [this](const auto& device) { m_poAddress->GetStringInputCtrl()->SetString(device.address); });
}

bool BluetoothCtrlC::IsBluetoothDetected(unsigned int port) { return DevicesModelC::IsBluetoothPort(port); }

// Adds to the vector without clearing it, so earlier entries of the caller remain.
void BluetoothCtrlC::GetBluetoothPorts(std::vector<unsigned long>* ports)
{
    for (const auto& port : DevicesModelC::GetPortList())
        if (IsBluetoothDetected(port.port))
            ports->push_back(port.port);
}

bool BluetoothCtrlC::IsConnected(unsigned int port)
{
    return BluetoothConnectionStateC::Instance()->GetBluetoothState(static_cast<int>(port));
}

// The links

namespace {

std::unique_ptr<BluetoothConnectionStateC> s_upLinks;

}  // namespace

// Created at the first call. After Cleanup the next call makes a new object without any statuses,
// so a pointer from before must not be kept.
BluetoothConnectionStateC* BluetoothConnectionStateC::Instance()
{
    if (!s_upLinks)
        s_upLinks.reset(new BluetoothConnectionStateC);
    return s_upLinks.get();
}

void BluetoothConnectionStateC::Cleanup() { s_upLinks.reset(); }

BluetoothConnectionStateC::BluetoothConnectionStateC()
    : m_oTimerObserver(this, &BluetoothConnectionStateC::OnWarningDelayTimer)
{
    constexpr unsigned long TEN_SECONDS = 10'000 / GUI::lMS_PER_TICK;
    // The countdown runs only on GNSS instruments that hide Bluetooth. Elsewhere statuses are kept
    // and notified, but a pending port does not move on towards a warning.
    if (HidesBluetooth() && IsGnss()) {
        m_oTimerObserver.Attach(m_oTimer.GetSubject());
        m_oTimer.SetTimer(TEN_SECONDS, TEN_SECONDS);
    }
}

unsigned short BluetoothConnectionStateC::GetBluetoothStatus(int port) const
{
    // Uses find, as the index operator would enter an unknown port into the map; such a port
    // simply counts as DOWN.
    const auto found = m_mPorts.find(port);
    return found == m_mPorts.end() ? static_cast<unsigned short>(DOWN) : found->second;
}

bool BluetoothConnectionStateC::IsBluetoothEnabled() const
{
    return std::ranges::any_of(m_mPorts, [](const auto& port) { return port.second == CONNECTED; });
}

void BluetoothConnectionStateC::setStatus(int port, unsigned short status)
{
    m_mPorts[port] = status;
    // Port and status travel in one number, the port above the lower 16 bits: port 2 with status 1
    // gives 2 * 65536 + 1 = 131073. Observers have to take it apart in the same way.
    m_oSubject.Notify(1, static_cast<unsigned long>(port) << 16 | status);
}

void BluetoothConnectionStateC::AddBluetoothPort(int port)
{
    // Asked before setStatus overwrites the old status, so a repeated report of the same link
    // gives no second message, though observers are notified again.
    if (!GetBluetoothState(port))
        ShowAboutPort(PORT_CONNECTED_TOK, port);
    setStatus(port, CONNECTED);
}

void BluetoothConnectionStateC::tellDisconnected(int port)
{
    if (GetBluetoothState(port))
        ShowAboutPort(PORT_DISCONNECTED_TOK, port);
}

void BluetoothConnectionStateC::RemoveBluetoothPort(int port)
{
    tellDisconnected(port);
    setStatus(port, DOWN);
}

void BluetoothConnectionStateC::SetBluetoothPortPending(int port)
{
    tellDisconnected(port);
    // A status above CONNECTED is left alone, so that a further report does not start a running
    // countdown afresh.
    if (GetBluetoothStatus(port) <= CONNECTED)
        setStatus(port, PENDING);
}

// Takes every waiting port one step down per tick until DUE, and warns at the tick after that: a
// status of DUE + 2 needs two ticks to reach DUE and gets its warning at the third. The steps go
// straight into the map, so observers hear nothing of them.
void BluetoothConnectionStateC::OnWarningDelayTimer(unsigned short, unsigned long)
{
    for (auto& [port, status] : m_mPorts) {
        if (status > DUE) {
            --status;
        } else if (status == DUE && !m_bWarning) {
            // Set before the warning, because the link may come back while the box is open; warn()
            // looks at the status again afterwards.
            status = EXPIRED;
            warn(port);
            // One warning per tick: the ports further on in the map keep their status until the
            // next one.
            return;
        }
    }
}

void BluetoothConnectionStateC::warn(int port)
{
    const DeviceProxyPtrT device = DeviceOn(static_cast<unsigned int>(port));
    const auto* const serial = dynamic_cast<RS232ProxyC*>(device.ptr());
    // Without a serial device the port stays EXPIRED, and no new countdown begins here.
    if (!serial)
        return;
    // An address counts as bound once it has a character other than 0: "0010" is bound, "0000" is
    // not.
    const bool bound = serial->getRemoteBridgeAddr().Str().find_first_not_of(L'0') != std::wstring::npos;
    if (bound && CPI::HasProperty(CPI::PROP_SECOND_BRAND)) {
        setStatus(port, DOWN);
    } else if (bound) {
        // The timer may tick while the box waits for the user. The flag then holds other ports at
        // DUE, so that no second box opens over the first.
        m_bWarning = true;
        const StringC name = DevicesModelC::GetPortName(port);
        ShowMessage(MsgDefC(MSG_BLUETOOTH_PARTNER, 0, name, device->getName(), device->getName(), name));
        m_bWarning = false;
    }
    // The next warning follows later, unless the link has come back meanwhile. The GNSS antenna of a total
    // station gives only one warning.
    const bool once = bound && dynamic_cast<const CCF::ITF::MerlinProxyC*>(serial);
    // A port that is not bound gets here too, without a box, and begins to wait again. Writing to
    // the map directly keeps this from the observers.
    if (!once && !GetBluetoothState(port))
        m_mPorts[port] = PENDING;
}

// The search of add-on pages

BluetoothSearchCtrlC::BluetoothSearchCtrlC(const StringC& device, unsigned char port)
    : m_sDevice(device), m_ucPort(port), m_poAddress(TextLine(P_ID_ADDRESS_TOK, BaseCtrlC::CS_FocusUnable)),
      m_poDevice(TextLine(P_DEVICE_TOK, BaseCtrlC::CS_FocusUnable))
{
    // The address already set in the device shows at once; the device name stays empty until a
    // search has found one.
    DeviceProxyPtrT found;
    if (GetProxy(found) == RC_OK) {
        if (const auto* serial = dynamic_cast<RS232ProxyC*>(found.ptr()))
            m_poAddress->GetStringInputCtrl()->SetString(serial->getRemoteBridgeAddr());
    }
}

GUI::ComboLineCtrlC* BluetoothSearchCtrlC::GetCtrl(BT_ControllerIdT line) const
{
    return line == BT_ADDRESS ? m_poAddress : line == BT_DEVICE ? m_poDevice : nullptr;
}

// Sets only the key. Unlike BluetoothCtrlC, this class does not add its lines to the dialog;
// GetCtrl hands them out.
void BluetoothSearchCtrlC::AddToDialog(GUI::StandardDialogC* dialog)
{
    m_poDialog = dialog;
    dialog->SetFunctionKey(KEY_F4, SEARCH_KEY_TOK, this);
}

// To take F4 away as well, call this after AddToDialog, which sets the key whether the lines are
// hidden or not.
void BluetoothSearchCtrlC::SetInvisible(bool invisible)
{
    m_poAddress->SetInvisible(invisible);
    m_poDevice->SetInvisible(invisible);
    if (m_poDialog)
        m_poDialog->SetFunctionKey(KEY_F4, invisible ? FKDef() : FKDef(SEARCH_KEY_TOK, this));
}

// On RC_NA the device is null, either because there is no collection or because none in it has
// this name.
long BluetoothSearchCtrlC::GetProxy(DeviceProxyPtrT& device) const
{
    const auto* const devices = CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection();
    device = devices ? devices->findByName(m_sDevice) : DeviceProxyPtrT();
    return device ? RC_OK : CPI::RC_NA;
}

void BluetoothSearchCtrlC::show(const DevNameAddressPairT& device)
{
    m_poAddress->GetStringInputCtrl()->SetString(device.address);
    m_poDevice->GetStringInputCtrl()->SetString(device.name);
}

// Answers whether any device was found, not whether one was taken: with several, the result is
// true even if the user leaves the list without a choice. A port without information counts as an
// empty search.
bool BluetoothSearchCtrlC::search()
{
    const GUI::HourGlasC hourGlass;
    BluetoothDevicesT found;
    const auto* const ports = CMN::CommonSystemAccessorC::getCommonConfigurator()->getInterfController();
    if (const auto* port = ports ? ports->getPortInfo(m_ucPort) : nullptr)
        port->searchBluetoothDevices(found);
    // A device stays when its name contains at least one of the filters. With "AB" and "CD",
    // "xCDy" stays and "EF" goes; without filters all stay.
    std::erase_if(found, [this](const DevNameAddressPairT& device) {
        return !m_aFilters.empty() && std::ranges::none_of(m_aFilters, [&](const StringC& part) {
            return StringC(device.name).Find(part) >= 0;
        });
    });
    if (found.size() > 1) {
        PickBluetoothDevice(found, m_poAddress->GetStringInputCtrl()->GetString(), *this,
                            [this](const auto& device) { show(device); });
    } else if (found.size() == 1) {
        // A single device is taken without asking.
        show(found.front());
    } else if (m_poDialog) {
        m_poDialog->ShowMsgTok(NO_BLUETOOTH_DEVICE_TOK);
    }
    return !found.empty();
}

void BluetoothSearchCtrlC::OnF4Pressed()
{
    // The question comes only after an empty search; any answer but MR_GIVE_UP searches again.
    while (!search() && ShowMessage(MsgDefC(MSG_SEARCH_AGAIN)) != GUI::MessageDialogC::MR_GIVE_UP) {
    }
}

// Puts the address from the line into the device and the device onto the port. The result tells
// how far it came: RC_NO_ADDRESS for an empty line, RC_NA without port configuration or a serial
// device of this name, RC_NOTOK when the device refuses the address or its activation, and
// otherwise the result of the port steps.
long BluetoothSearchCtrlC::Activate()
{
    const StringC address = m_poAddress->GetStringInputCtrl()->GetString();
    if (address.IsEmpty())
        return CPI::RCE::RC_NO_ADDRESS;
    CCF::PortDeviceConfigC ports;
    DeviceProxyPtrT device;
    if (ports.get() != RC_OK || GetProxy(device) != RC_OK)
        return CPI::RC_NA;
    auto* const serial = dynamic_cast<RS232ProxyC*>(device.ptr());
    if (!serial)
        return CPI::RC_NA;
    // The address is activated in the device before the port is switched to it, and a refusal
    // leaves the port configuration as it was.
    if (serial->setRemoteBridgeAddr(address) != RC_OK || serial->activateChanges() != RC_OK)
        return CPI::RCE::RC_NOTOK;
    const long result = ports.setDeviceActiveOnPort(device, m_ucPort);
    return result == RC_OK ? ports.activate(true) : result;
}

}  // namespace FWK
