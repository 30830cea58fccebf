#pragma once

#include "Settings/FWK_ConfigController.h"

namespace FWK {

/** The instrument's short id, as a configuration set keeps it. */
class ConfigInstrIDModelC : public ConfigModelC {
public:
    const StringC& GetInstrumentID() const { return m_sId; }
    void SetInstrumentID(const StringC& id) { m_sId = id; }

    /** A set without an id gives the default one. */
    virtual bool LoadConfigData();
    /** False when the set refuses the id; the set then keeps the one it has. */
    virtual bool StoreConfigData();

private:
    StringC m_sId;
};

class ConfigInstrIDControllerC : public ConfigModelPageC<ConfigInstrIDModelC> {
public:
    ConfigInstrIDControllerC();

    /** Stores the default id at once. */
    void OnF5Pressed() override;
};

}  // namespace FWK
