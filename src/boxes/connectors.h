#pragma once
// The lines that join the boxes of a tree, and rules in reports.

#include <initializer_list>
#include <span>

#include "boxes/box_formats.h"

enum class Side { None, Left, Top, Right, Bottom };
struct Anchor {
    Point point;
    Side side = Side::None;  // of its box; a free point has none
};
// On a side of the box. numerator / denominator runs from -1 at its left or upper end to 1 at the other.
Anchor Conn_AnchorPoint(const Rect& box, Side side, int numerator = 0, int denominator = 1);

void Conn_DrawPolyline(const RenderContext& context, const LinePen& pen, std::span<const Point> points);
inline void Conn_DrawPolyline(const RenderContext& context, const LinePen& pen,
                              std::initializer_list<Point> points) {
    Conn_DrawPolyline(context, pen, std::span(points.begin(), points.size()));
}

// Two lines, `gap` apart, that never cross: straight, with two bends between facing sides, else with one.
using DoubleLine = std::array<std::vector<Point>, 2>;
DoubleLine Conn_DoubleLine(const LinePen& pen, int gap, const Anchor& from, const Anchor& to);
void Conn_DrawDoubleLine(const RenderContext& context, const LinePen& pen, int gap, const Anchor& from,
                         const Anchor& to);
