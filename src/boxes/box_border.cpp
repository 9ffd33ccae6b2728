/*
 * Turns box designs into measured shapes and paints their fill, frame lines and shadow.
 * Box_MakeShape translates a design, BoxShape_Sized gives it an outer size, and both end in
 * BoxBorder_Init; the column functions then share out the text width, so sizing comes before
 * fitting. BoxBorder_Draw picks square or notched drawing by the shape's border, and both first
 * take the shadow off the outer rectangle through BoxShape_Body. NO_COLOR means throughout that a
 * part isn't painted.
 */
#include "boxes/box_border.h"

#include <algorithm>
#include <numeric>

#include "model/people/individual.h"

namespace {

constexpr ColorRef kWhite = Color_FromRGB(255, 255, 255);
// Distance between the teeth of a comb side, and how far each sticks out.
constexpr int kCombStep = 120, kCombLength = 150;

// clang-format off
constexpr std::uint8_t kCycle[][3] = {
    {0, 0, 0},       {0, 0, 255},     {144, 48, 0},    {0, 255, 255},   {255, 200, 0},
    {144, 151, 144}, {0, 255, 0},     {48, 48, 144},   {192, 151, 255}, {144, 200, 0},
    {255, 0, 255},   {255, 96, 0},    {144, 48, 96},   {255, 0, 0},     {255, 151, 192},
    {255, 200, 159}, {255, 255, 255}, {255, 255, 0},   {96, 103, 144},  {0, 0, 128},
    {0, 128, 128},   {128, 128, 128}, {0, 128, 0},     {128, 0, 128},   {128, 0, 0},
    {0, 48, 96},     {128, 128, 0},   {47, 96, 255},   {207, 255, 255}, {192, 192, 192},
    {192, 255, 192}, {255, 151, 0},   {255, 255, 144}, {160, 160, 160}, {0, 48, 0},
    {47, 200, 192},  {47, 48, 0},     {144, 200, 255}, {47, 151, 96},   {0, 200, 255},
};
// clang-format on

ColorRef FillOf(const RenderContext& context, const BoxShape& shape) {
    // Without colour a filled or opaque box turns white, so that it still covers what lies behind
    // it; other boxes stay see-through.
    if (context.use_color) return shape.fill;
    return shape.fill != NO_COLOR || shape.opaque ? kWhite : NO_COLOR;
}

void Fill(const RenderContext& context, const Rect& rect, ColorRef color) {
    if (color != NO_COLOR) G32_FillRect(context.drawing, rect, Brush_Create(color));
}

void FillShadow(const RenderContext& context, const BoxShape& shape, const Rect& rect) {
    // Without colour the shadow is black.
    if (shape.shadow_color != NO_COLOR) Fill(context, rect, context.use_color ? shape.shadow_color : 0);
}

// False when the line isn't to be seen.
bool SelectLine(const RenderContext& context, int style, const FrameLine& line) {
    // On false no pen has been selected and the former one is still active, so the caller must not
    // simply draw on.
    if (line.width == 0 || line.color == NO_COLOR) return false;
    Gfx_SelectPen(context, style, line.width, line.color);
    return true;
}

void DrawLine(const RenderContext& context, Point from, Point to) {
    const Point ends[] = {from, to};
    G32_Polyline(context.drawing, ends);
}

// With the pen's middle on the rectangle.
void DrawSides(const RenderContext& context, const Rect& rect, int flags, bool outermost) {
    // Top and bottom are always drawn; the flags change only the left and right sides.
    DrawLine(context, {rect.left, rect.top}, {rect.right, rect.top});
    DrawLine(context, {rect.left, rect.bottom}, {rect.right, rect.bottom});
    const auto side = [&](int x, int outwards, bool open, bool comb) {
        if (open) return;
        if (!comb) return DrawLine(context, {x, rect.top}, {x, rect.bottom});
        // A comb side has teeth instead of an upright line, and only for the outermost frame line,
        // or they would be drawn twice. They stop half a step before the bottom: a side from 0 to
        // 600 has them at 120, 240, 360 and 480.
        for (int y = rect.top + kCombStep; outermost && y < rect.bottom - kCombStep / 2; y += kCombStep)
            DrawLine(context, {x, y}, {x + outwards * kCombLength, y});
    };
    side(rect.right, 1, flags & SideRightOpen, flags & SideRightComb);
    side(rect.left, -1, flags & SideLeftOpen, flags & SideLeftComb);
}

// Paints from back to front: shadow, fill, then the frame lines from the outside in.
void DrawSquare(const RenderContext& context, const BoxShape& shape, const Rect& outer) {
    Rect box = BoxShape_Body(shape, outer);
    if (shape.shadow != BoxShadow::None) {
        // On an open or comb side the right strip of shadow is left out, and the lower strip ends
        // at the box.
        const bool right = !(shape.side_flags & (SideRightOpen | SideRightComb));
        const int top = box.top + BoxShadowReach;
        FillShadow(context, shape,
                   {box.left + BoxShadowReach, box.bottom, right ? outer.right : box.right, outer.bottom});
        // It reaches into the lower strip, so that no seam shows where a viewer smooths the edges.
        if (right) FillShadow(context, shape, {box.right, top, outer.right, outer.bottom});
    }
    Fill(context, box, FillOf(context, shape));
    // A rectangle is filled with the current brush, so an empty one is needed to keep the fill
    // just painted.
    Gfx_SelectBrush(context, NO_COLOR);
    for (const FrameLine& line : shape.lines) {
        if (shape.side_flags) {
            // This pen runs centred on its line, so the rectangle is drawn in by half the width.
            // The branch for closed boxes uses PS_INSIDEFRAME by default, which stays inside
            // without that.
            if (SelectLine(context, shape.line_style, line))
                DrawSides(context, box.grown(-line.width / 2, -line.width / 2), shape.side_flags,
                          &line == &shape.lines[0]);
        } else if (SelectLine(context, shape.line_style ? shape.line_style : PS_INSIDEFRAME, line)) {
            G32_Rectangle(context.drawing, box);
        }
        // The next line starts further in by this line's width and gap, even if this one wasn't
        // drawn. A width of 10 and a gap of 20 put it 30 further in on each side.
        box = box.grown(-line.width - line.gap, -line.width - line.gap);
    }
}

// Only the first frame line counts here, since the outline is a single polygon.
void DrawNotched(const RenderContext& context, const BoxShape& shape, const Rect& outer) {
    const FrameLine& line = shape.lines[0];
    const Rect box = BoxShape_Body(shape, outer).grown(-line.width / 2, -line.width / 2);
    constexpr int n = BoxNotch, shadow_inset = BoxNotch + BoxShadowReach;
    if (shape.shadow == BoxShadow::Bottom)
        FillShadow(context, shape,
                   {outer.left + shadow_inset, box.bottom, outer.right - shadow_inset, outer.bottom});
    // The polygon is drawn with whatever pen is selected, so a box without a line needs the null
    // pen to get its fill alone.
    if (!SelectLine(context, shape.line_style, line)) Gfx_SelectPen(context, PS_NULL, 0, 0);
    Gfx_SelectBrush(context, FillOf(context, shape));
    const int x = box.left, y = box.top, r = box.right, b = box.bottom;
    // Runs clockwise from the top edge, with three points at each corner that cut out a square of
    // side n.
    const Point outline[] = {{x + n, y}, {r - n, y}, {r - n, y + n}, {r, y + n}, {r, b - n}, {r - n, b - n},
                             {r - n, b}, {x + n, b}, {x + n, b - n}, {x, b - n}, {x, y + n}, {x + n, y + n}};
    G32_Polygon(context.drawing, outline);
}

}  // namespace

BoxShape Box_MakeShape(const BoxDesign& design, int line_width) {
    BoxShape shape{.fill = design.fill, .shadow_color = design.shadow};
    if (design.style == BoxNotched || design.style == BoxNotchedShadow) shape.border = BoxBorder::Notched;
    if (design.style == BoxNotchedShadow) shape.shadow = BoxShadow::Bottom;
    if (design.style == BoxShadowed) shape.shadow = BoxShadow::RightAndBottom;
    // A plain box gets a line of width 0, which SelectLine skips, but keeps the padding as its
    // gap.
    shape.lines[0] = {design.style == BoxPlain ? 0 : line_width, BoxPadding, design.frame};
    if (design.style == BoxDouble) {
        // Copied before the gap is changed, so the padding stays with the inner line. With a width
        // of 10 the gap between the two lines is 20.
        shape.lines[1] = shape.lines[0];
        shape.lines[0].gap = 2 * line_width;
    }
    // Has to follow the settings above, as it works on the finished border, shadow and lines.
    BoxBorder_Init(shape);
    return shape;
}

// Record number 0 stands for nobody and gets the look for unknown sex.
const BoxDesign& Box_DesignOf(const ViewState& view, RecordNo individual) {
    const ChartLook& look = Box_Look(view);
    const Sex sex = individual ? Ind_GetSex(*view.owner->file, individual) : SexUnknown;
    return sex == SexMale ? look.male : sex == SexFemale ? look.female : look.unknown;
}

BoxShape Box_InitPersonShape(const ViewState& view, RecordNo individual) {
    return Box_MakeShape(Box_DesignOf(view, individual), Box_Look(view).pen.width);
}

void BoxShape_SetColours(BoxShape& shape, ColorRef frame, ColorRef fill, ColorRef shadow) {
    for (FrameLine& line : shape.lines) line.color = frame;
    shape.fill = fill;
    shape.shadow_color = shadow;
}

// Works on a copy, so the caller's shape keeps its size unless the result is assigned to it.
BoxShape BoxShape_Sized(BoxShape shape, Size size) {
    shape.width = size.cx;
    shape.height = size.cy;
    BoxBorder_Init(shape);
    return shape;
}

// A shadow lies inside the outer size, so the box itself is smaller: lower by BoxShadowReach for
// either kind, and narrower too when the shadow is also on the right.
Rect BoxShape_Body(const BoxShape& shape, Rect outer) {
    if (shape.shadow != BoxShadow::None) outer.bottom -= BoxShadowReach;
    if (shape.shadow == BoxShadow::RightAndBottom) outer.right -= BoxShadowReach;
    return outer;
}

ColorRef Box_CycleColour(int generation) {
    // Generation 1 takes the first of the 40 colours, and generation 41 starts again with it. Zero
    // and negative numbers take the first as well.
    const auto& color = kCycle[std::max(generation - 1, 0) % std::ssize(kCycle)];
    return Color_FromRGB(color[0], color[1], color[2]);
}

void BoxBorder_Draw(const RenderContext& context, const BoxShape& shape, Point corner) {
    switch (shape.border) {
        case BoxBorder::None: return;
        case BoxBorder::Notched:
        case BoxBorder::Notched5: return DrawNotched(context, shape, BoxShape_Rect(shape, corner));
        default: return DrawSquare(context, shape, BoxShape_Rect(shape, corner));
    }
}

// Columns that fit together with the gaps between them stay as wanted. Otherwise the narrowest
// keeps its width and the other two share what is left.
void BoxShape_FitColumns(BoxShape& shape, const BoxColumns& wanted) {
    BoxColumns& columns = shape.columns = wanted;
    const auto used = static_cast<int>(std::ranges::count_if(wanted, [](int width) { return width > 0; }));
    const int room = std::max(shape.text_width - std::max(used - 1, 0) * ColumnGap, 0);
    if (std::accumulate(wanted.begin(), wanted.end(), 0) <= room) return;

    const auto widest = std::ranges::max_element(wanted) - wanted.begin(),
               narrowest = std::ranges::min_element(wanted) - wanted.begin();
    // If even the narrowest wants more than a third, or all want the same, each gets a third.
    if (wanted[narrowest] > room / 3 || widest == narrowest) return columns.fill(room / 3);
    // The indexes 0, 1 and 2 add up to 3, so this is the one left over; it holds for three columns
    // only.
    const auto third = 3 - widest - narrowest;
    // With room for 300 and wishes of 200, 50 and 150, the 50 stays, the third column gets
    // min(150, 125) = 125 and the widest the remaining 125. An unused column stays at 0.
    columns[third] = std::min(wanted[third], (room - wanted[narrowest]) / 2);
    columns[widest] = room - columns[narrowest] - columns[third];
}

// Only lines in column 0 are measured. The same amount comes off column, text width and box, so
// the margins stay; 500 wide with a longest line of 320 loses 180. Text that is too wide never
// makes the box grow.
void BoxShape_ShrinkToText(BoxShape& shape, const TextBlock& block) {
    int widest = 0;
    for (const BlockLine& line : block.lines)
        if (line.column == 0) widest = std::max(widest, line.width);
    const int spare = std::max(shape.columns[0] - widest, 0);
    shape.columns[0] -= spare;
    shape.text_width -= spare;
    shape.width -= spare;
}

BoxColumns Box_GetTextWidth(const ViewState& view, const BoxShape& shape) {
    return BoxShape_Sized(shape, {Box_Look(view).box_width, 0}).columns;
}

BoxColumns Box_ShrinkToWidth(const ViewState& view, BoxShape& shape, BoxColumns columns, int width) {
    // The first column asks for the width of the whole box, whatever was passed in for it, and
    // BoxShape_FitColumns cuts it down to the room for text. A width of 0 or less means the usual
    // box width.
    columns[0] = width > 0 ? width : Box_Look(view).box_width;
    shape = BoxShape_Sized(shape, {columns[0], shape.height});
    BoxShape_FitColumns(shape, columns);
    return shape.columns;
}
