#include "platform/ui/internal/typeface.h"

#include <QBitmap>
#include <QFontDatabase>
#include <QFontMetricsF>
#include <QPainter>
#include <QTextLayout>
#include <QtEndian>
#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

#include "platform/base/text/direction.h"

namespace {

constexpr QChar kFromRight(0x200F);   // before a text: so it runs, be it only a bracket
constexpr double kLayoutSize = 1024;  // pixels in which Qt lays out; fine enough for any page

struct Twins {
    const char* name;
    std::vector<const char*> same_widths;
};

const Twins kTwins[] = {
    {"Times New Roman", {"Liberation Serif", "Tinos", "TeX Gyre Termes", "Nimbus Roman"}},
    {"Arial", {"Liberation Sans", "Arimo", "TeX Gyre Heros", "Nimbus Sans"}},
    {"Courier New", {"Liberation Mono", "Cousine", "TeX Gyre Cursor", "Nimbus Mono PS"}},
};

QString FamilyFor(const LogFont& description) {
    const QString asked = QString::fromStdU16String(description.face);
    if (!asked.isEmpty())
        if (const QString family = Family_Installed(asked); !family.isEmpty()) return family;
    const int kind = description.pitch_and_family & 0xF0;
    const bool fixed = (description.pitch_and_family & 3) == 1 || kind == 0x30;
    const char* like = fixed ? "Courier New" : kind == 0x10 ? "Times New Roman" : "Arial";
    const QString family = Family_Installed(QLatin1String(like));
    return family.isEmpty() ? QFont().family() : family;
}

int Signed16(const QByteArray& table, int at) {
    return at + 2 <= table.size() ? qFromBigEndian<qint16>(table.constData() + at) : 0;
}
int Unsigned16(const QByteArray& table, int at) {
    return at + 2 <= table.size() ? qFromBigEndian<quint16>(table.constData() + at) : 0;
}

bool HasPictures(const QRawFont& font) {
    return std::ranges::any_of(std::array{"CBLC", "EBLC", "sbix"},
                               [&](const char* table) { return !font.fontTable(table).isEmpty(); });
}

// What the font's lines need. Many claim room for accents that stand on letters which they don't have.
double HeightOf(const QRawFont& font) {
    const QByteArray head = font.fontTable("head");
    const double highest = Signed16(head, 42) / std::max(Unsigned16(head, 18) * 1.0, 1.0);
    return std::min(font.ascent() / font.pixelSize(), highest) + font.descent() / font.pixelSize();
}

// Characters that stand side by side, left to right, each with its own glyph.
bool StandsAlone(char16_t c) {
    if (c < 0x20) return false;
    if (c < 0x300) return c != 0xAD;
    if (c >= 0x370 && c < 0x483) return true;    // Greek, Cyrillic
    if (c >= 0x48A && c < 0x590) return true;    // Cyrillic, Armenian
    if (c >= 0x10A0 && c < 0x1100) return true;  // Georgian
    if (c >= 0x1E00 && c < 0x2000) return true;  // Latin and Greek with accents
    if (c >= 0x2010 && c < 0x2028) return true;  // dashes, quotes, dots
    if (c >= 0x2030 && c < 0x2060) return true;
    return c >= 0x2070 && c < 0x20D0;  // raised figures, currencies
}

bool IsMark(char32_t c) { return c < 0x10000 && Text_IsDirectionMark(static_cast<char16_t>(c)); }

// Letters that no slanted font has, as those of Arabic and Thai names often: Qt would write them as boxes,
// though an upright font has them.
QList<QTextLayout::FormatRange> UprightParts(const QFont& font, const QString& text) {
    QList<QTextLayout::FormatRange> parts;
    if (!font.italic()) return parts;
    QTextCharFormat upright;
    upright.setFontItalic(false);
    const QFontMetricsF slanted(font);
    int at = 0;
    for (const char32_t character : text.toStdU32String()) {
        const int length = QChar::requiresSurrogates(character) ? 2 : 1;
        if (!slanted.inFontUcs4(character)) {
            // In one piece, or the letters of a word wouldn't join.
            if (parts.isEmpty() || parts.back().start + parts.back().length != at)
                parts.push_back({at, 0, upright});
            parts.back().length += length;
        }
        at += length;
    }
    return parts;
}

// What a font draws for a letter, or for several that it joins or puts in another order.
struct Sign {
    QGlyphRun glyphs;
    QString letters;
};

// Readers of a PDF file turn letters from right to left round, or don't: for two that are drawn as one they
// would have to agree. Most such pairs have a character of their own, which readers take apart. What parts
// two letters without a gap, as in Persian names, is drawn as a blank, and they know it only as that.
QString InOneCharacter(const QString& letters) {
    static const QHash<QString, QChar> characters = [] {
        QHash<QString, QChar> all{{QStringLiteral(u"\u200C"), u' '}};
        for (char16_t c = 0xFB1D; c <= 0xFEFC; ++c)
            if (const QString parts = QChar(c).decomposition(); parts.size() > 1) all.insert(parts, c);
        return all;
    }();
    const auto found = characters.constFind(letters);
    return found == characters.constEnd() ? letters : QString(*found);
}

// In the order of reading, as some readers of a PDF file copy it.
std::vector<Sign> SignsOf(const QTextLine& line, const QString& text) {
    const auto begins_alike = [](const QGlyphRun& a, const QGlyphRun& b) {
        return a.rawFont() == b.rawFont() && a.glyphIndexes()[0] == b.glyphIndexes()[0] &&
               a.positions()[0] == b.positions()[0];
    };
    std::vector<Sign> signs;
    for (int at = 0; at < text.size(); ++at) {
        if (IsMark(text[at].unicode())) continue;  // Qt has a blank without width for it
        // For each letter of a sign Qt tells how that begins, for the last one all of it.
        const QList<QGlyphRun> runs = line.glyphRuns(at, 1);
        if (runs.isEmpty() || runs[0].glyphIndexes().isEmpty()) continue;
        if (signs.empty() || !begins_alike(signs.back().glyphs, runs[0])) signs.emplace_back();
        signs.back().glyphs = runs[0];
        signs.back().letters += text[at];
    }
    for (Sign& sign : signs)
        if (sign.glyphs.isRightToLeft() && sign.glyphs.glyphIndexes().size() == 1)
            sign.letters = InOneCharacter(sign.letters);
    return signs;
}

}  // namespace

QString Family_Installed(const QString& name) {
    // One that is made of pixels can be neither zoomed nor printed.
    if (QFontDatabase::hasFamily(name) && QFontDatabase::isSmoothlyScalable(name)) return name;
    // Where several makers have it, Qt knows it only with one of them: "Nimbus Sans [urw]".
    for (const QString& family : QFontDatabase::families())
        if (family.startsWith(name + QLatin1String(" ["), Qt::CaseInsensitive)) return family;
    for (const Twins& twins : kTwins) {
        if (name.compare(QLatin1String(twins.name), Qt::CaseInsensitive) != 0) continue;
        for (const char* twin : twins.same_widths)
            if (QFontDatabase::hasFamily(QLatin1String(twin))) return QLatin1String(twin);
    }
    return {};
}

QStringList Family_StoodFor() {
    QStringList names;
    for (const Twins& twins : kTwins)
        if (const QString name = QLatin1String(twins.name);
            !QFontDatabase::hasFamily(name) && !Family_Installed(name).isEmpty())
            names << name;
    return names;
}

Typeface& Typeface::Find(const LogFont& description) {
    using Key = std::tuple<QString, int, bool>;
    static auto& faces = *new std::map<Key, std::unique_ptr<Typeface>>;  // never freed: Qt may end first
    const int weight = description.weight <= 0 ? 400 : std::min(description.weight, 900);
    const Key key{FamilyFor(description), weight, description.italic != 0};
    std::unique_ptr<Typeface>& face = faces[key];
    if (!face) {
        QFont font(std::get<0>(key));
        font.setPixelSize(static_cast<int>(kLayoutSize));
        font.setWeight(static_cast<QFont::Weight>(weight));
        font.setItalic(std::get<2>(key));
        font.setHintingPreference(QFont::PreferNoHinting);
        font.setKerning(false);
        face.reset(new Typeface(font));
    }
    return *face;
}

Typeface::Typeface(const QFont& font)
    : font_(font), raw_(QRawFont::fromFont(font)), pictures_(HasPictures(raw_)) {
    const QByteArray head = raw_.fontTable("head");
    const QByteArray hhea = raw_.fontTable("hhea");
    const QByteArray os2 = raw_.fontTable("OS/2");
    const QByteArray post = raw_.fontTable("post");
    widths_ = raw_.fontTable("hmtx");
    width_count_ = Unsigned16(hhea, 34);
    units_ = Unsigned16(head, 18);
    if (units_ <= 0 || width_count_ <= 0 || widths_.size() < width_count_ * 4 || os2.size() < 78) {
        widths_.clear();  // not an outline font: Qt measures everything
        metrics_.ascent = raw_.ascent() / kLayoutSize;
        metrics_.descent = raw_.descent() / kLayoutSize;
        metrics_.leading = raw_.leading() / kLayoutSize;
        metrics_.average_width = raw_.averageCharWidth() / kLayoutSize;
        metrics_.max_width = raw_.maxCharWidth() / kLayoutSize;
        return;
    }
    metrics_.ascent = Unsigned16(os2, 74) / units_;
    metrics_.descent = Unsigned16(os2, 76) / units_;
    const double line = (Signed16(hhea, 4) - Signed16(hhea, 6) + Signed16(hhea, 8)) / units_;
    metrics_.leading = std::max(0.0, line - metrics_.ascent - metrics_.descent);
    metrics_.average_width = Signed16(os2, 2) / units_;
    metrics_.max_width = Unsigned16(hhea, 10) / units_;
    metrics_.strike_out = Signed16(os2, 28) / units_;
    metrics_.underline = -Signed16(post, 8) / units_;
    metrics_.line_width = std::max(Signed16(post, 10) / units_, 0.02);
    if (const int character = Unsigned16(os2, 92); os2.size() >= 94 && character != 0)
        metrics_.break_char = character;
    if (metrics_.average_width <= 0) metrics_.average_width = 0.5;
}

QFont Typeface::Font(double pixel_size) const {
    QFont font = font_;
    font.setPixelSize(std::max(1, static_cast<int>(std::lround(pixel_size))));
    return font;
}

const Typeface::GlyphPage& Typeface::MakePage(int high) {
    GlyphPage& page = *(pages_[high] = std::make_unique<GlyphPage>());
    for (int low = 0; low < 256 && !widths_.isEmpty(); ++low) {
        const auto c = static_cast<char16_t>(high << 8 | low);
        if (!StandsAlone(c)) continue;
        const QList<quint32> glyphs = raw_.glyphIndexesForString(QString(QChar(c)));
        if (glyphs.size() != 1 || glyphs[0] == 0) continue;
        const int index = std::min(static_cast<int>(glyphs[0]), width_count_ - 1);
        page[low] = {glyphs[0], static_cast<float>(Unsigned16(widths_, index * 4) / units_)};
    }
    return page;
}

double Typeface::Width(std::u16string_view text) {
    double width = 0;
    for (const char16_t c : text) {
        const Glyph& glyph = Find(c);
        if (glyph.width < 0) return Shape(text).width;
        width += glyph.width;
    }
    return width;
}

double Typeface::Height(std::u16string_view text) {
    double most = metrics_.ascent + metrics_.descent;
    for (std::size_t at = 0; at < text.size(); ++at) {
        if (Find(text[at]).width >= 0) continue;
        const bool is_pair = QChar::isHighSurrogate(text[at]) && at + 1 < text.size();
        const std::u16string_view units = text.substr(at, is_pair ? 2 : 1);
        const char32_t letter = is_pair ? QChar::surrogateToUcs4(units[0], units[1]) : units[0];
        at += is_pair;
        if (!QChar::isLetter(letter)) continue;  // signs from other fonts don't move the lines apart
        auto height = heights_.constFind(letter);
        if (height == heights_.constEnd()) {
            double own = 0;
            for (const GlyphRow& row : Shape(units).rows) own = std::max(own, HeightOf(row.font));
            height = heights_.insert(letter, own);
        }
        most = std::max(most, *height);
    }
    return most;
}

const ShapedText& Typeface::Shape(std::u16string_view text, double gap, bool named) {
    simple_.rows.resize(1);
    GlyphRow& row = simple_.rows[0];
    row.font = raw_;
    row.pictures = pictures_;
    row.glyphs.clear();
    row.letters.clear();
    row.places.clear();
    double x = 0;
    for (const char16_t c : text) {
        const Glyph& glyph = Find(c);
        if (glyph.width < 0) {
            const QString key = QString::fromUtf16(text.data(), static_cast<qsizetype>(text.size()));
            if (gap == 0)
                if (const auto found = layouts_.constFind(key);
                    found != layouts_.constEnd() && (found->named || !named))
                    return *found;
            if (layouts_.size() >= 4000) layouts_.clear();
            ShapedText& shaped = layouts_[gap == 0 ? key : QString()];
            LayOut(text, gap, named, shaped);
            return shaped;
        }
        row.glyphs.push_back(glyph.index);
        row.letters.push_back(c);
        row.places.emplace_back(x, 0);
        x += glyph.width + (c == metrics_.break_char ? gap : 0);
    }
    simple_.width = x;
    return simple_;
}

void Typeface::LayOut(std::u16string_view text, double gap, bool named, ShapedText& out) {
    out = {};
    out.named = named;
    QString line_text = QString::fromUtf16(text.data(), static_cast<qsizetype>(text.size()));
    for (QChar& c : line_text)
        if (c < QChar(u' ')) c = u' ';  // one line, whatever the text holds
    line_text.remove(QChar::SoftHyphen);
    const bool from_right = line_text.startsWith(kFromRight);
    if (from_right) line_text.remove(0, 1);
    // A space at the end counts once, as it does between other letters, whatever Qt would make of it.
    for (; line_text.endsWith(u' '); line_text.chop(1)) out.width += Find(u' ').width + gap;
    QTextOption option;
    option.setWrapMode(QTextOption::NoWrap);
    option.setUseDesignMetrics(true);
    option.setAlignment(Qt::AlignLeft | Qt::AlignAbsolute);
    if (from_right) option.setTextDirection(Qt::RightToLeft);
    QFont font = font_;
    font.setWordSpacing(gap * kLayoutSize);
    QTextLayout layout(line_text, font);
    layout.setTextOption(option);
    layout.setFormats(UprightParts(font, line_text));
    layout.beginLayout();
    QTextLine line = layout.createLine();
    if (line.isValid()) line.setLineWidth(1e7);
    layout.endLayout();
    if (!line.isValid()) return;
    const double left = line.naturalTextRect().left();
    const double baseline = line.y() + line.ascent();
    out.width += line.horizontalAdvance() / kLayoutSize;  // not how far the last letter leans over
    const auto add = [&](const QGlyphRun& run, const std::u32string& letters) {
        const QList<quint32> glyphs = run.glyphIndexes();
        const QList<QPointF> places = run.positions();
        const bool one_to_one = letters.size() == 1 && glyphs.size() == 1;
        // Accents from right to left stay by themselves, as readers know them.
        const bool is_sign =
            named && !one_to_one && !(run.isRightToLeft() && std::ssize(letters) == glyphs.size());
        const bool known = !out.rows.empty() && out.rows.back().font == run.rawFont();
        if (!known || is_sign || out.rows.back().is_sign)
            out.rows.push_back({.font = run.rawFont(),
                                .is_sign = is_sign,
                                .pictures = known ? out.rows.back().pictures : HasPictures(run.rawFont())});
        GlyphRow& row = out.rows.back();
        row.letters += letters;
        row.glyphs.insert(row.glyphs.end(), glyphs.begin(), glyphs.end());
        for (const QPointF place : places)
            row.places.push_back((place - QPointF(left, baseline)) / kLayoutSize);
    };
    if (named)
        for (const Sign& sign : SignsOf(line, line_text)) add(sign.glyphs, sign.letters.toStdU32String());
    else
        for (const QGlyphRun& run : line.glyphRuns()) add(run, {});
}

QPainterPath Typeface::OutlineOf(const QRawFont& font, quint32 glyph) {
    // Asked for an outline that it hasn't, a font of pictures shows no more of them on the screen either.
    const bool only_pictures = !font.fontTable("CBLC").isEmpty() && font.fontTable("loca").isEmpty();
    return only_pictures ? QPainterPath() : font.pathForGlyph(glyph);
}

const GlyphPicture& Typeface::PictureOf(const QRawFont& font, quint32 glyph) {
    static auto& store = *new QHash<std::pair<QRawFont, quint32>, GlyphPicture>;
    if (const auto found = store.constFind({font, glyph}); found != store.constEnd()) return *found;
    GlyphPicture& picture = store[{font, glyph}];
    if (!OutlineOf(font, glyph).isEmpty()) return picture;
    constexpr int size = 128;  // in which the usual font of emoji has them
    constexpr QPoint start(size / 2, size * 5 / 4);
    QImage look(size * 5 / 2, size * 7 / 4, QImage::Format_ARGB32_Premultiplied);
    look.fill(Qt::transparent);
    const QPointF place = start;
    QGlyphRun run;
    run.setRawFont(Sized(font, size));
    run.setRawData(&glyph, &place, 1);
    QPainter(&look).drawGlyphRun({}, run);
    const QRect used = QRegion(QBitmap::fromImage(look.createAlphaMask())).boundingRect();
    if (!used.isEmpty())
        picture = {look.copy(used),
                   QRectF(QPointF(used.topLeft() - start) / size, QSizeF(used.size()) / size)};
    return picture;
}

QRawFont Typeface::Sized(const QRawFont& font, double pixel_size) {
    using Key = std::pair<QRawFont, int>;
    static auto& store = *new QHash<Key, QRawFont>;
    const int size = std::max(16, static_cast<int>(std::lround(pixel_size * 64)));
    const Key key{font, size};
    const auto found = store.constFind(key);
    if (found != store.constEnd()) return *found;
    if (store.size() >= 200) store.clear();  // after many zooms
    QRawFont sized = font;
    sized.setPixelSize(size / 64.0);
    store.insert(key, sized);
    return sized;
}

double FontHandle::size(double default_size) const {
    if (description.height < 0) return -static_cast<double>(description.height);
    if (description.height == 0) return default_size;
    return description.height / (face->metrics().ascent + face->metrics().descent);
}

double FontHandle::stretch(double size) const {
    const double natural = face->metrics().average_width * size;
    if (description.width == 0 || std::lround(natural) == std::abs(description.width)) return 1;
    return std::abs(description.width) / natural;
}
