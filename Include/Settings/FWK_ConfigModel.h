#pragma once

#include "CCF_ConfigSetProxy.h"
#include "GUI_Model.h"
#include "StringC.h"

namespace FWK {

/** What a configuration page edits: a part of one configuration set. Without a proxy it is the active set. */
class ConfigModelC : public GUI::ModelC {
public:
    virtual const StringC& GetConfigSetName() const { return m_sConfigSetName; }
    virtual void SetConfigSetName(const StringC& name) { m_sConfigSetName = name; }

    virtual CCF::ConfigSetProxyPtrT GetConfigSetProxy() const { return m_spConfigSetProxy; }
    virtual void SetConfigSetProxy(const CCF::ConfigSetProxyPtrT& proxy) { m_spConfigSetProxy = proxy; }

    /** Called once the edited set has been applied to the running instrument. */
    virtual void SendUpdateNotification() {}

private:
    StringC m_sConfigSetName;
    CCF::ConfigSetProxyPtrT m_spConfigSetProxy;
};

}  // namespace FWK
