// Lines and shapes. On pixels everything that runs along the axes is filled as whole pixels, so it is sharp
// at any scale; what runs askew is smoothed. On paper nothing is rounded.

#include "platform/ui/internal/shapes.h"

#include <QPainterPath>
#include <QPolygonF>
#include <algorithm>
#include <cmath>

#include "platform/ui/drawing/device.h"
#include "platform/ui/internal/brush_handle.h"
#include "platform/ui/internal/device_handle.h"
#include "platform/ui/internal/painting.h"

namespace {

// Pens whose lines can be filled as whole pixels. PS_NULL isn't among them, so callers deal with
// it separately.
bool IsSolid(Pen pen) { return pen->style == PS_SOLID || pen->style == PS_INSIDEFRAME; }

QPen QtPen(Device device, double width) {
    const Pen pen = device->state.pen;
    if (pen->style == PS_NULL) return Qt::NoPen;
    const Qt::PenStyle style = pen->style == PS_DASH  ? Qt::DashLine
                               : pen->style == PS_DOT ? Qt::DotLine
                                                      : Qt::SolidLine;
    // A square cap carries a solid line half its width beyond its ends, as the whole-pixel lines
    // in DrawLine do. On dashes and dots it would eat into the gaps, so they end flat.
    return QPen(ToQt(pen->color), width, style, style == Qt::SolidLine ? Qt::SquareCap : Qt::FlatCap,
                Qt::MiterJoin);
}

QRectF ExactRect(Device device, const Rect& rect) {
    const Placement place = device->logical();
    // A mapping with a negative extent turns the rectangle over; normalized() puts the edges back
    // in order.
    return QRectF(place.map(rect.left, rect.top), place.map(rect.right, rect.bottom)).normalized();
}

QRect PixelRect(Device device, const Rect& rect) { return WholePixels(ExactRect(device, rect)); }

// Turns the pixels round, and leaves how much they cover as it is: twice restores exactly.
void Invert(Device device, const QRegion& region) {
    QPainter* painter = device->Paint(region.boundingRect());
    if (!painter || device->vector()) return;  // paper has no pixels to invert
    QImage* image = device->target->image;
    if (!image) {
        const QPainter::CompositionMode before = painter->compositionMode();
        painter->setCompositionMode(QPainter::RasterOp_NotDestination);
        for (const QRect& rect : region) painter->fillRect(rect, Qt::black);
        painter->setCompositionMode(before);
        return;
    }
    // Writing straight into the image goes past the painter, so its clipping has to be applied by
    // hand.
    QRegion inside = region & image->rect();
    if (painter->hasClipping()) inside &= painter->clipRegion();
    for (const QRect& rect : inside) {
        for (int y = rect.top(); y <= rect.bottom(); ++y) {
            // constScanLine gives the memory that the image has now, where scanLine could first
            // detach a copy.
            auto* pixel = reinterpret_cast<QRgb*>(const_cast<uchar*>(image->constScanLine(y))) + rect.left();
            for (QRgb* const end = pixel + rect.width(); pixel != end; ++pixel) {
                // Each colour part is at most alpha, so the subtraction never borrows from the
                // next byte. With alpha 0x80, 0x804000 becomes 0x808080 - 0x804000 = 0x004080, and
                // the second time 0x804000 again.
                const QRgb alpha = *pixel >> 24;  // colours are stored times their cover
                *pixel =
                    (*pixel & 0xFF000000) | (((alpha << 16) | (alpha << 8) | alpha) - (*pixel & 0xFFFFFF));
            }
        }
    }
}

void Fill(Device device, const QRect& rect, const QBrush& brush) {
    if (brush.style() == Qt::NoBrush || rect.isEmpty()) return;
    if (QPainter* painter = device->Paint(rect)) painter->fillRect(rect, brush);
}

// Pen lines that are whole pixels.
void FillLines(Device device, const QRegion& lines) {
    // The pen's colour plays no part here. The rectangles of a region don't overlap, so no pixel
    // is inverted twice and thereby restored.
    if (device->state.draw_mode == R2_NOTXORPEN) return Invert(device, lines);
    for (const QRect& line : lines) Fill(device, line, ToQt(device->state.pen->color));
}

// Puts a place on the pixels' grid, so that a line through it covers whole pixels.
QPointF Snapped(Device device, QPointF place, double width) {
    if (device->vector()) return place;
    // A line of odd width has to run through the middle of a pixel: width 1 at 10 runs at 10.5 and
    // covers 10 to 11. Width 2 stays at 10 and covers 9 to 11.
    const double middle = Rounded(width) % 2 == 1 ? 0.5 : 0;
    return {std::round(place.x()) + middle, std::round(place.y()) + middle};
}

void DrawLine(Device device, Point from, Point to) {
    if (device->state.pen->style == PS_NULL) return;
    const Placement place = device->logical();
    const QPointF a = place.map(from.x, from.y);
    const QPointF b = place.map(to.x, to.y);
    const double width = Shape_PenWidth(device);
    const int x1 = Rounded(a.x()), y1 = Rounded(a.y()), x2 = Rounded(b.x()), y2 = Rounded(b.y());
    // Paper, dashes and dots, and lines still askew after rounding go through a path. What is left
    // runs along an axis and is filled as a rectangle.
    if (device->vector() || !IsSolid(device->state.pen) || (x1 != x2 && y1 != y2)) {
        QPainterPath path(Snapped(device, a, width));
        path.lineTo(Snapped(device, b, width));
        return Shape_DrawPath(device, path, width, Qt::NoBrush);
    }
    // A thin line leaves out its last pixel; a thick one reaches half its width beyond both ends.
    const int w = Rounded(width), half = w / 2;
    const int last = w == 1 ? -1 : 0;
    // From 10 to 20 with w = 1 this fills pixels 10 to 19, from 20 to 10 pixels 20 down to 11: the
    // place where the line ends is the one left out, so a thin line of no length draws nothing.
    // With w = 3 it fills 9 to 21.
    if (y1 == y2)
        FillLines(device, QRect(std::min(x1, x2 - (x2 < x1 ? last : 0)) - half, y1 - half,
                                std::abs(x2 - x1) + w + last, w));
    else
        FillLines(device, QRect(x1 - half, std::min(y1, y2 - (y2 < y1 ? last : 0)) - half, w,
                                std::abs(y2 - y1) + w + last));
}

void DrawPoints(Device device, std::span<const Point> points, bool closed) {
    if (points.size() < 2) return;
    const Placement place = device->logical();
    const double width = Shape_PenWidth(device);
    const QPointF start = Snapped(device, place.map(points[0].x, points[0].y), width);
    QPainterPath path(start);
    for (const Point& point : points.subspan(1))
        path.lineTo(Snapped(device, place.map(point.x, point.y), width));
    // Closing gives the last corner a proper join instead of two caps. A polyline that returns to
    // its start gets this too, but isn't filled.
    if (closed || points.front() == points.back()) path.closeSubpath();
    Shape_DrawPath(device, path, width, closed ? Brush_ToQt(device->state.brush) : QBrush(Qt::NoBrush));
}

}  // namespace

double Shape_PenWidth(Device device) {
    // Only the horizontal scale counts, so a pen is equally thick in both directions. On pixels a
    // width of 3 at scale 1.5 is 4.5 and becomes 5; width 0 comes out as ThinLine.
    const double width = device->state.pen->width * std::abs(device->logical().scale_x);
    return std::max(device->ThinLine(), device->vector() ? width : std::round(width));
}

QBrush Brush_ToQt(BrushRef brush) {
    if (brush->pattern) {
        const QImage pattern = Bitmap_ToImage(*brush->pattern, {}, 1);
        QImage tile(pattern.size(), QImage::Format_RGB32);
        // The tile has no transparency, so see-through parts of the pattern show the face colour.
        tile.fill(ToQt(Color(ColorFace)));
        QPainter(&tile).drawImage(0, 0, pattern);
        return tile;
    }
    // No colour means no fill: what lies under the shape stays.
    if (brush->color == NO_COLOR) return Qt::NoBrush;
    return ToQt(brush->color);
}

void Shape_DrawPath(Device device, const QPainterPath& path, double width, const QBrush& brush) {
    // Qt cuts a mitred corner off at two pen widths by default. The announced area has to include
    // that, as the path's own bounds know nothing of the pen.
    const double reach = 2 * width;  // of a sharp corner
    QPainter* painter = device->Paint(path.boundingRect().adjusted(-reach, -reach, reach, reach));
    if (!painter) return;
    const bool inverts = device->state.draw_mode == R2_NOTXORPEN;
    const QPainter::CompositionMode before = painter->compositionMode();
    if (inverts) {
        // Paper can't be inverted, so nothing is drawn there.
        if (device->vector()) return;
        painter->setCompositionMode(QPainter::RasterOp_NotDestination);
    }
    // Smoothed edges would cover pixels in part, and drawing twice wouldn't restore them. So an
    // inverted shape has hard edges, and only its outline is drawn, without the brush.
    painter->setRenderHint(QPainter::Antialiasing, !inverts);
    painter->setPen(QtPen(device, width));
    painter->setBrush(inverts ? QBrush(Qt::NoBrush) : brush);
    painter->drawPath(path);
    // Put back because the painter is used again for fills that must stay sharp.
    painter->setRenderHint(QPainter::Antialiasing, false);
    if (inverts) painter->setCompositionMode(before);
}

// Isn't recorded: G32_LineTo records both ends of its line, so playing doesn't depend on the
// player's position.
void G32_MoveToEx(Device device, int x, int y) { device->position = {x, y}; }

void G32_LineTo(Device device, int x, int y) {
    const Point from = std::exchange(device->position, Point{x, y});
    const Point to{x, y};
    if (!Record(device, [=](Device d) { DrawLine(d, from, to); })) DrawLine(device, from, to);
}

void G32_Polyline(Device device, std::span<const Point> points) {
    // The span only borrows the points, and playing comes later, so the call keeps a copy. When
    // played it enters this function again, with the player as its device.
    if (!Record(device,
                [kept = std::vector(points.begin(), points.end())](Device d) { G32_Polyline(d, kept); }))
        DrawPoints(device, points, false);
}

void G32_Polygon(Device device, std::span<const Point> points) {
    if (!Record(device,
                [kept = std::vector(points.begin(), points.end())](Device d) { G32_Polygon(d, kept); }))
        DrawPoints(device, points, true);
}

void G32_Rectangle(Device device, const Rect& rect) {
    if (Record(device, [=](Device d) { G32_Rectangle(d, rect); })) return;
    const Pen pen = device->state.pen;
    const QBrush brush = Brush_ToQt(device->state.brush);
    // Width 0 stands for no outline: the checks for w > 0 below then leave just the fill.
    const double width = pen->style == PS_NULL ? 0 : Shape_PenWidth(device);
    const bool inside = pen->style == PS_INSIDEFRAME;
    // The path serves paper, and pens with gaps on pixels. Solid outlines on pixels are filled as
    // a frame further down.
    if (device->vector() || (width > 0 && !IsSolid(pen))) {
        // On pixels the path runs through the middle of the edge pixels. For pixels 10 to 19 the
        // edges become 10 and 19, and the shift by 0.5 below puts them at 10.5 and 19.5.
        QRectF exact = device->vector() ? ExactRect(device, rect)
                                        : QRectF(PixelRect(device, rect)).adjusted(0, 0, -1, -1);
        if (inside)
            exact.adjust(width / 2, width / 2, -width / 2, -width / 2);
        else if (!device->vector())
            exact.translate(0.5, 0.5);
        QPainterPath path;
        path.addRect(exact);
        return Shape_DrawPath(device, path, width, brush);
    }
    QRect outer = PixelRect(device, rect);
    if (outer.isEmpty()) return;
    const int w = Rounded(width), half = inside ? 0 : w / 2;
    // Centres the outline on the edge pixels, or keeps it inside. For pixels 10 to 19 and w = 3,
    // `outer` grows to 9 to 20 and `inner` is 12 to 17. With w = 2 `outer` is 9 to 19: the odd
    // pixel goes to the left and top.
    outer.adjust(-half, -half, inside ? 0 : w - half - (w > 0), inside ? 0 : w - half - (w > 0));
    const QRect inner = outer.adjusted(w, w, -w, -w);
    // When inverting, the inside is left alone, as in Shape_DrawPath.
    if (device->state.draw_mode != R2_NOTXORPEN) Fill(device, inner, brush);
    if (w > 0) FillLines(device, QRegion(outer) - inner);
}

void G32_Ellipse(Device device, const Rect& rect) {
    if (Record(device, [=](Device d) { G32_Ellipse(d, rect); })) return;
    const double width = device->state.pen->style == PS_NULL ? 0 : Shape_PenWidth(device);
    QPainterPath path;
    // Drawn in by half the pen's width for every style of pen, so the outline stays within the
    // rectangle.
    path.addEllipse(ExactRect(device, rect).adjusted(width / 2, width / 2, -width / 2, -width / 2));
    Shape_DrawPath(device, path, width, Brush_ToQt(device->state.brush));
}

void G32_FillRect(Device device, const Rect& rect, BrushRef brush) {
    if (Record(device, [=](Device d) { G32_FillRect(d, rect, brush); })) return;
    const QBrush filled = Brush_ToQt(brush);
    if (!device->vector()) return Fill(device, PixelRect(device, rect), filled);
    const QRectF exact = ExactRect(device, rect);
    if (QPainter* painter = device->Paint(exact); painter && filled.style() != Qt::NoBrush)
        painter->fillRect(exact, filled);
}

void G32_FrameRect(Device device, const Rect& rect, BrushRef brush) {
    if (Record(device, [=](Device d) { G32_FrameRect(d, rect, brush); })) return;
    const QRect outer = PixelRect(device, rect);
    // At least one pixel, since a width of 0 would leave no frame.
    const int w = std::max(1, Rounded(device->ThinLine()));
    for (const QRect& line : QRegion(outer) - outer.adjusted(w, w, -w, -w))
        Fill(device, line, Brush_ToQt(brush));
}

void G32_DrawFocusRect(Device device, const Rect& rect) {
    if (device->calls || device->vector()) return;  // belongs to a control, not to a document
    const QRect outer = PixelRect(device, rect);
    const int w = Rounded(device->ThinLine());
    const QRegion frame = QRegion(outer) - outer.adjusted(w, w, -w, -w);
    QRegion dots;
    for (const QRect& line : frame)
        for (int y = line.top(); y <= line.bottom(); y += w)
            for (int x = line.left() + ((line.left() + y) / w % 2 == 0 ? 0 : w); x <= line.right();
                 x += 2 * w)
                dots += QRect(x, y, w, w) & line;
    // The same rectangle gives the same dots, so a second call takes them away. They are gathered
    // first and inverted in one go.
    Invert(device, dots);
}

void G32_DrawControlFrame(Device device, const Rect& rect) {
    G32_FrameRect(device, rect, Brush(ColorShadow));
    // The inner frame lies one pixel further in, not one logical unit, hence the way through
    // pixels and back. Recording needs no step here, as G32_FrameRect does it.
    const Rect pixels = G32_LPtoDP(device, rect);
    G32_FrameRect(device, G32_DPtoLP(device, pixels.grown(-1, -1)), Brush(ColorField));
}

void G32_InvertRect(Device device, const Rect& rect) {
    // Recording keeps the logical rectangle; which pixels it covers is settled on the device that
    // plays it.
    if (!Record(device, [=](Device d) { G32_InvertRect(d, rect); })) Invert(device, PixelRect(device, rect));
}
