#pragma once
// The outline of one box on a page: its size, frame lines, fill and shadow, and the text area that they leave
// inside. Its place is passed beside it. Lengths are logical units.

#include <array>

#include "platform/ui/drawing/color.h"

enum class BoxBorder { Square, None, Notched, SquareWithoutInsets, Square4, Notched5 };
enum class BoxShadow { None = 0, RightAndBottom = 3, Bottom = 4 };

struct FrameLine {
    int width = 0;  // 0: no line
    int gap = 0;    // to what lies inside it
    ColorRef color = 0;
};

struct BoxShape {
    int width = 0;  // with the shadow
    int height = 0;
    BoxBorder border = BoxBorder::Square;
    int line_style = 0;  // PenStyle; lines that aren't solid are 1 unit wide
    int side_flags = 0;
    ColorRef fill = NO_COLOR;
    bool opaque = false;  // filled white when nothing is coloured, even without a fill colour
    BoxShadow shadow = BoxShadow::None;
    ColorRef shadow_color = 0;
    std::array<FrameLine, 2> lines;  // the outer one first

    // What BoxBorder_Init works out.
    int text_left = 0;  // from the box's corner
    int text_top = 0;
    int text_width = 0;
    int text_height = 0;
    std::array<int, 3> columns{};  // main, left, right: see text_block.h
};

inline constexpr int ColumnGap = 100;  // between the text columns of a box
inline constexpr int BoxNotch = 120;
inline constexpr int BoxShadowReach = 96;

// Works out the text area, after every change of size, border or lines. A box too small for its frame grows.
// The text area is one column again, and the side flags are off.
void BoxBorder_Init(BoxShape& shape);
int BoxBorder_FrameThickness(const std::array<FrameLine, 2>& lines);

// The box grows with its text area.
void BoxShape_SetTextHeight(BoxShape& shape, int height);
void BoxShape_SetColumns(BoxShape& shape, const std::array<int, 3>& widths);
