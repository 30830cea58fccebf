/*
 * Runs events and puts off work until the event that asked for it has returned. The queues form a
 * stack of levels: Handle and Later use the topmost, and a NestedLoopC adds one for its lifetime.
 * After an event, Handle drains its level and calls the idle work when the queue is empty. Guard
 * offers exceptions to the error handler.
 */
#include "OBS_Later.h"

#include <deque>

#include "UTL_Clock.h"
#include "UTL_Replaceable.h"

namespace OBS {

namespace {

struct LevelC {
    std::deque<WorkT> work;
    bool running = false;
    bool ended = false;
};

// Never destroyed: global objects may still ask for later work at the end of the process.
std::deque<LevelC>& levels()
{
    // A deque, because Handle and runWork hold a reference to their level while nested loops add
    // and remove others at the back; a vector could move it.
    static std::deque<LevelC>& s_levels = *new std::deque<LevelC>(1);
    return s_levels;
}

UTL::ReplaceableC<std::function<bool()>>& idleWork()
{
    static auto& s_idle = *new UTL::ReplaceableC<std::function<bool()>>;
    return s_idle;
}

using ErrorHandlerT = std::function<bool(const std::exception&)>;

UTL::ReplaceableC<ErrorHandlerT>& errorHandler()
{
    static auto& s_handler = *new UTL::ReplaceableC<ErrorHandlerT>;
    return s_handler;
}

/** Holds the mark that an event is running, even when it ends by an exception. */
class RunningC {
public:
    explicit RunningC(LevelC& level) : m_oLevel(level) { m_oLevel.running = true; }
    ~RunningC() { m_oLevel.running = false; }

private:
    LevelC& m_oLevel;
};

bool idle()
{
    bool didSomething = false;
    if (const auto& work = idleWork().Get())
        Guard([&] { didSomething = work(); });
    return didSomething;
}

void runWork(LevelC& level)
{
    do {
        while (!level.ended && !level.work.empty()) {
            // Taken off the queue before it runs, since it may itself call Later or leave by an
            // exception.
            const WorkT work = std::move(level.work.front());
            level.work.pop_front();
            Guard(work);
        }
    } while (!level.ended && (idle() || !level.work.empty()));
}

}  // namespace

void Handle(const WorkT& event)
{
    LevelC& level = levels().back();
    // An event inside another runs at once and unguarded: its exception reaches the Guard around
    // the outer event, and its later work waits until that one has returned.
    if (level.running) {
        event();
        return;
    }
    const RunningC running(level);
    Guard(event);
    runWork(level);
}

void Later(WorkT work) { levels().back().work.push_back(std::move(work)); }

void Settle()
{
    const LevelC& level = levels().back();
    if (level.running)
        return;
    const auto goOn = [&level] { return !level.ended; };
    do {
        // The empty event does nothing itself; it makes Handle drain the queue.
        Handle([] {});
        Guard([&] { UTL::CallQueueC::Run(goOn); });
    } while (goOn() && (UTL::CallQueueC::IsCallDue() || !level.work.empty()));
}

NestedLoopC::NestedLoopC() : m_uLevel(levels().size()) { levels().emplace_back(); }

NestedLoopC::~NestedLoopC()
{
    // Saved before pop_back destroys the level, then put behind the work of the level beneath, in
    // the same order.
    std::deque<WorkT> left = std::move(levels().back().work);
    levels().pop_back();
    for (WorkT& work : left)
        levels().back().work.push_back(std::move(work));
}

void NestedLoopC::End() { levels()[m_uLevel].ended = true; }

void LaterAt(size_t level, WorkT work)
{
    // A level that has closed meanwhile becomes the topmost: with two levels open, 5 leads to 1.
    levels()[std::min(level, levels().size() - 1)].work.push_back(std::move(work));
}

void Guard(const WorkT& work)
{
    try {
        work();
    } catch (const std::exception& error) {
        const ErrorHandlerT& handler = errorHandler().Get();
        if (!handler || !handler(error))
            throw;
    }
}

void SetErrorHandler(std::function<bool(const std::exception&)> handler)
{
    errorHandler().Set(std::move(handler), __builtin_return_address(0));
}

void SetIdleWork(std::function<bool()> idle) { idleWork().Set(std::move(idle), __builtin_return_address(0)); }

}  // namespace OBS
