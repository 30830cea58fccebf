#pragma once

#include "BSS_Files.h"
#include "OBS_Observer.h"

#include <array>

namespace FWK {

/** Ends what works on a card that is pulled out, makes a card that is put in ready for use, and warns of
 * memory devices that are nearly full. */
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
    /** For each device the percentage of free space at or below which the user has been warned. */
    std::array<int, 2> m_aWarnedAt{NEVER_WARNED, NEVER_WARNED};
    /** A card was put in while applications were running: when they have closed, a job that stands in for one
     * on the card gives way to it. */
    bool m_bCardWaits = false;
};

}  // namespace FWK
