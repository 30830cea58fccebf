#pragma once

#include "CCF_ConfigSetProxy.h"
#include "OBS_Observer.h"
#include "UTL_RefCounter.h"

namespace FWK {

/** How good a GNSS point must be to be stored without a question, as a configuration set keeps it. */
class ConfigGpsQualityControlC : public OBS::CommandC {
public:
    /** The quality that must not exceed the maximum. */
    enum CQControlT { CQ_Off = 0, CQ_Position = 1, CQ_Height = 2, CQ_PositionAndHeight = 3 };
    static constexpr double DEFAULT_MAXIMUM = 0.05;

    /** Follows the active configuration set. */
    static ConfigGpsQualityControlC* Instance();
    static void Cleanup();

    // Without a proxy it is the active set.
    /** The defaults when the set has no record. */
    bool Load(const CCF::ConfigSetProxyPtrT& proxy = {});
    bool Store(const CCF::ConfigSetProxyPtrT& proxy = {}) const;

    UTL_FIELD(CQControlT, CQControl, CQ_Off)
    /** In metres. */
    UTL_FIELD(double, CQMaximum, DEFAULT_MAXIMUM)

private:
    void OnConfigSetChanged(unsigned short record, unsigned long item);

    OBS::ObserverC m_oObserver{this, &ConfigGpsQualityControlC::OnConfigSetChanged};
};

}  // namespace FWK
