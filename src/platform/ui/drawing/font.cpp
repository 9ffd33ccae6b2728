/*
 * Turns descriptions of fonts into shared handles, and handles into Qt fonts. Font32_Create keeps
 * one handle for each description in a map that lasts as long as the program, and the stock fonts
 * come from the same map. The lists of families and styles are read from Qt's font database at
 * each call. What creates, picks or lists fonts calls Ui_Initialize first.
 */
#include "platform/ui/drawing/font.h"

#include <QFontDatabase>
#include <QFontInfo>
#include <QGuiApplication>
#include <memory>
#include <optional>
#include <unordered_map>

#include "platform/ui/drawing/geometry.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/typeface.h"
#include "platform/ui/windows/application.h"

namespace {

// Goes field by field, so that padding between the fields can't make equal descriptions differ.
// The numbers take a fixed 28 bytes (5 x 4 and 8 x 1) and the face comes last, so its length can't
// blur two keys. Faces that differ only in case get separate handles.
std::string KeyOf(const LogFont& f) {
    std::string key;
    for (const std::int32_t number : {f.height, f.width, f.escapement, f.orientation, f.weight})
        key.append(reinterpret_cast<const char*>(&number), sizeof number);
    for (const std::uint8_t byte : {f.italic, f.underline, f.strike_out, f.char_set, f.out_precision,
                                    f.clip_precision, f.quality, f.pitch_and_family})
        key.push_back(static_cast<char>(byte));
    return key.append(reinterpret_cast<const char*>(f.face.data()), f.face.size() * sizeof(char16_t));
}

}  // namespace

Font Font32_Create(const LogFont& description) {
    Ui_Initialize();
    static std::unordered_map<std::string, std::unique_ptr<FontHandle>> fonts;
    // A new key gets an empty entry, filled on the next line. The handles lie outside the map's
    // own storage, so their addresses hold when it grows.
    std::unique_ptr<FontHandle>& font = fonts[KeyOf(description)];
    if (!font) font = std::make_unique<FontHandle>(FontHandle{description, &Typeface::Find(description)});
    return font.get();
}

const LogFont& Font32_GetLogFont(Font font) { return font->description; }

Font Font32_Stock(int stock) {
    Ui_Initialize();
    if (stock == OEM_FIXED_FONT) return Font32_Create({.height = -13, .face = u"Courier New"});
    if (stock == DEVICE_DEFAULT_FONT) return Font32_Create({});
    static std::optional<QFont> known;  // every new device begins with it
    static Font font = nullptr;
    // `known` starts empty, so the first call always gets here. Later calls only compare, until
    // the desktop's font changes; handles given out before that stay valid.
    if (const QFont desktop = QGuiApplication::font(); known != desktop) {
        known = desktop;
        // QFontInfo knows the pixels even of a font set in points, for which QFont itself reports
        // -1.
        font = Font32_Create({.height = -QFontInfo(desktop).pixelSize(),
                              .weight = desktop.weight(),
                              .face = QFontInfo(desktop).family().toStdU16String()});
    }
    return font;
}

// 10 points at 96 to the inch: 960 / 72 = 13.3, so -13.
int Font32_HeightFromPoints(int points, int per_inch) { return -MulDiv(points, per_inch, 72); }

std::vector<std::u16string> Font32_Families() {
    Ui_Initialize();
    QStringList families = Family_StoodFor();
    // Where several makers have a family of one name, Qt lists it for each: "Nimbus Sans [urw]".
    for (const QString& family : QFontDatabase::families())
        if (!QFontDatabase::isPrivateFamily(family) && QFontDatabase::isSmoothlyScalable(family))
            families << family.section(QLatin1String(" ["), 0, 0);
    // Needed after the cut above, which can leave several entries with one name.
    families.removeDuplicates();
    families.sort(Qt::CaseInsensitive);
    std::vector<std::u16string> names;
    for (const QString& family : families) names.push_back(family.toStdU16String());
    return names;
}

std::vector<FontStyle> Font32_Styles(std::u16string_view family) {
    Ui_Initialize();
    const QString name =
        Family_Installed(QString::fromUtf16(family.data(), static_cast<qsizetype>(family.size())));
    std::vector<FontStyle> styles;
    for (const QString& style : QFontDatabase::styles(name)) {
        FontStyle entry;
        entry.weight = QFontDatabase::weight(name, style);
        entry.italic = QFontDatabase::italic(name, style);
        styles.push_back(entry);
    }
    return styles;
}

QFont Font_ToQt(Font font) {
    QFont qt = font->face->Font(font->size(16));
    // These two are set on this copy, not on the typeface, which fonts with other settings may
    // share.
    qt.setUnderline(font->description.underline != 0);
    qt.setStrikeOut(font->description.strike_out != 0);
    return qt;
}
