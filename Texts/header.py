#!/usr/bin/env python3
"""Makes a C++ header of token names from one text file: header.py Framework.txt Framework.h

The header is written only when a name or number changed, so new wording recompiles nothing.
A row that is not "application <tab> number <tab> NAME <tab> text" stops the build with its place.
"""
import pathlib
import re
import sys


def main(source, target):
    lines = []
    for number, row in enumerate(pathlib.Path(source).read_text(encoding="utf-8").splitlines(), 1):
        if not row.strip() or row.startswith("#"):
            continue
        columns = row.split("\t")
        if len(columns) != 4 or not columns[0].isdigit() or not columns[1].isdigit() \
                or not re.fullmatch(r"[A-Z]\w*", columns[2]):
            sys.exit(f"{source}:{number}: not a row of a text file: {row}")
        lines.append(f"inline constexpr unsigned short {columns[2]} = {columns[1]};")
    header = "#pragma once\n\n// Made from the text file of the same name.\n\n" + "\n".join(lines) + "\n"
    path = pathlib.Path(target)
    if not path.exists() or path.read_text(encoding="utf-8") != header:
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_text(header, encoding="utf-8")


main(*sys.argv[1:])
