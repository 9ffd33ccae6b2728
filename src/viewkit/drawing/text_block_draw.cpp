// Drawing blocks and finding what lies under a point: both walk over the same places.

#include <algorithm>

#include "platform/base/text/direction.h"
#include "platform/ui/drawing/bitmap.h"
#include "storage/objects/attachment.h"
#include "viewkit/drawing/text_block.h"
#include "viewkit/drawing/text_wrap.h"
#include "viewkit/view/view_services.h"

namespace {

// Tests whether `across` is there, not what it holds, so a rule at offset 0 counts too. Rules
// within one column, texts and pictures give null.
const RuleLine* RuleAcross(const BlockLine& line) {
    const auto* rule = std::get_if<RuleLine>(&line.what);
    return rule && rule->across ? rule : nullptr;
}

// What a column leaves free above its lines, from line `first` to the next rule across all columns, when it
// is centred.
int SpareAbove(const TextBlock& block, const BoxShape& shape, int column, std::size_t first) {
    // `across` counts from the top of the text area. When `first` isn't 0, the line before it must
    // be a rule across all columns, because RuleAcross gives null for anything else.
    const int top =
        first > 0 ? *RuleAcross(block.lines[first - 1])->across + block.lines[first - 1].height : 0;
    int used = 0;
    for (std::size_t i = first; i < block.lines.size(); ++i) {
        // The next rule ends the section. If the section starts at 20, the rule is at 120 and the
        // column uses 60, the result is (120 - 20 - 60) / 2 = 20. An overfull column gets 0 and so
        // never moves up.
        if (const RuleLine* next = RuleAcross(block.lines[i]))
            return std::max(*next->across - top - used, 0) / 2;
        if (block.lines[i].column == column) used += block.lines[i].height;
    }
    return std::max(shape.text_height - top - used, 0) / 2;
}

// Calls visit(line, its place in the column, column) from left to right and down each column.
template <typename Visit>
void WalkLines(const TextBlock& block, const BoxShape& shape, Point corner, bool center, Visit visit) {
    // A side column with any width turns centring on for all columns, whatever the caller asked
    // for.
    center = center || shape.columns[1] != 0 || shape.columns[2] != 0;
    const int left = corner.x + shape.text_left, top = corner.y + shape.text_top;
    int x = left;
    // Each column's walk meets the rules across, but only the first column that isn't skipped
    // visits them. The others just move their y past them.
    bool rules_done = false;
    for (const int column : {1, 0, 2}) {
        const int width = shape.columns[column];
        if (width == 0 || block.heights[column] == 0) continue;
        int y = top + (center ? SpareAbove(block, shape, column, 0) : 0);
        for (std::size_t i = 0; i < block.lines.size(); ++i) {
            const BlockLine& line = block.lines[i];
            if (const RuleLine* rule = RuleAcross(line)) {
                // The rule's offset decides, wherever the column's own lines ended, so all columns
                // go on from the same height below it.
                y = top + *rule->across;
                if (!rules_done) visit(line, Rect{left, y, left + shape.text_width, y + line.height}, column);
                y += line.height + (center ? SpareAbove(block, shape, column, i + 1) : 0);
            } else if (line.column == column) {
                visit(line, Rect{x, y, x + width, y + line.height}, column);
                y += line.height;
            }
        }
        rules_done = true;
        x += width + ColumnGap;
    }
}

void DrawTextLine(const RenderContext& context, const TextLine& line, int width, Rect place,
                  const Rect* clip) {
    if (line.text.empty()) return;
    place.left += line.indent;
    Gfx_SelectFont(context, line.font, line.color);
    // A line that is too wide shows its beginning.
    const TextAlignment alignment = width > place.width() ? TextAlignment::Left : line.alignment;
    const int align = alignment == TextAlignment::Centered ? TA_CENTER
                      : alignment == TextAlignment::Right  ? TA_RIGHT
                                                           : TA_LEFT;
    // x is the middle, right or left edge of the text, to match `align`. In a place from 100 to
    // 200, a centred text 60 wide gets x = 150 and covers 120 to 180.
    const int x = alignment == TextAlignment::Centered ? place.left + place.width() / 2
                  : alignment == TextAlignment::Right  ? place.right
                                                       : place.left;
    DC_SetTextAlign(context.drawing, align);
    DC_ExtTextOut(context.drawing, x, place.top, clip ? ETO_CLIPPED : 0, clip, line.text);
}

void DrawRule(const RenderContext& context, const RuleLine& rule, const Rect& place) {
    Gfx_SelectPen(context, PS_SOLID, rule.thickness, rule.color);
    // A pen covers both sides of its path, so half the thickness is added. With 4 above and a
    // thickness of 3, y is 5 below the top and rows 4 to 6 are covered.
    const int y = place.top + rule.space_above + rule.thickness / 2;
    G32_MoveToEx(context.drawing, place.left, y);
    G32_LineTo(context.drawing, place.right, y);
}

// Drawing and hit testing both take a picture's room from here, so they agree. In a place from 0
// to 200, a picture 80 wide begins at 0 with FitLeft, at 120 with FitRight and otherwise at 60. A
// wider picture gets just the place.
Rect PictureRoom(const PictureLine& line, int width, Rect place) {
    const int spare = std::max(place.width() - width, 0);
    place.left += line.fit & FitLeft ? 0 : line.fit & FitRight ? spare : spare / 2;
    place.right = place.left + std::min(width, place.width());
    return place;
}

void DrawPicture(const RenderContext& context, const PictureLine& line, const Rect& room) {
    if (line.attachment) {
        View_Services().draw_object(context, *line.file, line.attachment, room, line.fit);
    } else if (line.missing == MissingPicture::Frame) {
        Gfx_SelectPen(context, PS_INSIDEFRAME, 1, 0);
        Gfx_SelectBrush(context, NO_COLOR);
        G32_Rectangle(context.drawing, room);
    } else if (line.missing == MissingPicture::Symbol) {
        const BitmapRef symbol = Bitmap_Load("BmpEmptyObj3");
        Bitmap_Paint(context.drawing, Obj_FitRect(room, Bitmap_Size(*symbol), 0), *symbol);
    }
}

}  // namespace

void TextBlock_Draw(const RenderContext& context, const TextBlock& block, const BoxShape& shape, Point corner,
                    bool center, bool clip) {
    const int frame = shape.lines[0].width;
    // The box without its frame. Only texts are clipped to it, when the caller asks for that or
    // the block overflows.
    const Rect inside =
        Rect{corner.x, corner.y, corner.x + shape.width, corner.y + shape.height}.grown(-frame, -frame);
    WalkLines(block, shape, corner, center, [&](const BlockLine& line, const Rect& place, int column) {
        if (const auto* text = std::get_if<TextLine>(&line.what)) {
            Rect limits = inside;
            // The main column's text must not run into the pictures beside it.
            if (column == 0 && shape.columns[2] > 0) limits.right = place.right;
            DrawTextLine(context, *text, line.width, place, clip || block.overflow ? &limits : nullptr);
        } else if (const auto* rule = std::get_if<RuleLine>(&line.what)) {
            DrawRule(context, *rule, place);
        } else {
            const auto& picture = std::get<PictureLine>(line.what);
            DrawPicture(context, picture, PictureRoom(picture, line.width, place));
        }
    });
}

// The corner and `center` must be those given to TextBlock_Draw, or the places won't match what
// was drawn.
std::optional<PictureHit> TextBlock_HitTest(const TextBlock& block, const BoxShape& shape, Point corner,
                                            Point point, bool center) {
    std::optional<PictureHit> hit;
    WalkLines(block, shape, corner, center, [&](const BlockLine& line, const Rect& place, int) {
        const auto* picture = std::get_if<PictureLine>(&line.what);
        if (!picture || !picture->attachment || !place.contains(point)) return;
        const FamilyFile& file = *picture->file;
        const Rect room = PictureRoom(*picture, line.width, place);
        // The picture may fill only part of its room, so the point is tested again against the
        // fitted rectangle.
        const Rect rect =
            Obj_FitRect(room, View_Services().object_size(file, picture->attachment), picture->fit);
        if (!rect.contains(point)) return;
        if (!Attch_GetIndOwner(file, picture->attachment) && !Attch_GetMrgOwner(file, picture->attachment))
            return;
        // Line numbers count from 1. The subtraction relies on WalkLines passing references into
        // block.lines; a copy would have another address.
        hit = {&file, picture->attachment, static_cast<int>(&line - block.lines.data()) + 1, rect};
    });
    return hit;
}

void TextBlock_DrawCells(const RenderContext& context, std::span<TextBlockCell> cells, TextAlignment row,
                         Point corner, bool center, bool clip) {
    if (cells.empty()) return;
    struct Measure {
        int width;
        int ascent;
    };
    std::vector<Measure> measures;
    // The first cell's shape stands for the whole row. With a main column of 300 and texts of 50,
    // 70 and 60, `spare` ends at 120: a centred row starts 60 further in, a right-aligned one 120.
    // All cells are measured before the first is drawn, because `spare` and `ascent` depend on
    // every one.
    int spare = cells.front().shape.columns[0], ascent = 0;
    for (const TextBlockCell& cell : cells) {
        DC32_SelectFont(context.measuring, cell.item.font);
        measures.push_back({G32_GetTextExtentPoint(context.measuring, cell.item.text).cx,
                            DC_GetTextMetrics(context.measuring).ascent});
        spare -= measures.back().width;
        ascent = std::max(ascent, measures.back().ascent);
    }
    int x = corner.x + cells.front().shape.text_left;
    if (row != TextAlignment::Left) x += row == TextAlignment::Centered ? spare / 2 : spare;
    for (std::size_t i = 0; i < cells.size(); ++i) {
        TextBlockCell& cell = cells[i];
        const int down = center ? 0 : ascent - measures[i].ascent;  // fonts of all sizes stand on one line
        // TextBlock_Draw adds text_left again, which puts the text at x itself.
        TextBlock_Draw(context, cell.block, cell.shape, {x - cell.shape.text_left, corner.y + down}, center,
                       clip);
        cell.left = x;
        cell.right = x += measures[i].width;
    }
}

// Lays out only lines whose full height fits into `rect`. The result is the same with or without
// `draw`: `taken` is where the remaining text starts, `bottom` where the next line would go.
TextFlow TextBlock_LayoutWideText(const RenderContext& context, const TextItem& item, const Rect& rect,
                                  bool draw) {
    DC32_SelectFont(context.measuring, item.font);
    const int height = TextWrap_LineHeight(context, item.text);
    const BreakRule breaks;
    std::u16string all(item.text);
    // One character replaces one, so positions in `all` are also positions in item.text.
    std::ranges::replace(all, u'\t', u' ');
    TextFlow flow{0, rect.top};
    while (flow.taken < all.size() && flow.bottom + height <= rect.bottom) {
        const std::u16string_view rest = std::u16string_view(all).substr(flow.taken);
        const Paragraph paragraph = TextWrap_Paragraph(rest);
        WrappedLine line{paragraph.text.size(), paragraph.text.size(),
                         TextWrap_Width(context, paragraph.text, rect.width())};
        if (line.width > rect.width())
            line = TextWrap_Line(context, paragraph.text, rect.width(), rect.width(), breaks);
        // An empty paragraph has length 0 too, but makes a blank line and still advances by its
        // line end.
        if (line.length == 0 && !paragraph.text.empty()) break;  // narrower than a letter
        if (draw) {
            const TextLine text{Text_LineOf(all, rest.substr(0, line.length)), item.font, item.color,
                                item.alignment, 0};
            DrawTextLine(context, text, line.width,
                         {rect.left, flow.bottom, rect.right, flow.bottom + height}, &rect);
        }
        flow.bottom += height;
        flow.taken += line.taken;
        // In "one two\r\nthree", a line that takes all 7 characters of its paragraph also skips
        // the 2 of the line end, and the next starts at 9. After a break within a paragraph,
        // blanks are skipped instead; if nothing else is left, npos becomes the text's end.
        if (line.taken == paragraph.text.size())
            flow.taken += paragraph.end;
        else
            flow.taken = std::min(all.find_first_not_of(u' ', flow.taken), all.size());
    }
    return flow;
}
