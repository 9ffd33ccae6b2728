#!/usr/bin/env python3
"""Checks the numbered texts, and that the code asks only for those there are. Run by every build.

check_texts.py ROOT    one line for each fault: file:line: what is wrong

A line of resources/texts/*.tsv is number Name<TAB>text[<TAB>arguments]; in errors.tsv the level stands before the text.
The user's texts lie in user/, a table for each folder of the code. Code asks for a text by its name, never by number.
Where it counts on from a first text, that one says how many belong together: Name[7] is seven in a row, Name[5 of 9]
five among nine numbers. These need no names of their own.
Arguments has one letter for each argument that the text is formatted with: s text, d number, f real number,
c character.
"""
import re
import sys
from pathlib import Path

# Function -> table and position of the number among its arguments.
CALLS = {
    "String_Load": ("user", 0), "WaitBox_SetLabel": ("user", 0), "WaitBoxScope": ("user", 0),
    "MsgBox_StringId": ("user", 1), "MsgBox_Warning": ("user", 1),
    "Label": ("labels", 0), "String_InstLoad": ("help", 0), "KinResString": ("kinship", 0),
    "Error": ("errors", 0), "ErrorLongJmp": ("errors", 0), "ErrorText": ("errors", 0),
    "Rpx_Text": ("batch", 0), "Rpx_LoadString": ("batch", 0),
    "UndoAction": ("undo", 1), "Undo_BeginAction": ("undo", 1), "View_BeginEdit": ("undo", 1),
    "Obj_RunAction": ("undo", 1), "Obj_Insert": ("undo", 1), "Obj_Replace": ("undo", 1), "Ole_PasteEntry": ("undo", 4),
    "Undo_OfferWayBack": ("undo", 1), "Undo_SetMenuText": ("undo", 3), "StyleTrial": ("undo", 2),
    "FamPage_BeginAction": ("undo", 1), "FamPage_NameAction": ("undo", 1),
}
# User texts are looked up by number modulo 65,536.
LOOKUP = {"user": 0xFFFF}

CALL = re.compile(r"\b(" + "|".join(CALLS) + r")(?:\s+\w+)?\s*\(")
# What a dialog of options calls its action, and a constant that stands for a number.
DIALOG_ACTION = re.compile(r"\.action = ([^,;}\n]+)")
CONSTANT = re.compile(r"k?[A-Z]\w*")
PLACEHOLDER = re.compile(r"%(?:%|[-+0]*\d*(?:\.\d+)?(?:l?[diu]|s[1-9]?|c|f))")
HEAD = re.compile(r"(\d+)(?: (\w+)(?:\[(\d+)(?: of (\d+))?\])?)?")
ESCAPE = re.compile(r"\\(?:[nrt\\]|x[0-9A-Fa-f]{2})")
FITS = {"s": "s", "d": "sdiu", "f": "sf", "c": "sc"}

# Which table's names stand behind which word in the code.
NAMESPACES = {"Text": "user", "Name": "labels", "RpxName": "batch", "Tip": "help", "Kin": "kinship",
              "Undo": "undo"}
NAME = re.compile(r"\b(" + "|".join(NAMESPACES) + r")::(\w+)")

faults = []
names = {}  # table -> name -> [number, file, line, used]
series = {}  # table -> [(first, how many numbers, how many texts, file, line)]
unnamed = {}  # table -> [(number, file, line)]


def fault(path, line, what):
    faults.append(f"{path}:{line}: {what}")


def check_placeholders(path, line, number, text, arguments):
    turn = 0
    for placeholder in PLACEHOLDER.findall(text):
        if placeholder == "%%":
            continue
        if placeholder[-1].isdigit():
            which, kind = int(placeholder[-1]) - 1, "s"
        else:
            which, kind = turn, placeholder[-1]
            turn += 1
        if which >= len(arguments):
            fault(path, line, f"text {number}: {placeholder} has no argument (column 3 names {len(arguments)})")
        elif kind not in FITS[arguments[which]]:
            fault(path, line, f"text {number}: {placeholder} doesn't fit argument {which + 1}, {arguments[which]}")


def read_table(path, name, texts=None):
    """Number -> its argument letters."""
    texts, last = {} if texts is None else texts, -1
    for line, content in enumerate(path.read_bytes().split(b"\n"), 1):
        try:
            content = content.decode()
        except UnicodeDecodeError:
            fault(path, line, "not UTF-8")
            continue
        if not content:
            continue
        number, *columns = content.split("\t")
        head = HEAD.fullmatch(number)
        if not head or not columns or len(columns) > 2:
            fault(path, line, "not number Name<TAB>text[<TAB>arguments]")
            continue
        number, own_name = int(head[1]), head[2]
        if head[3]:
            series.setdefault(name, []).append((number, int(head[4] or head[3]), int(head[3]), path, line))
        if not own_name:
            unnamed.setdefault(name, []).append((number, path, line))
        if number < last:
            fault(path, line, f"number {number} stands after {last}")
        last = number
        if own_name:
            others = names.setdefault(name, {})
            if own_name in others:
                fault(path, line, f"another text is called {own_name}, too")
            others[own_name] = [number, path, line, False]
        arguments = ""
        if name == "errors":
            if len(columns) != 2 or not re.fullmatch("[1-9]", columns[0]):
                fault(path, line, f"error {number} needs a level from 1 to 9 and a text")
                continue
            columns.pop(0)
        elif name == "kinship":
            arguments = "sdd"  # an ordinal, a number, the degree
        elif len(columns) == 2:
            arguments = columns[1]
            if not re.fullmatch("[sdfc]+", arguments):
                fault(path, line, f"text {number}: arguments are the letters s, d, f and c")
                continue
        if "\\" in ESCAPE.sub("", columns[0]):
            fault(path, line, f"text {number}: a backslash goes with n, r, t, xNN or another backslash")
        if content.endswith(" "):
            fault(path, line, f"text {number}: editors cut a blank at the end, so write it \\x20")
        key = number & LOOKUP.get(name, ~0)
        if key in texts:
            fault(path, line, f"number {number} stands twice" + (f" (as {key})" if key != number else ""))
        texts.setdefault(key, arguments)
        check_placeholders(path, line, number, columns[0], arguments)
    return texts


def split_arguments(code, start):
    """The arguments of the call whose opening parenthesis ends at start."""
    depth, begin, arguments = 0, start, []
    for at in range(start, min(len(code), start + 2000)):
        c = code[at]
        if c in "([{":
            depth += 1
        elif c in ")]}" and depth:
            depth -= 1
        elif depth == 0 and c in ",)":
            arguments.append(code[begin:at].strip())
            begin = at + 1
            if c == ")":
                break
    return arguments


def choices(argument):
    """A name, or a choice between several."""
    return [name.strip() for name in re.split("(?<!:):(?!:)", argument.rpartition("?")[2])]


def check_name(path, line, place, table, name):
    if name.isdigit() and name != "0":
        fault(path, line, f"{place.format(name)}: ask for the text by its name")
    if table == "undo" and CONSTANT.fullmatch(name):
        fault(path, line, f"{place.format(name)}: only undo.tsv names what can be undone")
    known = NAME.fullmatch(name)
    if known and NAMESPACES[known[1]] != table:
        fault(path, line, f"{place.format(name)}: that name is of another table")


def check_code(path, tables):
    code = path.read_text(errors="replace")
    for space, name in NAME.findall(code):
        if row := names[NAMESPACES[space]].get(name):
            row[3] = True
    if not CALL.search(code) and not DIALOG_ACTION.search(code):
        return
    code = re.sub(r"//[^\n]*|/\*[^\n]*?\*/", "", code)
    for action in DIALOG_ACTION.finditer(code):
        for name in choices(action[1]):
            check_name(path, code.count("\n", 0, action.start()) + 1, ".action = {}", "undo", name)
    for call in CALL.finditer(code):
        table, position = CALLS[call[1]]
        arguments = split_arguments(code, call.end())
        if position >= len(arguments):
            continue
        for asked in choices(arguments[position]):
            line = code.count("\n", 0, call.start()) + 1
            check_name(path, line, call[1] + "({})", table, asked)
            name = NAME.fullmatch(asked)
            if not name or NAMESPACES[name[1]] != table or name[2] not in names[table]:
                continue
            number = names[table][name[2]][0]
            key = number & LOOKUP.get(table, ~0)
            given = None
            if call[1] == "MsgBox_StringId" and len(arguments) == 5:
                given = arguments[4]
            elif call[1] == "Rpx_Text":
                given = "{" + ", ".join(arguments[1:]) + "}"
            elif code[:call.start()].endswith("Text_Format("):
                given = (split_arguments(code, call.start()) + [""])[1]
            if given and given.startswith("{"):
                count = len([a for a in split_arguments(given[1:-1] + ")", 0) if a])
                if count != len(tables[table][key]):
                    fault(path, line, f"text {number} takes {len(tables[table][key])} arguments, not {count}")


def check_series(name, texts, named_by_data):
    numbers = set()
    for first, span, count, path, line in series.get(name, []):
        those = range(first, first + span)
        numbers.update(those)
        there = sum(number & LOOKUP.get(name, ~0) in texts for number in those)
        if there != count:
            fault(path, line, f"{there} texts stand from {first} to {those[-1]}, not {count}")
    for number, path, line in unnamed.get(name, []):
        if number not in numbers and number not in named_by_data:
            fault(path, line, f"text {number} has no name and belongs to no series, so nobody can ask for it")


def check_error_names(path, errors):
    for line, content in enumerate(path.read_text().split("\n"), 1):
        if (code := re.match(r"\s+Error\w+ = (\d+)", content)) and int(code[1]) not in errors:
            fault(path, line, f"there is no error {code[1]} in errors.tsv")


def main(root):
    folder = root / "resources/texts"
    tables = {name: read_table(folder / f"{name}.tsv", name)
              for name in ("labels", "help", "kinship", "errors", "batch")}
    tables["user"] = {}
    tables["undo"] = tables["user"]  # numbered among them
    for path in sorted((folder / "user").iterdir()):
        read_table(path, "undo" if path.stem == "undo" else "user", tables["user"])
    for path in sorted((root / "src").rglob("*")):
        if path.suffix in (".cpp", ".h"):
            check_code(path, tables)
        if path.name == "error_codes.h":
            check_error_names(path, tables["errors"])
    stocks = root / "resources/data/label_stocks.tsv"
    named_by_data = {int(text) for text in re.findall(r"^\d+\t\S+\t(\d+)\t", stocks.read_text(), re.MULTILINE)}
    for name in tables:
        if name != "errors":
            check_series(name, tables[name], named_by_data if name == "user" else ())
    for rows in names.values():
        for name, (number, path, line, used) in rows.items():
            if not used:
                fault(path, line, f"nobody asks for text {number} by its name {name}")
    print("\n".join(faults), end="\n" if faults else "")
    return 1 if faults else 0


if __name__ == "__main__":
    sys.exit(main(Path(sys.argv[1])))
