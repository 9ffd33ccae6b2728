#pragma once
// The fonts of a PDF file. Each holds up to 255 glyphs, so that one byte stands for a glyph, for most letters
// the letter itself: that packs best. What needs more glyphs becomes several fonts.

#include <QHash>
#include <QRawFont>
#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/ui/internal/outline_font.h"
#include "platform/ui/internal/pdf_file.h"
#include "platform/ui/internal/typeface.h"

struct PdfGlyph {
    int font = 0;  // from 1: "/F1"
    char code = 0;
    float width = 0;     // part of the font's size
    bool thick = false;  // the font has no bold letters: their edges are drawn, too
};

class PdfFonts {
  public:
    bool Allows(const QRawFont& font) { return FaceOf(font).allowed; }  // its maker, that files hold it
    // Where the glyph is found in the file. `letter` is what a reader copies for it.
    const PdfGlyph& Find(const QRawFont& font, quint32 glyph, char32_t letter);
    // In the file, the glyphs of a sign are one: not all readers could copy its letters otherwise.
    const PdfGlyph& FindSign(const GlyphRow& sign);
    QByteArray Write(PdfFile& file) const;  // -> the dictionary that names them

  private:
    struct Font {
        QRawFont face;
        std::vector<OutlineGlyph> glyphs;
        std::array<bool, 256> taken{true};  // codes; 0 stays free
    };
    struct Face {
        QRawFont face;  // 1000 pixels high
        bool allowed = true;
        bool thick = false;
        int font = 0;  // that still has room
        QHash<quint64, PdfGlyph> glyphs;
        std::map<std::u32string, PdfGlyph> signs;
    };
    Face& FaceOf(const QRawFont& font);
    PdfGlyph Add(Face& face, const GlyphRow& sign);
    static QByteArray Describe(PdfFile& file, const Font& font, int number);

    std::vector<Font> fonts_;
    std::vector<std::pair<QRawFont, std::shared_ptr<Face>>> faces_;  // Qt has several fonts for one face
    std::size_t last_ = 0;                                           // face that was asked for
};
