#pragma once

#include "OBS_Observer.h"
#include "SDI_Measurement.h"
#include "SDI_Position.h"

namespace GPM {

/** Tells an application of each position of the receiver, and reads it. */
class GpsPositionHelperC : public OBS::CommandC {
public:
    void Start();
    void Stop() { m_oObserver.Detach(); }

    /** Notified at each position, with the code and data that GetUserPosition takes. */
    OBS::SubjectC* GetUserPositionSubject() { return &m_oSubject; }
    /** False without a position; nothing is changed then. */
    static bool GetUserPosition(unsigned short code, unsigned long data, SDI::PositionC& position,
                                SDI::GPSMeasDataC& measData);

private:
    void OnUserPosition(unsigned short code, unsigned long data) { m_oSubject.Notify(code, data); }

    OBS::SubjectC m_oSubject;
    OBS::ObserverC m_oObserver{this, &GpsPositionHelperC::OnUserPosition};
};

}  // namespace GPM
