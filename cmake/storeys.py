#!/usr/bin/env python3
"""Checks that the rooms of Src/ are storeys: storeys.py ROOT

A room includes headers of the rooms that stand before it in Src/CMakeLists.txt, and the words of its own text file.
Prints the lines that break this. Tests may use everything.
"""
import pathlib
import re
import sys


def main(root):
    order = re.search(r"set\(ROOMS ([^)]*)\)", (root / "Src/CMakeLists.txt").read_text(encoding="utf-8"))[1].split()
    wrong = [f"Src/{room.name} is missing in Src/CMakeLists.txt"
             for room in (root / "Src").iterdir() if room.is_dir() and room.name not in order]
    files = [file for top in ("Include", "Src") for file in (root / top).rglob("*.*") if file.suffix in (".h", ".cpp")]
    for file in sorted(files):
        room = file.relative_to(root).parts[1]
        if "Test" in file.parts or room not in order:
            continue
        for number, line in enumerate(file.read_text(encoding="utf-8").splitlines(), 1):
            used = re.match(r'#include "(?:Tokens/)?(\w+)[./]', line)
            if not used or used[1] not in order or used[1] == room:
                continue
            if "Tokens/" in line:
                wrong.append(f"{file}:{number}: words of {used[1]}; those of several rooms stand in common.txt")
            elif order.index(used[1]) > order.index(room):
                wrong.append(f"{file}:{number}: {room} stands below {used[1]} and cannot use it")
    print("\n".join(wrong) or f"{len(files)} files use only what stands below them.")
    return bool(wrong)


sys.exit(main(pathlib.Path(sys.argv[1])))
