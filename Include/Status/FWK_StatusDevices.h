#pragma once

#include "Status/FWK_StatusPage.h"

#include "CCF_Gateways.h"
#include "CCF_Phones.h"
#include "CCF_Radios.h"

namespace FWK {

/** A device on a port. Each kind of device adds what it can tell. */
class StatusDeviceDlgC : public ValuesPageC {
public:
    /** Shows the hourglass, as devices take a while to answer. */
    void OnShow() override;

protected:
    StatusDeviceDlgC(unsigned short title, CCF::ITF::DeviceProxyC* device, unsigned long period = 0);

    /** Adds a line that tells whether the Bluetooth link of the device is up. */
    void AddBluetooth();

    /** What the device answers; nothing when it does not. */
    template <class Device, class Value>
    static std::optional<Value> Ask(const Device& device, long (Device::*get)(Value&) const)
    {
        Value value{};
        return (device.*get)(value) == CPI::RC_OK ? std::optional(value) : std::nullopt;
    }

private:
    CCF::ITF::DeviceProxyPtrT m_spDevice;
};

/** A device on a plain serial line. */
class StatusDeviceRS232DlgC : public StatusDeviceDlgC {
public:
    explicit StatusDeviceRS232DlgC(CCF::ITF::RS232ProxyC* device);
};

class StatusDeviceGsmDlgC : public StatusDeviceDlgC {
public:
    explicit StatusDeviceGsmDlgC(CCF::ITF::PhoneProxyC* phone);

    void OnShow() override;
    void RefreshControls() override;
    /** Asks the phone for no more than its connection and signal. */
    void OnTimer() override;

private:
    void AskForNetwork();
    void ShowConnection();

    CCF::ITF::PhoneProxyC& m_oPhone;
    GUI::ComboLineCtrlC* m_poNetwork;
    GUI::ComboLineCtrlC* m_poConnection;
    GUI::ComboLineCtrlC* m_poSignal;
};

class StatusDeviceRadioDlgC : public StatusDeviceDlgC {
public:
    explicit StatusDeviceRadioDlgC(CCF::ITF::RadioProxyC* radio);
};

using StatusDeviceLoonDlgC = StatusDeviceRadioDlgC;
using StatusDeviceEiderDlgC = StatusDeviceRadioDlgC;

class StatusDeviceSat3ASRadioDlgC : public StatusDeviceRadioDlgC {
public:
    explicit StatusDeviceSat3ASRadioDlgC(CCF::ITF::Sat3ASRadioProxyC* radio);
};

class StatusDeviceArWestDlgC : public StatusDeviceDlgC {
public:
    explicit StatusDeviceArWestDlgC(CCF::ITF::ArWestRadioProxyC* radio);
};

/** A communication gateway. F3 shows its account, F4 its version. */
class StatusDeviceLinkhubDlgC : public StatusDeviceDlgC {
public:
    explicit StatusDeviceLinkhubDlgC(CCF::ITF::LinkhubProxyC* gateway);

    void OnF3Pressed() override;
    void OnF4Pressed() override;

private:
    CCF::ITF::LinkhubProxyC& m_oGateway;
};

/** A page on top of that of the gateway; it deletes itself when it is closed. */
class GatewayPageC : public ValuesPageC {
public:
    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    /** Leaves the application too. */
    void OnSHF6Pressed() override;

protected:
    explicit GatewayPageC(unsigned short title);
};

class StatusDeviceLinkhubAccountDlgC : public GatewayPageC {
public:
    explicit StatusDeviceLinkhubAccountDlgC(const BSS::UTI::SmartPtrC<CCF::ITF::LinkhubProxyC>& gateway);
};

class StatusDeviceLinkhubVersionDlgC : public GatewayPageC {
public:
    explicit StatusDeviceLinkhubVersionDlgC(const BSS::UTI::SmartPtrC<CCF::ITF::LinkhubProxyC>& gateway);
};

using StatusDeviceRS232CtrlC = StatusControllerOfC<StatusDeviceRS232DlgC>;
using StatusDeviceGsmCtrlC = StatusControllerOfC<StatusDeviceGsmDlgC>;
using StatusDeviceRadioCtrlC = StatusControllerOfC<StatusDeviceRadioDlgC>;
using StatusDeviceLoonRadioCtrlC = StatusControllerOfC<StatusDeviceLoonDlgC>;
using StatusDeviceEiderRadioCtrlC = StatusControllerOfC<StatusDeviceEiderDlgC>;
using StatusDeviceSat3ASRadioCtrlC = StatusControllerOfC<StatusDeviceSat3ASRadioDlgC>;
using StatusDeviceArWestRadioCtrlC = StatusControllerOfC<StatusDeviceArWestDlgC>;
using StatusDeviceLinkhubCtrlC = StatusControllerOfC<StatusDeviceLinkhubDlgC>;

/** Makes the page for what is on the port: in the active configuration set, or in that of the proxy. Null
 * when the port is free. */
GUI::DialogC* NewDeviceStatusPage(unsigned int port, const CCF::ConfigSetProxyPtrT& set = {});

}  // namespace FWK
