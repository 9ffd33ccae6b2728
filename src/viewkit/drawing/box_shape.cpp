/*
 * Takes frame, notches and shadow off a box to find its text area, then lets the box grow outwards
 * from that area. BoxBorder_Init has to run first, since the two setters only add differences to
 * the sizes it left.
 */
#include "viewkit/drawing/box_shape.h"

#include <algorithm>

int BoxBorder_FrameThickness(const std::array<FrameLine, 2>& lines) {
    return lines[0].width + lines[0].gap + lines[1].width + lines[1].gap;
}

void BoxBorder_Init(BoxShape& shape) {
    shape.columns = {};
    shape.side_flags = 0;
    if (shape.border == BoxBorder::None) return;
    if (shape.line_style != 0)
        for (FrameLine& line : shape.lines) line.width = std::min(line.width, 1);

    const bool notched = shape.border == BoxBorder::Notched || shape.border == BoxBorder::Notched5;
    const int frame = BoxBorder_FrameThickness(shape.lines), notch = notched ? BoxNotch : 0;
    const bool insets = shape.border != BoxBorder::SquareWithoutInsets;
    shape.text_left = insets ? frame + notch : 0;
    shape.text_top = insets ? frame : 0;

    const int least_width =
        2 * (frame + notch) + (shape.shadow == BoxShadow::RightAndBottom ? BoxShadowReach : 0);
    const int least_height = 2 * frame + (shape.shadow == BoxShadow::None ? 0 : BoxShadowReach);
    // With a frame of 30, notches and a shadow at the right, a width of 3000 leaves 3000 - 2 * (30
    // + 120) - 96 = 2604 for text.
    shape.width = std::max(shape.width, least_width);
    shape.height = std::max(shape.height, least_height + 2 * notch);
    shape.text_width = shape.width - least_width;
    shape.text_height = shape.height - least_height;
    shape.columns[0] = shape.text_width;
}

void BoxShape_SetTextHeight(BoxShape& shape, int height) {
    shape.height += height - shape.text_height;
    shape.text_height = height;
}

void BoxShape_SetColumns(BoxShape& shape, const std::array<int, 3>& widths) {
    shape.columns = widths;
    int needed = 0;
    for (const int width : widths)
        if (width > 0) needed += width + (needed > 0 ? ColumnGap : 0);
    // Columns of 1000 and 500 need 1600 with their gap. Narrower ones never shrink the box.
    if (shape.text_width >= needed) return;
    shape.width += needed - shape.text_width;
    shape.text_width = needed;
}
