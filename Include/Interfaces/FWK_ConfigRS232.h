#pragma once

#include "Settings/FWK_ConfigController.h"

#include "CCF_Devices.h"
#include "GUI_StandardDialog.h"

namespace FWK {

enum ConfigRS232BaudrateT {
    eBaudOther = 0,
    eBaud2400 = 1,
    eBaud4800 = 2,
    eBaud9600 = 3,
    eBaud19200 = 4,
    eBaud38400 = 5,
    eBaud56000 = 6,
    eBaud57600 = 7,
    eBaud115200 = 8,
    eBaud1200 = 9
};
enum ConfigRS232ParityT { eParityNone = 0, eParityEven = 1, eParityOdd = 2 };
enum ConfigRS232StopBitsT { eStopbit1 = 0, eStopbit2 = 1 };
enum ConfigRS232FlowControlT { eHandshake = 0, eNoFlow = 1 };

/** The serial line of one device, or of a port without a device. */
class ConfigRS232ModelC : public ConfigModelC {
public:
    /** Reads the settings of the device. A new device joins the others when it is saved. */
    void SetDevice(const BSS::UTI::SmartPtrC<CCF::ITF::RS232ProxyC>& device, bool isNew);
    void SetPortNum(unsigned int port) { m_uiPort = port; }

    CCF::ITF::RS232ProxyC* GetDevice() const { return m_spDevice.ptr(); }
    unsigned int GetPortNum() const { return m_uiPort; }
    bool IsNewDevice() const { return m_bNew; }
    bool IsRawPort() const { return m_spDevice.isNull(); }
    StringC GetType() const;

    /** A rate that the page does not offer stays as it is until another one is set. */
    ConfigRS232BaudrateT GetBaudrate() const;
    void SetBaudrate(ConfigRS232BaudrateT rate);
    ConfigRS232ParityT GetParity() const;
    void SetParity(ConfigRS232ParityT parity);
    unsigned char GetDataBits() const { return m_oSettings.dataBits; }
    void SetDataBits(unsigned char bits) { m_oSettings.dataBits = bits; }
    ConfigRS232StopBitsT GetStopBits() const { return ConfigRS232StopBitsT(m_oSettings.twoStopBits); }
    void SetStopBits(ConfigRS232StopBitsT bits) { m_oSettings.twoStopBits = bits == eStopbit2; }
    ConfigRS232FlowControlT GetFlowControl() const { return ConfigRS232FlowControlT(m_oSettings.local); }
    void SetFlowControl(ConfigRS232FlowControlT control) { m_oSettings.local = control == eNoFlow; }

    bool LoadData();
    /** Takes the settings with which a new device of this type, or a port without a device, begins. Nothing
     * is stored. */
    void TakeDefaults();
    /** False when the device or the configuration set refuses the settings. */
    bool SaveData();

    UTL_FIELD(StringC, Name, {})
    /** For phones: whether the phone has the commands for the internet. */
    UTL_FIELD(bool, GPRSSupport, false)
    /** For UMTS phones: whether the phone prefers UMTS to GSM. */
    UTL_FIELD(bool, UseUmts, false)

private:
    void takeSettings(const CCF::ITF::RS232ProxyC& device);
    bool saveToDevice();
    bool saveToPort();

    BSS::UTI::SmartPtrC<CCF::ITF::RS232ProxyC> m_spDevice;
    unsigned int m_uiPort = CCF::ITF::NO_PORT;
    bool m_bNew = false;
    CCF::ITF::RS232PortSettingsT m_oSettings;
};

/** Name and serial line of a device, or the line of a free port. */
class ConfigRS232ControllerC : public ConfigControllerC {
public:
    explicit ConfigRS232ControllerC(ConfigRS232ModelC* model);

    void OnActiveControllerClosed(long id, long code) override;
    void OnF4Pressed() override;
    void OnF5Pressed() override;

protected:
    bool LoadConfigData() override { return model().LoadData(); }
    bool StoreConfigData() override { return model().SaveData(); }

private:
    ConfigRS232ModelC& model() const { return static_cast<ConfigRS232ModelC&>(*GetModel()); }
};

/** A plain device on the port of the corrections: only its Bluetooth address can be set. */
class RS232ConnConfigDlgC : public GUI::StandardDialogC {
public:
    explicit RS232ConnConfigDlgC(CCF::ITF::RS232ProxyC* device);
    ~RS232ConnConfigDlgC() override;

    void OnDialogActivated() override;
    void OnF1Pressed() override;

private:
    BSS::UTI::SmartPtrC<CCF::ITF::RS232ProxyC> m_spDevice;
    std::unique_ptr<class BluetoothCtrlC> m_upBluetooth;
};

}  // namespace FWK
