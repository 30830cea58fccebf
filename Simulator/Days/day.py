"""A day of random work: what a surveyor does, what he expects to be stored, and how the job differs from that.

Each kind of day names its actions in WEIGHTS. The method "a_name" does the action "name", with random numbers of its
own, so that a shorter day goes the same way. The first line of its docstring names what the action brought.
"""
import glob
import inspect
import math
import os
import random
import re
import shutil
import traceback

import instrument
from drawing import Drawing, drawn
from instrument import Instrument, Lost
from job import read_job


class Deviation(Exception):
    """kind: the same words for all of a kind; details: names and numbers."""

    def __init__(self, kind, details=""):
        super().__init__(f"{kind}: {details}")
        self.kind = kind


class Point:
    def __init__(self):
        self.measured, self.typed = [], None  # places: east, north, height
        self.level = None  # a height typed without a place
        self.code, self.attribute = "", ""
        self.was_corrected = False  # its code had drawn a line until it was corrected in Data
        self.spot = None  # where the point really is, for whoever measures it again
        self.is_loose, self.doubt = False, 0.0  # whether its place is unknown; else how uncertain it is, in metres
        self.waits_for = None  # the id of a backsight whose coordinates will bring it

    def place(self):
        """Where lists and files show it."""
        if self.typed:
            return self.typed
        east, north, height = (sum(values) / len(self.measured) for values in zip(*self.measured))
        return east, north, height if self.level is None else self.level


class Job:
    def __init__(self, name, linework=True):
        self.name, self.points = name, {}
        self.drawing = Drawing(self.code_of, linework)

    def code_of(self, id):
        point = self.points.get(id)
        return (point.code, point.attribute) if point and point.code else None


class Day:
    INSTRUMENT = "gnss"
    WEIGHTS = {}
    NEAR, NEAR_IN_HEIGHT = 0.15, 0.2  # metres between what is stored and what is expected
    has_means = True
    numbers = False  # lines are told apart by the string attribute

    def __init__(self, seed, steps=None, show=False):
        """steps: numbers of the actions to do; None for all."""
        self.show, chance = show, random.Random(seed)
        self.begins = instrument.SPRING + chance.randrange(200 * 24 * 3600)  # each day the satellites stand differently
        self.options(chance)
        self.plan = [each for each in enumerate(self.choose_actions(chance)) if steps is None or each[0] in steps]
        self.folder = os.path.join(instrument.work_folder(), f"day-{os.getpid()}")

    def options(self, chance):
        """How the instrument is set up today."""

    def choose_actions(self, chance):
        names = chance.choices(list(self.WEIGHTS), self.WEIGHTS.values(), k=chance.randint(30, 80))
        return [(name, chance.random()) for name in names]

    def begin(self):
        """Before the instrument is switched on."""
        self.deviations, self.pressed, self.i = [], [], None
        self.jobs, self.job = [], None
        self.why = self.why_line = "begin of the day"

    def open_day(self):
        """After the instrument was switched on."""

    def run(self, until=None):
        """Answers the deviations: (step, cause, text). until: a cause that ends the day."""
        self.begin()
        self.switch_on()
        self.open_day()
        for step, (name, number) in self.plan:
            action = getattr(self, "a_" + name)
            self.why = self.why_line = inspect.getdoc(action).split("\n")[0].rstrip(".")
            if self.show:
                print(f"===== {step} {name}: {self.why}")
            try:
                action(random.Random(number))
                self.compare()
                continue
            except Exception as problem:  # whatever the screen made impossible
                self.note(step, problem)
            if self.deviations[-1][1] == until:
                break
            try:
                self.go_on()
            except Exception as problem:
                self.note(step, problem)
                break
        try:
            self.i.end()
        except Lost as problem:
            self.note(len(self.plan), problem)
        shutil.rmtree(self.folder, ignore_errors=True)
        return self.deviations

    def note(self, step, problem):
        kind = getattr(problem, "kind", None) or re.sub(r"\d+", "#", str(problem).split("\n")[0])
        cause = f"{kind} – {self.why_line if 'line' in kind else self.why}"
        if not isinstance(problem, (Deviation, Lost)):
            problem = "".join(traceback.format_exception(problem))
        self.deviations.append((step, cause, f"{problem}\n{self.i.screen}"))
        if self.show:
            print("!!!!!", problem)

    def switch_on(self):
        self.i = Instrument(self.INSTRUMENT, self.folder, self.i.clock + 60 if self.i else self.begins)
        self.i.show = self.show
        self.pressed.append(self.i.keys)

    def restart(self):
        """Switches the instrument on again."""
        self.switch_on()
        for job in self.jobs:
            job.drawing.pause()

    def go_on(self):
        """Goes on after a deviation, with the jobs as they are."""
        try:
            self.i.end()
        except (Lost, OSError):
            self.i.kill()
        self.restart()
        self.take_over()

    def take_over(self):
        """From now on expects what the jobs hold."""
        for job in self.jobs:
            points, lines = read_job(self.path(job))
            former, job.points = job.points, {}
            for id, stored in points.items():
                point = job.points[id] = former.get(id) or Point()
                if not point.is_loose or len(point.measured) != len(stored.measured):
                    point.measured = stored.measured
                point.typed = stored.typed
                point.code, point.attribute = stored.code, stored.attribute
            job.drawing.take_over([(line.kind, line.corners, line.ways, line.code) for line in lines])

    # The comparison
    def path(self, job):
        return glob.glob(f"{self.folder}/Card/JDF/{job.name}_0001.xcf")[0]

    def compare(self):
        for job in self.jobs:
            stored, lines = read_job(self.path(job))
            for id in sorted(stored.keys() ^ job.points.keys()):
                raise Deviation("a point too many" if id in stored else "a point is missing", f"{id} in {job.name}")
            for id, point in job.points.items():
                self.compare_point(id, point, stored[id])
            self.compare_lines(job.drawing.lines, lines)

    def compare_lines(self, expected, lines):
        for i, line in enumerate(lines):
            wanted = expected[i] if i < len(expected) else None
            if not wanted or (line.kind, line.corners) != (wanted.kind, wanted.corners):
                raise Deviation("lines differ", f"{line.kind} {line.name} runs {drawn(line)}, "
                                                f"expected {drawn(wanted) if wanted else 'none'}")
            if line.ways != wanted.ways:
                raise Deviation("a line bends elsewhere", f"{line.name} runs {drawn(line)}, expected {drawn(wanted)}")
            if (line.code or None) != (wanted.code or None):
                raise Deviation("a line has another code", f"{line.name}: {line.code}, expected {wanted.code}")
        if len(expected) > len(lines):
            raise Deviation("lines differ", f"missing: {drawn(expected[len(lines)])}")

    def compare_point(self, id, point, stored):
        is_typed = bool(point.typed or point.level is not None)
        if len(stored.measured) != len(point.measured) or bool(stored.typed) != is_typed:
            raise Deviation("another number of measurements", f"{id}: {len(stored.measured)} and typed {stored.typed}, "
                                                              f"expected {len(point.measured)} and {point.typed}")
        if self.has_means and len(point.measured) > 1 and not is_typed and not stored.has_mean:
            raise Deviation("a mean is missing", id)
        expected = point.measured + ([point.typed] if point.typed else [])
        for place, wanted in zip(stored.places(), [] if point.is_loose else expected):
            if math.dist(place[:2], wanted[:2]) > self.NEAR + point.doubt:
                raise Deviation("a point lies elsewhere", f"{id} at {place}, expected {wanted}")
            if abs(place[2] - wanted[2]) > self.NEAR_IN_HEIGHT + point.doubt:
                raise Deviation("a point has another height", f"{id}: {place[2]:.3f}, expected {wanted[2]:.3f}")
        if (stored.code, stored.attribute) != (point.code, point.attribute):
            raise Deviation("a point has another code", f"{id}: {stored.code} {stored.attribute}, "
                                                        f"expected {point.code} {point.attribute}")
