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

/** Takes one event after the other: what the user did, posted calls, timers. */
class LoopC {
public:
    static LoopC& instance();

    void put(const InputEventC& event);
    void setSource(std::function<bool()> source) { m_fSource = std::move(source); }

    /** Runs until end is called, from any thread; at once when it was called before. */
    void run();
    /** Forgets what a run has left, its end and what the user pressed: once nothing of it asks any more. */
    void forget();
    void end();
    bool isEnding() const { return m_bEnding; }

    /** One round. A modal dialog gives itself, so that it ends when nobody can answer it any more. */
    void step(DialogC* modal = nullptr);

    /** Handles one event with all that follows from it. */
    void handle(const InputEventC& event);

    /** As the key does, from within a handler: the page may take it before the widget in focus. */
    static void press(wchar_t key);

    bool isAwaited() const { return m_bAwaited; }
    bool isTyping() const { return UTL::ClockC::Ticks() < m_llTyping; }
    bool isFillingIn() const { return UTL::ClockC::Ticks() < m_llFillingIn; }
    /** The key before this one was a function key: it has used what was typed. */
    bool isBehindFunctionKey() const { return m_bBehindFunctionKey; }
    /** For handlers at work. What else the user pressed meanwhile, but for ESC, is forgotten: they cannot
     * know what it would meet. */
    bool isPending(InputEventC::KindT kind, long value);
    void drop(InputEventC::KindT kind, long value);

    /** Stands in for the user when a modal dialog waits; false when nobody answers. */
    std::function<bool()> answerModal;

    ReaderC reader;

private:
    bool askSource(bool awaited);
    /** Asks the source what the user has pressed by now: of it, what the predicate names does not count. */
    template <class Predicate>
    void forgetNew(const Predicate& isForgotten);
    bool fetch(InputEventC& event);
    void tellTooEarly(const InputEventC& event);
    void deliver(const InputEventC& event);
    /** False when the page or its tabs took the key, or are gone. */
    static bool askPage(const ViewC& view, wchar_t key, bool pressed);
    static void deliverKey(const ViewC& view, wchar_t key);
    static void deliverFunctionKey(const ViewC& view, FncKeys key);
    static void deliverTap(const ViewC& view, PointT point, PointT release);

    std::mutex m_oMutex;
    std::deque<InputEventC> m_vQueue;
    std::function<bool()> m_fSource;
    std::atomic<bool> m_bEnding = false;
    bool m_bAwaited = false;
    /** When no handler was at work for the last time. */
    long long m_llFree = 0;
    /** Until then the next key of an entry may come. */
    long long m_llTyping = 0;
    /** Until then the next entry may begin. */
    long long m_llFillingIn = 0;
    bool m_bFunctionKey = false;
    bool m_bBehindFunctionKey = false;
    /** The function key that did not count; since then the user has only typed, perhaps without a look. */
    StringC m_sMissed;
};

}  // namespace GUI
