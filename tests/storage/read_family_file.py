"""Reads a family file with nothing but docs/family-file.md at hand.

read_family_file.py FILE          the format's notice and how many individuals there are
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


def read_texts(aux, n):
    def letter(unit):
        return bytes([unit]).decode("cp1252", "ignore") or chr(unit) if 0x80 <= unit < 0xA0 else chr(unit)
    data = read_chain(aux, n)
    units = struct.unpack("<%dH" % (len(data) // 2), data)
    text = "".join(letter(u) for u in units)
    return text.encode("utf-16", "surrogatepass").decode("utf-16").split("\0")[:-1]


if __name__ == "__main__":
    family = Container(sys.argv[1])
    header = family.stream("GENERAL.DB")
    if len(sys.argv) > 2:
        print("\n".join(read_texts(family.stream("AUX.DB"), int(sys.argv[2]))))
    else:
        print(header[12:612].decode("utf-16-le").split("\0")[0])
        print(struct.unpack_from("<I", header, 620)[0], "individuals")
