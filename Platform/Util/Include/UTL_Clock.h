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

/** Calls that any thread may post and that are made in the thread of the user interface, by its loop and
 * every nested one. */
class CallQueueC {
public:
    using IdT = unsigned long;

    /** From any thread. */
    static IdT Post(std::function<void()> function);
    static IdT PostAt(long long ticks, std::function<void()> function);

    /** A cancelled call is never made, even when another call of the same Run cancels it. */
    static void Cancel(IdT id);

    /** Makes the calls that are due, in order of time, then of posting, for as long as `goOn` allows. What
     * these calls post waits for the next Run. */
    static void Run(const std::function<bool()>& goOn = nullptr);

    /** Sleeps until a call is due or posted, at most so many milliseconds. */
    static void Wait(long long milliseconds);

    /** Ends a running Wait, for events that do not come through this queue. */
    static void Wake();

    /** Replaces the sleep of Wait on a host that has events of its own, such as those of a window: `sleep`
     * returns on such an event and on `wake`. */
    struct SleeperT {
        std::function<void(long long milliseconds)> sleep;
        /** From any thread. */
        std::function<void()> wake;
    };
    static void SetSleeper(SleeperT sleeper);

    static bool IsCallDue();

    /** Drops the calls whose function is of such a type, because the library of the function is about to be
     * unloaded. */
    static void Drop(const std::function<bool(const std::type_info& type)>& isGoing);
};

}  // namespace UTL
