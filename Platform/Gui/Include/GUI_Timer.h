#pragma once

#include "OBS_Observer.h"

namespace GUI {

inline constexpr long lMS_PER_TICK = 10;

/** Calls OnTimer and its observers at given times, each time as an event of its own. Ticks that were missed
 * are left out. */
class TimerC {
public:
    TimerC() = default;
    TimerC(const TimerC&) = delete;
    TimerC& operator=(const TimerC&) = delete;
    virtual ~TimerC() { KillTimer(); }

    /** In ticks of 10 ms; period 0 = once. May be called again at any time, also in its own handler. */
    void SetTimer(unsigned long first, unsigned long period);
    void KillTimer();

    /** Notifies code 1 at each tick. */
    OBS::SubjectC* GetSubject() { return &m_oSubject; }
    virtual void OnTimer() {}

private:
    void post(long long due);
    void tick(long long due);

    OBS::SubjectC m_oSubject;
    unsigned long m_ulPeriod = 0;
    unsigned long m_ulCall = 0;
};

}  // namespace GUI
