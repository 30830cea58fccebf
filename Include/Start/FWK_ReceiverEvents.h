#pragma once

#include "OBS_Observer.h"

namespace FWK {

/** Tells the user what the satellite receiver and its corrections report. */
class ReceiverEventsC : public OBS::CommandC {
public:
    void Attach();
    void Detach();

private:
    void OnBaseMessageCheck(unsigned short, unsigned long);
    void OnDopLimit(unsigned short, unsigned long);
    void OnPositionType(unsigned short kind, unsigned long type);
    void OnLossOfLock(unsigned short, unsigned long);
    void OnPortConnStatus(unsigned short status, unsigned long port);
    void OnRefLinkDown(unsigned short code, unsigned long);
    void OnBadRefPosition(unsigned short, unsigned long);
    void OnRCSAttach(unsigned short code, unsigned long);
    void OnRtkInfoMessage(unsigned short, unsigned long);

    struct PositionTypeT {
        unsigned long coordinateClass;
        unsigned long subClass;
    };
    static constexpr PositionTypeT NO_POSITION{50, 0};

    OBS::ObserverListC m_oObservers;
    /** Detached after the first message: the user is told only once in a run of the instrument. */
    OBS::ObserverC m_oBaseMessageObserver{this, &ReceiverEventsC::OnBaseMessageCheck};
    PositionTypeT m_oPositionType = NO_POSITION;
};

}  // namespace FWK
