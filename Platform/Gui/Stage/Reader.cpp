#include "Reader.h"

#include "GUI_Input.h"
#include "GUI_Reading.h"
#include "UTL_Clock.h"

namespace GUI {

template <class T>
void ReaderC::look(SeenT<T>& seen, const T& now)
{
    if (seen.what != now)
        seen = {now, UTL::ClockC::Ticks()};
}

void ReaderC::see(const ScreenT& screen, unsigned long question)
{
    for (size_t key = 0; key < m_aLabels.size(); ++key)
        look(m_aLabels[key], screen.keys[key].text);
    look(m_oPage, screen.caption + L"\n" + screen.title);
    look(m_oQuestion, question);
}

bool ReaderC::isTyped(const InputEventC& event)
{
    return event.kind == InputEventC::KEY && event.value != KEYCODE_ENTER && event.value != KEYCODE_ESC;
}

bool ReaderC::hasRead(const InputEventC& event)
{
    const auto last = std::exchange(m_oLast, event);
    const bool isAgain = last && last->kind == event.kind && last->value == event.value;
    const auto isRead = [&](const auto& seen) { return event.time - seen.since >= TIME_TO_READ; };
    if (!m_bPerson)
        return true;
    if (m_oQuestion.what && !isRead(m_oQuestion))
        return isTyped(event);
    if (event.kind == InputEventC::FUNCTION_KEY)
        return isRead(m_aLabels[static_cast<size_t>(event.value)]) && (!isAgain || isRead(m_oPage));
    if (event.kind == InputEventC::HOTKEY)
        return !isAgain || event.time - last->time >= TIME_TO_READ;
    return event.kind != InputEventC::TAP || isRead(m_oPage);
}

}  // namespace GUI
