#pragma once

#include "Framework/FWK_ExecuteTester.h"
#include "Settings/FWK_ConfigController.h"
#include "Settings/FWK_RealTimeModel.h"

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
    virtual bool CanExecute() const { return !device().isNull(); }

    void OnControllerActivated() override;
    void OnActiveControllerClosed(long id, long code) override;

protected:
    /** Null when there is none. */
    virtual CCF::ITF::DeviceProxyPtrT device() const;

private:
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

// For applications that open the settings of a device by its purpose; the testers are for commands that do
// so.

/** The device that brings the corrections. */
class ConfigRoverCtrlC : public ConfigRTDeviceControllerC {};

class ConfigRoverExecuteTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};

/** The device over which the instrument sends corrections as a reference station. An add-on that makes it one
 * brings its own page of the real-time mode, whose model knows the port. */
template <ConfigRealTimeModeModelC::ReferenceNumberT reference>
class ConfigRefCtrlC : public ConfigRTDeviceControllerC {
protected:
    CCF::ITF::DeviceProxyPtrT device() const override;
};

class ConfigRef1CtrlC : public ConfigRefCtrlC<ConfigRealTimeModeModelC::REFERENCE_1> {};
class ConfigRef2CtrlC : public ConfigRefCtrlC<ConfigRealTimeModeModelC::REFERENCE_2> {};

template <class Controller>
class ConfigRefExecuteTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};

class ConfigRef1ExecuteTesterC : public ConfigRefExecuteTesterC<ConfigRef1CtrlC> {};
class ConfigRef2ExecuteTesterC : public ConfigRefExecuteTesterC<ConfigRef2CtrlC> {};

}  // namespace FWK
