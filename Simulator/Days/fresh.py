"""Fresh instruments, as their owner has set them up: made once for each build, copied for each day."""
import glob
import os
import shutil
import sqlite3
import struct

from drawing import AREA, ON_LINES, ON_POINTS
from instrument import BUILD, Instrument, prepared

QUICK = {"TREE": 11, "MH": 12, "LAMP": 13, "FENCE": 21, "WALL": 22, "HEDGE": 31, "KERB": 41}
RTK = {  # how the radio is chosen, and the corrections are switched on
    "gnss": ("5 4 F3", "F5 PGUP F6 F6 DOWN F1 F1 F1"),
    "small-gnss": ("5 4 F3", "F5 F6 F6 F1 F1"),
    "second-brand": ("5 4 F3", "F5 F6 F1 F1"),
}


def copy_of(name, folder):
    """A fresh instrument in that folder."""
    shutil.rmtree(folder, ignore_errors=True)
    shutil.copytree(prepared(name, MAKE[name]), folder)


def codelist(i, codes):
    """codes: name, kind, linework and attribute of each."""
    i.home()
    i.press("3 3 F2 type:SITE F1 F3 F4")
    for name, kind, linework, attribute in codes:
        i.press(f"F2 type:{name} ENTER")
        if kind != "Point code":
            i.choose("Code type", kind)
        if linework:
            i.choose("Linework", linework)
        if attribute:
            i.press(f"F2 type:{attribute} ENTER")
        i.press("F1")
        if "New code" in i.title:
            raise SystemExit(f"The code {name} cannot be made:\n{i.screen}")
    i.press("F1 F1 F1 F1")
    i.home()


CODES = [("TREE", "Point code", "", "Girth"), ("MH", "Point code", "", ""), ("LAMP", "Point code", "", "")]
CODES += [(name, "Point code", f"Begin {kind}", "Number") for name, kind in ON_POINTS.items()]
CODES += [(name, "Area code" if kind == AREA else "Line code", "", "Number") for name, kind in ON_LINES.items()]


def seal(path):
    """Writes the sums without which the instrument takes its database for damaged."""
    file, most = bytearray(open(path, "rb").read()), (1 << 64) - 1
    for page in range(0, len(file), 4096):
        first, second = page + 1, 0
        for (word,) in struct.iter_unpack("<Q", file[page:page + 4088]):
            first = (first + word + (second << 7 & most | second >> 57)) & most
            second = (second + first) & most
        file[page + 4088:page + 4096] = struct.pack("<Q", first ^ second)
    open(path, "wb").write(file)


def change_codes(folder, *statements):
    """Changes the codes in the files on the card, as an office does it on its PC."""
    for path in glob.glob(f"{folder}/Card/JDF/*.xcf"):
        with sqlite3.connect(path) as job:
            for statement in statements:
                job.execute(statement)
        job.close()
        seal(path)


def quick_codes(numbers):
    return [f"update code_descriptor set short_cut='{number}' where code_id='{code}'"
            for code, number in numbers.items()]


def receiver(folder, numbers):
    i = Instrument("gnss", folder)
    rtk(i, "gnss")
    i.set_up("5 1 3", Linework="On", String_attribute="1" if numbers else "None", Quick_coding="On")
    i.press("5 1 3")
    i.enter("Digits", 2)
    i.press("F1")
    i.press("5 1 2 F3")
    for line, shows in ((2, "Point code"), (3, "Attribute 1"), (5, "Linework")):
        i.choose(f"Line {line}", shows)
    i.press("F1 F1")
    i.home()
    i.press("USER 6")
    for key, does in (("F9", "Open last line again"), ("F10", "Close lines and areas"), ("F11", "New line at once")):
        i.go(key + " ")
        i.press(f"ENTER 'type:{does}' F1")
    i.press("F1")
    i.home()
    i.press("3 4 F2 type:UTM ENTER")
    i.go("Ellipsoid")
    i.press("ENTER F1 DOWN ENTER F2 type:UTM33 ENTER")
    for line, value in (("False easting", 500000), ("Central meridian", 15), ("Scale factor", 0.9996)):
        i.enter(line, value)
    i.press("F1 F1 F1 F1")
    codelist(i, CODES)
    for job in ("OTHER", "SITE"):
        i.press(f"3 1 F2 type:{job} ENTER")
        i.page("Codelist")
        i.press("ENTER")
        i.pick("SITE")
        i.press("F1")
        i.press("F1 F1")
        i.home()
    i.end()
    change_codes(folder, *quick_codes(QUICK))


def rtk(i, kind):
    opens, radio = RTK[kind]
    i.press(opens)
    i.choose("Mode", "Rover")
    i.press(radio)
    i.home()


def station(folder, numbers):
    shutil.copytree(f"{BUILD}/AddOns/Card/Setup", f"{folder}/Card/System/Appl")
    i = Instrument("total-station", folder)
    i.press("ENTER UP ENTER F1")  # work with the total station
    i.home()
    i.press("6 3 1 F1 wait:1")
    i.home()
    i.set_up("5 1 3", Linework="On", String_attribute="1" if numbers else "None")
    codelist(i, CODES)
    i.press("5 1 2")
    i.choose("Survey page", "Page 3")
    i.press("F3")
    i.choose("Line 8", "Linework")
    i.choose("Line 10", "Empty line")  # Linework, as delivered
    i.press("F1 F1")
    i.end()


def small(folder, kind):
    i = Instrument(kind, folder)
    rtk(i, kind)
    i.press("3 2 F2 type:SITE F1 F3 F4")
    for code in ("TREE", "LAMP", "MH"):
        i.press(f"F2 type:{code} F1")
    i.press("F1 F1 F1 F1")
    i.end()


MAKE = {
    "receiver": lambda folder: receiver(folder, False),
    "receiver-numbers": lambda folder: receiver(folder, True),
    "station": lambda folder: station(folder, False),
    "station-numbers": lambda folder: station(folder, True),
    "small-gnss": lambda folder: small(folder, "small-gnss"),
    "second-brand": lambda folder: small(folder, "second-brand"),
}
