#pragma once
// Typefaces and the places of glyphs. Widths are read from the font's own tables, as parts of its size: no
// hinting and no device can change them, so they add up the same everywhere.

#include <QFont>
#include <QHash>
#include <QImage>
#include <QPainterPath>
#include <QRawFont>
#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/ui/drawing/font.h"

// The installed family that a name means: itself, or one of the same widths. Empty when there is none.
QString Family_Installed(const QString& name);
// Common families that aren't installed but have such a stand-in.
QStringList Family_StoodFor();

// Parts of the font's size (the em).
struct FaceMetrics {
    double ascent = 0.9;
    double descent = 0.2;
    double leading = 0;
    double average_width = 0.5;
    double max_width = 1;
    double underline = 0.1;   // below the baseline
    double strike_out = 0.3;  // above it
    double line_width = 0.05;
    char16_t break_char = u' ';
};

// Glyphs of one font in a row, placed along the baseline in parts of the size.
struct GlyphRow {
    QRawFont font;  // in any size
    std::vector<quint32> glyphs;
    std::vector<QPointF> places;
    std::u32string letters;  // that they stand for, where they are named: one for each glyph, or
    bool is_sign = false;    // all glyphs together for all letters, which the font joins or puts in order
    bool pictures = false;   // some glyphs have no outline
};

// A glyph that is a picture, as emoji and the letters of fonts made for screens are, and its place beside the
// glyph's in parts of the size.
struct GlyphPicture {
    QImage look;  // null: it is a letter
    QRectF place;
};

struct ShapedText {
    std::vector<GlyphRow> rows;
    double width = 0;
    bool named = false;  // the glyphs have their letters
};

class Typeface {
  public:
    // The installed face nearest to what is asked for; the metric twins of the three common families come
    // first.
    static Typeface& Find(const LogFont& description);

    const FaceMetrics& metrics() const { return metrics_; }
    QFont Font(double pixel_size) const;

    // Where each glyph goes. `gap` is added after each break character. Only PDF files need the letters:
    // naming them takes far longer than the rest.
    const ShapedText& Shape(std::u16string_view text, double gap = 0, bool named = false);
    double Width(std::u16string_view text);
    // Of its lines. Letters that the face lacks come from others, which may be higher.
    double Height(std::u16string_view text);

    static const GlyphPicture& PictureOf(const QRawFont& font, quint32 glyph);
    // Empty for a picture.
    static QPainterPath OutlineOf(const QRawFont& font, quint32 glyph);

    // `font` in the size, from a small store.
    static QRawFont Sized(const QRawFont& font, double pixel_size);

  private:
    struct Glyph {
        quint32 index = 0;
        float width = -1;  // below 0: needs Qt's layout (other fonts, joined letters, right to left)
    };

    explicit Typeface(const QFont& font);
    using GlyphPage = std::array<Glyph, 256>;
    const Glyph& Find(char16_t character) {
        const std::unique_ptr<GlyphPage>& page = pages_[character >> 8];
        return (page ? *page : MakePage(character >> 8))[character & 0xFF];
    }
    const GlyphPage& MakePage(int high);
    void LayOut(std::u16string_view text, double gap, bool named, ShapedText& out);

    QFont font_;
    QRawFont raw_;
    bool pictures_ = false;  // see GlyphRow
    FaceMetrics metrics_;
    QByteArray widths_;  // the font's table of advances
    int width_count_ = 0;
    double units_ = 1000;
    std::array<std::unique_ptr<GlyphPage>, 256> pages_;
    ShapedText simple_;                   // the last text without need for a layout
    QHash<QString, ShapedText> layouts_;  // the others
    QHash<char32_t, double> heights_;     // see Height
};

struct FontHandle {
    LogFont description;
    Typeface* face = nullptr;

    // The size in logical units; `default_size` for a height of 0.
    double size(double default_size) const;
    double stretch(double size) const;
};
