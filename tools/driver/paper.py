#!/usr/bin/env python3
"""Writes what a PDF file of this program shows as text: paper.py FILE

Each text, line, shape and picture is a line, in the order in which they are drawn; what is cut off is left out. Places are
points (1/72 inch), counted from the page's upper left corner. It reads only what src/platform/ui/printing writes.
"""
import itertools
import math
import re
import subprocess
import sys
import zlib

TOKEN = re.compile(rb"\((?:[^()\\]|\\.)*\)|<[0-9A-Fa-f]*>|<<|>>|[\[\]]|/?[^\s/<>\[\]()]+", re.DOTALL)
APART = 0.25  # parts of a letter's size: without a blank, texts that stand so far from each other are two
MANY = 200  # shapes that follow each other, as the coasts of a map, aren't told one by one


def found(pattern, body):
    return re.search(pattern, body, re.DOTALL)[1]


class File:
    def __init__(self, path):
        with open(path, "rb") as file:
            content = file.read()
        self.objects = {int(number): body for number, body in
                        re.findall(rb"\n(\d+) 0 obj\n(.*?)\nendobj(?=\n)", content, re.DOTALL)}
        tree = self.follow(self.objects[int(found(rb"/Root (\d+)", content))], b"Pages")
        self.pages = [self.objects[int(page)] for page in re.findall(rb"(\d+) 0 R", found(rb"/Kids\[(.*?)\]", tree))]
        self.fonts, self.pictures = {}, {}

    def follow(self, body, name):
        return self.objects[int(found(rb"/" + name + rb" (\d+) 0 R", body))]

    @staticmethod
    def unpacked(stream):
        return zlib.decompress(stream.split(b"stream\n", 1)[1])

    def font(self, page, name):
        """Its name, and the letter and the width of each code."""
        body = self.follow(self.follow(page, b"Font"), name)
        if body not in self.fonts:
            letters = {int(code, 16): bytes.fromhex(text.decode()).decode("utf-16-be") for code, text in
                       re.findall(rb"beginbfchar<(\w+)><(\w+)>", self.unpacked(self.follow(body, b"ToUnicode")))}
            widths = [float(width) / 1000 for width in found(rb"/Widths\[(.*?)\]", body).split()]
            name = found(rb"/BaseFont/\w+\+([\w-]+)", body).decode()
            for long, short in (("Liberation", ""), ("-400", ""), ("-700", " bold"), ("Italic", " italic")):
                name = name.replace(long, short)
            self.fonts[body] = name, letters, widths
        return self.fonts[body]

    def picture(self, number):
        """Its size, and the colours of its four quarters, from 0 to 31: they tell how it is turned, faded and toned."""
        if number not in self.pictures:
            body = self.objects[number]
            size = "x".join(found(rb"/" + side + rb" (\d+)", body).decode() for side in (b"Width", b"Height"))
            packed = b"/DCTDecode" in body
            kind = "jpg" if packed else "gray" if b"/DeviceGray" in body else "rgb"
            pixels = body.split(b"stream\n", 1)[1] if packed else self.unpacked(body)
            command = ["gm", "convert", "-size", size, "-depth", "8", kind + ":-", "-scale", "2x2!", "rgb:-"]
            quarters = subprocess.run(command, input=pixels, capture_output=True, check=False).stdout
            self.pictures[number] = size, " ".join(",".join(str(level // 8) for level in quarters[i:i + 3])
                                                   for i in range(0, len(quarters), 3))
        return self.pictures[number]


def color(*parts):
    """Nothing for black."""
    levels = [round(float(part) * 255) for part in parts]
    return " #%02X%02X%02X" % tuple(levels * (3 // len(levels))) if any(levels) else ""


def place(boxes):
    left, top, right, bottom = (pick(sides) for pick, sides in zip((min, min, max, max), zip(*boxes)))
    return f"  @{left:.0f},{top:.0f} {right - left:.0f}x{bottom - top:.0f}"


class Page:
    """Carries out what a page says, and notes what is to be seen."""

    def __init__(self, file, body):
        self.file, self.body, self.items = file, body, []
        width, height = (float(size) for size in found(rb"/MediaBox\[0 0 ([\d ]+)\]", body).split())
        self.height = height
        self.clips = [(0, 0, width, height)]
        self.points, self.curved, self.clipping = [], False, False
        self.fill = self.stroke = self.pen = self.opacity = ""
        operands = []
        for token in TOKEN.findall(file.unpacked(file.follow(body, b"Contents"))):
            act = getattr(self, "do_" + token.decode("latin-1").replace("*", ""), None)
            if act:
                act(*operands)
                operands = []
            else:
                operands.append(token)

    def seen(self, points):
        """The part of their surroundings that isn't cut off."""
        left, top, right, bottom = self.clips[-1]
        xs, ys = [x for x, _ in points], [self.height - y for _, y in points]
        box = max(left, min(xs)), max(top, min(ys)), min(right, max(xs)), min(bottom, max(ys))
        return box if box[0] <= box[2] and box[1] <= box[3] else None

    def note(self, what, points, turned=""):
        if box := self.seen(points):
            self.items.append([what + self.opacity, [box], turned])

    def lines(self):
        for is_text, group in itertools.groupby(self.items, lambda item: item[0].startswith('"')):
            group = list(group)
            if len(group) > MANY and not is_text:
                yield "many shapes"
            else:
                yield from (what + place(boxes) + turned for what, boxes, turned in group)

    # ---- what everything is drawn with ----

    def do_h(self, *_):
        """The ends of lines and the like don't count."""

    do_J = do_j = do_M = do_ET = do_Tr = do_h

    def do_q(self):
        self.clips.append(self.clips[-1])

    def do_Q(self):
        self.clips.pop()

    def do_W(self):
        self.clipping = True

    def do_n(self):
        self.clips[-1] = self.seen(self.points) or (0, 0, -1, -1)
        self.points = []

    def do_gs(self, name):
        self.opacity = "" if name == b"/A100" else f" {name[2:].decode()}%"

    def do_g(self, *parts):
        self.fill = color(*parts)

    def do_G(self, *parts):
        self.stroke = color(*parts)

    do_rg, do_RG = do_g, do_G

    def do_w(self, width):
        self.pen = " " + width.decode()

    def do_d(self, *dashes):
        kind = "" if len(dashes) <= 3 else " dashed" if float(dashes[1]) > float(dashes[2]) else " dotted"
        self.pen = self.pen.removesuffix(" dashed").removesuffix(" dotted") + kind

    # ---- lines and shapes ----

    def do_m(self, *numbers):
        self.points += [(float(x), float(y)) for x, y in zip(numbers[::2], numbers[1::2])]

    do_l = do_m

    def do_c(self, *numbers):
        self.do_m(*numbers)
        self.curved = True

    def do_re(self, x, y, width, height):
        x, y = float(x), float(y)
        self.points += [(x, y), (x + float(width), y + float(height))]

    def shape(self, what):
        corners = set(self.points)
        xs, ys = {x for x, _ in corners}, {y for _, y in corners}
        if len(corners) == 2:
            kind = "line" if len(xs) == 1 or len(ys) == 1 else "slope"
        elif len(corners) == 4 and len(xs) == len(ys) == 2:
            kind = "box"
        else:
            kind = "curve" if self.curved else f"{len(corners)} corners"
        self.note(kind + what, self.points)
        self.points, self.curved = [], False

    def do_S(self):
        self.shape(self.pen + self.stroke)

    def do_f(self):
        self.shape(" filled" + self.fill)

    def do_cm(self, *matrix):
        a, b, c, d, x, y = (float(number) for number in matrix)
        self.square = [(x, y), (x + a, y + b), (x + c, y + d), (x + a + c, y + b + d)]

    def do_Do(self, name):
        size, colors = self.file.picture(int(name[2:]))
        self.note("picture " + size, self.square, " colored " + colors)

    # ---- texts ----

    def do_BT(self):
        self.across, self.up = (1, 0), (0, 1)
        self.x = self.y = 0

    def do_Tm(self, a, b, c, d, x, y):
        self.across, self.up = (float(a), float(b)), (float(c), float(d))
        self.x, self.y = float(x), float(y)

    def do_Td(self, x, y):
        x, y = float(x), float(y)
        self.x += x * self.across[0] + y * self.up[0]
        self.y += x * self.across[1] + y * self.up[1]
        self.pen_at = 0

    def do_Tf(self, name, size):
        self.face, self.letters, self.widths = self.file.font(self.body, name[1:])
        self.size = float(size)

    def do_Tj(self, *parts):
        text, start = "", self.pen_at
        for part in parts:
            if part[:1] == b"(":
                codes = re.sub(rb"\\(.)", lambda code: b"\r" if code[1] == b"r" else code[1], part[1:-1], flags=re.DOTALL)
                text += "".join(self.letters[code] for code in codes)
                self.pen_at += sum(self.widths[code] for code in codes) * self.size
            elif part not in b"[]":
                gap = -float(part) / 1000
                if gap < -APART or gap > APART and not text.endswith(" "):
                    self.write(text, start)
                    text, start = "", self.pen_at + gap * self.size
                self.pen_at += gap * self.size
        self.write(text, start)

    do_TJ = do_Tj

    def write(self, text, start):
        ends = [(self.x + x * self.across[0], self.y + x * self.across[1]) for x in (start, self.pen_at)]
        look = f"{self.face} {self.size:.3g}{self.fill}"
        if self.goes_on(ends[0]):  # in another font
            last = self.items[-1]
            last[0] = last[0].replace('"  ', text + '"  ', 1) + (f", {look}" if look not in last[0] else "")
            last[1].append(self.seen(ends) or last[1][0])
        elif text.strip():
            angle = round(math.degrees(math.atan2(self.across[1], self.across[0])))
            self.note(f'"{text}"  {look}', ends, f" turned {angle}" if angle else "")
        self.text_end = ends[1]

    def goes_on(self, start):
        """Where the last text ended, or a little higher or lower."""
        return (self.items and self.items[-1][0].startswith('"') and abs(start[0] - self.text_end[0]) < 0.1
                and abs(start[1] - self.text_end[1]) < self.size and self.across == (1, 0))


def main():
    file = File(sys.argv[1])
    for number, body in enumerate(file.pages, 1):
        page = Page(file, body)
        print(f"page {number}: {found(rb'/MediaBox.0 0 ([0-9 ]+)', body).decode().replace(' ', 'x')}")
        print("\n".join("  " + line for line in page.lines()))


if __name__ == "__main__":
    main()
