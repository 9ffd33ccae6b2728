/*
 * Gathers the glyphs that a document uses and embeds them as fonts of its own. Find and FindSign
 * give a glyph, or a row of glyphs drawn as one sign, a font number and a one-byte code; what was
 * seen before is looked up, and Add takes in the rest. Write comes after them, since it puts the
 * outlines, widths and letters gathered so far into the file.
 */
#include "platform/ui/internal/pdf_fonts.h"

#include <QtEndian>
#include <algorithm>
#include <cmath>

#include "platform/ui/internal/typeface.h"

namespace {

constexpr int kUnits = 1000;  // in the size of a PDF file's font

// Reads 0 where the table is missing or too short.
int ValueOf(const QByteArray& table, int at) {
    return at + 2 <= table.size() ? qFromBigEndian<quint16>(table.constData() + at) : 0;
}

// A font's first table holds a sum over all of it.
bool IsSameFace(const QRawFont& a, const QRawFont& b) {
    const QByteArray head = a.fontTable("head");
    return !head.isEmpty() && head == b.fontTable("head") && a.weight() == b.weight() &&
           a.style() == b.style();
}

// Boxes for letters that no font has come from a font without tables. Their lines are one pixel wide.
QPainterPath Outline(const QRawFont& font, quint32 glyph) {
    if (!font.fontTable("head").isEmpty()) return Typeface::OutlineOf(font, glyph);
    constexpr int pixels = 20;
    // Scaled by 1000 / 20 = 50, so a line of one pixel becomes 50 units thick.
    return QTransform::fromScale(kUnits / pixels, kUnits / pixels)
        .map(Typeface::Sized(font, pixels).pathForGlyph(glyph));
}

// A free plain letter keeps its own code, 'A' being 0x41. Others take the first free code from
// 0x7F up, and only then one below. At least one code must be free, which Add sees to.
std::uint8_t FreeCode(const std::array<bool, 256>& taken, char32_t letter) {
    if (letter >= ' ' && letter < 0x7F && !taken[letter]) return static_cast<std::uint8_t>(letter);
    // Codes of plain letters go last: they may still come.
    const auto free = std::find(taken.begin() + 0x7F, taken.end(), false);
    return static_cast<std::uint8_t>((free != taken.end() ? free : std::find(taken.begin(), free, false)) -
                                     taken.begin());
}

// What a reader finds and copies.
QByteArray LettersOf(const std::vector<OutlineGlyph>& glyphs) {
    QByteArray map =
        "/CIDInit/ProcSet findresource begin 12 dict begin begincmap/CMapName/Letters def/CMapType 2 def\n"
        "1 begincodespacerange<00><FF>endcodespacerange\n";
    for (const OutlineGlyph& glyph : glyphs) {
        // A bare UTF-16 value is wanted here, without the byte order mark of Pdf_Text: code 0x41
        // for A gives <41><0041>.
        map += "1 beginbfchar<" + QByteArray(1, static_cast<char>(glyph.code)).toHex() + ">" +
               Pdf_Text(QString::fromStdU32String(glyph.letters)).replace("<FEFF", "<") + "endbfchar\n";
    }
    return map + "endcmap end end";
}

}  // namespace

// Tries the font used last, then an equal one, then one with the same tables, and only then makes
// a new face. Fonts that differ only in size thus share one Face, and with it their glyphs.
PdfFonts::Face& PdfFonts::FaceOf(const QRawFont& font) {
    if (last_ < faces_.size() && faces_[last_].first == font) return *faces_[last_].second;
    // When nothing is found, last_ is the size of the list, which is just where the new entry
    // goes, so the next call finds it at once.
    last_ = static_cast<std::size_t>(
        std::ranges::find(faces_, font, [](const auto& face) { return face.first; }) - faces_.begin());
    if (last_ < faces_.size()) return *faces_[last_].second;
    for (const auto& [other, known] : faces_)
        if (IsSameFace(font, other)) {
            // A copy of the pointer, because growing the list may move the entry that known refers
            // to.
            const std::shared_ptr<Face> same = known;
            return *faces_.emplace_back(font, same).second;
        }
    const auto face = std::make_shared<Face>();
    face->face = font;
    // At this size, what the font measures comes out in the units of the PDF file's font.
    face->face.setPixelSize(kUnits);
    const QByteArray os2 = font.fontTable("OS/2");
    // The low bits of the table's embedding field; 2 means that the font may not be embedded. A
    // font without the table counts as allowed.
    face->allowed = (ValueOf(os2, 8) & 0xF) != 2;
    // True when Qt reports a bold weight that the font's own table doesn't have, so the strokes
    // have to be thickened in drawing. Variable fonts are left out, as their weight can come from
    // an axis.
    face->thick = font.weight() >= QFont::DemiBold && !os2.isEmpty() && ValueOf(os2, 4) < QFont::DemiBold &&
                  font.fontTable("fvar").isEmpty();
    faces_.emplace_back(font, face);
    return *faces_.back().second;
}

const PdfGlyph& PdfFonts::Find(const QRawFont& font, quint32 glyph, char32_t letter) {
    Face& face = FaceOf(font);
    // The letter is part of the key: one glyph used for two letters gets two codes, so that each
    // copies as its own letter.
    const quint64 key = static_cast<quint64>(letter) << 32 | glyph;
    const auto found = face.glyphs.constFind(key);
    if (found != face.glyphs.constEnd()) return *found;
    return *face.glyphs.insert(key, Add(face, {.glyphs = {glyph}, .places = {{}}, .letters = {letter}}));
}

const PdfGlyph& PdfFonts::FindSign(const GlyphRow& sign) {
    Face& face = FaceOf(sign.font);
    std::u32string key = sign.letters;
    for (std::size_t i = 0; i < sign.glyphs.size(); ++i) {
        // Places count from the first glyph, so the same sign matches wherever it stands in its
        // row. They are rounded to whole units to make tiny differences equal.
        const QPoint from_first = ((sign.places[i] - sign.places[0]) * kUnits).toPoint();
        key += {sign.glyphs[i], static_cast<char32_t>(from_first.x()), static_cast<char32_t>(from_first.y())};
    }
    const auto found = face.signs.find(key);
    return found != face.signs.end() ? found->second : face.signs.emplace(key, Add(face, sign)).first->second;
}

PdfGlyph PdfFonts::Add(Face& face, const GlyphRow& sign) {
    // Font numbers start at 1, and 0 means none yet. Stopping at 255 glyphs leaves a code for
    // FreeCode and fits the one-byte count in OutlineFont_Make. Glyphs added earlier keep their
    // old font.
    if (face.font == 0 || fonts_[face.font - 1].glyphs.size() == 255) {
        fonts_.push_back({face.face, {}});
        face.font = static_cast<int>(fonts_.size());
    }
    Font& font = fonts_[face.font - 1];
    // A code of its own, for a plain letter that letter.
    OutlineGlyph glyph{FreeCode(font.taken, sign.letters.size() == 1 ? sign.letters[0] : 0), sign.letters};
    font.taken[glyph.code] = true;
    for (std::size_t i = 0; i < sign.glyphs.size(); ++i) {
        const QPointF place = (sign.places[i] - sign.places[0]) * kUnits;
        const QList<QPointF> advances =
            face.face.advancesForGlyphIndexes({sign.glyphs[i]}, QRawFont::UseDesignMetrics);
        // The width reaches as far as the farthest glyph: advances of 600 at 0 and 300 at 500 give
        // 800.
        glyph.width = std::max(glyph.width, place.x() + advances.value(0).x());
        glyph.outline.addPath(Outline(face.face, sign.glyphs[i]).translated(place));
    }
    font.glyphs.push_back(glyph);
    // The width goes back to parts of the font's size: 600 becomes 0.6.
    return {face.font, static_cast<char>(glyph.code), static_cast<float>(glyph.width / kUnits), face.thick};
}

QByteArray PdfFonts::Describe(PdfFile& file, const Font& font, int number) {
    // The six letters tell readers that the font isn't whole.
    QByteArray name;
    // Digits to base 26, lowest first, so that each font gets another name: 1 gives BAAAAA and 27
    // gives BBAAAA.
    for (int i = 0, rest = number; i < 6; ++i, rest /= 26) name += static_cast<char>('A' + rest % 26);
    name += '+';
    // The boxes for letters that no font has come from a font without a family; Qt fails when it is asked.
    const bool has_name = !font.face.fontTable("name").isEmpty();
    for (const char c : has_name ? font.face.familyName().toLatin1() : "Boxes")
        if (std::isalnum(static_cast<unsigned char>(c))) name += c;
    name += "-" + QByteArray::number(font.face.weight()) +
            (font.face.style() == QFont::StyleNormal ? "" : "Italic");

    // Indexed by code, as the file lists a width for each code from 0 to 255; unused ones stay 0.
    std::array<double, 256> width_of{};
    QRectF box;
    for (const OutlineGlyph& glyph : font.glyphs) {
        width_of[glyph.code] = glyph.width;
        box |= glyph.outline.boundingRect();
    }
    std::string widths;
    for (const double width : width_of) Pdf_Append(widths, width);
    const auto number_of = [](double value) { return QByteArray::number(std::lround(value)) + " "; };

    const int outlines = file.AddStream("/Subtype/Type1C", OutlineFont_Make(name, font.glyphs));
    const int letters = file.AddStream("", LettersOf(font.glyphs));
    // Qt's y grows downwards, so bottom and top change sign: a box from -700 to 200 is written as
    // -200 and 700.
    const int descriptor = file.AddObject(
        "<</Type/FontDescriptor/FontName/" + name + "/Flags 4/FontBBox[" + number_of(box.left()) +
        number_of(-box.bottom()) + number_of(box.right()) + number_of(-box.top()) +
        "]/ItalicAngle 0/Ascent " + number_of(font.face.ascent()) + "/Descent " +
        number_of(-font.face.descent()) + "/CapHeight " + number_of(font.face.capHeight()) +
        "/StemV 80/FontFile3 " + Pdf_Reference(outlines) + ">>");
    // Comes last, because it refers to the numbers of the objects written above.
    return Pdf_Reference(
        file.AddObject("<</Type/Font/Subtype/Type1/BaseFont/" + name + "/FirstChar 0/LastChar 255/Widths[" +
                       QByteArray::fromStdString(widths) + "]/FontDescriptor " + Pdf_Reference(descriptor) +
                       "/ToUnicode " + Pdf_Reference(letters) + ">>"));
}

// Returns the entries for the pages' resources. The number after /F is the font number that Add
// put into each PdfGlyph, so the order of fonts_ must not change.
QByteArray PdfFonts::Write(PdfFile& file) const {
    QByteArray names = "<<";
    for (int number = 1; number <= static_cast<int>(fonts_.size()); ++number)
        names += "/F" + QByteArray::number(number) + " " + Describe(file, fonts_[number - 1], number);
    return names + ">>";
}
