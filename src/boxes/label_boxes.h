#pragma once
// Small boxes with one text: generation labels, the numbers and events of the timeline, the labels of maps.

#include <functional>

#include "boxes/box_border.h"

// Makes the shape grow round the text, which wraps at `width` when that isn't 0. The lines are in
// TextBlock_Get() then.
void Box_FitPlainText(const RenderContext& context, BoxShape& shape, const TextItem& text, int width = 0);
// Frame and text at the shape's size; what doesn't fit is cut.
void Box_DrawPlainText(const RenderContext& context, const BoxShape& shape, Point corner, const TextItem& text);

// ---- generation labels ----

// Generation 1 is the root's. `wording` 0 to 2: ancestors have ever shorter ones.
struct GenerationLabel {
    int generation = 1;
    bool ancestors = false;
    int wording = 0;
};
BoxShape Box_InitGenerationShape(const ViewState& view);
Size Box_MeasureGenerationLabel(const ViewState& view, const RenderContext& context,
                                const GenerationLabel& label);
void Box_DrawGenerationLabel(const ViewState& view, const RenderContext& context, const Rect& place,
                             const GenerationLabel& label);

// ---- the timeline ----

Size Box_MeasureNumberBox(const ViewState& view, const RenderContext& context, int number);
void Box_DrawNumberBox(const ViewState& view, const RenderContext& context, Point corner, int number);

inline constexpr int SlotTextBox = 2043;  // also the headings of maps and the text of continuation boxes
// The text on one line: `text_shape` grows round it, `shape` gets `width` and the text's height.
void Box_MeasureTextBox(const ViewState& view, const RenderContext& context, std::u16string_view text,
                        int width, BoxShape& shape, BoxShape& text_shape);
// The frame of `shape`, and the text, which may stand beside it.
void Box_DrawTextBox(const ViewState& view, const RenderContext& context, std::u16string_view text,
                     const BoxShape& shape, Point corner, const BoxShape& text_shape, Point text_corner);

// ---- maps ----

// A text in the format of its code (MAP_NATION ... MAP_HEADING), or the fact `code` of a person or couple with
// their names, as far as the view's lines include them; or both.
struct MapLabel {
    FIELDCODE code = FIELDCODE_NONE;
    std::u16string_view text = {};
    RecordNo individual = 0;
    RecordNo marriage = 0;
    int occurrence = 0;
    std::function<std::u16string(std::u16string_view)> trim_place = {};  // rewrites the fact's place
};
BoxShape Box_InitMapShape(const ViewState& view);      // lines of the legend: they wrap
BoxShape Box_InitMapTextShape(const ViewState& view);  // names on the map: one line
int Box_MapFormatOf(FIELDCODE code);                   // for Box_GetFormat
// Sets the shape's size, at most `width` wide. False when the text was cut.
bool Box_LayoutLabel(const ViewState& view, const RenderContext& context, BoxShape& shape, int width,
                     const MapLabel& label);
// The same, and the text is drawn; the frame is the caller's.
bool Box_DrawLabel(const ViewState& view, const RenderContext& context, BoxShape& shape, int width,
                   Point corner, const MapLabel& label);
