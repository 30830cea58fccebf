"""Points measured by heart: the same work with time to look, then at the speed of hands and with their habits.

A quick surveyor may lose no point, and no point may have the id, code, value or height of another: both jobs must hold
the same. After a slip a point may be missing, as the surveyor did not read what became of it; the points that are
stored must be as with time to look.
"""
import collections
import math
import random
import shutil

import fresh
from day import Day, Deviation, Job
from drawing import DRAWS
from job import read_job

LOOKS, HANDS = (1, 2), (0.15, 0.6)  # seconds between two keys
ASKS_FOR_GIRTH = "update code_attribute_descriptor set status = status | 4 where name = 'Girth'"
WAYS = {  # the key that begins to measure, what follows, and how the receiver is set up
    "by hand": ("F1", "wait:3 F1 F1", {}),
    "by itself": ("F1", "", dict(Auto_stop="Yes", Auto_store="Yes")),
    "at once": ("F1", "F1", dict(Occupation="At once")),
    "with ALL": ("F1", "", None),
    "with DIST": ("F2", "F3", None),
}


class Hands(Day):
    WEIGHTS = dict(point=2, id=3, code=5, kerb=3, pole=2)
    SLIPS = dict(taken=2, again=1, wrong=2)

    def options(self, chance):
        self.digits = chance.choice([0, 0, 1, 2])  # of quick codes
        self.way = chance.choice([way for way in WAYS if way != "with DIST" or not self.digits])
        self.first, self.then, self.occupation = WAYS[self.way]
        self.is_station = self.occupation is None
        self.quick = {code: "1" * (self.digits - 1) + str(i) for i, (code, *_) in enumerate(fresh.CODES, 1)}
        self.habit = chance.choice(["", "ENTER", "F1"]) if self.digits else ""  # pressed behind each quick code
        if self.habit == self.then:
            self.habit = ""  # with this way of measuring, the key would store the point
        if self.is_station:
            self.INSTRUMENT, self.NEAR = "total-station", 0.03
        self.slips = chance.choice([False, True])
        if self.slips:
            self.WEIGHTS = self.WEIGHTS | self.SLIPS

    def choose_actions(self, chance):
        return super().choose_actions(chance)[:chance.randint(6, 12)]

    def run(self, until=None):
        self.begin()
        self.why = f"{self.way}, {'quick codes ' + self.habit if self.digits else 'codes by name'}".strip()
        self.why += ", slips" if self.slips else ""
        self.jobs = [Job("Default" if self.is_station else "SITE")]
        self.codes = collections.defaultdict(set)  # all codes that each id has had, with time to look
        try:
            self.live(LOOKS)
            self.take_over()
            if sum(len(point.measured) for point in self.jobs[0].points.values()) != len(self.plan) + self.more:
                raise Deviation("not every point is stored, with time to look", ", ".join(self.jobs[0].points))
            self.live(HANDS)
            self.compare()
        except Exception as problem:
            self.note(self.plan[-1][0], problem)
            self.i.kill()
        shutil.rmtree(self.folder, ignore_errors=True)
        return self.deviations

    def live(self, pace):
        self.set_up()
        self.i.press("hands")
        self.pace, self.code, self.number, self.start = pace, "", 100, self.i.place
        self.spots = {}  # for each typed id, the number of the place where it was measured
        self.more = 0  # points beyond one for each action
        self.survey = self.i.tab
        for self.step, (name, number) in self.plan:
            self.rhythm, self.spot = random.Random(number), self.step
            getattr(self, "a_" + name)(random.Random(number))
            self.look()
            if self.slips and pace == LOOKS:
                for id, point in read_job(self.path(self.jobs[0]))[0].items():
                    self.codes[id].add((point.code, point.attribute))
        self.i.press("wait:3")
        self.i.end()

    def compare(self):
        if not self.slips:
            return super().compare()
        expected = [(id, *place) for id, point in self.jobs[0].points.items() for place in point.measured]
        for id, point in read_job(self.path(self.jobs[0]))[0].items():
            for *place, height in point.measured:
                here = [each for each in expected if math.dist(place, each[1:3]) < self.NEAR]
                ids = {each[0] for each in here}
                if not here:
                    raise Deviation("a point lies elsewhere", f"{id} at {place}")
                # Behind a missing point the instrument proposes other ids: only the typed ones must be right.
                if id not in ids and self.spots.keys() & {id, *ids}:
                    raise Deviation("a point has another id", f"{id}, expected {ids}")
                if all(abs(height - each[3]) > self.NEAR_IN_HEIGHT for each in here):
                    raise Deviation("a point has another height", f"{id}: {height:.3f}, expected {here}")
                if all((point.code, point.attribute) not in self.codes[id] for id in ids):
                    raise Deviation("a point has another code", f"{id}: {point.code} {point.attribute}")

    def set_up(self):
        fresh.copy_of("station-numbers" if self.is_station else "receiver-numbers", self.folder)
        fresh.change_codes(self.folder, ASKS_FOR_GIRTH, *fresh.quick_codes(self.quick))
        self.i = None
        self.switch_on()
        self.i.press("5 1 3")
        self.i.choose("Quick coding", "On" if self.digits else "Never")
        if self.digits:
            self.i.enter("Digits", self.digits)
        self.i.press("F1")
        if not self.is_station:
            self.i.set_up("5 1 6", **self.occupation)
            self.i.press("5 1 2 F3")
            for line, shows in ((2, "Antenna height"), (3, "Point code"), (4, "Attribute 1")):
                self.i.choose(f"Line {line}", shows)
            self.i.press("F1 F1")
        self.i.home()
        self.i.press("1")
        self.i.press("F1 wait:30")
        self.i.page("Code" if self.is_station else "Survey")

    def press(self, keys):
        """=TEXT is typed letter by letter."""
        for word in keys.split():
            for key in [f"type:{letter}" for letter in word[1:]] if word[0] == "=" else [word]:
                self.i.press(f"wait:{self.rhythm.uniform(*self.pace):.2f} {key}")

    def hear(self):
        """Waits for the beep: the point is measured."""
        before = len(self.i.keys)
        while "F1 STOP" in self.i.screen and len(self.i.keys) < before + 99:
            self.i.press("wait:0.1")
        self.i.keys[before:] = [f"wait:{(len(self.i.keys) - before) / 10}"]

    def look(self):
        """With time to look, the surveyor answers the pages that a slip opens: another code, and the mean. Whoever
        hears no beep looks up, too: the line runs to the point."""
        if self.slips and self.pace == LOOKS:
            self.press("wait:3")
            while self.i.tab != self.survey:
                self.press("F1")
        if " run " in self.i.question:
            self.press("wait:2 F4")

    def walk(self):
        self.i.press("wait:2")
        latitude, longitude, height = self.start
        self.i.press(f"at:{latitude + 2e-6 * self.spot:.12f},{longitude:.12f},{height}")
        self.i.press(f"aim:{1010 + 5 * self.spot},1000,300,1.3 wait:3")

    @property
    def opens(self):
        """Keys that open a line. They wait first, as an ENTER right behind a quick code belongs to the code."""
        return "wait:1 ENTER" if self.digits else ""

    def choose(self, code):
        self.press("=" + self.quick[code])
        if self.pace == HANDS:  # with time to look, the surveyor sees that the code is complete
            self.press(self.habit)

    def name(self, code):
        self.press(f"DOWN DOWN ={code[0]} ENTER UP UP")

    def measure(self, r, code=None, wrong=None):
        """code: measures at once where codes are quick."""
        self.walk()
        if wrong == "TREE":
            self.take_back()
            if not self.digits:
                self.name(code)
        elif wrong:
            self.choose(wrong)
            self.more += 1
        self.code = code or self.code
        if code and self.digits:
            self.choose(code)
        else:
            self.press(self.first)
        self.press(self.then)
        if self.way == "by itself":
            self.hear()
        if self.code == "TREE":
            self.press(f"={r.choice([r.randint(1, 9), r.randint(11, 99), r.randint(11, 99) / 10])} F1")

    def take_back(self):
        """A tree chosen by mistake asks for its girth, and ESC takes it back. With time to look no tree is chosen."""
        if self.pace == HANDS:
            enter = "ENTER" if self.habit == "ENTER" else ""
            if self.digits:
                self.press(f"={self.quick['TREE']} {enter}")
            else:
                self.name("TREE")
                self.press(self.first)
            asks = self.is_station and self.digits  # the page comes before the measurement
            if not asks:  # the page comes only when the point is measured, and is seen
                self.press(self.then)
                if self.way == "by itself":
                    self.hear()
                self.i.press("wait:0.4")
                asks = "Required attributes" in self.i.screen
            if asks:  # an ENTER that came behind the page has opened the line of the girth
                self.press("ESC ESC" if self.is_station and enter else "ESC")
        self.spot += 0.5
        self.walk()

    # Between two points the mark is on the line of the id. Below it follow height, code and number
    def a_point(self, r):
        """One more."""
        self.measure(r)

    def a_id(self, r):
        """A point with an id."""
        self.next_id()
        self.measure(r)

    def next_id(self):
        self.number += 20
        self.spots[str(self.number)] = self.step
        self.press(f"{self.opens} ={self.number} ENTER")

    def behind_slip(self, r):
        """Follows an id used again: types a new id, with quick codes sometimes only behind one more point."""
        self.look()
        if self.digits and r.random() < 0.5:
            self.spot = self.step + 0.5
            self.measure(r, "MH")
            self.more += 1
            self.look()
        self.next_id()

    def a_taken(self, r):
        """A slip: the id of another point."""
        if self.spots:
            self.press(f"{self.opens} ={r.choice(list(self.spots))} ENTER")
        self.measure(r)
        self.behind_slip(r)

    def a_again(self, r):
        """A point that was measured already."""
        if self.spots:
            id, self.spot = r.choice(list(self.spots.items()))
            self.press(f"{self.opens} ={id} ENTER")
        self.measure(r)
        self.behind_slip(r)

    def a_wrong(self, r):
        """A wrong code, put right at once."""
        code, wrong = r.sample(["TREE", "MH", "LAMP"], 2)
        if wrong == "TREE" or (self.is_station and self.digits):
            return self.measure(r, code, wrong)
        if not self.digits:
            self.press(f"DOWN DOWN ={wrong[0]} ENTER ={code[0]} ENTER UP UP")
        elif self.digits == 2:
            self.press("=2 ESC")
        self.measure(r, code)

    def a_code(self, r):
        """A point with a code."""
        code = r.choice(["TREE", "TREE", "MH", "LAMP"])
        if not self.digits:
            self.name(code)
        self.measure(r, code)

    def a_kerb(self, r):
        """A point of a kerb or fence with a number."""
        code, number = r.choice(["KERB", "FENCE"]), r.randint(1, 3)
        if not self.digits:
            self.press(f"DOWN DOWN ={code[0]} ENTER DOWN ={number} ENTER UP UP UP")
        elif self.code in DRAWS:
            self.press(f"DOWN DOWN DOWN {self.opens} ={number} ENTER UP UP UP")
        self.measure(r, code)

    def a_pole(self, r):
        """The pole gets another length."""
        self.press(f"DOWN {self.opens} ={r.choice([1.3, 1.8, 2.2])} ENTER UP")
        self.measure(r)
