#pragma once

#include "CCF_Devices.h"
#include "GUI_Controller.h"
#include "GUI_List.h"
#include "GUI_StandardDialog.h"
#include "GUI_Timer.h"
#include "OBS_Observer.h"

#include <functional>
#include <map>
#include <vector>

namespace FWK {

using BluetoothDevicesT = std::vector<BSS::HAL::DevNameAddressPairT>;

/** The Bluetooth devices that a search found; the user takes one. */
class BluetoothDevicesControllerC : public GUI::ControllerC {
public:
    BluetoothDevicesControllerC();

    void AddBluetoothDevices(const BluetoothDevicesT& found);
    void SetSelectedId(unsigned short row);
    /** Sets what is called with the place of the device that the user takes. */
    void OnTaken(std::function<void(std::size_t)> taken) { m_fTaken = std::move(taken); }

    void OnF1Pressed() override;

private:
    GUI::ListMultiColCtrlC* m_poList;
    std::function<void(std::size_t)> m_fTaken;
};

/**
 * Lets the user take one of the found devices; the one of this address is marked first. Then calls `taken`
 * with the device, unless the owner has gone by then.
 */
void PickBluetoothDevice(const BluetoothDevicesT& found, const StringC& address, const OBS::CommandC& owner,
                         const std::function<void(const BSS::HAL::DevNameAddressPairT&)>& taken);

/** Lines of a device page: whether the device is reached over Bluetooth, and the address of its bridge. F4 of
 * the page searches for the address. */
class BluetoothCtrlC : public OBS::CommandC, public GUI::FunctionKeyI {
public:
    explicit BluetoothCtrlC(GUI::StandardDialogC* dialog);
    BluetoothCtrlC(const BluetoothCtrlC&) = delete;
    BluetoothCtrlC& operator=(const BluetoothCtrlC&) = delete;

    /** Shows this device. */
    void SetProxy(const BSS::UTI::SmartPtrC<CCF::ITF::RS232ProxyC>& device);
    void SetCtrlState(GUI::BaseCtrlC::CtrlStateT state);
    /** Gives the device the address; it comes into force with the other changes. False when it is no address.
     */
    bool Store();

    void OnF4Pressed() override;

    static bool IsBluetoothDetected(unsigned int port);
    static void GetBluetoothPorts(std::vector<unsigned long>* ports);
    /** Whether the link on the port is up. */
    static bool IsConnected(unsigned int port);

private:
    void show();
    void OnDeviceDetectionChanged(unsigned short, unsigned long) { show(); }

    GUI::StandardDialogC* m_poDialog;
    GUI::ComboLineCtrlC* m_poBluetooth;
    GUI::ComboLineCtrlC* m_poAddress;
    GUI::BaseCtrlC::CtrlStateT m_eState = GUI::BaseCtrlC::CS_ReadWrite;
    BSS::UTI::SmartPtrC<CCF::ITF::RS232ProxyC> m_spDevice;
    OBS::ObserverC m_oDetection;
};

/** The Bluetooth links of the ports: tells the user when they come and go, and warns when one stays away. */
class BluetoothConnectionStateC : public OBS::CommandC {
public:
    static BluetoothConnectionStateC* Instance();
    static void Cleanup();

    /** True when it is connected. */
    bool GetBluetoothState(int port) const { return GetBluetoothStatus(port) == CONNECTED; }
    /** 0 not connected, 1 connected, above: waiting. */
    unsigned short GetBluetoothStatus(int port) const;
    /** Whether any port is connected. */
    bool IsBluetoothEnabled() const;

    void AddBluetoothPort(int port);
    void RemoveBluetoothPort(int port);
    /** The link has gone, but is expected to come back. Some instruments warn the user when it does not. */
    void SetBluetoothPortPending(int port);

    /** Event 1, data: port × 65536 + status. */
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

private:
    /** PENDING counts down by one every ten seconds. At DUE the user is warned. */
    enum StatusT : unsigned short { DOWN = 0, CONNECTED = 1, EXPIRED = 2, DUE = 3, PENDING = 11 };

    BluetoothConnectionStateC();

    void setStatus(int port, unsigned short status);
    void tellDisconnected(int port);
    void warn(int port);
    void OnWarningDelayTimer(unsigned short, unsigned long);

    std::map<int, unsigned short> m_mPorts;
    GUI::TimerC m_oTimer;
    OBS::ObserverC m_oTimerObserver;
    bool m_bWarning = false;
    OBS::SubjectC m_oSubject;
};

/** For add-on pages that connect one device over a Bluetooth port: the lines for its address and its name,
 * and on F4 a search among the devices whose names fit. */
class BluetoothSearchCtrlC : public OBS::CommandC, public GUI::FunctionKeyI {
public:
    enum BT_ControllerIdT { BT_ADDRESS = 0, BT_DEVICE = 1 };

    /** `device` is the name under which the instrument knows the device. */
    BluetoothSearchCtrlC(const StringC& device, unsigned char port);

    /** The page adds the lines itself and owns them then. */
    GUI::ComboLineCtrlC* GetCtrl(BT_ControllerIdT line) const;
    /** Offers F4 on this page. */
    void AddToDialog(GUI::StandardDialogC* dialog);
    /** Only devices whose names contain one of these texts are found. */
    void AddDeviceFilter(const StringC& part) { m_aFilters.push_back(part); }
    virtual void SetInvisible(bool invisible);

    /** Binds the device to the address and puts it on the port. 0 when it is done. */
    virtual long Activate();
    virtual long GetProxy(CCF::ITF::DeviceProxyPtrT& device) const;

    void OnF4Pressed() override;

private:
    void show(const BSS::HAL::DevNameAddressPairT& device);
    /** False when no device was found. */
    bool search();

    StringC m_sDevice;
    unsigned char m_ucPort;
    std::vector<StringC> m_aFilters;
    GUI::ComboLineCtrlC* m_poAddress;
    GUI::ComboLineCtrlC* m_poDevice;
    GUI::StandardDialogC* m_poDialog = nullptr;
};

}  // namespace FWK
