/*
 * Works out where lines meet a box and the paths of single and double lines between such points.
 * Conn_AnchorPoint gives a point with its side, Conn_DoubleLine picks a path by position and
 * sides, and Conn_DrawDoubleLine strokes both halves through Conn_DrawPolyline.
 */
#include "boxes/connectors.h"

#include <cstdlib>

namespace {

// Its own inverse, so applying it twice gives the point back.
Point Turned(Point point) { return {point.y, point.x}; }

// Across, down or up, and across again. The line on the outside of the first bend is inside at the second.
DoubleLine Elbows(Point a, Point b, int distance) {
    // From (0, 0) to (100, 50) at distance 10, the upper line turns at x = 55 and the lower at 45.
    // For a path upwards `turn` is negative and they change places.
    const int half = distance / 2, turn = a.y <= b.y ? distance : -distance;
    const int first = a.x + (std::abs(b.x - a.x) + turn) / 2, second = first - turn;
    return {{{{a.x, a.y - half}, {first, a.y - half}, {first, b.y - half}, {b.x, b.y - half}},
             {{a.x, a.y + half}, {second, a.y + half}, {second, b.y + half}, {b.x, b.y + half}}}};
}

}  // namespace

Anchor Conn_AnchorPoint(const Rect& box, Side side, int numerator, int denominator) {
    const auto along = [&](int length) {
        // 0 means the middle, and a zero denominator never reaches the division. 1 / 2 on a length
        // of 200 gives 3 * 200 / 4 = 150.
        if (numerator == 0 || denominator == 0) return length / 2;
        return static_cast<int>(std::int64_t{numerator + denominator} * length / (2 * denominator));
    };
    switch (side) {
        case Side::Left: return {{box.left, box.top + along(box.height())}, side};
        // The right and bottom edges lie just outside the box, hence the - 1.
        case Side::Right: return {{box.right - 1, box.top + along(box.height())}, side};
        case Side::Top: return {{box.left + along(box.width()), box.top}, side};
        case Side::Bottom: return {{box.left + along(box.width()), box.bottom - 1}, side};
        case Side::None: break;
    }
    return {{box.left, box.top}};
}

void Conn_DrawPolyline(const RenderContext& context, const LinePen& pen, std::span<const Point> points) {
    if (pen.color == NO_COLOR) return;
    Gfx_SelectPen(context, pen.style, pen.width, pen.color);
    G32_Polyline(context.drawing, points);
}

DoubleLine Conn_DoubleLine(const LinePen& pen, int gap, const Anchor& from, const Anchor& to) {
    const Point a = from.point, b = to.point;
    // Measured between the middles of the pens, so the pen's width is added to the gap. An odd
    // distance of 5 splits into 2 and -3 and keeps its full width.
    const int distance = gap + std::max(pen.width, 0), half = distance / 2, other = half - distance;
    if (a.x == b.x)
        return {{{{a.x + half, a.y}, {a.x + half, b.y}}, {{a.x + other, a.y}, {a.x + other, b.y}}}};
    if (a.y == b.y)
        return {{{{a.x, a.y + half}, {b.x, a.y + half}}, {{a.x, a.y + other}, {b.x, a.y + other}}}};
    if (from.side == Side::Right && to.side == Side::Left) return Elbows(a, b, distance);
    // Turned on its side this is the case above; the result is turned back.
    if (from.side == Side::Bottom && to.side == Side::Top) {
        DoubleLine lines = Elbows(Turned(a), Turned(b), distance);
        for (std::vector<Point>& line : lines)
            for (Point& point : line) point = Turned(point);
        return lines;
    }
    // The upper line takes the outside of a bend downwards, and the inside of one upwards.
    const int outwards = (b.x > a.x) == (b.y > a.y) ? 1 : -1;
    // From (0, 0) to (100, 50) at distance 10 the upper line goes down at x = 105, the lower at
    // 95.
    const int upper = b.x + outwards * half, lower = upper - outwards * distance;
    return {{{{a.x, a.y - half}, {upper, a.y - half}, {upper, b.y}},
             {{a.x, a.y - other}, {lower, a.y - other}, {lower, b.y}}}};
}

void Conn_DrawDoubleLine(const RenderContext& context, const LinePen& pen, int gap, const Anchor& from,
                         const Anchor& to) {
    for (const std::vector<Point>& line : Conn_DoubleLine(pen, gap, from, to))
        Conn_DrawPolyline(context, pen, line);
}
