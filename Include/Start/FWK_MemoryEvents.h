#pragma once

#include "BSS_Files.h"
#include "OBS_Observer.h"

#include <array>

namespace FWK {

/** Ends what works on a card that is pulled out, makes one that is put in ready, and warns of full devices.
 */
class MemoryEventsC : public OBS::CommandC {
public:
    void Attach();
    void Detach() { m_oObservers.DetachAll(); }

    /** Says what is wrong with the card and the internal memory. */
    void CheckDevices();

private:
    void OnMemoryDeviceEvent(unsigned short inserted, unsigned long);
    void OnMemorySpaceEvent(unsigned short devices, unsigned long);
    void OnCardRemoved();
    void OnCardInserted();
    void OnApplicationClosed(unsigned short, unsigned long);

    /** Warns once at 20, 15, 10 and 5 percent, at each one below, and when nothing is left. More free space
     * arms the warnings again. */
    void CheckMemorySpace(int device);

    static constexpr int NEVER_WARNED = 100;

    OBS::ObserverListC m_oObservers;
    /** By device: the percentage at or below which the user knows. */
    std::array<int, 2> m_aWarnedAt{NEVER_WARNED, NEVER_WARNED};
    /** Put in while an application worked on a job that stands in for one on the card. */
    bool m_bCardWaits = false;
};

}  // namespace FWK
