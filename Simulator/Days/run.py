#!/usr/bin/env python3
"""Random working days on the simulated instrument, compared with what a surveyor expects. README.md tells more.

    ./days receiver|station|small|lines|hands [DAYS] [--seed FIRST] [-j PROCESSES]
    ./days lines table
    ./days pages [STEPS]                                 every page within so many steps of the main menu
    ./days receiver --one SEED [--steps 3,7,9] [-v]      one day; -v shows each screen
    ./days receiver --shrink SEED                        the fewest steps that still show its first deviation
"""
import argparse
import collections
import concurrent.futures
import ctypes
import signal
import sys
import time

sys.dont_write_bytecode = True

import instrument

SHORTEN_FOR = 30  # seconds for each cause
FEW = 8  # steps whose keys can be read


def kinds():
    from hands import Hands
    from lines import Lines
    from receiver import Receiver
    from small import Small
    from station import Station
    return {"receiver": Receiver, "station": Station, "small": Small, "lines": Lines, "hands": Hands}


def live(kind, seed, steps=None, show=False, until=None):
    """One day: its deviations, its steps, and the keys of each time that the instrument was on."""
    day = kinds()[kind](seed, steps, show)
    return seed, day.run(until), day.plan, day.pressed


def shrink(kind, seed, cause=None):
    """The first deviation of that cause, or of any, with the fewest steps that still show it."""
    cause = cause or next((found[1] for found in live(kind, seed)[1]), None)
    until = time.time() + SHORTEN_FOR

    def shown_by(steps):
        _, found, plan, pressed = live(kind, seed, steps, until=cause)
        if not found or found[-1][1] != cause:
            return None
        return found[-1], [each for each in plan if each[0] <= found[-1][0]], pressed

    best = cause and shown_by(None)
    size = len(best[1]) if best else 0
    while size:
        at = 0
        while at < len(best[1]) and time.time() < until:
            steps = [step for step, _ in best[1]]
            fewer = shown_by(steps[:at] + steps[at + size:])
            best, at = (fewer, at) if fewer else (best, at + size)
        size //= 2
    return best and (seed, *best)


def tell(kind, shortest):
    seed, (_, cause, text), plan, pressed = shortest
    print(f"\n{cause}\n    " + "\n    ".join(text.split("\n")[:12]))
    print("  steps:", ", ".join(name for _, (name, _) in plan))
    if len(plan) <= FEW:
        for keys in pressed:
            print("  keys: ", " ".join(keys))
    print(f"  again: ./days {kind} --one {seed} --steps {','.join(str(step) for step, _ in plan)} -v", flush=True)


def end_with_parent():
    ctypes.CDLL(None).prctl(1, signal.SIGKILL)
    signal.signal(signal.SIGINT, signal.SIG_DFL)


def workers(processes):
    return concurrent.futures.ProcessPoolExecutor(processes, initializer=end_with_parent)


def many(kind, seeds, processes):
    days, steps, causes = 0, 0, collections.defaultdict(list)
    with workers(processes) as pool:
        for done in concurrent.futures.as_completed([pool.submit(live, kind, seed) for seed in seeds]):
            seed, found, plan, _ = done.result()
            days, steps = days + 1, steps + len(plan)
            for step, cause, _ in found:
                causes[cause].append((step, seed))
            if sys.stderr.isatty():
                print(f"\r{days} days, {sum(map(len, causes.values()))} deviations ", end="", file=sys.stderr)
        bad = {seed for each in causes.values() for _, seed in each}
        print(f"\n{days} {kind} days, {steps} actions: {len(bad)} days with a deviation")
        order = sorted(causes, key=lambda cause: -len(causes[cause]))
        for cause in order:
            print(f"{len(causes[cause]):5}  {1000 * len(causes[cause]) / steps:5.1f} per 1,000  {cause}", flush=True)
        for shortest in pool.map(shrink, [kind] * len(order), [min(causes[cause])[1] for cause in order], order):
            if shortest:
                tell(kind, shortest)
    return bool(causes)


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("kind", choices=["receiver", "station", "small", "lines", "hands", "pages"])
    parser.add_argument("days", nargs="?", help="how many, or table")
    parser.add_argument("--seed", type=int, default=1)
    parser.add_argument("--one", type=int)
    parser.add_argument("--steps", type=lambda text: [int(step) for step in text.split(",")])
    parser.add_argument("--shrink", type=int)
    parser.add_argument("-j", type=int, default=4)
    parser.add_argument("-v", action="store_true")
    options = parser.parse_args()
    instrument.clean_up()
    if options.kind == "pages":
        from pages import on_all_instruments
        with workers(options.j) as pool:
            return on_all_instruments(int(options.days or 4), pool)
    if options.days == "table":
        from lines import table
        return table()
    if options.one is not None:
        found = live(options.kind, options.one, options.steps, options.v)[1]
        for step, cause, text in found:
            print(f"\nstep {step}: {cause}\n{text}")
        return bool(found)
    if options.shrink is not None:
        shortest = shrink(options.kind, options.shrink)
        if shortest:
            tell(options.kind, shortest)
        return bool(shortest)
    return many(options.kind, range(options.seed, options.seed + int(options.days or 50)), options.j)


if __name__ == "__main__":
    sys.exit(main())
