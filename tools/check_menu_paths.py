#!/usr/bin/env python3
"""Checks that each menu path in help, messages and dialogs ("File > Preferences > Titles") leads somewhere.

check_menu_paths.py ROOT    one line for each fault: file:line: what is wrong

A path begins with a menu of the program or of the text editor. Views change the wording of some items: such a wording
stands in texts/user, with the & of its key, and counts in every menu.
"""
import re
import sys
from pathlib import Path

MENUS = ("VKWMENUMAIN", "VKWMENUTEXTEDITOR")
TEXTS = ("help/**/*.hlp", "texts/**/*.tsv", "dialogs/*.dialog")

STEP = re.compile(r"(?<=[A-Za-z]) > (?=[A-Z])")


def wording(label):
    """As the user reads it: "Re&ports...   | Ctrl+R" is "Reports"."""
    return re.sub(r"&(.)", r"\1", re.sub(r"\.\.\..*|\\t.*|\s*\|.*", "", label)).strip()


def read_menu(path, menus):
    """Adds wording -> items, for popups as for menus; {} for an item that holds none."""
    open_popups = [(-1, menus)]
    for line in path.read_text().split("\n"):
        item = re.fullmatch(r"( *)(?:\d+ +)?([^#\s-].*)", line)
        if not item:
            continue
        while open_popups[-1][0] >= len(item[1]):
            open_popups.pop()
        inner = open_popups[-1][1].setdefault(wording(item[2]), {})
        open_popups.append((len(item[1]), inner))


def changed_wordings(folder):
    texts = (line.split("\t")[1] for path in folder.iterdir() for line in path.read_text().split("\n") if "\t" in line)
    return {wording(text.replace("%s1", "")) for text in texts if re.search(r"&\w", text)}


def begins(text, name):
    """Does the text begin with this whole name? "Save View" isn't the beginning of "Save View As"."""
    return text.startswith(name) and not re.match(r"\w| [A-Z]", text[len(name):])


def follow(text, at, items, others):
    """Goes along the path whose next step stands at `at`: where it ends, and the first step that its menu lacks."""
    name = next((name for name in sorted(items, key=len, reverse=True) if begins(text[at:], name)), None)
    if name is None:
        known = any(begins(text[at:], other) for other in others)
        return at, None if known else re.match(r"[^.,;:(\\\t]*", text[at:])[0].strip()
    step = STEP.match(text, at + len(name))
    return follow(text, step.end(), items[name], others) if step else (at, None)


def check(path, menus, others):
    text = path.read_text().replace("#A", "Vinekeep")
    joined, end = text.replace("\n", " "), 0
    for step in STEP.finditer(joined):
        if step.start() < end:
            continue  # a later step of the last path
        line = text.count("\n", 0, step.start()) + 1
        menu = next((name for name in menus if re.search(rf"\b{name}$", joined[:step.start()])), None)
        if not menu:
            yield f"{path}:{line}: no menu stands before \"> {joined[step.end():].split()[0]}\""
            continue
        end, wrong = follow(joined, step.end(), menus[menu], others)
        if wrong:
            yield f"{path}:{line}: the menu {menu} has no \"{wrong}\""


def main(root):
    resources, menus = root / "resources", {}
    for name in MENUS:
        read_menu(resources / f"menus/{name}.menu", menus)
    others = changed_wordings(resources / "texts/user")
    faults = [fault for pattern in TEXTS for path in sorted(resources.glob(pattern))
              for fault in check(path, menus, others)]
    print("\n".join(faults), end="\n" if faults else "")
    return 1 if faults else 0


if __name__ == "__main__":
    sys.exit(main(Path(sys.argv[1])))
