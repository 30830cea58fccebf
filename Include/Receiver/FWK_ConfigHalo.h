#pragma once

#include "Settings/FWK_ConfigController.h"

#include "CCF_Items.h"

namespace FWK {

/** Whether a GNSS antenna with a receiver of its own is used, and on which port it is. */
class ConfigHaloAntennaModelC : public ConfigModelC {
public:
    bool LoadConfigData();
    bool StoreConfigData();

    CCF::HaloAntennaConfigItemC m_oSettings;
};

class ConfigHaloAntennaControllerC : public ConfigModelPageC<ConfigHaloAntennaModelC> {
public:
    ConfigHaloAntennaControllerC();

    bool Accept() override;
};

}  // namespace FWK
