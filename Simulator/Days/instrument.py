"""The instrument key by key: start it, press keys, read its screen, end it."""
import fcntl
import glob
import hashlib
import os
import re
import shutil
import signal
import subprocess
import tempfile

ROOT = os.path.dirname(os.path.dirname(os.path.dirname(os.path.realpath(__file__))))
BUILD = os.path.abspath(os.environ.get("BUILD", f"{ROOT}/build/release"))
DRIVER = f"{BUILD}/bin/DaysDriver"
SPRING = 1_780_000_000  # when fresh instruments are set up; UTC, in seconds since 1970
LONGEST_ANSWER = 60  # seconds
CUT, SCREEN_ENDS = "power:cut", "\x04"


class Lost(Exception):
    """The screen is not the one that a surveyor expects here."""


def work_folder():
    """Holds fresh instruments and those in use; a new one when the program or what sets them up has changed."""
    makers = [*glob.glob(f"{BUILD}/bin/lib*.so"), DRIVER, f"{ROOT}/Simulator/Days/fresh.py"]
    state = "".join(f"{file} {os.stat(file).st_mtime_ns} " for file in sorted(makers))
    return f"{BUILD}/Days/{hashlib.md5(state.encode()).hexdigest()[:8]}"


def prepared(name, make):
    """The file or folder of that name in the work folder; make(path) makes it when it is missing."""
    path = os.path.join(work_folder(), name)
    os.makedirs(os.path.dirname(path), exist_ok=True)
    with open(path + ".lock", "w") as lock:  # others may need it at the same time
        fcntl.flock(lock, fcntl.LOCK_EX)
        if not os.path.exists(path):
            shutil.rmtree(path + ".new", ignore_errors=True)
            make(path + ".new")
            os.rename(path + ".new", path)
    return path


def clean_up():
    """Removes what former builds left, and days that were broken off."""
    here = work_folder()
    former = [other for other in glob.glob(f"{BUILD}/Days/*") if other != here]
    broken = [day for day in glob.glob(f"{here}/day-*") if not os.path.exists("/proc/" + day.rsplit("-", 1)[1])]
    for folder in former + broken:
        shutil.rmtree(folder, ignore_errors=True)


def too_long(*_):
    raise Lost(f"no answer within {LONGEST_ANSWER} s")


class Instrument:
    def __init__(self, kind, folder, clock=SPRING):
        self.clock, self.keys, self.show = clock, [], False
        self.errors = tempfile.TemporaryFile("w+", errors="replace")
        self.process = subprocess.Popen([DRIVER, kind, folder, str(int(clock))],
                                        stdin=subprocess.PIPE, stdout=subprocess.PIPE, stderr=self.errors,
                                        text=True, errors="replace")
        self.read()

    def read(self):
        signal.signal(signal.SIGALRM, too_long)
        signal.alarm(LONGEST_ANSWER)
        lines = []
        try:
            for line in self.process.stdout:
                if line.startswith(SCREEN_ENDS):
                    break
                lines.append(line.rstrip("\n"))
            else:
                raise Lost(f"the instrument ended with {self.process.wait(LONGEST_ANSWER)}\n{self.last_words()}")
        finally:
            signal.alarm(0)
        self.place = tuple(map(float, lines.pop().split()))  # of the antenna: latitude, longitude, height
        self.lines, self.screen = lines, "\n".join(lines)

    def press(self, keys):
        self.keys.append(keys)
        self.clock += sum(map(float, re.findall(r"wait:([\d.]+)", keys)))
        try:
            self.process.stdin.write(keys + "\n")
            self.process.stdin.flush()
        except BrokenPipeError:
            pass  # read() tells how it ended
        self.read()
        if self.show:
            print("##", keys, self.screen, sep="\n")
        return self.screen

    def end(self):
        """Switches it off."""
        if self.process.poll() is None:
            self.process.stdin.close()
            try:
                self.process.wait(LONGEST_ANSWER)
            except subprocess.TimeoutExpired:
                self.process.kill()
                raise Lost("it does not switch off")
        if self.process.wait():
            raise Lost(f"the instrument ended with {self.process.returncode}\n{self.last_words()}")

    def last_words(self):
        self.errors.seek(0)
        return self.errors.read()[-1000:]

    def cut(self):
        """The battery falls out."""
        self.press(CUT)
        self.process.wait(LONGEST_ANSWER)

    def kill(self):
        self.process.kill()
        self.process.wait()

    # What the screen says
    @property
    def title(self):
        return next((line for line in self.lines if " | " in line and line[0] not in "-=> "), "")

    @property
    def tab(self):
        found = re.search(r"(?m)^(?:\S.*  )?\[([A-Z][^\]]*?)\](?:  .*)?$", "\n".join(self.lines[1:3]))
        return re.sub(r" [▼▲]| \(\d+\)", "", found[1]) if found else ""

    @property
    def focus(self):
        """The marked line."""
        return next((line[2:] for line in self.lines if line.startswith("> ")), "")

    @property
    def question(self):
        return next((line[3:] for line in self.lines if line.startswith("== ")), "")

    @property
    def note(self):
        return " / ".join(line[3:] for line in self.lines if line.startswith("-- "))

    def row(self, *labels):
        return next((line[2:] for line in self.lines for label in labels if line[2:].startswith(label)), None)

    def value(self, *labels):
        """What stands behind the first of the labels that the page has."""
        for label in labels:
            row = self.row(label)
            if row is not None:
                inner = re.search(r"\[(.*?)\]", row[len(label):])
                return inner[1] if inner else row[len(label):].strip()
        return None

    # Moves of a hand that looks at the screen
    def set_up(self, keys, **choices):
        """Chooses values on a page of settings: the keys from the main menu, and its lines."""
        self.home()
        self.press(keys)
        for line, value in choices.items():
            self.choose(line.replace("_", " "), value)
        self.press("F1")
        self.home()

    def home(self):
        """To the main menu, out of the survey, too."""
        for _ in range(12):
            if self.title.endswith("| Main menu") and not self.question:
                return
            self.press("F4" if "Leave the survey" in self.question else "F1" if "F1 OK" in self.screen else "ESC")
        raise Lost("no way to the main menu")

    def go(self, *labels):
        """Marks the line of that name."""
        for way, steps in (("DOWN", 14), ("UP", 28)):
            for _ in range(steps):
                if self.focus.startswith(labels):
                    return
                before = self.screen
                self.press(way)
                if self.screen == before:
                    break
        if not self.focus.startswith(labels):
            raise Lost(f"no line {' or '.join(labels)}")

    def page(self, tab):
        for _ in range(8):
            if self.tab == tab:
                return
            self.press("F6")
        raise Lost(f"no page {tab}")

    def enter(self, label, text):
        self.go(*([label] if isinstance(label, str) else label))
        self.press(f"clear 'type:{text}' ENTER" if text != "" else "clear ENTER")

    def choose(self, label, value):
        """In a list that drops down, or on a page of its own."""
        self.go(label)
        if self.value(label) == value:
            return
        self.press("ENTER")
        self.press(f"'type:{value}'")
        for way in ("DOWN", "UP"):
            for _ in range(70):
                marked = next((line for line in self.lines if line.startswith("    > ")), "")
                if (marked[6:].strip() or self.focus.split("  ")[0]) == value:
                    self.press("ENTER")
                    return
                before = self.screen
                self.press(way)
                if before == self.screen:
                    break
        self.press("ESC")
        raise Lost(f"no choice {value} in {label}")

    def pick(self, name):
        """Marks a row in a list of records: typing finds it."""
        self.press(f"PGUP 'type:{name}'")
        if self.focus.split(" ")[0] != name:
            raise Lost(f"{name} is not in the list")

    def offered(self, label):
        """What the list of that line offers."""
        self.go(label)
        self.press("ENTER")
        choices = [line[6:].strip() for line in self.lines if re.match(r"    [> ] \S", line)]
        self.press("ESC")
        return choices
