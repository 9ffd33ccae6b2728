#pragma once
// The shapes of boxes (viewkit/drawing/box_shape.h): making them, sharing out their columns, painting them.
// A shape that is made has the size of its bare frame; measuring its text makes it grow.

#include "boxes/box_formats.h"

// BoxShape::side_flags: a square box whose side is a comb (uncertain) or missing (it goes on).
enum BoxSide { SideRightComb = 1, SideLeftComb = 2, SideRightOpen = 4, SideLeftOpen = 8 };
inline constexpr int BoxPadding = 144;  // between frame and text

BoxShape Box_MakeShape(const BoxDesign& design, int line_width);
const BoxDesign& Box_DesignOf(const ViewState& view, RecordNo individual);  // by sex; 0 is unknown
BoxShape Box_InitPersonShape(const ViewState& view, RecordNo individual = 0);
void BoxShape_SetColours(BoxShape& shape, ColorRef frame, ColorRef fill, ColorRef shadow);
// The shape at that outer size, with one column.
BoxShape BoxShape_Sized(BoxShape shape, Size size);
inline Rect BoxShape_Rect(const BoxShape& shape, Point corner) {
    return {corner.x, corner.y, corner.x + shape.width, corner.y + shape.height};
}
Rect BoxShape_Body(const BoxShape& shape, Rect outer);  // without its shadow
ColorRef Box_CycleColour(int generation);               // from 1; 40 colours, then the same again

// Frame, fill and shadow. Without colours: black on white.
void BoxBorder_Draw(const RenderContext& context, const BoxShape& shape, Point corner);

// ---- columns ----

using BoxColumns = std::array<int, 3>;  // main, left, right
// Shares the text width out; narrow columns keep what they want.
void BoxShape_FitColumns(BoxShape& shape, const BoxColumns& wanted);
// Takes from the box what the main column's lines don't need.
void BoxShape_ShrinkToText(BoxShape& shape, const TextBlock& block);
// One column, as wide as the view's box width lets it be within this frame.
BoxColumns Box_GetTextWidth(const ViewState& view, const BoxShape& shape);
// Gives the shape the view's box width, or `width`: the main column gets what the side columns leave.
// Answers the columns.
BoxColumns Box_ShrinkToWidth(const ViewState& view, BoxShape& shape, BoxColumns columns, int width = 0);

// ---- places; edges count as inside ----

inline bool Box_RectsIntersect(const Rect& a, const Rect& b) {
    return a.right >= b.left && b.right >= a.left && a.bottom >= b.top && b.bottom >= a.top;
}
inline bool Box_PointInRect(Point point, const Rect& rect) {
    return Box_RectsIntersect({point.x, point.y, point.x, point.y}, rect);
}
