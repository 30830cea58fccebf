#pragma once

#include <functional>

#include "StringC.h"

/** Repeats a key that is held, on the front or on the keyboard, as often as the settings of the instrument
 * say. Only keys that move or write are repeated, and only on the page on which they were pressed. */
class HeldKeyC {
public:
    void press(wchar_t key);
    void type(const StringC& text);
    void release() { m_fAction = nullptr; }
    /** True when the key acted again. */
    bool poll();
    /** Cuts a wait, in milliseconds, so that it ends when the held key is to act again. */
    long long limit(long long wait) const;

private:
    void hold(std::function<void()> action);

    std::function<void()> m_fAction;
    StringC m_sPage;
    // Milliseconds
    long long m_llNext = 0;
    long long m_llPeriod = 0;
};
