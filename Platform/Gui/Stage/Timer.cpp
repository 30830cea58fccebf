/*
 * Runs a one-shot or periodic timer on the call queue, with one call pending at a time.
 */
#include "GUI_Timer.h"

#include "UTL_Clock.h"

namespace GUI {

void TimerC::SetTimer(unsigned long first, unsigned long period)
{
    KillTimer();
    m_ulPeriod = period;
    post(UTL::ClockC::Ticks() + static_cast<long long>(first) * lMS_PER_TICK);
}

void TimerC::KillTimer()
{
    if (m_ulCall)
        UTL::CallQueueC::Cancel(std::exchange(m_ulCall, 0));
}

void TimerC::post(long long due)
{
    m_ulCall = UTL::CallQueueC::PostAt(due, [this, due] { OBS::Handle([this, due] { tick(due); }); });
}

void TimerC::tick(long long due)
{
    m_ulCall = 0;
    if (m_ulPeriod) {
        const long long period = static_cast<long long>(m_ulPeriod) * lMS_PER_TICK;
        const long long late = UTL::ClockC::Ticks() - due;
        // Missed periods are skipped and the grid is kept: due 1000, period 100, now 1250 gives
        // 1300. Posted before the notification, so KillTimer there cancels it.
        post(due + (late / period + 1) * period);
    }
    m_oSubject.Notify(1, 0);
    OnTimer();
}

}  // namespace GUI
