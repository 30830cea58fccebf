"""Every page that a few steps from the main menu reach, on every instrument that measures: it opens, the way back is
found, and nothing is left in use, so that another job can be chosen."""
import glob
import os
import re
import shutil

import fresh
import instrument
from instrument import Instrument, Lost

WALK = "F1 wait:3 F1 F1 walk wait:9 stand"
# How it was set up; the keys that begin the survey and measure a point elsewhere, and the page with linework.
INSTRUMENTS = {
    "gnss": ("receiver", "1 F1", WALK, "Survey"),
    "total-station": ("station", "1 F1", "aim:{0},{0},300,1.3 wait:4 F1 wait:3", "Code"),
    "small-gnss": ("small-gnss", "1 F1", WALK, "Survey"),
    "second-brand": ("second-brand", "2 1 F1", WALK, "Survey"),
}
ENDS = "^Help|Format memory|Choose the instrument|Delete the job"  # pages whose keys are not tried
WAY_BACK = [("Leave the survey", "F4"), (r"F1 (OK|CANCEL)|\| Choose (line|area)", "F1"),
            (r"\| Survey: .*F1 ST(OP|ORE)", "wait:3 F1"), ("Stop the occupation first", "F6"), ("", "ESC")]


class Pages:
    def __init__(self, kind, steps):
        self.kind, self.steps = kind, steps
        self.folder = os.path.join(instrument.work_folder(), f"day-{os.getpid()}")
        self.found, self.wrong = {}, []

    def switch_on(self):
        """With a line and an area in the job, and no program: the one that sets up for the days has no page."""
        made, survey, measure, page = INSTRUMENTS[self.kind]
        fresh.copy_of(made, self.folder)
        for programs in glob.glob(f"{self.folder}/*/System/Appl"):
            shutil.rmtree(programs)
        self.i, self.tried = Instrument(self.kind, self.folder), []
        self.i.home()
        self.main_menu = self.i.title
        self.i.press("3 1 F2 type:NEXT ENTER F1 F1")
        self.i.home()
        self.i.press(f"{survey} F4 wait:60")
        self.i.page(page)
        for number in range(8):
            if self.i.row("Linework") and number % 4 == 0:
                self.i.choose("Linework", "Begin area" if number else "Begin line")
            self.i.press(measure.format(1010 + number * number))
        self.i.home()

    def open_all(self):
        """Branch by branch: the last key of a menu may hide some of its entries."""
        self.switch_on()
        ways = [("USER",), ()]
        while ways:
            way = ways.pop()
            self.tried.append(" ".join(way))
            try:
                for keys in way:
                    self.i.press(keys)
                page = self.i.title, self.i.tab, re.sub(r"\d+.*", "", self.i.question), *self.choices()
                is_new = page not in self.found or len(way) < len(self.found[page])
                if is_new:
                    self.found[page] = way
                    ways += [(*way, keys) for keys in reversed(self.keys_of_page()) if len(way) < self.steps]
                self.leave()
                if is_new:
                    self.choose_another_job()
                    self.tried.clear()
            except Lost as problem:
                self.wrong.append(f"{problem}\nbehind one of: {', '.join(self.tried)}\n{self.i.screen}\n")
                self.i.kill()
                self.switch_on()
        self.i.end()
        shutil.rmtree(self.folder, ignore_errors=True)

    def choices(self):
        """The entries of the list that is dropped down."""
        return re.findall(r"(?m)^    [> ] (\S.*)", self.i.screen)

    def keys_of_page(self):
        if re.search(ENDS, self.i.title + self.i.question):
            return []
        if self.choices():
            return [f"'type:{choice}' ENTER" for choice in self.choices() if "'" not in choice]
        keys = re.findall(r"\b(S?F\d+) (?!QUIT)", self.i.lines[-1])
        menu = re.findall(r"(?m)^[> ] (\d) ", self.i.screen)
        if menu or self.i.question:
            return menu + keys
        rows = len(re.findall(r"(?m)^[> ] \S", self.i.screen))
        return ["DOWN " * row + "ENTER" for row in range(rows)] + keys

    def leave(self):
        """Goes back to the main menu, and measures a point where the way leads through the survey."""
        if re.search("F1 (OCCUPY|ALL)", self.i.lines[-1]):
            self.i.press("F1")
        for _ in range(30):
            if self.i.title == self.main_menu and not self.i.question:
                return
            self.i.press(next(key for seen, key in WAY_BACK if re.search(seen, self.i.screen, re.S)))
        raise Lost("no way to the main menu")

    def choose_another_job(self):
        """Chooses another job, and then the first one again."""
        for name in ("Default", "NEXT"):
            self.i.press("3 1")
            if "(internal memory)" in self.i.title:
                self.i.press("F6")
            self.i.pick(name)
            self.i.press("F1")
            if "| Jobs" in self.i.title:
                raise Lost("no other job can be chosen")
            self.i.home()


def open_all(kind, steps):
    pages = Pages(kind, steps)
    try:
        pages.open_all()
    except Lost as problem:
        pages.wrong.append(f"It cannot be switched on or off: {problem}")
    return kind, pages.found, pages.wrong


def on_all_instruments(steps, pool):
    """Prints the way to each page, and what went wrong."""
    all_right = True
    for kind, found, wrong in pool.map(open_all, INSTRUMENTS, [steps] * len(INSTRUMENTS)):
        for (title, tab, *_), way in sorted(found.items(), key=lambda each: each[1]):
            print(f"{kind}  {' '.join(way) or '-'}  {title} {tab}".rstrip())
        print(f"\n{len(found)} pages of {kind}, {len(wrong)} wrong\n", *wrong, sep="\n")
        all_right &= not wrong
    return not all_right
