#pragma once

#include <chrono>

#include "GUI_Desktop.h"

namespace GUI {

/**
 * Accompanies work that may take long: shows the hourglass, after a second also how far the work is, and
 * notices when it is to end. The caller decides whether to keep or to take back what is done until then.
 */
class LongWorkC {
public:
    LongWorkC() = default;
    LongWorkC(const LongWorkC&) = delete;
    LongWorkC& operator=(const LongWorkC&) = delete;
    ~LongWorkC() { Pause(); }

    /**
     * The work calls this between two steps, with the part that is done, from 0 to 1. False once the work is
     * to end: by ESC, Cancel or CancelAll, or because the instrument is switched off.
     */
    bool GoOn(double part);
    void Cancel() { m_bCancelled = true; }
    /** Takes the progress off the message line. To be called before the work asks or tells the user
     * something. */
    void Pause();
    bool IsCancelled() const { return m_bCancelled || m_ulEnds != s_ulEnds; }

    /** Ends all long work that is going on: called when others than the user close a modal dialog, as when
     * the card was pulled. */
    static void CancelAll() { ++s_ulEnds; }

private:
    using TimeT = std::chrono::steady_clock::time_point;

    static inline unsigned long s_ulEnds = 0;

    HourGlasC m_oHourGlass;
    unsigned long m_ulEnds = s_ulEnds;
    TimeT m_oNextLook;
    TimeT m_oNextWord = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    bool m_bShown = false;
    bool m_bCancelled = false;
};

}  // namespace GUI
