/*
 * Counts milliseconds for the process, derives the time of day from that count, and keeps a queue
 * of calls sorted by the tick at which they fall due. Run takes the due ones out and executes them
 * on the caller's thread, while Wait blocks until one falls due, somebody wakes it or the time is
 * up. Clock and queue have a mutex each. The queue reads the clock while it holds its own lock, so
 * code that holds the clock's lock must not call the queue.
 */
#include "UTL_Clock.h"

#include <chrono>
#include <condition_variable>
#include <map>
#include <mutex>
#include <optional>
#include <vector>

namespace UTL {

namespace {

long long steadyNow()
{
    return std::chrono::duration_cast<std::chrono::milliseconds>(
               std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

long long systemNow()
{
    return std::chrono::duration_cast<std::chrono::milliseconds>(
               std::chrono::system_clock::now().time_since_epoch())
        .count();
}

/** Ticks run from a start that Hold and Advance move; the time of day is the ticks and a shift. */
struct TimeC {
    std::mutex mutex;
    long long start = steadyNow();
    // The time of day at tick 0. With a shift of 1000000 and 5000 ticks, Now gives 1005000.
    long long shift = systemNow();
    std::optional<long long> held;

    long long ticks() const { return held ? *held : steadyNow() - start; }
};

TimeC& timeNow()
{
    // Not deleted, so that destructors of static objects can still read the clock while the
    // process ends.
    static TimeC& s_time = *new TimeC;
    return s_time;
}

class QueueC {
public:
    static QueueC& instance()
    {
        static QueueC& s_queue = *new QueueC;
        return s_queue;
    }

    CallQueueC::IdT post(long long ticks, std::function<void()> function)
    {
        std::lock_guard lock(m_oMutex);
        const CallQueueC::IdT id = ++m_ulLast;
        // The id in the key puts calls for the same tick in the order of their posting.
        m_mCalls.emplace(KeyT(ticks, id), std::move(function));
        m_mTimes.emplace(id, ticks);
        wakeSleeper();
        return id;
    }

    // Does nothing for an id that is unknown or whose call has already been taken out to run.
    void cancel(CallQueueC::IdT id)
    {
        std::function<void()> dropped;
        std::lock_guard lock(m_oMutex);
        const auto time = m_mTimes.find(id);
        if (time == m_mTimes.end())
            return;
        const auto call = m_mCalls.find(KeyT(time->second, id));
        dropped = std::move(call->second);
        m_mCalls.erase(call);
        m_mTimes.erase(time);
    }

    void drop(const std::function<bool(const std::type_info&)>& isGoing)
    {
        // Declared before the lock, and so destroyed behind it: what a function holds may itself cancel a
        // call.
        std::vector<std::function<void()>> dropped;
        std::lock_guard lock(m_oMutex);
        std::erase_if(m_mCalls, [&](auto& call) {
            if (!isGoing(call.second.target_type()))
                return false;
            m_mTimes.erase(call.first.second);
            dropped.push_back(std::move(call.second));
            return true;
        });
    }

    void run(const std::function<bool()>& goOn = nullptr)
    {
        // Tick and newest id are read once: a function that posts itself again is left for the
        // next run instead of keeping this one going for ever.
        const long long now = ClockC::Ticks();
        const CallQueueC::IdT last = newest();
        while (!goOn || goOn()) {
            // Taken one at a time, because the function runs without the lock and may post or
            // cancel others meanwhile.
            const std::function<void()> function = takeDue(now, last);
            if (!function)
                break;
            function();
        }
    }

    void wait(long long milliseconds)
    {
        std::unique_lock lock(m_oMutex);
        const bool held = ClockC::IsHeld();
        if (m_oSleeper.sleep) {
            if (!m_mCalls.empty() && !held)
                milliseconds = std::min(milliseconds, m_mCalls.begin()->first.first - ClockC::Ticks());
            // An earlier wake is used up here and ends the wait at once, as does an overdue call.
            // At tick 1200, with a call due at 1500, a wait of 1000 shrinks to 300.
            m_bSleeping = !std::exchange(m_bWoken, false) && milliseconds > 0;
            if (!m_bSleeping)
                return;
            // Others can post during the sleep. m_bSleeping is already set, so a post between here
            // and the sleep calls the sleeper's wake, which must not get lost.
            lock.unlock();
            m_oSleeper.sleep(milliseconds);
            lock.lock();
            m_bSleeping = m_bWoken = false;
            return;
        }
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
        while (!m_bWoken) {
            auto until = end;
            if (!m_mCalls.empty()) {
                const long long left = m_mCalls.begin()->first.first - ClockC::Ticks();
                if (left <= 0)
                    break;
                // Real time does not bring a call nearer while the clock is held, so the call does
                // not shorten the wait then.
                if (!held)
                    until =
                        std::min(until, std::chrono::steady_clock::now() + std::chrono::milliseconds(left));
            }
            // A post just notifies, and a timeout at a call's due time is not the end either: both
            // go round again to look at the first call afresh.
            if (m_oChanged.wait_until(lock, until) == std::cv_status::timeout && until == end)
                break;
        }
        m_bWoken = false;
    }

    void wake()
    {
        std::lock_guard lock(m_oMutex);
        m_bWoken = true;
        wakeSleeper();
    }

    void setSleeper(CallQueueC::SleeperT sleeper)
    {
        std::lock_guard lock(m_oMutex);
        m_oSleeper = std::move(sleeper);
    }

    std::optional<long long> next()
    {
        std::lock_guard lock(m_oMutex);
        if (m_mCalls.empty())
            return std::nullopt;
        return m_mCalls.begin()->first.first;
    }

private:
    using KeyT = std::pair<long long, CallQueueC::IdT>;

    // Needs m_oMutex held. The sleeper's wake runs under that lock, so it must not call the queue.
    void wakeSleeper()
    {
        m_oChanged.notify_all();
        if (std::exchange(m_bSleeping, false))
            m_oSleeper.wake();
    }

    CallQueueC::IdT newest()
    {
        std::lock_guard lock(m_oMutex);
        return m_ulLast;
    }

    /** The first call that is due and not newer than `last`; empty when there is none. */
    std::function<void()> takeDue(long long now, CallQueueC::IdT last)
    {
        std::lock_guard lock(m_oMutex);
        for (auto call = m_mCalls.begin(); call != m_mCalls.end() && call->first.first <= now; ++call) {
            // Skipped rather than ending the search: a newer call may have an earlier tick and
            // stand before older ones that are due.
            if (call->first.second > last)
                continue;
            std::function<void()> function = std::move(call->second);
            m_mTimes.erase(call->first.second);
            m_mCalls.erase(call);
            return function;
        }
        return nullptr;
    }

    std::mutex m_oMutex;
    std::condition_variable m_oChanged;
    std::map<KeyT, std::function<void()>> m_mCalls;
    std::map<CallQueueC::IdT, long long> m_mTimes;
    CallQueueC::IdT m_ulLast = 0;
    bool m_bWoken = false;
    CallQueueC::SleeperT m_oSleeper;
    bool m_bSleeping = false;
};

}  // namespace

long long ClockC::Now()
{
    TimeC& time = timeNow();
    std::lock_guard lock(time.mutex);
    return time.ticks() + time.shift;
}

void ClockC::Set(long long utc)
{
    TimeC& time = timeNow();
    std::lock_guard lock(time.mutex);
    time.shift = utc - time.ticks();
}

long long ClockC::Ticks()
{
    TimeC& time = timeNow();
    std::lock_guard lock(time.mutex);
    return time.ticks();
}

void ClockC::Hold()
{
    TimeC& time = timeNow();
    std::lock_guard lock(time.mutex);
    time.held = time.ticks();
}

void ClockC::Release()
{
    TimeC& time = timeNow();
    std::lock_guard lock(time.mutex);
    // Ticks go on from the held value: held at 5000 with the steady clock at 90000, start becomes
    // 85000.
    if (time.held)
        time.start = steadyNow() - *time.held;
    time.held.reset();
}

bool ClockC::IsHeld()
{
    TimeC& time = timeNow();
    std::lock_guard lock(time.mutex);
    return time.held.has_value();
}

// Leaves the clock held. It goes from one due tick to the next, so that a function sees its own
// due time: from 1000, Advance(500) with calls at 1200 and 1400 runs them at those ticks and stops
// at 1500. Calls posted on the way run too if they fall due by the end.
void ClockC::Advance(long long milliseconds)
{
    TimeC& time = timeNow();
    const auto moveTo = [&time](long long ticks) {
        std::lock_guard lock(time.mutex);
        // An overdue call must not turn the clock back.
        time.held = std::max(time.ticks(), ticks);
    };
    const long long end = Ticks() + milliseconds;
    while (const std::optional<long long> next = QueueC::instance().next()) {
        if (*next > end)
            break;
        moveTo(*next);
        QueueC::instance().run();
    }
    moveTo(end);
}

CallQueueC::IdT CallQueueC::Post(std::function<void()> function)
{
    return QueueC::instance().post(ClockC::Ticks(), std::move(function));
}

CallQueueC::IdT CallQueueC::PostAt(long long ticks, std::function<void()> function)
{
    return QueueC::instance().post(ticks, std::move(function));
}

void CallQueueC::Cancel(IdT id) { QueueC::instance().cancel(id); }

void CallQueueC::Run(const std::function<bool()>& goOn) { QueueC::instance().run(goOn); }

void CallQueueC::Wait(long long milliseconds) { QueueC::instance().wait(milliseconds); }

void CallQueueC::Wake() { QueueC::instance().wake(); }

void CallQueueC::Drop(const std::function<bool(const std::type_info&)>& isGoing)
{
    QueueC::instance().drop(isGoing);
}

void CallQueueC::SetSleeper(SleeperT sleeper) { QueueC::instance().setSleeper(std::move(sleeper)); }

bool CallQueueC::IsCallDue()
{
    const std::optional<long long> next = QueueC::instance().next();
    return next && *next <= ClockC::Ticks();
}

}  // namespace UTL
