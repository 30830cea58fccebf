#pragma once

#include "CCF_ConfigSetProxy.h"
#include "UTL_Command.h"

namespace FWK {

/** Asks whether the interfaces of a configuration set fit the instrument as it is now: 1 when they do. */
class CommonInterFaceCheckC : public UTL::CommandI {
public:
    /** The set to be checked; without it the active one. */
    void SetCommonConfigSetProxy(const CCF::ConfigSetProxyPtrT& proxy) { m_spProxy = proxy; }

protected:
    CCF::ConfigSetProxyPtrT m_spProxy;
};

}  // namespace FWK
