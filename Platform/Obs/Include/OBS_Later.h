#pragma once

#include <cstddef>
#include <exception>
#include <functional>

/**
 * Later work is what a handler asks for with Later and what runs when the handler has returned, in the order
 * in which it was asked for. So no handler finds its page closed or deleted under its feet.
 */
namespace OBS {

using WorkT = std::function<void()>;

/** Runs the function as an event: the later work that it asks for follows, to its end. Within a running event
 * it only calls the function. */
void Handle(const WorkT& event);

/** Asks for later work. Outside a running event it waits for the next one, or for Settle. */
void Later(WorkT work);

/** Makes the posted calls that are due and runs the later work, to the end. Does nothing inside a running
 * event: the later work has to wait for the handler. */
void Settle();

/**
 * A loop inside a handler, as a modal dialog has one. It has later work of its own for as long as the object
 * lives. Work that is left at its end runs when the outer handler has returned.
 */
class NestedLoopC {
public:
    NestedLoopC();
    NestedLoopC(const NestedLoopC&) = delete;
    NestedLoopC& operator=(const NestedLoopC&) = delete;
    ~NestedLoopC();

    size_t level() const { return m_uLevel; }

    /** From now on the loop runs no later work, not even behind the running handler. */
    void End();

private:
    size_t m_uLevel;
};

/** Asks for later work in the loop of this level; 0 is the outermost loop. */
void LaterAt(size_t level, WorkT work);

/**
 * Runs the work. An exception that leaves it goes to the handler given to SetErrorHandler: the work has ended
 * then, and the instrument goes on. All events and all later work run in a guard.
 */
void Guard(const WorkT& work);

/** Sets who hears of exceptions that leave a guarded work. Without a handler, or when it answers false, the
 * exception is thrown on. */
void SetErrorHandler(std::function<bool(const std::exception&)> handler);

/**
 * Called whenever the later work has come to its end; true when it did something, so that its own later
 * work runs too. The user interface brings dialogs to light and hides them here.
 */
void SetIdleWork(std::function<bool()> idle);

}  // namespace OBS
