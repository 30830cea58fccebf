#include "Reader.h"

#include <algorithm>

#include "GUI_Input.h"
#include "GUI_Reading.h"
#include "UTL_Clock.h"

namespace GUI {

template <class T>
void ReaderC::look(SeenT<T>& seen, const T& now) const
{
    if (seen.what != now)
        seen = {now, UTL::ClockC::Ticks(), m_bAtWork};
}

void ReaderC::see(const ScreenT& screen, unsigned long question)
{
    for (size_t key = 0; key < m_aLabels.size(); ++key)
        look(m_aLabels[key], screen.keys[key].text);
    look(m_oPage, screen.caption + L"\n" + screen.title);
    look(m_oQuestion, question);
    m_bMessage = screen.box.has_value();
}

bool ReaderC::isTyped(const InputEventC& event)
{
    return event.kind == InputEventC::KEY && event.value != KEYCODE_ENTER && event.value != KEYCODE_ESC;
}

/** Whether the key writes a character or deletes one. */
static bool isWritten(const InputEventC& event)
{
    return event.kind == InputEventC::KEY &&
           (event.value == KEYCODE_BACKSPACE || IsCharacterKey(static_cast<wchar_t>(event.value)));
}

static bool isEscape(const InputEventC& event)
{
    return event.kind == InputEventC::KEY && event.value == KEYCODE_ESC;
}

bool ReaderC::hasRead(const InputEventC& event)
{
    // Milliseconds. A user who pauses for longer has read that the entry did not count, and begins it anew.
    constexpr long long PAUSE_IN_ENTRY = 1500;
    const auto last = std::exchange(m_oLast, event);
    if (isTyped(event) && !isWritten(event))
        return !event.isForgotten;
    // A user who taps is looking at the screen, so what is typed from now on counts again.
    if (event.kind == InputEventC::TAP)
        m_llUnseen = m_llIgnoredEntry = 0;
    // A message that swallowed letters can be answered with a function key as soon as the user has looked up.
    // ENTER still belongs to the letters.
    const bool isAnswer = m_bMessage && event.kind == InputEventC::FUNCTION_KEY;
    const long long from = isWritten(event) ? std::max(m_llUnseen, m_llIgnoredEntry)
                           : isAnswer       ? std::min(m_llUnseen, m_llIgnoredEntry)
                                            : m_llIgnoredEntry;
    const bool counts = !event.isForgotten && event.time >= from && (!m_bPerson || couldRead(event, last));
    // The time runs from now, not from the press: a page that was at work shows only now that the key did not
    // count.
    const long long now = UTL::ClockC::Ticks();
    // A key pressed too early for a page that has just opened was meant for the page before. What the user
    // writes next is meant for the new page, and counts.
    const bool isPage = m_oQuestion.what && !m_bMessage;
    if (!counts && (!isPage || isWritten(event)))
        m_llUnseen = now + TIME_TO_LOOK_UP;
    if (!counts && isWritten(event))
        m_llIgnoredEntry = now + PAUSE_IN_ENTRY;
    return counts;
}

bool ReaderC::couldRead(const InputEventC& event, const std::optional<InputEventC>& last) const
{
    // Milliseconds. Nobody means to press a key twice so quickly: the finger trembled, or the key bounced.
    constexpr long long DOUBLE_PRESS = 150;
    const bool isAgain = last && last->kind == event.kind && last->value == event.value &&
                         event.time - last->time < DOUBLE_PRESS;
    const auto isThere = [&](const auto& seen, long long time) { return event.time - seen.since >= time; };
    const auto isRead = [&](const auto& seen) { return isThere(seen, TIME_TO_READ); };
    if (isWritten(event))
        return !m_bMessage;
    // ESC right behind typing takes back what was typed, together with the page that it has opened.
    if (isEscape(event) && m_oQuestion.isExpected && !m_bMessage && last && last->kind == InputEventC::KEY &&
        !isEscape(*last))
        return true;
    // A user who writes into a page knows the function key that uses the entry: it counts at once.
    const bool usesEntry = m_oQuestion.what && !m_bMessage && event.kind == InputEventC::FUNCTION_KEY &&
                           last && isWritten(*last) && last->time >= m_oQuestion.since;
    if (m_oQuestion.what && !usesEntry && !isRead(m_oQuestion))
        return false;
    if (event.kind == InputEventC::FUNCTION_KEY) {
        const auto& label = m_aLabels[static_cast<size_t>(event.value)];
        return (usesEntry || label.isExpected || isRead(label)) &&
               (!isAgain || (isThere(label, DOUBLE_PRESS) && isThere(m_oPage, DOUBLE_PRESS)));
    }
    if (event.kind == InputEventC::HOTKEY)
        return !isAgain;
    return event.kind != InputEventC::TAP || isRead(m_oPage);
}

}  // namespace GUI
