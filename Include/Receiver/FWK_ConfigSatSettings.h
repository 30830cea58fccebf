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

    /** The health of each satellite as the user sees it: stored with the page. */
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

/** Such a system; the names are the same in every language. Empty for a number without one. */
StringC SbasName(int mode);

}  // namespace FWK
