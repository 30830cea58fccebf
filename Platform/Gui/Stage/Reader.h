#pragma once

#include <optional>

#include "GUI_Screen.h"

namespace GUI {

/** One thing the user did. */
struct InputEventC {
    enum KindT { KEY, FUNCTION_KEY, FIX_KEY, CALCULATOR, HOTKEY, ICON, TAP, TAP_ID };
    KindT kind;
    long value = 0;
    PointT point{};
    /** Where the finger left the screen again. */
    PointT release = point;
    /** Milliseconds, as ClockC::Ticks counts. */
    long long time = 0;
    /** The input does not count: it was pressed while a handler was at work, and nobody could see what it
     * would do. */
    bool isForgotten = false;
};

/**
 * Decides whether an input of the user counts. Hands are quicker than eyes: a key pressed right after the
 * screen has changed by itself was meant for what stood there before. A label that the user's own key has
 * brought is expected, and may be pressed at once.
 */
class ReaderC {
public:
    void setPerson(bool person) { m_bPerson = person; }
    /** Notes what the user sees from now on. `question` is the number of the modal dialog shown, 0 for none.
     */
    void see(const ScreenT& screen, unsigned long question);
    /** While a key is at work, the user expects what changes on the screen. */
    void setAtWork(bool atWork) { m_bAtWork = atWork; }
    /**
     * Whether the input counts, because the user could know what it does:
     * - Arrows and letters count at once; only a message box takes no letters. A function key behind letters
     *   typed into a modal page counts at once, too: it uses them.
     * - All else counts in a modal dialog only once the user could read it. But ESC may come at once, to take
     *   back a page that typing has opened.
     * - A function key counts once its label could be read, a tap once the page could.
     * - A second press right after the first is an accident. It does not count for a hotkey, nor for a
     *   function key whose label or page the first press has changed.
     * - After a key that did not count, the letters typed right behind it do not count either, up to the end
     *   of their entry, nor does the key that would use this entry.
     */
    bool hasRead(const InputEventC& event);
    /** Forgets what was pressed before. */
    void forget()
    {
        m_oLast.reset();
        m_llUnseen = m_llIgnoredEntry = 0;
    }
    /** Whether the input is a key that decides nothing: any but ENTER and ESC. */
    static bool isTyped(const InputEventC& event);

private:
    template <class T>
    struct SeenT {
        T what{};
        long long since = 0;
        bool isExpected = false;
    };
    template <class T>
    void look(SeenT<T>& seen, const T& now) const;

    bool couldRead(const InputEventC& event, const std::optional<InputEventC>& last) const;

    bool m_bPerson = false;
    bool m_bAtWork = false;
    std::optional<InputEventC> m_oLast;
    /** Until this time the user has not seen that a key did not count, and writes for the page that it was to
     * open. */
    long long m_llUnseen = 0;
    /** Until this time letters belong to an entry that does not count, and so does the key that uses them. */
    long long m_llIgnoredEntry = 0;
    /** The screen shows a message box, which takes no letters. */
    bool m_bMessage = false;
    std::array<SeenT<StringC>, 12> m_aLabels;
    SeenT<StringC> m_oPage;
    SeenT<unsigned long> m_oQuestion;
};

}  // namespace GUI
