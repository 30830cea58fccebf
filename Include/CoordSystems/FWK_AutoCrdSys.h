#pragma once

#include "GUI_Timer.h"
#include "OBS_Observer.h"
#include "StringC.h"

#include <optional>

namespace FWK {

/**
 * Takes over the coordinate systems that reference stations send with their corrections, as long as it lives.
 * They never replace what the user has made.
 */
class AutoCrdSysControllerC : public OBS::CommandC {
public:
    AutoCrdSysControllerC();

    /** Whether the user wants the systems that are sent. */
    static bool IsEnabled();

private:
    void OnReceivedTrfSetEvent(unsigned short code, unsigned long data);
    void OnTimer(unsigned short code, unsigned long data);
    void takeOver();

    /** Waits for the end of a transaction. */
    GUI::TimerC m_oTimer;
    bool m_bTell = false;
    /** Name of the system received last: stations repeat it, and the user is not told again. */
    std::optional<StringC> m_oLastName;
    OBS::ObserverC m_oObserver;
    OBS::ObserverC m_oTimerObserver;
};

}  // namespace FWK
