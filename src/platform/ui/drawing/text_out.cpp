// Measuring and writing text. Every glyph is placed by the font's own widths in logical units, and only then
// scaled to the device: no device can make a text wider than it was measured.

#include <QGlyphRun>
#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/ui/drawing/device.h"
#include "platform/ui/internal/device_handle.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/pdf_paper.h"
#include "platform/ui/internal/scripted_user.h"
#include "platform/ui/internal/typeface.h"

namespace {

constexpr char16_t kEllipsis[] = u"…";

// 12 points: of the views' mapping (a window extent to the inch), else of the device's pixels.
double FontSize(Device device) {
    const int extent = device->state.mapping.window_extent.cy;
    // 12 points are a sixth of an inch, so 96 to the inch give 16. The font uses this default only
    // if its description has a height of 0.
    return device->state.font->size((extent > 1 ? extent : device->pixels_per_inch_y) / 6.0);
}

struct SizedFont {
    Typeface& face;
    double size;     // of the characters, logical units
    double stretch;  // across
    explicit SizedFont(Device device)
        : face(*device->state.font->face),
          size(FontSize(device)),
          stretch(device->state.font->stretch(size)) {}
    double across() const { return size * stretch; }
};

int BreaksIn(std::u16string_view text, char16_t break_char) {
    return static_cast<int>(std::count(text.begin(), text.end(), break_char));
}

// The extra space is shared out evenly over the announced breaks, and a text gets only the shares
// of those it contains: with extra 10 and breaks 4, two break characters add 5 units.
double JustifiedWidth(Device device, const SizedFont& font, std::u16string_view text) {
    double width = font.face.Width(text) * font.across();
    if (device->state.breaks > 0)
        width += static_cast<double>(device->state.extra) / device->state.breaks *
                 BreaksIn(text, font.face.metrics().break_char);
    return width;
}

void DrawRows(QPainter* painter, const ShapedText& shaped, QPointF start, double height) {
    static std::vector<QPointF> places;
    for (const GlyphRow& row : shaped.rows) {
        if (row.glyphs.empty()) continue;
        // Shaped places are for a font of size 1 and become pixels here. setRawData copies neither
        // array, so both must stay unchanged until the run is drawn.
        places.resize(row.places.size());
        std::transform(row.places.begin(), row.places.end(), places.begin(),
                       [=](const QPointF& p) { return p * height; });
        QGlyphRun run;
        run.setRawFont(Typeface::Sized(row.font, height));
        run.setRawData(row.glyphs.data(), places.data(), static_cast<int>(row.glyphs.size()));
        painter->drawGlyphRun(start, run);
    }
}

// Glyphs that paper doesn't take as letters.
void DrawPictures(QPainter* painter, const ShapedText& shaped, QPointF start, double height) {
    for (const GlyphRow& row : shaped.rows)
        for (std::size_t i = 0; row.pictures && i < row.glyphs.size(); ++i) {
            // A glyph that has an outline comes back with a null look and is skipped, since it has
            // already been written as a letter.
            const GlyphPicture& picture = Typeface::PictureOf(row.font, row.glyphs[i]);
            if (picture.look.isNull()) continue;
            const QPointF corner = start + (row.places[i] + picture.place.topLeft()) * height;
            painter->drawImage(QRectF(corner, picture.place.size() * height), picture.look);
        }
}

// Through the text or under it.
void DrawLines(Device device, QPainter* painter, const FaceMetrics& metrics, const QRectF& text) {
    const LogFont& description = device->state.font->description;
    const double height = text.height();
    // On a device of pixels a line never gets thinner than one pixel, or small text would lose it;
    // a vector device takes the true thickness.
    const double thick = std::max(metrics.line_width * height, device->vector() ? 0.0 : 1.0);
    // The top of `text` is the baseline here, not the top of the letters. Positive y lies below
    // it, which is why strike_out is negated.
    const auto line = [&](double y) {
        painter->fillRect(QRectF(text.left(), text.top() + y * height, text.width(), thick),
                          ToQt(device->state.text_color));
    };
    if (description.underline) line(metrics.underline);
    if (description.strike_out) line(-metrics.strike_out);
}

// Writes with the baseline's left end at `start` (the painter's pixels).
void DrawGlyphs(Device device, const SizedFont& font, QPointF start, std::u16string_view text,
                const QRectF& bounds) {
    QPainter* painter = device->Paint(bounds);
    if (!painter) return;
    const Placement place = device->logical();
    // Shape works at size 1, so the gap is divided by the width scale that is applied again later:
    // extra 10 over 5 breaks at an across of 20 gives 0.1, which ends up as 2 logical units.
    const double gap =
        device->state.breaks > 0 ? device->state.extra / (device->state.breaks * font.across()) : 0;
    PdfPaper* const pdf = device->target->pdf;
    // The reference points into the face's own storage, which a later Shape call may overwrite, so
    // nothing may shape another text before the drawing below is done. For PDF the letters are
    // kept along with the glyphs.
    const ShapedText& shaped = font.face.Shape(text, gap, pdf != nullptr);
    const double height = font.size * std::abs(place.scale_y);
    if (height < 0.7 && !device->vector()) return;  // nothing to be seen
    // 1: neither stretched nor squeezed.
    const double across = font.across() * std::abs(place.scale_x) / height;
    const int angle = device->state.font->description.escapement;
    const QColor color = ToQt(device->state.text_color);

    // The small tolerance spares nearly natural widths a transform. Escapement counts tenths of a
    // degree, so 3600 is a full turn and needs none.
    const bool turned = angle % 3600 != 0 || std::abs(across - 1) > 0.002;
    const QTransform before = turned ? painter->transform() : QTransform();
    if (turned) {
        // The order matters: glyphs are stretched along their own baseline first, then turned
        // around `start`, which becomes the origin. Qt turns clockwise for positive angles and
        // escapement runs the other way, hence the minus.
        painter->translate(start);
        painter->rotate(-angle / 10.0);
        painter->scale(across, 1);
        start = {};
    }
    // If the PDF writer declines the text, it is drawn as ordinary glyph runs.
    if (!pdf || !pdf->Write(*painter, shaped, start, height, color)) {
        painter->setPen(color);
        DrawRows(painter, shaped, start, height);
    }
    if (device->vector()) DrawPictures(painter, shaped, start, height);
    DrawLines(device, painter, font.face.metrics(), QRectF(start, QSizeF(shaped.width * height, height)));
    if (turned) painter->setTransform(before);
}

void Fill(Device device, const QRectF& rect, ColorRef color) {
    QPainter* painter = device->Paint(rect);
    if (!painter || color == NO_COLOR) return;
    // Whole pixels keep the edges of a fill from being blended with what lies beneath; a vector
    // device gets the exact rect.
    painter->fillRect(device->vector() ? rect : QRectF(WholePixels(rect)), ToQt(color));
}

// One text at a place, whatever the device.
void Write(Device device, int x, int y, int options, const Rect* rect, std::u16string_view text) {
    const Placement place = device->logical();
    const QRectF limits =
        rect ? place.map(QRectF(QPointF(rect->left, rect->top), QPointF(rect->right, rect->bottom)))
             : QRectF();
    // Comes before the check for empty text, so a call without text can still serve to fill a
    // rect.
    if ((options & ETO_OPAQUE) && rect) Fill(device, limits, device->state.back_color);
    if (text.empty()) return;

    const SizedFont font(device);
    const FaceMetrics& m = font.face.metrics();
    const double width = JustifiedWidth(device, font, text);
    // TA_CENTER includes the bit of TA_RIGHT, so the masked value has to be compared as a whole;
    // testing single bits would take centered text for right-aligned.
    const int across = device->state.align & TA_CENTER;
    // From the reference point to the baseline's left end, along the text's own direction.
    const double left = across == TA_CENTER ? -width / 2 : across == TA_RIGHT ? -width : 0;
    const double down = device->state.align & TA_BOTTOM ? -m.descent * font.size : m.ascent * font.size;
    const double angle = device->state.font->description.escapement * std::numbers::pi / 1800;
    // Turns the offset (left, down) by the angle, with y growing downwards. At 900 the sine is 1
    // and the cosine 0: centered text 100 wide has left -50 and starts 50 units below the
    // reference point, then runs upwards.
    const QPointF start = place.map(x + left * std::cos(angle) + down * std::sin(angle),
                                    y - left * std::sin(angle) + down * std::cos(angle));

    const double height = (m.ascent + m.descent) * font.size * std::abs(place.scale_y);
    const double length = width * std::abs(place.scale_x);
    // Slanted and accented letters reach a little beyond their cell.
    const QRectF cell(start.x(), start.y() - m.ascent * font.size * std::abs(place.scale_y), length, height);
    QRectF bounds = cell.adjusted(-height / 2, -height / 4, height / 2, height / 4);
    // Turned text may run in any direction from `start`, so the bounds reach its length plus
    // height to all sides.
    if (angle != 0)
        bounds = QRectF(start, QSizeF())
                     .adjusted(-length - height, -length - height, length + height, length + height);

    // Told before clipping is decided, so text that falls outside the limits is reported too, with
    // its cell as if it weren't turned.
    if (device->window) Ui_ScriptedUser().OnTextDrawn(device->window, cell, text, &device->state);

    // Clipping is skipped if the upright cell fits, and overhanging parts of letters may then show
    // outside the rect. For turned text the cell proves nothing, so it is clipped regardless.
    const bool clips = (options & ETO_CLIPPED) && rect && (angle != 0 || !limits.contains(cell));
    // The clip isn't set yet, so the background is cut to the limits by hand. A turned text gets
    // none, as Fill knows only upright rects.
    if (device->state.back_mode == OPAQUE && !(options & ETO_OPAQUE) && angle == 0)
        Fill(device, clips ? cell & limits : cell, device->state.back_color);
    if (clips) {
        if (!limits.intersects(bounds)) return;
        SavedDevice saved(device);
        DC_IntersectClipRect(device, *rect);
        DrawGlyphs(device, font, start, text, bounds);
    } else {
        DrawGlyphs(device, font, start, text, bounds);
    }
}

// As much of the text as fits, with an ellipsis where something is left out.
std::u16string CutToWidth(Device device, std::u16string_view text, int width) {
    if (G32_GetTextExtentPoint(device, text).cx <= width) return std::u16string(text);
    std::size_t fits = 0, too_long = text.size();
    // The cut after `fits` letters is known to fit, or is 0, and the one after `too_long` is taken
    // as too wide. If 5 of 8 letters fit, the middles 4, 6 and 5 lead to 5. With none fitting the
    // ellipsis is returned alone, even if it is wider than `width`.
    while (too_long - fits > 1) {
        const std::size_t middle = (fits + too_long) / 2;
        const std::u16string cut = std::u16string(text.substr(0, middle)) + kEllipsis;
        (G32_GetTextExtentPoint(device, cut).cx <= width ? fits : too_long) = middle;
    }
    if (fits > 0 && text[fits - 1] >= 0xD800 && text[fits - 1] < 0xDC00) --fits;  // half a character
    return std::u16string(text.substr(0, fits)) + kEllipsis;
}

}  // namespace

TextMetrics DC_GetTextMetrics(Device device) {
    const SizedFont font(device);
    const FaceMetrics& m = font.face.metrics();
    TextMetrics metrics;
    metrics.ascent = Rounded(m.ascent * font.size);
    // Rounded from the sum, not added up from rounded parts, so that it agrees with the height
    // from G32_GetTextExtentPoint.
    metrics.height = Rounded((m.ascent + m.descent) * font.size);
    metrics.external_leading = Rounded(m.leading * font.size);
    metrics.average_width = Rounded(m.average_width * font.across());
    metrics.max_width = Rounded(m.max_width * font.across());
    metrics.break_char = m.break_char;
    metrics.pitch_and_family = 2 | 4;
    return metrics;
}

int G32_GetLineHeight(Device device, std::u16string_view text) {
    const SizedFont font(device);
    // At least the font's own ascent and descent, even for an empty text; letters that the face
    // has to shape specially can raise it.
    return Rounded(font.face.Height(text) * font.size);
}

Size G32_GetTextExtentPoint(Device device, std::u16string_view text) {
    const SizedFont font(device);
    const FaceMetrics& m = font.face.metrics();
    return {Rounded(JustifiedWidth(device, font, text)),
            text.empty() ? 0 : Rounded((m.ascent + m.descent) * font.size)};
}

int G32_GetCharWidth(Device device, char16_t character) {
    // For the break character this includes its share of the justification space.
    return G32_GetTextExtentPoint(device, {&character, 1}).cx;
}

void DC_ExtTextOut(Device device, int x, int y, int options, const Rect* rect, std::u16string_view text) {
    if (!device->calls) return Write(device, x, y, options, rect, text);
    // The text and the rect are copied because the view and the pointer may not outlive this call.
    // `given` keeps a missing rect apart from an empty one when the call is played on another
    // device.
    Record(device, [=, kept = std::u16string(text), area = rect ? *rect : Rect{}, given = rect != nullptr](
                       Device d) { DC_ExtTextOut(d, x, y, options, given ? &area : nullptr, kept); });
}

void DC_ExtTextOutClipWithEllipsis(Device device, int x, int y, int options, const Rect& rect,
                                   std::u16string_view text) {
    // The room runs from the later of x and the rect's left edge: x 10 in a rect from 0 to 100
    // leaves 90. The cut is made now, with this device's font, even if the call is only recorded.
    DC_ExtTextOut(device, x, y, options, &rect,
                  CutToWidth(device, text, rect.right - std::max(x, rect.left)));
}
