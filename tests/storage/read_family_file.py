"""Reads a family file with nothing but docs/family-file.md at hand.

read_family_file.py FILE          the people: name, and year of birth
read_family_file.py FILE RECORD   the texts of a chain
"""
import struct
import sys

END = 0xFFFFFFFA  # numbers from here on end a chain or mean "none"


class Container:
    def __init__(self, path):
        self.data = open(path, "rb").read()
        assert self.data[:8] == bytes.fromhex("D0CF11E0A1B11AE1"), "not a container"
        table = list(struct.unpack_from("<109I", self.data, 76))
        more = self.number(68)
        while more < END:
            part = struct.unpack("<128I", self.sector(more))
            table += part[:127]
            more = part[127]
        self.next = self.numbers(b"".join(self.sector(s) for s in table if s < END))
        directory = self.chain(self.number(48))
        self.entries = [directory[i:i + 128] for i in range(0, len(directory), 128)]
        self.units = self.chain(struct.unpack_from("<I", self.entries[0], 116)[0])
        self.next_unit = self.numbers(self.chain(self.number(60)))

    def number(self, at):
        return struct.unpack_from("<I", self.data, at)[0]

    def numbers(self, data):
        return struct.unpack("<%dI" % (len(data) // 4), data)

    def sector(self, n):
        return self.data[512 * (n + 1):512 * (n + 2)]

    def chain(self, n):
        parts = []
        while n < END:
            parts.append(self.sector(n))
            n = self.next[n]
        return b"".join(parts)

    def stream(self, name):
        for entry in self.entries:
            size = struct.unpack_from("<H", entry, 64)[0]
            if entry[66] != 2 or entry[:max(size - 2, 0)].decode("utf-16-le") != name:
                continue
            first, length = struct.unpack_from("<2I", entry, 116)
            if length >= 4096:
                return self.chain(first)[:length]
            data = b""
            while first < END:
                data += self.units[64 * first:64 * first + 64]
                first = self.next_unit[first]
            return data[:length]
        raise KeyError(name)


def read_chain(aux, n):
    length = struct.unpack_from("<I", aux, 64 * n + 4)[0] if n else 0
    data = b""
    while len(data) < length:
        data += aux[64 * n + 8:64 * n + 58]
        n = struct.unpack_from("<I", aux, 64 * n)[0]
    return data[:length]


def letter(unit):
    return bytes([unit]).decode("cp1252", "ignore") or chr(unit) if 0x80 <= unit < 0xA0 else chr(unit)


def read_texts(data):
    text = "".join(letter(unit) for unit in struct.unpack("<%dH" % (len(data) // 2), data))
    return text.encode("utf-16", "surrogatepass").decode("utf-16").split("\0")


def people(header, individuals, aux):
    for n in range(1, struct.unpack_from("<I", header, 616)[0]):
        record = individuals[128 * n:128 * n + 128]
        if not record[76] & 16:  # not free
            name = record[78:124] + read_chain(aux, struct.unpack_from("<I", record, 24)[0])
            birth = struct.unpack_from("<I", record, 0)[0]
            yield read_texts(name[8:])[0].replace("\\", ""), birth >> 16 or ""


if __name__ == "__main__":
    family = Container(sys.argv[1])
    records = family.stream("AUX.DB")
    if len(sys.argv) > 2:
        print("\n".join(read_texts(read_chain(records, int(sys.argv[2])))[:-1]))
    else:
        for person in people(family.stream("GENERAL.DB"), family.stream("IND.DB"), records):
            print(*person)
