#pragma once

#include "Receiver/FWK_AntennaManagement.h"
#include "Settings/FWK_ConfigController.h"

#include "CCF_Items.h"

namespace FWK {

/** The antenna of the instrument and its heights. */
class ConfigAntennaModelC : public ConfigModelC {
public:
    using UsageT = AntennaMgtModelC::AntennaUsageT;

    explicit ConfigAntennaModelC(UsageT usage = AntennaMgtModelC::USAGE_GNSS) : m_eUsage(usage) {}

    UsageT GetAntUsage() const { return m_eUsage; }

    bool LoadConfigData();
    /** The user is told when the antenna cannot be put into use. */
    bool StoreConfigData();

    CCF::AntennaConfigC m_oSettings;

private:
    UsageT m_eUsage;
};

/** Another antenna begins with its usual height. */
class ConfigAntennaControllerC : public ConfigModelPageC<ConfigAntennaModelC> {
public:
    explicit ConfigAntennaControllerC(ConfigAntennaModelC::UsageT usage = AntennaMgtModelC::USAGE_GNSS);

    bool Accept() override;
};

}  // namespace FWK
