/*
 * Lays out text, rules and pictures as a list of lines, each stacked in one of three columns. The
 * shape says how much room there is and may grow on the way, while the block records the lines and
 * how far down the columns reach. Adding a line follows one order: check the line limit, get room
 * from MakeRoom, then Append. The shape's text area must be worked out beforehand, because the
 * columns have no width until then.
 */
#include "viewkit/drawing/text_block.h"

#include <algorithm>

#include "platform/base/text/direction.h"
#include "platform/ui/drawing/bitmap.h"
#include "storage/objects/attachment.h"
#include "viewkit/drawing/text_wrap.h"
#include "viewkit/view/view_services.h"

namespace {

// Columns fill independently: with 300 in the main column and 500 in the left one, a line of 100
// in the main column brings it to 400 and leaves the block at 500.
void Append(TextBlock& block, BlockLine line) {
    int& height = block.heights[line.column];
    height += line.height;
    block.height = std::max(block.height, height);
    block.lines.push_back(std::move(line));
}

void WidenColumn(BoxShape& shape, int column, int width) {
    std::array<int, 3> widths = shape.columns;
    widths[column] = std::max(widths[column], width);
    BoxShape_SetColumns(shape, widths);
}

// Is there room down to that height? The box may have to grow.
bool MakeRoom(BoxShape& shape, int height, int flags) {
    if (height <= shape.text_height) return true;
    if (flags & GrowHeight) BoxShape_SetTextHeight(shape, height);
    return flags & GrowHeight;
}

// A missing picture's symbol has pixels of 1/96 inch.
Size NaturalSize(const PictureLine& picture) {
    if (picture.attachment) {
        const Size size = View_Services().object_size(*picture.file, picture.attachment);
        // An object without a usable size counts as one inch square, so that there are proportions
        // to scale.
        return size.cx > 0 && size.cy > 0 ? size : Size{ViewInch, ViewInch};
    }
    // Obj_FitRect enlarges this square to the room's shorter side, unless FitNotLarger keeps it at
    // 1.
    if (picture.missing == MissingPicture::Nothing) return {1, 1};
    const Size pixels = Bitmap_Size(*Bitmap_Load("BmpEmptyObj3"));
    return {pixels.cx * 25, pixels.cy * 25};
}

}  // namespace

TextBlock& TextBlock_Get() {
    static TextBlock shared;
    return shared;
}

void TextBlock_Reset(TextBlock& block) {
    block.lines.clear();
    block.heights = {};
    block.height = 0;
    block.overflow = false;
}

AddResult TextBlock_AddText(const RenderContext& context, BoxShape& shape, TextBlock& block,
                            const TextItem& item, const TextLayout& layout) {
    const bool grows = layout.flags & GrowWidth, cuts = layout.flags & MarkOverflow,
               once = layout.flags & TextOnce;
    std::u16string_view rest = item.text;
    if (rest.empty() && once) return AddResult::Added;
    if (block.height > shape.text_height) return AddResult::NoRoom;

    const std::size_t lines_before = block.lines.size();
    const std::array<int, 3> heights_before = block.heights;
    const int height_before = block.height;
    // The heights are restored from copies because the remaining lines can't tell them: a rule
    // across all columns levels them without adding a line to each.
    const auto fail = [&](AddResult result) {
        block.lines.resize(lines_before);
        block.heights = heights_before;
        block.height = height_before;
        return result;
    };

    DC32_SelectFont(context.measuring, item.font);
    const int height = TextWrap_LineHeight(context, item.text);
    int indent = 0;
    const auto add = [&](std::u16string_view text, int width) {
        Append(block, {layout.column, width, height,
                       TextLine{Text_LineOf(item.text, text), item.font, item.color, item.alignment, indent,
                                item.style_flags}});
    };
    const auto cut = [&](std::u16string_view text, int width) {
        add(text, width);
        block.overflow = true;
        return AddResult::Added;
    };

    // Each pass adds one line or ends the call. `left` counts the lines still allowed, this one
    // included, so the last is reached at 1.
    for (int left = layout.lines;; --left) {
        if (block.lines.size() >= TextBlockLines) return fail(AddResult::NoRoom);
        if (!MakeRoom(shape, block.heights[layout.column] + height, layout.flags)) {
            if (!cuts) return fail(AddResult::NoRoom);
            block.overflow = true;
            return AddResult::Added;
        }

        int most = std::max(shape.columns[layout.column] - indent, 0);
        const auto widen = [&](int width) {
            WidenColumn(shape, layout.column, width + indent);
            most = std::max(most, width);
        };
        const Paragraph paragraph = TextWrap_Paragraph(rest);
        // Spreading and growing need the width of the whole paragraph; otherwise it's enough to
        // know whether it passes `most`.
        const bool measure_all = layout.spread || grows;
        const int width = TextWrap_Width(context, paragraph.text, measure_all ? 1 << 30 : most);
        int target = most;
        if (layout.spread) {
            // The share is worked out again from the rest on each pass. A text 3000 wide on 3
            // lines aims at 1000; if the first line takes only 900, the next aims at 1050.
            const int share = width / std::max(left, 1);
            if (share > most && grows) widen(share);
            target = std::min(share, most);
        }

        // No paragraph end means that the text stops here. Without TextOnce the loop goes on with
        // an empty rest, so a short text with `lines` 3 gets two empty lines below it.
        if (!paragraph.end && width <= target) {
            add(paragraph.text, width);
            if (once || left <= 1) return AddResult::Added;
            rest = {};
            continue;
        }
        // Widening to the whole paragraph makes it fit on one line, so the wrapping below is
        // skipped for it.
        if (grows && !layout.spread && width > target) {
            widen(width);
            target = most;
        }
        if (left <= 1 || (grows && !layout.spread && !paragraph.end)) {
            if (grows) {
                widen(width);
                add(paragraph.text, width);
                return AddResult::Added;
            }
            if (!cuts) return fail(AddResult::TooManyLines);
            // On the last line, a paragraph that fits gets here only when a paragraph end follows
            // it, so the block is still marked as cut.
            if (width <= most) return cut(paragraph.text, width);
            const std::u16string_view fits =
                paragraph.text.substr(0, TextBlock_FitChars(context, paragraph.text, most));
            return cut(fits, TextWrap_Width(context, fits, most));
        }

        WrappedLine line{paragraph.text.size(), paragraph.text.size(), width};
        if (width > target) line = TextWrap_Line(context, paragraph.text, target, most, layout.breaks);
        // Not even the first piece fits. When cutting is allowed, the whole paragraph becomes one
        // line with width 0 and `overflow` makes drawing clip it.
        if (line.length == 0 && !paragraph.text.empty()) {
            if (!cuts) return fail(AddResult::WordTooWide);
            return cut(paragraph.text, 0);
        }
        add(rest.substr(0, line.length), line.width);
        // The paragraph's end goes with its last piece; left in `rest`, it would start an extra,
        // empty paragraph.
        if (line.taken == paragraph.text.size()) line.taken += paragraph.end;
        rest.remove_prefix(line.taken);
        // The next line mustn't start with characters that are dropped at a break. When nothing
        // else remains, the search finds no position and the minimum removes the whole rest.
        rest.remove_prefix(std::min(rest.find_first_not_of(layout.breaks.before), rest.size()));
        if (rest.empty()) return AddResult::Added;
        indent = layout.breaks.indent;
    }
}

AddedSize TextBlock_AddTextGetSize(const RenderContext& context, BoxShape& shape, TextBlock& block,
                                   const TextItem& item, const TextLayout& layout) {
    const std::size_t first = block.lines.size();
    AddedSize size{TextBlock_AddText(context, shape, block, item, layout)};
    for (std::size_t i = first; i < block.lines.size(); ++i) {
        const auto* text = std::get_if<TextLine>(&block.lines[i].what);
        if (!text) continue;
        // What frame, notches and shadow take is added to the line: 1200 of text in a box of 3000
        // with 2604 for text needs 1596. A failed call leaves no new lines, so its sizes stay 0.
        size.box_width = std::max(size.box_width, block.lines[i].width + shape.width - shape.text_width);
        size.lines += !text->text.empty();
    }
    size.box_width = std::min(size.box_width, shape.width);
    return size;
}

AddResult TextBlock_AddRule(BoxShape& shape, TextBlock& block, const RuleLine& rule, int space_below,
                            bool all_columns, int flags) {
    if (block.lines.size() >= TextBlockLines) return AddResult::NoRoom;
    const int height = rule.space_above + rule.thickness + space_below;
    const int above = all_columns ? block.height : block.heights[0];
    if (!MakeRoom(shape, above + height, flags)) return AddResult::NoRoom;
    RuleLine line = rule;
    line.across.reset();
    if (all_columns) {
        line.across = above;
        // Append adds to the main column, so that has to be level with the highest first. Columns
        // at 400, 700 and 500 with a rule taking 50 put it at 700, and all go on at 750.
        block.heights.fill(above);
    }
    Append(block, {0, 0, height, line});
    if (all_columns) block.heights.fill(block.height);
    return AddResult::Added;
}

PictureSize TextBlock_AddPicture(BoxShape& shape, TextBlock& block, const PictureLine& picture, Size most,
                                 bool tight, int column, int flags) {
    if (block.lines.size() >= TextBlockLines) return {AddResult::NoRoom, {}};
    PictureLine line = picture;
    // An attachment without a type is treated as missing, so `missing` decides what takes its
    // place.
    if (line.attachment && Attch_GetType(*line.file, line.attachment) == AttchNone) line.attachment = 0;
    if (!line.attachment && tight && line.missing == MissingPicture::Nothing) return {};

    // Only the size is used here; the line keeps its own `fit` for placing the picture.
    const Rect fitted = Obj_FitRect({0, 0, most.cx, most.cy}, NaturalSize(line),
                                    FitLeft | FitTop | (line.fit & FitNotLarger));
    const int height = tight ? fitted.height() : most.cy;
    if (!MakeRoom(shape, block.heights[column] + height, flags)) return {AddResult::NoRoom, {}};
    // Width is checked after height, so the box may already have grown down when this fails.
    if (fitted.width() > shape.columns[column]) {
        if (!(flags & GrowWidth)) return {AddResult::TooManyLines, {}};
        WidenColumn(shape, column, fitted.width());
    }
    Append(block, {column, fitted.width(), height, line});
    return {AddResult::Added, {fitted.width(), fitted.height()}};
}

Size TextBlock_MeasureItem(const RenderContext& context, const TextItem& item) {
    if (item.text.empty()) return {};
    DC32_SelectFont(context.measuring, item.font);
    return G32_GetTextExtentPoint(context.measuring, item.text);
}

AddResult TextBlock_AddTextToCells(const RenderContext& context, std::span<TextBlockCell> cells,
                                   const TextLayout& layout) {
    for (TextBlockCell& cell : cells) {
        // Replaces the caller's alignment, since TextBlock_DrawCells takes one for the row. The
        // first failure ends the loop, and cells before it keep their text.
        cell.item.alignment = TextAlignment::Left;
        const AddResult result = TextBlock_AddText(context, cell.shape, cell.block, cell.item, layout);
        if (result != AddResult::Added) return result;
    }
    return AddResult::Added;
}
