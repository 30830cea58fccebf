#pragma once

#include "CSC_Exchange.h"
#include "OBS_Observer.h"

#include <memory>

namespace FWK {

class FirmwareSurveyC;

/** Answers the questions that the firmware asks by a call instead of a request. */
class FirmwareExchangeInterfaceC : public CSC::AXC::ZuzExchangeI {
public:
    long requestTokenTextBase(CSC::AXC::ExchangeTokenTextC& request) const override;
    long setSysLanguageCmd(CSC::AXC::ExchangeSetSystemLanguageC& request) const override;
    long requestSysLanguage(CSC::AXC::ExchangeSetSystemLanguageC& request) const override;
};

/** Answers the requests of the instrument's firmware, while it is attached. */
class FirmwareExchangeManagerC : public OBS::CommandC {
public:
    ~FirmwareExchangeManagerC() override;

    /** Made on first use, also after CleanUp. */
    static FirmwareExchangeManagerC* Instance();
    static void CleanUp();

    void attachToSubject();
    void detachFromSubject();

    /** The page for the touch screen has ended: only now its request is answered. */
    void EndTouchScreenCalib(long result);

private:
    FirmwareExchangeManagerC();

    void onNewRequest(unsigned short classId, unsigned long);
    void startCalibration();
    void switchSurvey(CSC::AXC::ExchangeSurveyStateC& request);

    FirmwareExchangeInterfaceC m_oInterface;
    OBS::ObserverC m_oRequests{this, &FirmwareExchangeManagerC::onNewRequest};
    bool m_bCalibrating = false;
    /** Exists while the firmware measures. */
    std::unique_ptr<FirmwareSurveyC> m_upSurvey;
};

}  // namespace FWK
