#pragma once

#include "OBS_Observer.h"

namespace GPM {

/** Keeps the reference station whose corrections come in with the measurement job, and tells the receiver
 * under which id. */
class ReferenceStationC : public OBS::CommandC {
public:
    ReferenceStationC();

    /** Without the name of the station its point gets one made of its number. False while it may still come:
     * the user was asked and wants to wait. */
    static bool CheckComplete();

private:
    void OnRefStationData(unsigned short code, unsigned long data);

    OBS::ObserverC m_oObserver{this, &ReferenceStationC::OnRefStationData};
};

}  // namespace GPM
