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
    /** In ticks of the clock. */
    long long time = 0;
    /** Pressed while a handler was at work: nobody could see what it would meet. */
    bool isForgotten = false;
};

/**
 * Knows what the user has had the time to read. Hands are quicker than eyes: who presses right after the
 * screen has changed by itself means what stood there before. What their own key brings they know by heart.
 */
class ReaderC {
public:
    void setPerson(bool person) { m_bPerson = person; }
    /** What they see from now on; each question has a number of its own, 0 is none. */
    void see(const ScreenT& screen, unsigned long question);
    /** Until a key has done all that it does, what changes on the screen comes from it. */
    void setAtWork(bool atWork) { m_bAtWork = atWork; }
    /** Whether they could know what the input does. Nothing answers a question unread, but ESC takes back a
     * page that what they typed has brought; function keys need their label and taps their page. A key
     * pressed twice at once means what it did first: not what it is called now, nor the hot key once more.
     * Arrows and letters may come as quickly as they type; but what is written behind a key that did not
     * count does not either, to the end of the entry and with the key that uses it. */
    bool hasRead(const InputEventC& event);
    /** What was pressed before. */
    void forget()
    {
        m_oLast.reset();
        m_llUnseen = m_llIgnoredEntry = 0;
    }
    /** A key that goes on with what the user enters. */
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
    /** Until then the user has not seen that a key did not count, and writes for what it was to open. */
    long long m_llUnseen = 0;
    /** Until then what is pressed belongs to an entry that does not count. */
    long long m_llIgnoredEntry = 0;
    /** It takes no entry. */
    bool m_bMessage = false;
    std::array<SeenT<StringC>, 12> m_aLabels;
    SeenT<StringC> m_oPage;
    SeenT<unsigned long> m_oQuestion;
};

}  // namespace GUI
