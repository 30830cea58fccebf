#pragma once

#include <cstddef>
#include <exception>
#include <functional>

/**
 * Later work: what a handler asks for and what runs when it has returned, in the order in which it was
 * asked for. So no handler finds its page closed or deleted under its feet.
 */
namespace OBS {

using WorkT = std::function<void()>;

/** Runs the function as an event: the later work follows, to its end. */
void Handle(const WorkT& event);

/** Asks for later work. Outside a running event it waits for the next one, or for Settle. */
void Later(WorkT work);

/** Makes the posted calls that are due and runs the later work, to the end. Inside a running event it does
 * nothing: the later work has to wait for the handler. */
void Settle();

/**
 * A loop inside a handler, with later work of its own, for as long as the object lives. What is left of it
 * at the end waits for the handler beneath.
 */
class NestedLoopC {
public:
    NestedLoopC();
    NestedLoopC(const NestedLoopC&) = delete;
    NestedLoopC& operator=(const NestedLoopC&) = delete;
    ~NestedLoopC();

    size_t level() const { return m_uLevel; }

    /** Runs no more later work, also not behind the running handler. */
    void End();

private:
    size_t m_uLevel;
};

/** Asks for later work of an outer loop; 0 is the outermost one. */
void LaterAt(size_t level, WorkT work);

/**
 * Runs the work. An error that nobody in it expected goes to whom SetErrorHandler names: what was going on
 * ends, the instrument goes on. Events and later work run so.
 */
void Guard(const WorkT& work);

/** False from the handler, and no handler: the error is thrown on. */
void SetErrorHandler(std::function<bool(const std::exception&)> handler);

/**
 * Called whenever the later work has come to its end; true when it did something, so that its own later
 * work runs too. The user interface brings dialogs to light and hides them here.
 */
void SetIdleWork(std::function<bool()> idle);

}  // namespace OBS
