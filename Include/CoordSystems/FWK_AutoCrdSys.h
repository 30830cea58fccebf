#pragma once

#include "OBS_Observer.h"
#include "ODM/CoordinateSystem.h"

namespace CVT {
class TransformationSetC;
}

namespace FWK {

/**
 * Takes over the coordinate systems that reference stations send with their corrections, as long as it lives.
 * Whether the user wants that tells command CMD_ASK_AUTO_COORDINATE_SYSTEM.
 */
class AutoCrdSysControllerC : public OBS::CommandC {
public:
    AutoCrdSysControllerC();

private:
    void OnReceivedTrfSetEvent(unsigned short code, unsigned long data);
    void takeOver(bool tell);

    OBS::ObserverC m_oObserver;
};

}  // namespace FWK
