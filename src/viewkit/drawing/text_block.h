#pragma once
// The text of a box: wrapped, aligned, in up to three columns, with rules and pictures between the lines.
//
//     const RenderContext context = Gfx_BeginRender(view);
//     BoxShape shape{.width = 3000};  // height 0: it grows with the text
//     BoxBorder_Init(shape);
//     TextBlock block;
//     TextBlock_AddText(context, shape, block, {u"Anna Smith", font}, {.lines = 3, .flags = GrowHeight});
//     TextBlock_Draw(context, block, shape, {x, y});
//
// Lines break alike on every device, since a font's widths are the same on all of them. The block keeps its
// texts.

#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "storage/family_file.h"
#include "viewkit/drawing/box_shape.h"
#include "viewkit/drawing/gfx.h"

enum class TextAlignment { Left, Centered, Right };

struct TextItem {
    std::u16string_view text;
    Font font = nullptr;
    ColorRef color = 0;
    TextAlignment alignment = TextAlignment::Left;
    int style_flags = 0;  // the caller's own: each line of the text carries them
};

// Where a line may end. Scripts that are written without spaces break by their own rules beside these.
struct BreakRule {
    std::u16string_view after = u"-";   // stays at the end of the line
    std::u16string_view before = u" ";  // is dropped where the line ends
    int indent = 0;                     // of the lines that follow
};

enum TextFlags {
    GrowHeight = 1,    // the box grows down
    GrowWidth = 2,     // the column grows in place of wrapping
    TextOnce = 4,      // nothing follows the text; without it empty lines do, until there are `lines`
    MarkOverflow = 8,  // what doesn't fit is cut and `overflow` set, in place of a failure
};

struct TextLayout {
    int lines = 1;  // at most
    int flags = TextOnce;
    bool spread = false;  // evenly over the lines
    BreakRule breaks;
    int column = 0;  // as BlockLine::column
};

struct TextLine {
    std::u16string text;
    Font font = nullptr;
    ColorRef color = 0;
    TextAlignment alignment = TextAlignment::Left;
    int indent = 0;
    int style_flags = 0;
};
struct RuleLine {
    int space_above = 0;
    int thickness = 0;
    ColorRef color = 0;
    std::optional<int> across;  // spans all columns, that far below the block's top
};
// What stands for a picture that is missing.
enum class MissingPicture { Nothing = 1, Frame, Symbol };
struct PictureLine {
    const FamilyFile* file = nullptr;
    RecordNo attachment = 0;  // 0: missing
    int fit = 0;              // PictureFit
    MissingPicture missing = MissingPicture::Nothing;
};
struct BlockLine {
    int column = 0;  // 0 main, 1 at its left, 2 at its right
    int width = 0;   // of a text or picture
    int height = 0;
    std::variant<TextLine, RuleLine, PictureLine> what;
};

struct TextBlock {
    std::vector<BlockLine> lines;
    std::array<int, 3> heights{};  // of the columns
    int height = 0;                // of the highest
    bool overflow = false;         // text was cut
};
inline constexpr std::size_t TextBlockLines = 200;  // a block takes no more

// The block that boxes share, one after the other: reset it, lay out, and draw or read it before anybody else
// does.
TextBlock& TextBlock_Get();
void TextBlock_Reset(TextBlock& block);  // to use it again: cheaper than a new one

// The numbers are those that callers compare: 0 is success. After a failure the block is as it was, but the
// box may have grown.
enum class AddResult { Added = 0, TooManyLines = 1, NoRoom = 2, WordTooWide = 3 };
AddResult TextBlock_AddText(const RenderContext& context, BoxShape& shape, TextBlock& block,
                            const TextItem& item, const TextLayout& layout = {});
// The same, and what the text took.
struct AddedSize {
    AddResult result = AddResult::Added;
    int box_width = 0;  // that its widest line needs
    int lines = 0;      // that aren't empty
};
AddedSize TextBlock_AddTextGetSize(const RenderContext& context, BoxShape& shape, TextBlock& block,
                                   const TextItem& item, const TextLayout& layout = {});

// A line across the main column, or across all of them: then every column goes on below it.
AddResult TextBlock_AddRule(BoxShape& shape, TextBlock& block, const RuleLine& rule, int space_below,
                            bool all_columns, int flags = 0);
// A picture in the room `most`, as small as its proportions make it. Without `tight` the line is as high as
// the room. Takes GrowHeight and GrowWidth.
struct PictureSize {
    AddResult result = AddResult::Added;
    Size size;
};
PictureSize TextBlock_AddPicture(BoxShape& shape, TextBlock& block, const PictureLine& picture, Size most,
                                 bool tight, int column, int flags = 0);

// `clip` keeps the text inside the frame; text that overflowed always stays there. Blocks of several columns
// are always centred from top to bottom.
void TextBlock_Draw(const RenderContext& context, const TextBlock& block, const BoxShape& shape, Point corner,
                    bool center = false, bool clip = false);

// The picture under a point, when it belongs to a person or a family.
struct PictureHit {
    const FamilyFile* file = nullptr;
    RecordNo attachment = 0;
    int line = 0;  // counted from 1
    Rect rect;
};
std::optional<PictureHit> TextBlock_HitTest(const TextBlock& block, const BoxShape& shape, Point corner,
                                            Point point, bool center = false);

Size TextBlock_MeasureItem(const RenderContext& context, const TextItem& item);
// How many characters fit into the width. Never half a character.
std::size_t TextBlock_FitChars(const RenderContext& context, std::u16string_view text, int width);

// Texts side by side, as reports have them.
struct TextBlockCell {
    BoxShape shape;
    TextItem item;
    TextBlock block;
    int left = 0;  // where it was drawn
    int right = 0;
};
AddResult TextBlock_AddTextToCells(const RenderContext& context, std::span<TextBlockCell> cells,
                                   const TextLayout& layout);
void TextBlock_DrawCells(const RenderContext& context, std::span<TextBlockCell> cells, TextAlignment row,
                         Point corner, bool center = false, bool clip = false);

// Lets a long text with paragraphs flow into a rectangle, as far as it goes. Tabs count as blanks.
struct TextFlow {
    std::size_t taken = 0;  // characters; the rest goes onto the next page
    int bottom = 0;
};
TextFlow TextBlock_LayoutWideText(const RenderContext& context, const TextItem& item, const Rect& rect,
                                  bool draw);
