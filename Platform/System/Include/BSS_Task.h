#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

namespace BSS::TSK {

enum StartModeT { START_NORMAL = 0 };
enum StopModeT { STOP_NORMAL = 0 };

class NodeC {
public:
    NodeC() = default;
    NodeC(const NodeC&) = delete;
    NodeC& operator=(const NodeC&) = delete;
    virtual ~NodeC() = default;
};

/** A part of the task tree. The host calls init and start once each, later stop and cleanup. */
class SysComponentC : public NodeC {
public:
    virtual void init(StartModeT) {}
    virtual void start(StartModeT) {}
    virtual void stop(StopModeT) {}
    virtual void cleanup(StopModeT) {}
};

/** Passes each call on to its children: init and start in the order in which they were added, stop and
   cleanup in the reverse order. */
class SysComponentContainerC : public SysComponentC {
public:
    /** The child stays the caller's and must outlive the last call. */
    void addChild(SysComponentC* child);

    void init(StartModeT mode) override;
    void start(StartModeT mode) override;
    void stop(StopModeT mode) override;
    void cleanup(StopModeT mode) override;

private:
    std::vector<SysComponentC*> m_aChildren;
};

class TaskC : public SysComponentC {
public:
    void start(StartModeT) override { OnTaskStart(); }
    void stop(StopModeT) override { OnTaskEnd(); }

    /** Waits, and nothing else runs meanwhile. Returns at once while the clock is held, as in tests. */
    static void delay(unsigned long ms);

protected:
    virtual void OnTaskStart() {}
    virtual void OnTaskEnd() {}
};

/** A thread that holds the mutex may lock it again. */
using MutexC = std::recursive_mutex;
using LockC = std::lock_guard<MutexC>;

/** Connects a function with a subject until the last copy of this pointer is gone. After that the function is
 * never called again. */
using ConnectionT = std::shared_ptr<void>;

/** Tells its listeners of events. Every event is posted to the call queue, so no listener runs inside notify
   and a listener may destroy the object that notifies it. */
class SubjectC {
public:
    using FunctionT = std::function<void(unsigned short event, unsigned long data)>;

    SubjectC();
    SubjectC(const SubjectC&) = delete;
    SubjectC& operator=(const SubjectC&) = delete;

    /** Drops the events that are still on their way. */
    ~SubjectC();

    /** May be called from any thread. */
    void notify(unsigned short event, unsigned long data = 0);

    /** The function hears of the events from now on. */
    [[nodiscard]] ConnectionT connect(FunctionT function);

private:
    struct ListenersT;
    std::shared_ptr<ListenersT> m_poListeners;
};

}  // namespace BSS::TSK
