#pragma once

#include "Settings/FWK_ConfigController.h"

#include "CCF_Phones.h"

namespace FWK {

/** A phone whose settings a page edits. */
class ConfInterfDeviceGsmModelC : public ConfigModelC {
public:
    explicit ConfInterfDeviceGsmModelC(CCF::ITF::PhoneProxyC* phone) : m_spPhone(phone) {}

    CCF::ITF::PhoneProxyC& GetDeviceProxy() const { return *m_spPhone; }
    bool IsModem() const { return m_spPhone->getPhoneType() == CDV::COM::PhoneBaseC::PT_MODEM; }
    StringC GetPhoneType() const;

private:
    BSS::UTI::SmartPtrC<CCF::ITF::PhoneProxyC> m_spPhone;
};

/**
 * Whom a GSM phone or modem dials, and how; or how it finds the internet. While the receiver is in use
 * nothing can be changed.
 */
class ConfInterfDeviceGsmControllerC : public ConfigControllerC {
public:
    explicit ConfInterfDeviceGsmControllerC(CCF::ITF::PhoneProxyC* phone);

    void OnInitController() override;
    void OnF1Pressed() override;
    /** Chooses the station nearest to the instrument. */
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnSHF4Pressed() override;

protected:
    enum DialogT { DLG_PHONE, DLG_CODES, DLG_COMMAND, DLG_INFORMATION, DLG_REGISTRATION };

    bool StoreConfigData() override;
    CCF::ITF::PhoneProxyC& phone() const
    {
        return static_cast<ConfInterfDeviceGsmModelC*>(GetModel())->GetDeviceProxy();
    }
};

/** The same for a phone that has to be registered with its network. */
class ConfInterfDeviceCdmaControllerC : public ConfInterfDeviceGsmControllerC {
public:
    explicit ConfInterfDeviceCdmaControllerC(CCF::ITF::PhoneCdmaProxyC* phone);

    void OnSHF2Pressed() override;
    void OnSHF3Pressed() override;
};

class ConfInterfDeviceTdmaControllerC : public ConfInterfDeviceGsmControllerC {
public:
    explicit ConfInterfDeviceTdmaControllerC(CCF::ITF::PhoneUSProxyC* phone);

    void OnSHF2Pressed() override;
    void OnSHF3Pressed() override;
};

}  // namespace FWK
