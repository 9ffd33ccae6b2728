"""Reads one person of a family file with nothing but docs/family-file.md at hand.

read_person.py FILE NUMBER   name, birth, place, title, alternate name, parents, spouses with children
"""
import os
import struct
import sys

sys.path.insert(0, os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "storage"))
from read_family_file import Container, read_chain, read_texts

family = Container(sys.argv[1])
people, aux = family.stream("IND.DB"), family.stream("AUX.DB")


def number(record, at):
    return struct.unpack_from("<I", record, at)[0]


def person(n):
    return people[128 * n:128 * n + 128]


def side(n):
    return aux[64 * n:64 * n + 64]


def name(start, rest):
    return read_texts((start + read_chain(aux, rest))[8:])[0]


def name_of(n):
    return name(person(n)[78:124], number(person(n), 24)) if n else "-"


def date(first, second=0):
    year, month, day, kind = first >> 16, first >> 9 & 127, first >> 3 & 31, first & 7
    text = "%d-%d-%d" % (year, month, day)
    return text + " to " + date(second) if kind == 6 else text


def numbers(data):
    return struct.unpack("<%dI" % (len(data) // 4), data)


def listed(record, at, more):
    found = numbers(record[at:at + 16])
    return [n for n in found if n] + list(numbers(read_chain(aux, number(record, more))))


record = person(int(sys.argv[2]))
print(name_of(int(sys.argv[2])))
ranges = side(number(side(number(record, 124)), 0))
print(date(number(record, 0), number(ranges, 0)), read_texts(read_chain(aux, number(record, 8)))[0])
extra = side(number(record, 44))
title = read_chain(aux, number(extra, 50))
print(read_texts(title[10:])[0], name(extra[4:50], number(extra, 0)))
parents = [(number(record, 52), struct.unpack_from("<H", record, 76)[0] >> 7 & 7)]
further = read_chain(aux, number(extra, 54))
parents += [(number(further, at), further[at + 4] >> 1 & 7) for at in range(0, len(further), 5)]
for marriage, tie in parents:
    print("child of", name_of(number(side(marriage), 0)), tie)
for marriage in listed(record, 56, 48):
    family = side(marriage)
    spouse = number(family, 4) if number(family, 0) == int(sys.argv[2]) else number(family, 0)
    print("with", name_of(spouse), date(number(family, 24)), *[name_of(n) for n in listed(family, 8, 52)])
