#pragma once

#include <functional>

#include "StringC.h"

/** The keys of the instrument and of the computer. One that moves or writes and stays pressed acts again and
 * again, as often as the settings of the instrument say, on the page on which it was pressed. */
class HeldKeyC {
public:
    void press(wchar_t key);
    void type(const StringC& text);
    void release() { m_fAction = nullptr; }
    /** True when the key acted again. */
    bool poll();
    /** No longer than until then. */
    long long limit(long long wait) const;

private:
    void hold(std::function<void()> action);

    std::function<void()> m_fAction;
    StringC m_sPage;
    // Milliseconds
    long long m_llNext = 0;
    long long m_llPeriod = 0;
};
