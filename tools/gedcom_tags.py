#!/usr/bin/env python3
"""Writes the table of GEDCOM tags as C++: gedcom_tags.py TABLE HEADER

Each row of resources/data/gedcom_tags.tsv becomes GED_TAG(...), which src/exchange/gedcom/tags.h and tags.cpp
define as they need it. A row that can't be right is told, and fails the build.
"""
import sys
from pathlib import Path

USES = {"fact", "known", "-"}
FIELDS = {"fixed", "own", "other", "-"}


def read(path):
    rows, last = [], 0
    for number, line in enumerate(path.read_text(encoding="utf-8").splitlines(), 1):
        if line.startswith("#"):
            continue
        cells = line.split("\t")
        if len(cells) != 9 or not cells[0].isdigit() or int(cells[0]) <= last:
            sys.exit(f"{path}:{number}: a row has 9 cells, and a higher number than the one before")
        last = int(cells[0])
        rows.append((number, cells))
    names = {cells[1] for _, cells in rows}
    for number, cells in rows:
        if cells[8] not in FIELDS or not set(cells[6:8]) <= USES | names:
            sys.exit(f"{path}:{number}: unknown word")
    return [cells for _, cells in rows]


def code(cells):
    number, name, tag, spellings, fact, kind, *uses, field = cells
    uses = [{"fact": "IsFact", "known": "IsKnown", "-": "IsAbsent"}.get(use, f"Ged{use}") for use in uses]
    spellings = "" if spellings == "-" else spellings
    field = "No" if field == "-" else field.capitalize()
    return (f'GED_TAG({name}, {number}, "{tag}", "{spellings}", u"{fact}", {kind.capitalize()}, '
            f'{", ".join(uses)}, {field}Field)\n')


def main():
    table, header = map(Path, sys.argv[1:])
    text = f"// Made from {table.name} by {Path(__file__).name}.\n" + "".join(map(code, read(table)))
    if not header.exists() or header.read_text(encoding="utf-8") != text:
        header.write_text(text, encoding="utf-8")


main()
