#pragma once

#include "Settings/FWK_ConfigController.h"

#include "CCF_Items.h"
#include "CPI_Results.h"

namespace FWK {

class ConfigTimeInitPosModelC : public ConfigModelC {
public:
    bool LoadConfigData() { return m_oSettings.get(GetConfigSetProxy()) == RC_OK; }
    bool StoreConfigData() { return m_oSettings.activate(GetConfigSetProxy()) == RC_OK; }

    CCF::TimeConfigC m_oSettings;
};

/** The time zone; the page shows the time of the zone chosen on it. */
class ConfigTimeInitPosControllerC : public ConfigModelPageC<ConfigTimeInitPosModelC> {
public:
    ConfigTimeInitPosControllerC();
};

}  // namespace FWK
