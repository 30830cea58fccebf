#pragma once

#include <chrono>

#include "GUI_Desktop.h"

namespace GUI {

/**
 * Work that may take long: shows the hourglass, after a second how far it is, and hears who wants it to end.
 * What is done until then is the caller's to keep or to take back.
 */
class LongWorkC {
public:
    LongWorkC() = default;
    LongWorkC(const LongWorkC&) = delete;
    LongWorkC& operator=(const LongWorkC&) = delete;
    ~LongWorkC() { Pause(); }

    /**
     * Asked between two steps, with the part that is done, from 0 to 1. False once the work is to end: by
     * ESC, by Cancel, or because others than the user have closed a question that it asked.
     */
    bool GoOn(double part);
    void Cancel() { m_bCancelled = true; }
    /** Before it asks or tells something: how far it is does not matter then. */
    void Pause();
    bool IsCancelled() const { return m_bCancelled || m_ulEnds != s_ulEnds; }

    /** All of it that is going on: the card was pulled, or the instrument is switched off. */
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
