#pragma once

#include "OBS_Observer.h"

namespace GPM {

/** Stores in the measurement job the reference station whose corrections come in, with its point, and tells
 * the receiver the ids of both. */
class ReferenceStationC : public OBS::CommandC {
public:
    ReferenceStationC();

    /** Whether the survey can end. The name of the station, which gives its point an id, may still be
     * missing: false when the user wants to wait for it. Else the id is made of the station's number. */
    static bool CheckComplete();

private:
    void OnRefStationData(unsigned short code, unsigned long data);

    OBS::ObserverC m_oObserver{this, &ReferenceStationC::OnRefStationData};
};

}  // namespace GPM
