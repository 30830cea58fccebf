#pragma once

#include "Interfaces/FWK_DeviceManagement.h"

#include "CCF_Items.h"
#include "GUI_StandardDialog.h"
#include "OBS_Observer.h"

#include <map>

/**
 * Who decides about ports and devices: a page of settings chooses its port with EditPortDeviceCtrlC, which
 * offers the ports of OfferedPorts (Src/Interfaces/PortOffers.h). F5 there opens the list of devices
 * (DevicesControllerC). Which devices suit, and whether one may come onto the port, CommonPortCheckC says;
 * its Apply puts the device there. The settings of a device itself are behind ConfigRTDeviceControllerC.
 */
namespace FWK {

/**
 * Lines with which a page of settings chooses a port and shows its device: the port, the device, and the
 * Bluetooth address where the port needs one. F5 of the page chooses another device, F4 finds its Bluetooth
 * address. Nothing changes in the configuration set before ActivateSelectedPort.
 *
 * The page says what it is for, hands over its model, adds the lines and sets the port.
 */
class EditPortDeviceCtrlC : public OBS::CommandC,
                            public GUI::InputValidationC,
                            public GUI::FunctionKeyI,
                            public GUI::ModelHandlerC {
public:
    /** Kinds of ports, one bit each. */
    enum PortKindsT : unsigned long { PORTS_ORDINARY = 1, PORTS_NETWORK = 8, PORTS_HALO = 16 };
    /** Numbers of the pages that choose a port: the events of their items. */
    enum InterfaceT : unsigned short {
        IFC_ASCII_INPUT = CCF::AsciiInputConfigC::EVENT,
        IFC_EXPORT_JOB = CCF::ExportJobConfigC::EVENT,
        IFC_INTERNET = CCF::SerialNetConfigC::EVENT,
        IFC_ROVER = CCF::RtmeInConfigC::EVENT,
        IFC_REFERENCE = CCF::RTME_OUT_EVENT,
        IFC_HALO = CCF::HaloAntennaConfigC::EVENT
    };

    /** Whether this instrument has a port for the page at all. */
    static bool HasPortFor(InterfaceT interface);

    EditPortDeviceCtrlC();
    EditPortDeviceCtrlC(const EditPortDeviceCtrlC&) = delete;
    EditPortDeviceCtrlC& operator=(const EditPortDeviceCtrlC&) = delete;
    ~EditPortDeviceCtrlC() override;

    /** Whether the page has F4, which searches for the Bluetooth address, and F5, which chooses another
     * device. The purpose decides which devices suit. */
    void EnableF4OnParent(DevicesModelC::DMC_DeviceMgntConfig purpose, bool enable);
    void EnableF5OnParent(DevicesModelC::DMC_DeviceMgntConfig purpose, bool enable);
    void SetInterfaceConfigID(unsigned long id);
    /** Offers the ports of these kinds that this instrument has for the page; PortKindsT bits. */
    void SetPortType(unsigned long kinds);
    /** Whether the line of the Bluetooth address and F4 are hidden, not grey, while they cannot be used. */
    void HideNotAvailableItems(bool hide) { m_bHide = hide; }

    void AddToDialog(GUI::StandardDialogC* dialog) { add(dialog, &GUI::StandardDialogC::AddCtrl); }
    /** Adds the lines to the part of the page that does not scroll. */
    void AddToDialogFix(GUI::StandardDialogC* dialog) { add(dialog, &GUI::StandardDialogC::AddCtrlFix); }
    void RemoveFromDialog();
    bool SetCtrlState(GUI::BaseCtrlC::CtrlStateT state);
    GUI::BaseCtrlC::CtrlStateT GetCtrlState() const { return m_poPort->GetCtrlState(); }
    bool SetFocus() { return m_poPort->SetFocus(); }
    bool HasFocus() const { return m_poPort->HasFocus(); }

    /** A port that is not offered gives way to the first one. */
    void SetPort(unsigned int port);
    /** NO_PORT while none is offered. */
    unsigned int GetPort() const;
    DevicesModelC::PT_PortType GetPortType(unsigned int port) const;

    /** The device chosen for the port. */
    CCF::ITF::DeviceProxyPtrT GetDevice() const;
    void SetDevice(const CCF::ITF::DeviceProxyPtrT& device);
    /** The device that the configuration set has on the port. */
    CCF::ITF::DeviceProxyPtrT GetDevice(unsigned int port) const;
    StringC GetDeviceName(unsigned int port) const;
    /** Forgets what was chosen: each port has the device of the configuration set again. */
    void RefreshDevices();
    void SetBtAddress(const StringC& address);

    /** Notifies 1 when the user chose another port or device. */
    OBS::SubjectC* GetSubject() { return m_poPort->GetSubject(); }
    /** The model of the page; null when it has none: then the active configuration set counts. */
    ConfigModelC* GetConfigModel() const { return dynamic_cast<ConfigModelC*>(GetModel()); }

    /** The next activation takes the device off the port. */
    void RemoveDevice() { m_bRemove = true; }
    /** Puts the chosen device on the port, in the page's configuration set. False when that is refused; all
     * is then as it was. */
    virtual bool ActivateSelectedPort();

    ResultT Validate() override { return RES_Valid; }
    bool IsEmpty() const override { return m_poPort->IsEmpty(); }
    void SetEmpty();

    void OnF4Pressed() override;
    void OnF5Pressed() override;

private:
    using AddT = bool (GUI::StandardDialogC::*)(GUI::WidgetC*);

    void add(GUI::StandardDialogC* dialog, AddT addLine);
    CCF::ConfigSetProxyPtrT configSet() const;
    /** The device that the user has chosen for the port, else the one that the set has there; null for none.
     */
    CCF::ITF::DeviceProxyPtrT chosenOn(unsigned int port) const;
    bool isBridge() const;
    bool canSearch() const;
    bool canChooseDevice() const;
    void showChoice();
    void showAddress();
    void updateKeys();
    void tellMissingHost() const;
    void OnPortChanged(unsigned short code, unsigned long data);
    void OnDeviceMgntClosed(unsigned short code, unsigned long data);

    GUI::StandardDialogC* m_poDialog = nullptr;
    /** These lines belong to the page while they are on it, else to this object. */
    GUI::ComboLineCtrlC* m_poPort;
    GUI::ComboLineCtrlC* m_poDevice;
    GUI::ComboLineCtrlC* m_poAddress;

    UTL::RefPtrC<DevicesModelC> m_spDevices;
    std::map<unsigned int, CCF::ITF::DeviceProxyPtrT> m_mChosen;
    unsigned long m_ulKinds = PORTS_ORDINARY | PORTS_NETWORK;
    unsigned short m_unInterface = 0;
    bool m_bF4 = false;
    bool m_bF5 = false;
    bool m_bHide = false;
    bool m_bRemove = false;
    FKDef m_oPageF4;

    OBS::ObserverC m_oPortObserver;
    OBS::ObserverC m_oDevicesObserver;
};

}  // namespace FWK
