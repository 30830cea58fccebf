#pragma once

#include "Settings/FWK_ConfigController.h"

#include "CCF_Items.h"
#include "CPI_Results.h"

namespace FWK {

/** Which satellites and signals the receiver tracks. */
class ConfigSatSettingsModelC : public ConfigModelC {
public:
    bool LoadConfigData() { return m_oSettings.get(GetConfigSetProxy()) == RC_OK; }
    bool StoreConfigData() { return m_oSettings.activate(GetConfigSetProxy()) == RC_OK; }

    CCF::SatSettingsConfigC m_oSettings;
};

/** Corrections that cannot serve the satellites chosen here are switched off, and the user is told. A survey
 * keeps its corrections: such a choice is refused. */
class ConfigSatSettingsControllerC : public ConfigModelPageC<ConfigSatSettingsModelC> {
public:
    ConfigSatSettingsControllerC();

    /** Opens the page on which the user judges the health of each satellite. It is stored with this page. */
    void OnF4Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

protected:
    void SetFixedDefaults() override;
    bool StoreConfigData() override;
};

/** Whether the receiver tracks satellites that send corrections themselves, and of which system. */
class ConfigSBAS_TrackingCtrlC : public ConfigModelPageC<ConfigSatSettingsModelC> {
public:
    ConfigSBAS_TrackingCtrlC();
};

/** The name of such a system, the same in every language; empty for a number without a system. */
StringC SbasName(int mode);

}  // namespace FWK
