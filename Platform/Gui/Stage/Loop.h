#pragma once

#include <atomic>
#include <deque>
#include <mutex>

#include "GUI_Input.h"
#include "Reader.h"
#include "UTL_Clock.h"

namespace GUI {

class DialogC;
struct ViewC;

/**
 * The loop of the user interface. It takes one event after the other: what the user did, posted calls,
 * timers. An input of the user goes this way:
 * - `put` queues it, from any thread.
 * - ReaderC says whether the user could know what the input does; else it does not count, and the page says
 *   so.
 * - StageC knows the active page, and `deliver` brings the input there. A function key goes to the first one
 *   that defines it, from the widget in focus outwards.
 * - When the handler has returned, its later work runs (OBS_Later.h), and StageC shows and hides pages.
 * - DesktopC publishes the new screen.
 */
class LoopC {
public:
    static LoopC& instance();

    void put(const InputEventC& event);
    void setSource(std::function<bool()> source) { m_fSource = std::move(source); }

    /** Runs until `end` is called, from any thread; returns at once when that has happened before. */
    void run();
    /** Forgets the end of the last run and the inputs left from it. To be called when nothing of that run
     * asks for them any more. */
    void forget();
    void end();
    bool isEnding() const { return m_bEnding; }

    /** One round of the loop. A modal dialog passes itself: the round closes it when nobody can answer it any
     * more. */
    void step(DialogC* modal = nullptr);

    /** Handles one event with all that follows from it. */
    void handle(const InputEventC& event);

    /** Presses a key from within a handler. As with a key of the user, the page may take it before the widget
     * in focus. */
    static void press(wchar_t key);

    bool isAwaited() const { return m_bAwaited; }
    bool isTyping() const { return UTL::ClockC::Ticks() < m_llTyping; }
    bool isFillingIn() const { return UTL::ClockC::Ticks() < m_llFillingIn; }
    /** Whether the key before this one was a function key, which has used what was typed until then. */
    bool isBehindFunctionKey() const { return m_bBehindFunctionKey; }
    /** For handlers at work: whether the user has pressed this key meanwhile. All else pressed meanwhile,
     * except ESC, will not count: the user cannot know what it would do. */
    bool isPending(InputEventC::KindT kind, long value);
    void drop(InputEventC::KindT kind, long value);

    /** In tests, answers in place of the user when a modal dialog waits; false when there is no answer. */
    std::function<bool()> answerModal;

    ReaderC reader;

private:
    bool askSource(bool awaited);
    /** Fetches what the user has pressed by now. Of these inputs, those for which the predicate is true will
     * not count. */
    template <class Predicate>
    void forgetNew(const Predicate& isForgotten);
    bool fetch(InputEventC& event);
    void tellTooEarly(const InputEventC& event);
    void deliver(const InputEventC& event);
    /** False when the page or its tabbed dialog used the key, or is gone. */
    static bool askPage(const ViewC& view, wchar_t key, bool pressed);
    static void deliverKey(const ViewC& view, wchar_t key);
    static void deliverFunctionKey(const ViewC& view, FncKeys key);
    static void deliverTap(const ViewC& view, PointT point, PointT release);

    std::mutex m_oMutex;
    std::deque<InputEventC> m_vQueue;
    std::function<bool()> m_fSource;
    std::atomic<bool> m_bEnding = false;
    bool m_bAwaited = false;
    /** The last time, as ClockC::Ticks counts, at which no handler was at work. */
    long long m_llFree = 0;
    /** Until this time the next key of the same entry may come. */
    long long m_llTyping = 0;
    /** Until this time the user may begin the next entry on the page. */
    long long m_llFillingIn = 0;
    bool m_bFunctionKey = false;
    bool m_bBehindFunctionKey = false;
    /** Label of a function key that was pressed too early and did not count, for as long as the user only
     * types: perhaps without having read the message about it. */
    StringC m_sMissed;
};

}  // namespace GUI
