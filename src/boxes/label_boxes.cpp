/*
 * Lays out and draws small boxes of text: generation labels, numbers and events of the timeline,
 * and labels on maps. Measuring and drawing start from the same shapes and formats, so that a box
 * drawn later matches the size reserved for it. The text passes through the one block that
 * TextBlock_Get() hands out: a layout resets and fills it, grows the shape and shrinks it to the
 * text. Some drawing functions draw the lines just left in that block, others lay the text out
 * again at a size fixed before. Lines must therefore be drawn before the next layout replaces
 * them.
 */
#include "boxes/label_boxes.h"

#include <algorithm>

#include "boxes/line_values.h"
#include "model/fields/fields.h"
#include "model/kin/family_links.h"
#include "model/kin/kin_words.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"
#include "texts/shared.h"

namespace {

constexpr int kMapTextGap = 42;
// Without a grow flag the shape keeps its size. Functions that measure copy this and add
// GrowHeight or GrowWidth; DrawText takes it as it is.
constexpr TextLayout kWrapped{.lines = TextBlockLines, .flags = TextOnce | MarkOverflow};

// Lays the text out anew at the size the shape already has, since the shared block may hold other
// lines by now. The shape is a copy, so the caller's stays as it was.
void DrawText(const RenderContext& context, BoxShape shape, Point corner, const TextItem& text) {
    TextBlock& block = TextBlock_Get();
    TextBlock_Reset(block);
    TextBlock_AddText(context, shape, block, text, kWrapped);
    TextBlock_Draw(context, block, shape, corner, true);
}

TextItem SmallText(const ViewState& view, std::u16string_view text) {
    return Box_GetFormat(view, SlotSmallText).Item(text, TextAlignment::Centered);
}

// Wordings outside 0 to 2 take the nearest one before the cast: 5 becomes 2, and -1 becomes 0.
std::u16string TextOf(const GenerationLabel& label) {
    return KinText_RelationTerm(label.generation, label.ancestors,
                                static_cast<GenerationWording>(std::clamp(label.wording, 0, 2)));
}

// Leaves the laid out digits in TextBlock_Get(), which Box_DrawNumberBox relies on.
BoxShape NumberShape(const ViewState& view, const RenderContext& context, std::u16string_view digits) {
    BoxShape shape;
    Box_FitPlainText(context, shape, SmallText(view, digits));
    return shape;
}

// Both kinds of map shape take their fill and shadow from the look's `unknown` design. They differ
// in gap and border, and the border later tells Box_LayoutLabel whether the text may wrap.
BoxShape MapShape(const ViewState& view, BoxBorder border, int gap) {
    const BoxDesign& design = Box_Look(view).unknown;
    BoxShape shape{.border = border, .fill = design.fill, .shadow_color = design.shadow};
    shape.lines[0].gap = gap;
    BoxBorder_Init(shape);
    return shape;
}

// "John Smith and Mary Jones m. 1850 in Salem"
std::u16string FactWithNames(const ViewState& view, const MapLabel& label) {
    // Names come in the order of the view's lines, and the fact is put last wherever its line
    // stands. A name or fact for which the view has no line is left out.
    const FamilyFile& file = *view.owner->file;
    std::u16string text;
    // The blank goes only between two texts that aren't empty, so an empty sub-line leaves no
    // double blank.
    const auto add = [&](std::u16string_view words) {
        if (!text.empty() && !words.empty()) text += u' ';
        text += Text_AsPiece(std::u16string(words));
    };
    // Strings all sub-lines of a line together, for example given names, surname and sources. For
    // a single person the family is suppressed, which blanks marriage facts; a person without a
    // name gets the text for unknown names.
    const auto add_line = [&](int line, RecordNo individual, int occurrence) {
        const BoxContent content{individual, label.marriage, !label.marriage, true};
        LinePart part{.occurrence = occurrence, .commas = true, .trim_place = label.trim_place};
        for (bool more = true; more; ++part.sub_line) {
            const LineValue value = Box_LineText(view, line, content, part);
            add(value.text);
            more = value.more;
        }
    };

    const ChartLook& look = Box_Look(view);
    // A couple's fact may stand in the view under the label's own code or under the code of its
    // kind; either line will do.
    const FIELDCODE kind = label.marriage ? Field_MrgKindField(file, label.marriage, label.code) : 0;
    int fact_line = 0;
    for (int line = 1; line <= look.line_count(); ++line) {
        const FIELDCODE code = look.lines[line].code;
        if (code != IND_NAME) {
            // The first line that matches wins; later ones with the same code are ignored.
            if (!fact_line && (code == label.code || code == kind)) fact_line = line;
        } else if (label.marriage) {
            add_line(line, Rec_GetHusband(file, label.marriage), 0);
            add(String_Load(Text::And));
            add_line(line, Rec_GetWife(file, label.marriage), 0);
        } else {
            add_line(line, label.individual, 0);
        }
    }
    // The occurrence counts for the fact alone; the names above are asked for with occurrence 0.
    if (fact_line) add_line(fact_line, label.individual, label.occurrence);
    return text;
}

}  // namespace

void Box_FitPlainText(const RenderContext& context, BoxShape& shape, const TextItem& text, int width) {
    TextBlock& block = TextBlock_Get();
    TextBlock_Reset(block);
    shape = BoxShape_Sized(shape, {width, 0});
    TextLayout layout = kWrapped;
    // With a width only the height may grow, so a long text wraps; with width 0 the shape grows
    // both ways.
    layout.flags |= width > 0 ? GrowHeight : GrowHeight | GrowWidth;
    TextBlock_AddText(context, shape, block, text, layout);
    BoxShape_ShrinkToText(shape, block);
}

void Box_DrawPlainText(const RenderContext& context, const BoxShape& shape, Point corner,
                       const TextItem& text) {
    // The border comes first, so that the text lies on top of it.
    BoxBorder_Draw(context, shape, corner);
    DrawText(context, shape, corner, text);
}

// ---- generation labels ----

BoxShape Box_InitGenerationShape(const ViewState& view) {
    // Measuring and drawing both begin with this shape and so agree on border and pen width. The
    // colours don't last: Box_DrawGenerationLabel sets its own.
    const ChartLook& look = Box_Look(view);
    return Box_MakeShape({BoxSingle, look.pen.color, look.unknown.fill, look.unknown.shadow}, look.pen.width);
}

Size Box_MeasureGenerationLabel(const ViewState& view, const RenderContext& context,
                                const GenerationLabel& label) {
    BoxShape shape = Box_InitGenerationShape(view);
    Box_FitPlainText(context, shape, SmallText(view, TextOf(label)));
    return {shape.width, shape.height};
}

void Box_DrawGenerationLabel(const ViewState& view, const RenderContext& context, const Rect& place,
                             const GenerationLabel& label) {
    const ChartLook& look = Box_Look(view);
    // The size is that of `place`, not of the text, so the caller has to choose a wording that
    // fits there.
    BoxShape shape = BoxShape_Sized(Box_InitGenerationShape(view), {place.width(), place.height()});
    const ColorRef own = Box_CycleColour(label.generation);
    // A coloured generation has its cycle colour on frame and shadow, with a white fill between;
    // otherwise the `unknown` design supplies all three.
    if (look.color_generations)
        BoxShape_SetColours(shape, own, Color_FromRGB(255, 255, 255), own);
    else
        BoxShape_SetColours(shape, look.unknown.frame, look.unknown.fill, look.unknown.shadow);
    Box_DrawPlainText(context, shape, {place.left, place.top}, SmallText(view, TextOf(label)));
}

// ---- the timeline ----

Size Box_MeasureNumberBox(const ViewState& view, const RenderContext& context, int number) {
    const BoxShape shape = NumberShape(view, context, ToUtf16(std::to_string(number)));
    return {shape.width, shape.height};
}

void Box_DrawNumberBox(const ViewState& view, const RenderContext& context, Point corner, int number) {
    const BoxShape shape = NumberShape(view, context, ToUtf16(std::to_string(number)));
    // NumberShape has just filled the block, so nothing that lays out text may come between the
    // two calls. No frame is drawn.
    TextBlock_Draw(context, TextBlock_Get(), shape, corner);
}

void Box_MeasureTextBox(const ViewState& view, const RenderContext& context, std::u16string_view text,
                        int width, BoxShape& shape, BoxShape& text_shape) {
    Box_FitPlainText(context, text_shape, Box_GetFormat(view, SlotTextBox).Item(text, TextAlignment::Left));
    shape = BoxShape_Sized(shape, {width, text_shape.height});
}

void Box_DrawTextBox(const ViewState& view, const RenderContext& context, std::u16string_view text,
                     const BoxShape& shape, Point corner, const BoxShape& text_shape, Point text_corner) {
    BoxBorder_Draw(context, shape, corner);
    // Needs `text_shape` at the size Box_MeasureTextBox gave it, as nothing grows here.
    DrawText(context, text_shape, text_corner,
             Box_GetFormat(view, SlotTextBox).Item(text, TextAlignment::Left));
}

// ---- maps ----

BoxShape Box_InitMapShape(const ViewState& view) { return MapShape(view, BoxBorder::Square4, BoxPadding); }

BoxShape Box_InitMapTextShape(const ViewState& view) {
    return MapShape(view, BoxBorder::SquareWithoutInsets, kMapTextGap);
}

int Box_MapFormatOf(FIELDCODE code) {
    constexpr struct {
        FIELDCODE code;
        int format;
    } formats[] = {{MAP_NATION, 2041}, {MAP_STATE, 2036},   {MAP_COUNTY, 2035},        {MAP_CITY, 2034},
                   {MAP_TOWN, 2033},   {MAP_SEEALSO, 2042}, {MAP_HEADING, SlotTextBox}};
    for (const auto& row : formats)
        if (row.code == code) return row.format;
    // Codes outside the table, such as those of facts, use the small text.
    return SlotSmallText;
}

bool Box_LayoutLabel(const ViewState& view, const RenderContext& context, BoxShape& shape, int width,
                     const MapLabel& label) {
    TextBlock& block = TextBlock_Get();
    TextBlock_Reset(block);
    // The height starts at 0 and grows with the text, while the width stays the upper limit.
    shape = BoxShape_Sized(shape, {width, 0});
    TextLayout layout = kWrapped;
    layout.flags |= GrowHeight;
    // Names on the map are told from lines of the legend by their border alone. A shape with this
    // border gets one line, and a longer text counts as cut.
    if (shape.border == BoxBorder::SquareWithoutInsets) layout.lines = 1;
    const auto add = [&](int format, std::u16string_view text) {
        TextBlock_AddText(context, shape, block, Box_GetFormat(view, format).Item(text, TextAlignment::Left),
                          layout);
    };
    add(Box_MapFormatOf(label.code), label.text);
    // The fact follows the label's own text in the same block, so a label with both gets one
    // common size.
    if (label.individual || label.marriage) add(SlotSmallText, FactWithNames(view, label));
    BoxShape_ShrinkToText(shape, block);
    return !block.overflow;
}

bool Box_DrawLabel(const ViewState& view, const RenderContext& context, BoxShape& shape, int width,
                   Point corner, const MapLabel& label) {
    // For blank boxes only code and text are kept. Person and marriage are then 0, which drops
    // names and fact, and the result tells whether the remaining text fitted.
    const bool fitted = Box_LayoutLabel(view, context, shape, width,
                                        view.blank_boxes ? MapLabel{label.code, label.text} : label);
    TextBlock_Draw(context, TextBlock_Get(), shape, corner);
    return fitted;
}
