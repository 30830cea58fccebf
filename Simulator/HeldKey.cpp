/*
 * Repeats the action of a held key. hold() runs it once and notes the page and the next due time;
 * poll() runs it again when that time has come, or drops it if the page has changed.
 */
#include "HeldKey.h"

#include <algorithm>

#include "Configure/FWK_ConfigLightsBeep.h"
#include "GUI_Input.h"
#include "GUI_Reading.h"
#include "UTL_Clock.h"

namespace {

StringC shownPage()
{
    const GUI::ScreenT screen = GUI::DesktopC::Instance()->GetScreen();
    return screen.caption + L"\n" + screen.title;
}

}  // namespace

void HeldKeyC::press(wchar_t key)
{
    if (key == GUI::KEYCODE_ENTER || key == GUI::KEYCODE_ESC || key == GUI::KEYCODE_POWER)
        GUI::InputC::Key(key);
    else
        hold([key] { GUI::InputC::Key(key); });
}

void HeldKeyC::type(const StringC& text)
{
    hold([text] { GUI::InputC::Type(text); });
}

void HeldKeyC::hold(std::function<void()> action)
{
    // Longer than anybody taps a key
    constexpr long long FIRST_WAIT = 500;
    FWK::ConfLightsBeepModelC keyboard;
    keyboard.LoadConfigData();
    m_llPeriod = keyboard.m_oSettings.keyRepeatDelay;
    // A period of 300 waits 500 first and then 300 each time; one of 800 waits 800 from the start.
    m_llNext = UTL::ClockC::Ticks() + std::max(FIRST_WAIT, m_llPeriod);
    m_fAction = action;
    m_sPage = shownPage();
    action();
}

long long HeldKeyC::limit(long long wait) const
{
    // With 120 ms to go, a wait of 1000 becomes 120; an overdue key gives 0.
    return m_fAction ? std::clamp(m_llNext - UTL::ClockC::Ticks(), 0LL, wait) : wait;
}

bool HeldKeyC::poll()
{
    if (!m_fAction || UTL::ClockC::Ticks() < m_llNext)
        return false;
    if (shownPage() != m_sPage) {
        release();
        return false;
    }
    // Counted from now, so a late poll is not followed by a burst of repeats.
    m_llNext = UTL::ClockC::Ticks() + m_llPeriod;
    // A copy: the page that the action opens may end the press, which drops m_fAction.
    const std::function<void()> action = m_fAction;
    action();
    return true;
}
