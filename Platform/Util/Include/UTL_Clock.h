#pragma once

#include <functional>
#include <typeinfo>

namespace UTL {

/** The instrument's time. All functions may be called from any thread. */
class ClockC {
public:
    /** UTC, milliseconds since 1970. */
    static long long Now();
    static void Set(long long utc);

    /** Milliseconds since the start; Set does not touch them. */
    static long long Ticks();

    /** Stops the time, for tests and simulated time. */
    static void Hold();
    static void Release();
    static bool IsHeld();

    /** Moves a stopped clock on and makes the posted calls that fall due on the way, in order of time. */
    static void Advance(long long milliseconds);
};

/** Calls to be made in the user-interface thread, emptied by its loop and by every nested one. */
class CallQueueC {
public:
    using IdT = unsigned long;

    /** From any thread. */
    static IdT Post(std::function<void()> function);
    static IdT PostAt(long long ticks, std::function<void()> function);

    /** A cancelled call is never made, also when another call of the same Run cancels it. */
    static void Cancel(IdT id);

    /** Makes the calls that are due, in order of time, then of posting, for as long as `goOn` allows. What
     * they post waits for the next Run. */
    static void Run(const std::function<bool()>& goOn = nullptr);

    /** Sleeps until a call is due or posted, at most so many milliseconds. */
    static void Wait(long long milliseconds);

    /** Wakes Wait, for events that come by another road. */
    static void Wake();

    /** What Wait does on a host whose own events come by another road: both wake it. */
    struct SleeperT {
        std::function<void(long long milliseconds)> sleep;
        /** From any thread. */
        std::function<void()> wake;
    };
    static void SetSleeper(SleeperT sleeper);

    static bool IsCallDue();

    /** Drops the calls whose function is of such a type: one of a library that is about to go. */
    static void Drop(const std::function<bool(const std::type_info& type)>& isGoing);
};

}  // namespace UTL
