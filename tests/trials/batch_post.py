"""Makes what contributors send, for batch.sh.

batch_post.py family SURNAME [KIND]        a GEDCOM file, on standard output; "bogus", or "large" with 300 more people
batch_post.py backup CONTAINER PIECE...    the family file in a container as a backup in so many pieces
"""
import datetime
import struct
import sys
import zlib
from pathlib import Path

SECRET = "Qzxsecret"


def family(surname, kind=""):
    bogus = kind == "bogus"
    now = datetime.date.today().year
    lines = ["0 HEAD", "1 SOUR TRIAL", "1 SUBM @S@", "1 CHAR UTF-8", "0 @S@ SUBM", f"1 NAME Sue /{surname}/"]

    def person(number, name, sex, born, *more):
        lines.extend([f"0 @I{number}@ INDI", f"1 NAME {name}", f"1 SEX {sex}"])
        lines.extend(["1 BIRT", f"2 DATE {born}", "2 PLAC Springfield, Illinois"] if born else [])
        lines.extend(more)

    person(1, f"Carl /{surname}/", "M", now - 220, "1 OCCU Кузнец", "1 NOTE Жил долго", "1 FAMS @F1@")
    person(2, "Eva /Lind/", "F", now - 201 if bogus else None, "1 FAMS @F1@")
    person(3, f"Dr. Otto /{surname}/", "M", now - 190, "1 FAMC @F1@")
    person(4, f"Ann /{surname}/", "F", None, "1 BIRT", f"2 DATE {now - 30}", f"2 PLAC {SECRET}", "2 SOUR @R1@",
           f"3 PAGE {SECRET}", "1 BIRT", f"2 PLAC {SECRET}", f"1 OCCU {SECRET}", f"1 NOTE {SECRET}", "1 FAMS @F2@")
    person(5, "Bob /Young/", "M", None, "1 FAMS @F2@")
    if bogus:
        person(6, "Bambi", "M", now - 190, "1 NOTE What a load of bullshit.")
        person(7, "Grey /Mare/", "F", now - 190)
        # What is too long for a CD.
        person(8, f"/{'a' * 46}/", "M", now - 190)
        person(9, "Max /Long/", "M", now - 190, "1 OCCU Smith", "1 RELI None", "1 NOTE " + "x" * 63990)
    for number in range(10, 310 if kind == "large" else 10):
        person(number, f"Jim{number} /{surname}/", "M", now - 190, "1 OCCU Smith", "2 PLAC Boston, Massachusetts",
               "1 DEAT", f"2 DATE {now - 130}", "2 PLAC Chicago, Illinois")
    lines += ["0 @F1@ FAM", "1 HUSB @I1@", "1 WIFE @I2@", "1 CHIL @I3@",
              "0 @F2@ FAM", "1 HUSB @I5@", "1 WIFE @I4@", "1 MARR", f"2 DATE {now - 3}", f"2 PLAC {SECRET}",
              f"1 NOTE {SECRET}", "0 @R1@ SOUR", f"1 TITL Birth certificate {SECRET}", "0 TRLR"]
    sys.stdout.buffer.write("".join(line + "\n" for line in lines).encode())


def backup(container, paths):
    packed = Path(container).read_bytes()
    size, data, total = packed[20:24], packed[68:], 0
    for disk, path in enumerate(map(Path, paths), 1):
        part = data[len(data) * (disk - 1) // len(paths):len(data) * disk // len(paths)]
        total += 1180 + len(part)
        header = bytearray(b"Vinekeep compressed backup".ljust(1180, b"\0"))
        header[100:102], header[626:630] = struct.pack("<H", 1180), size
        header[1160:] = struct.pack("<3I2HI", zlib.crc32(part), total, 1180 + len(part),
                                    disk if disk == len(paths) else 0, disk, 1)
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_bytes(header + part)


if sys.argv[1] == "family":
    family(*sys.argv[2:])
else:
    backup(sys.argv[2], sys.argv[3:])
