#!/usr/bin/env python3
"""Writes the header with the names of a table of texts: text_names.py TABLE.tsv HEADER.h

Behind its number, a text has the name that the code asks for it by: "4755 BadRange<TAB>text" is
String_Load(Text::BadRange). The first of a series says how many there are: "4133 FirstMoreAboutTitle[7]<TAB>text".
A header that stays the same isn't touched, so nothing is compiled anew when only a wording has changed.
"""
import re
import sys
from pathlib import Path

# All others are the user's texts.
NAMESPACES = {"labels": "Name", "batch": "RpxName", "help": "Tip", "kinship": "Kin", "undo": "Undo"}
# An action that can be undone goes by a small number: so many texts behind this one stands what a menu calls it.
FIRST = {"undo": 3220}

table, header = map(Path, sys.argv[1:])
names = re.findall(r"^(\d+) (\w+)(?:\[.*?\])?\t", table.read_text(), re.MULTILINE)
lines = [f"    inline constexpr int {name} = {int(number) - FIRST.get(table.stem, 0)};" for number, name in names]
content = "\n".join(["#pragma once", f"// Names of the texts in {table.name}, which tells what they say.", "",
                     f"namespace {NAMESPACES.get(table.stem, 'Text')} {{", *lines, "}", ""])
if not header.exists() or header.read_text() != content:
    header.parent.mkdir(parents=True, exist_ok=True)
    header.write_text(content)
