#!/usr/bin/env python3
"""Compares standard input with how it looked when somebody last found it right: looks.py NAME TOLERANCE

That is kept in tests/looks/NAME.txt. Numbers behind an "@" at the end of a line may differ by the tolerance. With
VINEKEEP_LOOKS=keep in the environment the file is written anew: then look at `git diff`.
"""
import difflib
import os
import pathlib
import re
import sys


def parted(line):
    text, _, place = line.partition("  @")
    return text, [float(number) for number in re.findall(r"-?[\d.]+", place)]


def differences(kept, now, tolerance):
    kept_parts, now_parts = ([parted(line) for line in lines] for lines in (kept, now))
    matcher = difflib.SequenceMatcher(None, [text for text, _ in kept_parts], [text for text, _ in now_parts], False)
    for kind, a, a_end, b, b_end in matcher.get_opcodes():
        if kind != "equal":
            yield from ["- " + line for line in kept[a:a_end]] + ["+ " + line for line in now[b:b_end]]
            continue
        for i in range(a_end - a):
            places = zip(kept_parts[a + i][1], now_parts[b + i][1])
            if any(abs(was - is_now) > tolerance for was, is_now in places):
                yield from ["- " + kept[a + i], "+ " + now[b + i]]


def main():
    path = pathlib.Path(__file__).parents[2] / "tests/looks" / (sys.argv[1] + ".txt")
    text = sys.stdin.read()
    if os.environ.get("VINEKEEP_LOOKS") == "keep":
        path.write_text(text)
        return 0
    kept = path.read_text().splitlines() if path.exists() else []
    found = list(differences(kept, text.splitlines(), float(sys.argv[2])))
    if not found:
        return 0
    print(f"It looks different from {path.name} (VINEKEEP_LOOKS=keep takes it over; then read git diff):")
    print("\n".join(found[:30] + ["..."] * (len(found) > 30)))
    return 1


sys.exit(main())
