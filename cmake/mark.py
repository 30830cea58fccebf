#!/usr/bin/env python3
"""Writes the mark of the public headers: mark.py Mark.cpp Jobs.h Points.h ...

It changes with what they declare, not with comments or the way they are laid out. The file is written only when
the mark is another one, so new comments link nothing anew.
"""
import hashlib
import pathlib
import re
import sys

STRING_OR_COMMENT = re.compile(r'"(?:\\.|[^"\\\n])*"|//[^\n]*|/\*.*?\*/', re.DOTALL)
WORD_OR_SIGN = re.compile(r'"(?:\\.|[^"\\\n])*"|\w+|[^\w\s]')


def declarations(path):
    text = path.read_text(encoding="utf-8")
    text = STRING_OR_COMMENT.sub(lambda found: found[0] if found[0][0] == '"' else " ", text)
    return " ".join(WORD_OR_SIGN.findall(text))


def main(target, *headers):
    digest = hashlib.sha256()
    for header in sorted(map(pathlib.Path, headers)):
        digest.update(f"{header.name} {declarations(header)}\n".encode())
    source = f"""// Every library that an instrument loads has it in its file.
namespace LOD::APP {{
[[gnu::visibility("hidden")]] extern const char HEADERS_MARK[];
[[gnu::used]] const char HEADERS_MARK[] = "headers-{digest.hexdigest()[:32]}";
}}
"""
    path = pathlib.Path(target)
    if not path.exists() or path.read_text(encoding="utf-8") != source:
        path.write_text(source, encoding="utf-8")


main(*sys.argv[1:])
