#pragma once

#include "Settings/FWK_ConfigController.h"

#include "CCF_Devices.h"

namespace FWK {

/**
 * The reference stations that can be heard on a port. The one that the user takes gives its format and its
 * number to the options of the rover, a ConfigAddRoverOptionsModelC.
 */
class ConfigScanRefStationControllerC : public ConfigControllerC {
public:
    /** Opened from a radio, the page also lets the user look through the channels. */
    enum OpenedFromT { FROM_ROVER_OPTIONS = 0, FROM_RADIO = 1 };

    ConfigScanRefStationControllerC(OpenedFromT openedFrom, const CCF::ITF::DeviceProxyPtrT& device);

    /** False for another model. */
    bool SetModel(GUI::ModelC* model) override;
    void SetPort(unsigned int port);
    void SetDevice(const CCF::ITF::DeviceProxyPtrT& device);

    void OnActiveControllerClosed(long id, long code) override;
    void OnF1Pressed() override;

private:
    OpenedFromT m_eOpenedFrom;
    class ConfigScanRefStationDlgC* m_poPage;
};

}  // namespace FWK
