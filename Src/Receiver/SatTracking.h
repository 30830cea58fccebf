#pragma once

#include "Receiver/FWK_ConfigSatSettings.h"

namespace FWK {

/** What the user thinks of each satellite's health; a tab for every system that is tracked. CONT hands it to
 * the model of the satellite page. */
class ConfigSatTrackingTabbedControllerC : public GUI::ControllerC {
public:
    ConfigSatTrackingTabbedControllerC(GUI::ControllerC* parent, ConfigSatSettingsModelC* model);

    void OnF1Pressed() override;

private:
    CCF::SatSettingsConfigC m_oSettings;
};

}  // namespace FWK
