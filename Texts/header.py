#!/usr/bin/env python3
"""Makes a C++ header of token names from one text file: header.py Framework.txt Framework.h

Every header brings the names of common.txt along, so a text may move there without a change in its room.
The header is written only when a name or number changed, so new wording recompiles nothing.
A row that is not "application <tab> number <tab> NAME <tab> text" stops the build with its place, and so does
a number or a name that a text has already.
"""
import pathlib
import re
import sys


def taken_elsewhere(source):
    """Numbers and names of the other files, with the file of each."""
    taken = {}
    for path in pathlib.Path(source).parent.glob("*.txt"):
        if path.name != pathlib.Path(source).name:
            for row in path.read_text(encoding="utf-8").splitlines():
                if row[:1].isdigit():
                    taken.update(dict.fromkeys(row.split("\t")[1:3], path.name))
    return taken


def main(source, target):
    lines = []
    taken = taken_elsewhere(source)
    for number, row in enumerate(pathlib.Path(source).read_text(encoding="utf-8").splitlines(), 1):
        if not row.strip() or row.startswith("#"):
            continue
        columns = row.split("\t")
        if len(columns) != 4 or not columns[0].isdigit() or not columns[1].isdigit() \
                or not re.fullmatch(r"[A-Z]\w*", columns[2]):
            sys.exit(f"{source}:{number}: not a row of a text file: {row}")
        for word in columns[1:3]:
            if word in taken:
                sys.exit(f"{source}:{number}: {taken[word]} has {word} already")
            taken[word] = pathlib.Path(source).name
        lines.append(f"inline constexpr unsigned short {columns[2]} = {columns[1]};")
    path = pathlib.Path(target)
    common = "" if path.name == "common.h" else '#include "common.h"\n\n'
    header = "#pragma once\n\n// Made from the text file of the same name.\n\n" + common + "\n".join(lines) + "\n"
    if not path.exists() or path.read_text(encoding="utf-8") != header:
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_text(header, encoding="utf-8")


main(*sys.argv[1:])
