#pragma once

#include "Framework/FWK_ExecuteTester.h"
#include "Settings/FWK_ConfigController.h"

#include "CCF_Devices.h"

namespace FWK {

/** Opens the settings of the device on a port: phone, radio, gateway or serial line. Without a port it is the
 * device that brings the corrections. */
class ConfigRTDeviceControllerC : public ConfigControllerC, private CCF::ITF::DeviceProxyVisitorC {
public:
    explicit ConfigRTDeviceControllerC(unsigned int port = CCF::ITF::NO_PORT) : m_uiPort(port)
    {
        SetModel(new ConfigModelC);
    }

    /** Whether the set has such a device. */
    bool CanExecute() const;

    void OnControllerActivated() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    CCF::ITF::DeviceProxyPtrT device() const;

    void visitRS232(CCF::ITF::RS232ProxyC* device) override;
    void visitLinkhub(CCF::ITF::LinkhubProxyC* gateway) override;
    void visitRadio(CCF::ITF::RadioProxyC* radio) override;
    void visitSat3ASRadio(CCF::ITF::Sat3ASRadioProxyC* radio) override;
    void visitSat2ASxRadio(CCF::ITF::Sat2ASxRadioProxyC* radio) override;
    void visitSat2ASxeRadio(CCF::ITF::Sat2ASxeRadioProxyC* radio) override;
    void visitPacCrestRadio(CCF::ITF::PacCrestRadioProxyC* radio) override;
    void visitPacCrRFMRadio(CCF::ITF::PacCrRFMRadioProxyC* radio) override;
    void visitArWestRadio(CCF::ITF::ArWestRadioProxyC* radio) override;
    void visitLoonRadio(CCF::ITF::LoonProxyC* radio) override;
    void visitEiderRadio(CCF::ITF::EiderProxyC* radio) override;
    void visitSmewRadio(CCF::ITF::SmewRadioProxyC* radio) override;
    void visitWIT2410Radio(CCF::ITF::WIT2410ProxyC* radio) override;
    void visitPhone(CCF::ITF::PhoneProxyC* phone) override;
    void visitPhoneUS(CCF::ITF::PhoneUSProxyC* phone) override;
    void visitPhoneCdma(CCF::ITF::PhoneCdmaProxyC* phone) override;

    void show(GUI::DialogC* page);
    void show(ConfigControllerC* page);

    unsigned int m_uiPort;
};

/** For commands that open it. */
class ConfigRoverExecuteTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};

}  // namespace FWK
