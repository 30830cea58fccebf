#pragma once

#include "CCF_ConfigSetProxy.h"
#include "UTL_Command.h"

namespace FWK {

/** A question about a configuration set; the result of Execute is the answer. Without a proxy it is about the
 * active set. */
class ConfigWizardCmdC : public UTL::CommandI {
public:
    ConfigWizardCmdC() : CommandI(0, 0) {}

    CCF::ConfigSetProxyPtrT GetConfigSetProxy() const { return m_spConfigSetProxy; }
    void SetConfigSetProxy(const CCF::ConfigSetProxyPtrT& proxy) { m_spConfigSetProxy = proxy; }

private:
    CCF::ConfigSetProxyPtrT m_spConfigSetProxy;
};

/** Runs the command as a question about the set. `otherwise` is the answer when no library offers the
 * command. */
long AskConfigSet(unsigned long commandId, const CCF::ConfigSetProxyPtrT& proxy, long otherwise);

}  // namespace FWK
