/*
 * Builds a font file in the Compact Font Format from painter paths. Outline turns each glyph into
 * numbers and drawing operators, Index packs lists of byte strings, and OutlineFont_Make joins the
 * parts. The font's dictionary stands near the front and holds the places of parts behind it, so
 * its length must be known before its content.
 */
#include "platform/ui/internal/outline_font.h"

#include <cmath>

namespace {

constexpr int kStandardNames = 391;  // a font's own names are numbered from here

enum Operator : char {
    OpCurve = 8,
    OpLine = 5,
    OpEnd = 14,
    OpCharSet = 15,
    OpEncoding = 16,
    OpOutlines = 17,
    OpPrivate = 18,
    OpMove = 21,
};

// Highest byte first: 0x1234 in two bytes gives 12 34. Bits that don't fit are dropped.
void AddBigEndian(QByteArray& to, int number, int bytes) {
    while (bytes-- > 0) to += static_cast<char>(number >> (8 * bytes));
}

// In a glyph's outline.
void AddNumber(QByteArray& to, int number) {
    // Small numbers take one byte: 100 is written as 239.
    if (std::abs(number) <= 107) {
        to += static_cast<char>(number + 139);
    } else if (std::abs(number) <= 1131) {
        // Two bytes, with the sign in the first: 1000 leaves 892, which is 3 * 256 + 124, so it is
        // written as 250 124, and -1000 as 254 124.
        const int rest = std::abs(number) - 108;
        AddBigEndian(to, ((rest >> 8) + (number > 0 ? 247 : 251)) << 8 | (rest & 0xFF), 2);
    } else {
        // The marker 28 and 16 bits, enough for -32768 to 32767.
        to += char{28};
        AddBigEndian(to, number, 2);
    }
}

// In the font's dictionary, always of the same length: the places of what follows depend on it.
void AddOffset(QByteArray& to, int number) {
    to += char{29};
    AddBigEndian(to, number, 4);
}

// Offsets count from 1, and there is one more than there are entries, to mark the end of the last:
// entries of 3 and 5 bytes give 1, 4, 9. An empty index is just its count, two bytes.
QByteArray Index(const std::vector<QByteArray>& entries) {
    QByteArray index;
    AddBigEndian(index, static_cast<int>(entries.size()), 2);
    if (entries.empty()) return index;
    index += char{4};  // bytes of an offset
    int offset = 1;
    AddBigEndian(index, offset, 4);
    for (const QByteArray& entry : entries) AddBigEndian(index, offset += static_cast<int>(entry.size()), 4);
    for (const QByteArray& entry : entries) index += entry;
    return index;
}

// The width comes first, then for each step its operands and after them the operator. Points are
// written as distances from the point before.
QByteArray Outline(const OutlineGlyph& glyph) {
    QByteArray bytes;
    AddNumber(bytes, static_cast<int>(std::lround(glyph.width)));
    QPoint at;
    const auto go_to = [&](const QPainterPath::Element& element) {
        // Qt counts y downwards, a font upwards. The point is rounded before the distance is
        // taken, so rounding errors don't add up along the outline.
        const QPoint to(static_cast<int>(std::lround(element.x)), -static_cast<int>(std::lround(element.y)));
        AddNumber(bytes, to.x() - at.x());
        AddNumber(bytes, to.y() - at.y());
        at = to;
    };
    for (int i = 0; i < glyph.outline.elementCount(); ++i) {
        const QPainterPath::Element& element = glyph.outline.elementAt(i);
        go_to(element);
        if (element.isCurveTo()) {
            // A curve is three elements in a painter path, two control points and the end, but
            // takes one operator.
            go_to(glyph.outline.elementAt(++i));
            go_to(glyph.outline.elementAt(++i));
        }
        bytes += static_cast<char>(element.isMoveTo() ? OpMove : element.isLineTo() ? OpLine : OpCurve);
    }
    return bytes + static_cast<char>(OpEnd);
}

}  // namespace

QByteArray OutlineFont_Make(const QByteArray& name, const std::vector<OutlineGlyph>& glyphs) {
    const int count = static_cast<int>(glyphs.size());
    std::vector<QByteArray> names, outlines{QByteArray(1, OpEnd)};  // the first is for unknown codes
    QByteArray codes(1, 0), char_set(1, 0);
    // One byte holds the count, so a font can take at most 255 glyphs. Glyph i has entry i in
    // names, codes and char_set, but i + 1 in outlines.
    codes += static_cast<char>(count);
    for (int i = 0; i < count; ++i) {
        // Readers know the letters by the part before the dot.
        QByteArray name;
        // The letters A and U+0301 in glyph 3 give "u0041_u0301.3"; the number keeps names apart
        // that have the same letters.
        for (const char32_t letter : glyphs[i].letters)
            name += (name.isEmpty() ? "u" : "_u") +
                    QByteArray::number(static_cast<uint>(letter), 16).toUpper().rightJustified(4, '0');
        names.push_back(name + "." + QByteArray::number(i));
        outlines.push_back(Outline(glyphs[i]));
        codes += static_cast<char>(glyphs[i].code);
        AddBigEndian(char_set, kStandardNames + i, 2);
    }
    const QByteArray private_part = QByteArray("\x8B\x14\x8B\x15", 4);  // widths count from 0
    const QByteArray all_outlines = Index(outlines);

    QByteArray font("\x01\x00\x04\x04", 4);
    font += Index({name});
    const QByteArray after = Index(names) + Index({});
    // Five offsets of 5 bytes each and four operators of one byte. It must match the add calls
    // below, or all places are wrong.
    constexpr int dictionary_size = 5 * 5 + 4;
    // A blank dictionary of the right size stands in to measure what comes before the codes.
    const auto codes_at = font.size() + Index({QByteArray(dictionary_size, 0)}).size() + after.size();
    const auto char_set_at = codes_at + codes.size();
    const auto outlines_at = char_set_at + char_set.size();
    QByteArray dictionary;
    const auto add = [&](std::initializer_list<qsizetype> offsets, Operator meaning) {
        for (const qsizetype offset : offsets) AddOffset(dictionary, static_cast<int>(offset));
        dictionary += static_cast<char>(meaning);
    };
    add({char_set_at}, OpCharSet);
    add({codes_at}, OpEncoding);
    add({outlines_at}, OpOutlines);
    // This entry takes two numbers, the size of the private part and then its place.
    add({private_part.size(), outlines_at + all_outlines.size()}, OpPrivate);
    return font + Index({dictionary}) + after + codes + char_set + all_outlines + private_part;
}
