#pragma once

#include "Start/FWK_MemoryEvents.h"
#include "Start/FWK_ReceiverEvents.h"

#include "OBS_Observer.h"

namespace FWK {

/** Turns what the instrument reports into actions and words to the user, for the application task. */
class FwkApplicationEventProcessC : public OBS::CommandC {
public:
    void Attach();
    void Detach();

    /**
     * When the main menu stands: the jobs used last come back, then the survey that a power cut interrupted,
     * or else what the configuration set starts by itself.
     */
    virtual void OnSystemStart(unsigned short, unsigned long);

private:
    void OnBatteryWarning(unsigned short kind, unsigned long);
    void OnNewConfig(unsigned short item, unsigned long);
    void OnArchiveChanged(unsigned short record, unsigned long);
    void OnSettingsNotStored(unsigned short, unsigned long);

    MemoryEventsC m_oMemory;
    ReceiverEventsC m_oReceiver;
    OBS::ObserverListC m_oObservers;
};

/** Does the same for the presentation task: messages about satellites, and the note that the battery is
 * nearly empty. */
class FwkSystemEventProcessC : public OBS::CommandC {
public:
    void Attach();
    void Detach() { m_oObservers.DetachAll(); }

private:
    void OnLessFiveSatTracked(unsigned short enough, unsigned long);
    void OnWaasReset(unsigned short, unsigned long);
    void OnBatteryWarning(unsigned short kind, unsigned long);

    OBS::ObserverListC m_oObservers;
};

}  // namespace FWK
