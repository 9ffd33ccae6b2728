/*
 * Measures and draws the small box that points to another page with an arrow and words, and paints
 * a bitmap at the left inside a box. Measuring and drawing share the generation shape, the text
 * box format and ArrowRoom, so a change to one side must be made to the other.
 */
#include "boxes/continuation_box.h"

#include <algorithm>

#include "boxes/label_boxes.h"
#include "boxes/page_bands.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/drawing/bitmap.h"

namespace {

// Stands in for the page number while measuring, so the size doesn't depend on the page.
constexpr char16_t kWidestPage[] = u"888";

// The arrow is as high as a line of the text, and a little narrower.
int ArrowRoom(const BoxShape& shape) { return shape.text_height * 7 / 8; }

}  // namespace

Size Box_MeasureContinuation(const ViewState& view, const RenderContext& context, int text) {
    BoxShape shape = Box_InitGenerationShape(view);
    const std::u16string words = Text_Format(String_Load(text), {kWidestPage});
    Box_FitPlainText(context, shape, Box_GetFormat(view, SlotTextBox).Item(words));
    return {shape.width + ArrowRoom(shape), shape.height};
}

void Box_DrawContinuation(const ViewState& view, const RenderContext& context, const Rect& place,
                          const Continuation& continuation) {
    BoxShape shape = BoxShape_Sized(Box_InitGenerationShape(view), {place.width(), place.height()});
    const BoxDesign& colors = continuation.colors;
    BoxShape_SetColours(shape, colors.frame, colors.fill, colors.shadow);
    BoxBorder_Draw(context, shape, {place.left, place.top});

    // With a text height of 80 the arrow gets 70 and fills 50; the other 20 separate it from the
    // words.
    const int room = ArrowRoom(shape), side = shape.text_height * 5 / 8;
    const int left = place.left + shape.text_left + (continuation.arrow_first ? 0 : shape.text_width - side);
    const int middle = place.top + place.height() / 2;
    // `base` is the end opposite the tip: with left 100 and side 50, a tip at 100 puts it at 150,
    // and the reverse.
    const int tip = continuation.points_left ? left : left + side, base = 2 * left + side - tip;
    const Point arrow[] = {{base, middle - side / 2}, {tip, middle}, {base, middle + side / 2}};
    Gfx_SelectPen(context, PS_NULL, 0, 0);
    // Without colour the arrow is filled with colour 0.
    Gfx_SelectBrush(context, context.use_color ? colors.frame : 0);
    G32_Polygon(context.drawing, arrow);

    // In a book the page bands format the number, so that both show it alike.
    const std::u16string page = view.book_item ? Box_PageNumberText(view, continuation.page)
                                               : ToUtf16(std::to_string(continuation.page));
    const std::u16string words = Text_Format(String_Load(continuation.text), {page});
    const TextItem item = Box_GetFormat(view, SlotTextBox).Item(words, TextAlignment::Left);
    BoxShape text;
    Box_FitPlainText(context, text, item);
    // Four digits and Roman numbers may be wider than what was measured: the padding on both sides takes
    // them.
    const int wider = std::max(text.width - (shape.text_width - room), 0);
    // Text 20 units too wide starts 10 further left and so overhangs equally on both sides.
    const int text_left = place.left + shape.text_left + (continuation.arrow_first ? room : 0) - wider / 2;
    TextBlock_Draw(context, TextBlock_Get(), text, {text_left, middle - text.height / 2});
}

int Box_DrawBitmapLeft(const RenderContext& context, const BoxShape& shape, Point corner, bool draw,
                       const std::string& bitmap) {
    const BitmapRef picture = Bitmap_Load(bitmap);
    const Size size = Bitmap_Size(*picture);
    // Keeps the picture clear of the frame at top and bottom; its width follows from the height
    // that is left, in proportion.
    const int inset = (shape.lines[0].width + shape.lines[1].width) / 2, height = shape.height - 2 * inset;
    const Rect place =
        Rect{0, 0, MulDiv(size.cx, height, size.cy), height}.moved(corner.x + inset, corner.y + inset);
    if (draw) Bitmap_Paint(context.drawing, place, *picture);
    // Answered with `draw` off too, so a caller can find where the room beside the picture begins.
    return place.right;
}
