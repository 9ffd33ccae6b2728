#!/usr/bin/env python3
"""GEDCOM files as other programs write them, and what is in them.

    gedcom.py make 5.5.1|7.0 PEOPLE > FILE     families over twelve generations
    gedcom.py compare FILE FILE                the same people, with dates, places, notes and relatives?
"""

import random
import re
import sys
from collections import Counter

GIVEN = {"M": "Johann Karl Ólafur Søren José Władysław Ludwig Jean-Pierre Иван Wilhelm".split(),
         "F": "Anna Zoë Élise Márta Þórunn Mary Agnieszka Sofía Ольга Käthe".split()}
SURNAMES = ["Müller", "von der Heide", "O'Connor", "Nagy", "Łukasiewicz", "de la Cruz", "Smith-Jones", "Brontë", "Петров",
            "Møller", "MacDonald", "van Dyck"]
PLACES = ["Würzburg, Bayern, Deutschland", "Saint-Étienne, Loire, France", "Boston, Suffolk, Massachusetts, USA", "Łódź, Polska",
          "Ærø, Danmark"]
MONTHS = "JAN FEB MAR APR MAY JUN JUL AUG SEP OCT NOV DEC".split()


def date(rng, year):
    return rng.choice([f"{rng.randint(1, 28)} {rng.choice(MONTHS)} {year}", f"{rng.choice(MONTHS)} {year}", f"{year}", f"ABT {year}",
                       f"BEF {year}", f"AFT 3 MAR {year}", f"BET {year} AND {year + 3}"])


def make(version, count):
    """Couples in order of time; each has children who become the couples after them."""
    rng = random.Random(1)
    seven = version == "7.0"
    people, families, waiting = [], [], []

    def person(sex, surname, year, parents=None):
        people.append({"sex": sex, "surname": surname, "year": year, "famc": parents, "fams": []})
        return len(people)

    while len(people) < count:
        if waiting and rng.random() < 0.9:
            one = waiting.pop(0)
        else:
            one = person("M", rng.choice(SURNAMES), 1600 + rng.randint(0, 60))
        for _ in range(2 if rng.random() < 0.1 else 1):  # some marry again
            first = people[one - 1]
            other = person("F" if first["sex"] == "M" else "M", rng.choice(SURNAMES), first["year"] + rng.randint(-5, 5))
            husband, wife = (one, other) if first["sex"] == "M" else (other, one)
            family = len(families) + 1
            families.append({"husb": husband, "wife": wife, "year": first["year"] + 25, "chil": []})
            first["fams"].append(family)
            people[other - 1]["fams"].append(family)
            for _ in range(rng.randint(0, 5)):
                child = person(rng.choice("MF"), people[husband - 1]["surname"], first["year"] + 26 + rng.randint(0, 15), family)
                families[-1]["chil"].append(child)
                if people[child - 1]["year"] < 1980:
                    waiting.append(child)

    # One family that can be looked for by name.
    def couple(husband, wife):
        families.append({"husb": husband, "wife": wife, "year": people[wife - 1]["year"] + 25, "chil": []})
        for one in (husband, wife):
            people[one - 1]["fams"].append(len(families))
        return len(families)

    def named(given, sex, surname, year, parents=None):
        number = person(sex, surname, year, parents)
        people[-1]["given"] = given
        if parents:
            families[parents - 1]["chil"].append(number)
        return number

    grandparents = couple(named("Nils", "M", "Quist", 1850), named("Tora", "F", "Rask", 1852))
    parents = couple(named("Olof", "M", "Dahl", 1875), named("Ebba", "F", "Quist", 1878, grandparents))
    named("Ida", "F", "Dahl", 1903, parents)

    out = []
    if seven:
        out += ["0 HEAD", "1 GEDC", "2 VERS 7.0", "1 SCHMA", "2 TAG _EYES http://example.com/eyes", "1 SOUR OTHER", "2 NAME Other Roots",
                "2 VERS 9.2", "1 SUBM @U1@"]
    else:
        out += ["0 HEAD", "1 SOUR OTHER", "2 VERS 9.2", "2 NAME Other Roots", "1 DEST ANY", "1 DATE 3 MAR 2021", "2 TIME 10:20:30",
                "1 SUBM @U1@", "1 FILE other.ged", "1 GEDC", "2 VERS 5.5.1", "2 FORM LINEAGE-LINKED", "1 CHAR UTF-8"]
    out += ["0 @U1@ SUBM", "1 NAME Marie Curieuse"]
    note, note_record = ("SNOTE", "SNOTE") if seven else ("NOTE", "NOTE")
    for number, p in enumerate(people, 1):
        given = p.get("given") or " ".join(rng.sample(GIVEN[p["sex"]], rng.randint(1, 2)))
        suffix = " Jr." if rng.random() < 0.02 else ""
        out += [f"0 @I{number}@ INDI", f"1 NAME {given} /{p['surname']}/{suffix}", f"2 GIVN {given}", f"2 SURN {p['surname']}",
                f"1 SEX {p['sex']}", f"1 _UID {rng.getrandbits(64):016X}", "1 BIRT", f"2 DATE {date(rng, p['year'])}"]
        if rng.random() < 0.8:
            out.append(f"2 PLAC {rng.choice(PLACES)}")
            if rng.random() < 0.1:
                out += ["3 MAP", "4 LATI N49.79", "4 LONG E9.95"]
        out += ["2 SOUR @S1@", f"3 PAGE folio {number}"]
        if rng.random() < 0.7:
            out += ["1 DEAT", f"2 DATE {date(rng, p['year'] + rng.randint(20, 80))}"]
        if rng.random() < 0.2:
            out += [f"1 OCCU {rng.choice(['Müller', 'weaver', 'forgeron'])}"]
        if number % 7 == 0:
            out.append(f"1 {note} @N{number}@")
        if rng.random() < 0.1:
            out.append("1 _EYES blue")
        if p["famc"]:
            out.append(f"1 FAMC @F{p['famc']}@")
        out += [f"1 FAMS @F{f}@" for f in p["fams"]]
        out += ["1 CHAN", "2 DATE 3 MAR 2021"]
    for number, f in enumerate(families, 1):
        out += [f"0 @F{number}@ FAM", f"1 HUSB @I{f['husb']}@", f"1 WIFE @I{f['wife']}@"]
        out += [f"1 CHIL @I{c}@" for c in f["chil"]]
        out += ["1 MARR", f"2 DATE {date(rng, f['year'])}", f"2 PLAC {rng.choice(PLACES)}"]
    for number in range(7, len(people) + 1, 7):
        out += [f"0 @N{number}@ {note_record} Aus dem Kirchenbuch, Seite {number}:", "1 CONT „Getauft am Tag danach.“ Mail: a@@b.example"]
        if not seven:
            out += ["1 CONC , the end."]
    out += ["0 @S1@ SOUR", "1 TITL Kirchenbuch Würzburg", "1 AUTH Pfarramt", "0 TRLR"]
    sys.stdout.reconfigure(encoding="utf-8", newline="\n")
    print("\n".join(out))


def read(path):
    """The records by their ids, each a list of [tag, value, items]."""
    records, open_items = {}, []
    with open(path, encoding="utf-8-sig") as file:
        for line in file:
            level, xref, tag, value = re.match(r"\s*(\d+) (?:(@[^@ ]+@) )?(\w+) ?(.*)", line.rstrip("\n")).groups()
            del open_items[int(level):]
            if tag in ("CONT", "CONC"):
                open_items[-1][1] += ("\n" if tag == "CONT" else "") + value
                continue
            item = [tag, value, []]
            if open_items:
                open_items[-1][2].append(item)
            else:
                records[xref or tag] = item
            open_items.append(item)
    return records


def values(item, path):
    tag, _, rest = path.partition("/")
    found = [i for i in item[2] if i[0] == tag]
    return [v for i in found for v in values(i, rest)] if rest else [i[1] for i in found]


def people(path):
    """Everybody in one line: name, sex, facts, notes, and parents, partners and children by name and birth."""
    records = read(path)

    def who(xref):
        item = records[xref]
        return " ".join(" ".join(values(item, "NAME")[:1] + values(item, "BIRT/DATE")).split())

    def note(value):
        text = records[value][1] if value in records else value
        return text.replace("@@", "@")

    def describe(xref, item):
        facts = [f"{p}={'|'.join(values(item, p))}" for p in
                 ("SEX", "BIRT/DATE", "BIRT/PLAC", "DEAT/DATE", "OCCU", "BIRT/SOUR/PAGE")]
        relatives = []
        for family in values(item, "FAMC"):
            relatives += [f"parent {who(x)}" for tag in ("HUSB", "WIFE") for x in values(records[family], tag)]
        for family in values(item, "FAMS"):
            f = records[family]
            relatives += [f"married {'|'.join(values(f, 'MARR/DATE') + values(f, 'MARR/PLAC'))}"]
            relatives += [f"partner {who(x)}" for tag in ("HUSB", "WIFE") for x in values(f, tag) if x != xref]
            relatives += [f"child {who(x)}" for x in values(f, "CHIL")]
        notes = [line for tag in ("NOTE", "SNOTE") for v in values(item, tag) for line in note(v).split("\n")]
        notes += [f"_EYES: {v}" for v in values(item, "_EYES")]  # which has no field of its own
        return "; ".join([who(xref)] + facts + sorted(relatives) + sorted(notes))

    return Counter(describe(x, i) for x, i in records.items() if i[0] == "INDI")


def compare(first, second):
    a, b = people(first), people(second)
    missing, extra = sorted((a - b).elements()), sorted((b - a).elements())
    for before, after in list(zip(missing, extra))[:5]:
        print(f"{before!r}\n  has become\n{after!r}")
    print(f"{sum(a.values())} people, {sum(b.values())} in the other file, {max(len(missing), len(extra))} differ")
    return bool(missing or extra)


if __name__ == "__main__":
    if len(sys.argv) != 4 or sys.argv[1] not in ("make", "compare"):
        sys.exit(__doc__)
    if sys.argv[1] == "make":
        make(sys.argv[2], int(sys.argv[3]))
    else:
        sys.exit(compare(sys.argv[2], sys.argv[3]))
