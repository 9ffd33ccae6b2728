#pragma once
// Measuring and drawing the box of a person.
//
// Boxes as large as their own text:
//
//     BoxShape shape = Box_InitPersonShape(view, person);
//     Box_MeasureIndividual(view, context, shape, {person, marriage}, {.fit = true});
//     Box_DrawIndividual(view, context, shape, corner, {person, marriage}, {.fit = true});
//
// Boxes all alike: measure each once, which records how many lines each line of the boxes takes at most; then
// once more with `recorded_counts`; draw all of them without `fit` at the largest size (BoxShape_Sized).
//
// The lines of the box last laid out stay in TextBlock_Get().

#include <optional>

#include "boxes/box_border.h"
#include "boxes/line_values.h"

struct BoxLayout {
    bool fit = false;              // the box finds its own columns and line counts; what follows is ignored
    bool recorded_counts = false;  // measuring: each line is as high as in the box where it is highest
    std::optional<BoxColumns> columns = {};  // in place of the one column of the box's width
    int highlight_line = -1;                 // drawing: the picture that is selected (PictureHit::line)
};

// Sets the shape's size. False when a text had to be cut even in its shortest form.
bool Box_MeasureIndividual(const ViewState& view, const RenderContext& context, BoxShape& shape,
                           const BoxContent& content, const BoxLayout& layout = {});
// Frame and text at the shape's size, which may be larger than measured: the text is aligned within it.
// Empty when the view prints blank boxes.
bool Box_DrawIndividual(const ViewState& view, const RenderContext& context, const BoxShape& shape,
                        Point corner, const BoxContent& content, const BoxLayout& layout = {});
// The text alone, for who draws another frame (BoxBorder_Draw) or none.
bool Box_DrawIndividualText(const ViewState& view, const RenderContext& context, const BoxShape& shape,
                            Point corner, const BoxContent& content, const BoxLayout& layout = {});
// Lays the text out as it is drawn, and gives the shape its columns.
bool Box_LayoutIndividual(const ViewState& view, const RenderContext& context, BoxShape& shape,
                          TextBlock& block, const BoxContent& content, const BoxLayout& layout = {});
// The picture under a point, in a box that is drawn with the same arguments.
std::optional<PictureHit> Box_HitIndividual(const ViewState& view, const RenderContext& context,
                                            const BoxShape& shape, Point corner, const BoxContent& content,
                                            const BoxLayout& layout, Point point);

// ---- several people in one box, with rules between them ----

// The children of a family. `one` is among them, and only that one has numbers.
std::vector<BoxContent> Box_Siblings(const FamilyFile& file, RecordNo family, const BoxContent& one);

using BoxPeople = std::span<const BoxContent>;
bool Box_MeasurePeople(const ViewState& view, const RenderContext& context, BoxShape& shape, BoxPeople people,
                       const BoxLayout& layout = {});
bool Box_DrawPeople(const ViewState& view, const RenderContext& context, const BoxShape& shape, Point corner,
                    BoxPeople people, const BoxLayout& layout = {});
bool Box_DrawPeopleText(const ViewState& view, const RenderContext& context, BoxShape shape, Point corner,
                        BoxPeople people, const BoxLayout& layout = {});
std::optional<PictureHit> Box_HitPeople(const ViewState& view, const RenderContext& context,
                                        const BoxShape& shape, Point corner, BoxPeople people,
                                        const BoxLayout& layout, Point point);
