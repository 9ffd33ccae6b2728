/*
 * Builds arcs and ring segments as Qt paths in logical units around (0, 0) and paints them through
 * one helper that maps the path to pixels. The public functions first offer themselves to Record
 * and return at once if it takes the call; the lambda holds copies of the arguments, so the
 * caller's may go. Otherwise the shape is computed, inset by what the frame needs, and drawn with
 * a pen and brush that are passed along explicitly.
 */
#include "platform/ui/drawing/arcs.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/ui/internal/brush_handle.h"
#include "platform/ui/internal/device_handle.h"
#include "platform/ui/internal/shapes.h"

namespace {

constexpr double kTurn = 2 * std::numbers::pi;
constexpr double kNotch = 120;         // logical units
constexpr double kLeastLineStep = 72;  // from the first line of a double frame to the second
constexpr int kSelectionPixels = 2;

QPointF At(double radius, double angle) { return {radius * std::cos(angle), -radius * std::sin(angle)}; }

// From 0 to a whole turn.
double Sweep(double start, double end) {
    // Equal angles give 0, and an end a whole turn below the start gives a whole turn. From 270 to
    // 90 degrees is 360 - 180 = 180.
    return end >= start ? std::min(end - start, kTurn) : kTurn - std::fmod(start - end, kTurn);
}

// A straight line to the arc's beginning, then the arc. Qt's own arcs are quarters of a circle, which on a
// chart of several feet miss the lines that should meet them.
void AddArc(QPainterPath& path, double radius, double from, double to) {
    path.elementCount() == 0 ? path.moveTo(At(radius, from)) : path.lineTo(At(radius, from));
    // Pieces span at most a sixteenth of a turn, so a quarter circle takes 4. At least one piece
    // keeps the division below defined when both angles are equal.
    const int pieces = std::max(1, static_cast<int>(std::ceil(std::abs(to - from) / (kTurn / 16))));
    const double step = (to - from) / pieces;
    // Length of the control handles that make a cubic curve follow a circle. It is negative when
    // the arc runs clockwise, which turns the tangents round as well.
    const double handle = radius * 4 / 3 * std::tan(step / 4);
    for (int piece = 0; piece < pieces; ++piece) {
        const double a = from + piece * step, b = a + step;
        path.cubicTo(At(radius, a) + At(handle, a + kTurn / 4), At(radius, b) - At(handle, b + kTurn / 4),
                     At(radius, b));
    }
}

QPainterPath Circle(double radius) {
    QPainterPath path;
    AddArc(path, radius, 0, kTurn);
    path.closeSubpath();
    return path;
}

// The edge of the segment, `inset` further in on all sides, with a square cut out of each corner. Empty when
// nothing is left.
QPainterPath Outline(const RingSegment& segment, double inset, double notch) {
    const double sweep = Sweep(segment.start, segment.end);
    const bool whole = sweep > kTurn - 1e-9;
    // A disc has no inner edge to move; adding the inset would open a hole in its middle.
    const double inner = whole && segment.inner <= 0 ? 0 : segment.inner + inset;
    const double outer = segment.outer - inset;
    // Written as a negation so that NaN also ends here.
    if (!(outer > inner && sweep > 0)) return {};
    QPainterPath path;
    if (whole) {
        // Both circles run the same way; the path's default odd-even rule leaves the inner one as
        // a hole.
        path.addPath(Circle(outer));
        if (inner > 0) path.addPath(Circle(inner));
        return path;
    }
    // A ring 300 thick gets notches of 100 instead of 120, and an inner radius of 0 gets none.
    notch = std::min({notch, (outer - inner) / 3, inner * sweep / 4});
    // The angle from a side to where the radius is that far from it.
    const auto off_side = [&](double radius, double distance) {
        // Keeps the gap to the side equally wide at every radius: 100 off at radius 200 is 30
        // degrees. The limits keep asin in its domain and stop the two ends from passing each
        // other.
        return radius > 0 ? std::min(std::asin(std::min(1.0, distance / radius)), sweep / 2) : 0;
    };
    const auto first = [&](double r, double distance) { return segment.start + off_side(r, distance); };
    const auto last = [&](double r, double distance) {
        return segment.start + sweep - off_side(r, distance);
    };
    const double near = inner + notch, far = outer - notch, cut = inset + notch;

    AddArc(path, outer, first(outer, cut), last(outer, cut));
    path.lineTo(At(far, last(far, cut)));
    path.lineTo(At(far, last(far, inset)));
    path.lineTo(At(near, last(near, inset)));
    path.lineTo(At(near, last(near, cut)));
    // The inner arc runs backwards, so that the outline is one closed loop. Without a notch the
    // corner steps shrink to nothing.
    AddArc(path, inner, last(inner, cut), first(inner, cut));
    path.lineTo(At(near, first(near, cut)));
    path.lineTo(At(near, first(near, inset)));
    path.lineTo(At(far, first(far, inset)));
    path.lineTo(At(far, first(far, cut)));
    path.closeSubpath();
    return path;
}

void Draw(Device device, const QPainterPath& logical, Pen pen, BrushRef brush) {
    if (logical.isEmpty()) return;
    const SavedDevice saved(device);
    DC_SelectPen(device, pen);
    const Placement place = device->logical();
    const QTransform to_pixels(place.scale_x, 0, 0, place.scale_y, place.dx, place.dy);
    Shape_DrawPath(device, to_pixels.map(logical), Shape_PenWidth(device), Brush_ToQt(brush));
}

}  // namespace

void G32_ArcSegment(Device device, double radius, double start, double end) {
    if (Record(device, [=](Device d) { G32_ArcSegment(d, radius, start, end); })) return;
    QPainterPath path;
    if (start != end) AddArc(path, radius, start, start + Sweep(start, end));
    Draw(device, path, device->state.pen, Brush(NULL_BRUSH));
}

void G32_FilledArc(Device device, const RingSegment& segment, const ArcLook& look) {
    if (Record(device, [=](Device d) { G32_FilledArc(d, segment, look); })) return;
    const Pen none = Pen32_Create(PS_NULL, 0, 0);
    const bool framed = look.frame != ArcFrameNone;
    const double line = framed ? look.pen->width : 0;
    const double notch = look.frame == ArcFrameNotched || look.frame == ArcFrameNotchedShadow ? kNotch : 0;
    if (look.frame == ArcFrameShadow || look.frame == ArcFrameNotchedShadow)
        Draw(device, Outline(segment, 0, notch).translated(look.shadow_offset, look.shadow_offset), none,
             look.shadow);
    // The pen is centred on the path, so half its width inwards keeps the frame within the
    // segment.
    Draw(device, Outline(segment, line / 2, notch), framed ? look.pen : none, look.fill);
    if (look.frame == ArcFrameDouble)
        Draw(device, Outline(segment, line / 2 + std::max(3 * line, kLeastLineStep), 0), look.pen,
             Brush(NULL_BRUSH));
}

void G32_InvertFilledArc(Device device, const RingSegment& segment) {
    if (Record(device, [=](Device d) { G32_InvertFilledArc(d, segment); })) return;
    const int band = std::max(1, std::abs(G32_LogicalWid(device, kSelectionPixels)));
    // The band covers from one to two band widths inside the edge. The limit leaves half the
    // thickness of a thin segment between the two insets.
    const double inset = std::min(1.5 * band, (segment.outer - segment.inner) / 4);
    const SavedDevice saved(device);
    // With a black pen this mode inverts what is there.
    DC_SetROP2(device, R2_NOTXORPEN);
    Draw(device, Outline(segment, inset, 0), Pen32_Create(PS_SOLID, band, 0), Brush(NULL_BRUSH));
}
