/*
 * Lays the lines of a box's people, or of a cell, out in a TextBlock, either to size the box or to
 * paint and hit-test it. Measuring runs a growing pass, preceded by one over the side columns when
 * the box fits itself and has any, and notes in the view's formats how many lines and how much
 * picture room were needed. Drawing a box that doesn't fit itself relies on those notes, so
 * measuring has to come first. Measuring, drawing and hit-testing share the block of
 * TextBlock_Get(), so each layout replaces the one before.
 */
#include "boxes/box_text.h"

#include <algorithm>
#include <utility>

#include "model/fields/fields.h"
#include "model/kin/family_links.h"
#include "pictures/store/object_draw.h"
#include "storage/styles/view_type.h"
#include "viewkit/drawing/text_wrap.h"

namespace {

constexpr int kShortestLevel = 16;
constexpr int kRuleSpace = 144;  // above and below a rule

// The pass also decides which way the shape may be enlarged: both ways for Columns, only down for
// Grow, not at all for Fixed.
enum class Pass {
    Columns,  // only the side columns, which widen to their content
    Grow,     // the box grows down, and shrinks to its widest line
    Fixed,    // the box keeps its size, and each line has the room that was recorded
};

struct PassOptions {
    Pass pass = Pass::Grow;
    bool recorded_counts = false;
    bool record = false;  // what the lines take is noted in their formats
    int highlight_line = -1;
};

// One pass over the lines of a box.
class BoxWriter {
  public:
    // With recorded counts, shorter texts are padded to the noted number, so that lines keep their
    // places from box to box, unless the view omits empty lines. The writer holds references, so
    // shape and block must outlive it.
    BoxWriter(const ViewState& view, const RenderContext& context, BoxShape& shape, TextBlock& block,
              const PassOptions& options)
        : view_(view),
          look_(Box_Look(view)),
          context_(context),
          shape_(shape),
          block_(block),
          options_(options),
          tight_(!options.recorded_counts || view.omit_empty_lines),
          growth_(options.pass == Pass::Fixed  ? 0
                  : options.pass == Pass::Grow ? GrowHeight
                                               : GrowHeight | GrowWidth) {}

    void Write(BoxPeople people) {
        TextBlock_Reset(block_);
        for (const BoxContent& content : people) {
            if (&content != people.data()) AddRule(look_.pen.color, true);
            for (int line = 1; line <= look_.line_count(); ++line) AddLine(line, content);
        }
    }

  private:
    void AddRule(ColorRef color, bool all_columns) {
        TextBlock_AddRule(shape_, block_, {kRuleSpace, 1, color}, kRuleSpace, all_columns, growth_);
    }

    // What is left out here takes no room at all, not even its recorded count: main lines in the
    // Columns pass, an ancestor number of 0, a picture in a Notched5 frame. Cells branch off
    // before any person's data is asked for.
    void AddLine(int line, const BoxContent& content) {
        BoxFormat& format = look_.lines[line];
        if (options_.pass == Pass::Columns && format.column == 0) return;
        if (format.code == RPT_STANDARDNUM && !content.ancestor_number) return;
        if (format.code == RPT_LINE) return AddRule(format.color, false);
        const bool picture = Box_IsPictureLine(format.code);
        if (picture && shape_.border == BoxBorder::Notched5) return;
        if (content.item && look_.cell_value)
            return AddCell(format, look_.cell_value(content.item, format.code));
        if (picture) return AddPictureLine(line, content);

        const FieldRow row{content.individual, content.family_suppressed ? 0 : content.marriage};
        // At least one round, so that a fact without entries still goes through the handling of
        // empty text. Three facts give occurrences 0, 1 and 2, all numbered; a single one goes
        // unnumbered.
        const int occurrences =
            format.all_occurrences ? std::max(Field_FactCount(*view_.owner->file, row, format.code), 1) : 1;
        for (int occurrence = 0; occurrence < occurrences; ++occurrence) {
            LinePart part{.occurrence = occurrence, .numbered = occurrences > 1};
            while (AddShortestNeeded(line, content, part)) ++part.sub_line;
        }
    }

    // Answers whether another sub-line follows.
    bool AddShortestNeeded(int line, const BoxContent& content, LinePart part) {
        // Asks for further forms until one fits, and remembers the last failure so that the same
        // words aren't laid out twice: if levels 0 and 1 give one long text and level 2 a short
        // one, only 0 and 2 reach AddText. `part` is a copy, so the level reached here doesn't
        // carry over to the next sub-line.
        std::u16string too_long;
        for (;; ++part.level) {
            LineValue value = Box_LineText(view_, line, content, part);
            // An empty text counts as last, so it isn't skipped for being equal to the still empty
            // `too_long`. The level limit ends the loop even if no form reports itself as last.
            const bool last = value.last_form || value.text.empty() || part.level >= kShortestLevel;
            if (!last && value.text == too_long) continue;
            if (AddText(look_.lines[line], part.sub_line, value.text, last) || last) return value.more;
            too_long = std::move(value.text);
        }
    }

    // False when it doesn't fit. `cut`: there is no shorter form, so as much as fits is taken.
    bool AddText(BoxFormat& format, int sub_line, std::u16string_view text, bool cut) {
        int& recorded = format.line_counts[std::min<std::size_t>(sub_line, format.line_counts.size() - 1)];
        // While measuring, a wrapping line may take up to TextBlockLines; otherwise the noted
        // number holds, which starts at 1. Only the last form marks an overflow, since a longer
        // one that fails is just tried shorter.
        TextLayout layout{.lines = options_.recorded_counts || !format.wrap ? recorded : int{TextBlockLines},
                          .flags = growth_ | (cut ? MarkOverflow : 0) | (tight_ ? TextOnce : 0),
                          .column = format.column};
        // A view that keeps empty lines needs an empty value to take up one line when measured, so
        // the flag that limits a text to its own content is cleared.
        if (text.empty() && tight_ && !view_.omit_empty_lines) {
            layout.lines = 1;
            layout.flags &= ~TextOnce;
        }
        const std::size_t before = block_.lines.size();
        // The flag is set aside so that it speaks for this text alone; the earlier loss is put
        // back below. Otherwise one cut text would give later ones an ellipsis too.
        const bool cut_before = std::exchange(block_.overflow, false);
        const bool added =
            TextBlock_AddText(context_, shape_, block_, format.Item(text), layout) == AddResult::Added;
        // If no line was added, the last one belongs to an earlier text and must stay whole.
        if (block_.overflow && block_.lines.size() > before) EndInEllipsis(block_.lines.back());
        // Padding that finds no room is no loss.
        block_.overflow = cut_before || (!text.empty() && (block_.overflow || (cut && !added)));
        if (added && options_.record && !options_.recorded_counts)
            recorded = std::max(recorded, static_cast<int>(block_.lines.size() - before));
        return added;
    }

    // `std::get` throws for anything but a TextLine, so this is only for a line that AddText has
    // just placed. The font is selected first because the cut depends on measured width, and the
    // width is taken anew because the text has changed.
    void EndInEllipsis(BlockLine& line) const {
        auto& text = std::get<TextLine>(line.what);
        if (text.text.empty()) return;
        const int room = shape_.columns[line.column];
        Gfx_SelectMeasureFont(context_, text.font);
        text.text = TextWrap_EndInEllipsis(context_, text.text, room);
        line.width = std::min(TextBlock_MeasureItem(context_, {text.text, text.font}).cx, room);
    }

    void AddPictureLine(int line, const BoxContent& content) {
        BoxFormat& format = look_.lines[line];
        const RecordNo attachment = Box_GetPicture(view_, line, content);
        AddPicture(format, attachment);
        int sub_line = 0;
        for (const std::u16string& text : Box_PictureTexts(view_, line, attachment))
            if (options_.pass == Pass::Columns)
                MakeRoomBelowPicture(format, text);
            else
                AddText(format, ++sub_line, text, true);
    }

    // Captions wrap: a long one takes no more from the names beside it than a picture may.
    void MakeRoomBelowPicture(const BoxFormat& format, std::u16string_view text) {
        // With a picture height of 300, a caption 500 wide asks for 300 and one 200 wide for 200.
        // The column never narrows.
        const int wanted = TextBlock_MeasureItem(context_, format.Item(text)).cx;
        int& column = shape_.columns[format.column];
        column = std::max(column, std::min(wanted, format.picture.height));
    }

    // The pictures of cells get what the texts leave, so they take no room while those are measured.
    void AddCell(BoxFormat& format, const CellValue& value) {
        if (!Box_IsPictureLine(format.code))
            AddText(format, 0, value.text, true);
        else if (options_.pass == Pass::Fixed)
            AddPicture(format, value.attachment);
    }

    // A picture doesn't touch what stands above it.
    int GapAbove(const BoxFormat& format) const {
        return block_.heights[format.column] > 0 ? ViewInch / 32 : 0;
    }
    void AddGap(const BoxFormat& format) {
        const int gap = GapAbove(format);
        if (!gap) return;
        // This line goes straight into the block, so both heights have to be brought up to date by
        // hand.
        block_.lines.push_back({format.column, 0, gap, TextLine{}});
        block_.heights[format.column] += gap;
        block_.height = std::max(block_.height, block_.heights[format.column]);
    }

    void AddPicture(BoxFormat& format, RecordNo attachment) {
        Size& measured = format.picture.measured;
        Size room = options_.recorded_counts ? measured : Size{format.picture.height, format.picture.height};
        if (options_.pass != Pass::Columns) room.cx = std::min(room.cx, shape_.columns[format.column]);
        // The gap is taken off before it is added: of a text height of 1000 with 700 used and a
        // gap of 40, the picture gets at most 260.
        if (options_.pass == Pass::Fixed)
            room.cy =
                std::min(room.cy, shape_.text_height - block_.heights[format.column] - GapAbove(format));
        if (room.cx <= 0 || room.cy <= 0) return;
        const MissingPicture missing = Box_MissingPicture(format.picture);
        // No gap is added when nothing will stand below it: no attachment, no sign for a missing
        // picture and no recorded room to keep.
        if (attachment || !tight_ || missing != MissingPicture::Nothing) AddGap(format);

        int fit = look_.enlarge_pictures ? 0 : FitNotLarger;
        if (format.alignment == TextAlignment::Left) fit |= FitLeft;
        if (format.alignment == TextAlignment::Right) fit |= FitRight;
        if (std::ssize(block_.lines) + 1 == options_.highlight_line) fit |= ObjSelected;
        const PictureLine picture{view_.owner->file.get(), attachment, fit, missing};
        const Size size =
            TextBlock_AddPicture(shape_, block_, picture, room, tight_, format.column, growth_).size;
        // Width and height are kept apart, so pictures of 300 by 200 and 100 by 400 leave room for
        // 300 by 400.
        if (options_.record) measured = {std::max(measured.cx, size.cx), std::max(measured.cy, size.cy)};
    }

    const ViewState& view_;
    ChartLook& look_;
    const RenderContext& context_;
    BoxShape& shape_;
    TextBlock& block_;
    const PassOptions options_;
    const bool tight_;  // a line takes only what its own content needs
    const int growth_;  // TextFlags
};

// The bare frame at the view's box width.
void BeginBox(const ViewState& view, BoxShape& shape, const std::optional<BoxColumns>& columns) {
    shape = BoxShape_Sized(shape, {Box_Look(view).box_width, 0});
    // The segments of a fan have little room to spare above and below.
    if (view.type == AncestorFan || view.type == DescendantFan || view.type == HourglassFan)
        shape.height /= 4;
    if (columns) BoxShape_SetColumns(shape, *columns);
}

// Works on a copy of the shape whose columns start at 0 and widen to their content; only the two
// side widths come back.
void MeasureColumns(const ViewState& view, const RenderContext& context, BoxShape shape, TextBlock& block,
                    BoxPeople people, BoxColumns& widths) {
    BeginBox(view, shape, BoxColumns{});
    BoxWriter(view, context, shape, block, {.pass = Pass::Columns}).Write(people);
    for (const int side : {1, 2}) widths[side] = std::max(widths[side], shape.columns[side]);
}

void Grow(const ViewState& view, const RenderContext& context, BoxShape& shape, TextBlock& block,
          BoxPeople people, const BoxLayout& layout, bool record) {
    // A box that fits itself ignores the given columns and, further down, the recorded counts,
    // since both may come from other boxes.
    std::optional<BoxColumns> columns = layout.fit ? std::nullopt : layout.columns;
    if (layout.fit && Box_HasColumns(view)) {
        BoxColumns widths{};
        MeasureColumns(view, context, shape, block, people, widths);
        columns = Box_ShrinkToWidth(view, shape, widths);
    }
    if (layout.fit && record)
        for (BoxFormat& line : Box_Look(view).lines) line.picture.measured = {};
    BeginBox(view, shape, columns);
    const PassOptions options{Pass::Grow, layout.recorded_counts && !layout.fit, record,
                              layout.highlight_line};
    BoxWriter(view, context, shape, block, options).Write(people);
    if (!people.empty() && !people.front().item) BoxShape_ShrinkToText(shape, block);
}

// The main column takes what the side columns leave of the box.
void SpreadColumns(BoxShape& shape, BoxColumns columns) {
    // With a text width of 3000, a left column of 800 and no right one, the main column gets 2200
    // less one ColumnGap; an empty side costs no gap. If the sides take too much, it gets 0, not a
    // negative width.
    columns[0] = shape.text_width;
    for (const int side : {1, 2})
        if (columns[side] > 0) columns[0] -= columns[side] + ColumnGap;
    shape.columns = {std::max(columns[0], 0), columns[1], columns[2]};
}

bool LayOut(const ViewState& view, const RenderContext& context, BoxShape& shape, TextBlock& block,
            BoxPeople people, const BoxLayout& layout) {
    // Blank boxes swap each person for an empty content, which keeps the number of people and the
    // rules between them. `nobody` lives at function level because `people` only points into it.
    const std::vector<BoxContent> nobody(view.blank_boxes ? people.size() : 0);
    if (view.blank_boxes) people = nobody;
    if (layout.fit) {
        // Grows a copy to fill the block and find the columns; the caller's shape keeps its outer
        // size. Recording is off, so drawing doesn't alter the notes.
        BoxShape own = shape;
        Grow(view, context, own, block, people, layout, false);
        SpreadColumns(shape, own.columns);
    } else {
        if (layout.columns) SpreadColumns(shape, *layout.columns);
        BoxWriter(view, context, shape, block, {Pass::Fixed, true, false, layout.highlight_line})
            .Write(people);
    }
    return !block.overflow;
}

// Asked by both drawing and hit-testing, so that a picture is found where it was painted.
bool IsCentred(const ViewState& view) { return view.omit_empty_lines && view.center_short_texts; }

}  // namespace

bool Box_DrawPeopleText(const ViewState& view, const RenderContext& context, BoxShape shape, Point corner,
                        BoxPeople people, const BoxLayout& layout) {
    TextBlock& block = TextBlock_Get();
    const bool fitted = LayOut(view, context, shape, block, people, layout);
    TextBlock_Draw(context, block, shape, corner, IsCentred(view));
    return fitted;
}

// `shape` comes back at its grown size, and the notes for later drawing are written on the way.
bool Box_MeasurePeople(const ViewState& view, const RenderContext& context, BoxShape& shape, BoxPeople people,
                       const BoxLayout& layout) {
    Grow(view, context, shape, TextBlock_Get(), people, layout, true);
    return !TextBlock_Get().overflow;
}

bool Box_DrawPeople(const ViewState& view, const RenderContext& context, const BoxShape& shape, Point corner,
                    BoxPeople people, const BoxLayout& layout) {
    // The border paints the fill too, so it has to go before the text.
    BoxBorder_Draw(context, shape, corner);
    return Box_DrawPeopleText(view, context, shape, corner, people, layout);
}

std::optional<PictureHit> Box_HitPeople(const ViewState& view, const RenderContext& context,
                                        const BoxShape& shape, Point corner, BoxPeople people,
                                        const BoxLayout& layout, Point point) {
    // Nothing is remembered from painting: the layout is done again, so shape, people and layout
    // must be those that were drawn.
    BoxShape drawn = shape;
    LayOut(view, context, drawn, TextBlock_Get(), people, layout);
    return TextBlock_HitTest(TextBlock_Get(), drawn, corner, point, IsCentred(view));
}

// Where `one` is among the children, the caller's own content takes that place; if it isn't, it is
// not added. The others get their preferred marriage.
std::vector<BoxContent> Box_Siblings(const FamilyFile& file, RecordNo family, const BoxContent& one) {
    std::vector<BoxContent> people;
    for (const RecordNo child : Rec_GetChildren(file, family))
        people.push_back(child == one.individual ? one : BoxContent{child, Rec_GetPrefMarriage(file, child)});
    return people;
}

bool Box_MeasureIndividual(const ViewState& view, const RenderContext& context, BoxShape& shape,
                           const BoxContent& content, const BoxLayout& layout) {
    return Box_MeasurePeople(view, context, shape, {&content, 1}, layout);
}

bool Box_DrawIndividual(const ViewState& view, const RenderContext& context, const BoxShape& shape,
                        Point corner, const BoxContent& content, const BoxLayout& layout) {
    return Box_DrawPeople(view, context, shape, corner, {&content, 1}, layout);
}

bool Box_DrawIndividualText(const ViewState& view, const RenderContext& context, const BoxShape& shape,
                            Point corner, const BoxContent& content, const BoxLayout& layout) {
    return Box_DrawPeopleText(view, context, shape, corner, {&content, 1}, layout);
}

// Lays out without painting, into the caller's own block, and may rewrite the columns of the
// caller's shape.
bool Box_LayoutIndividual(const ViewState& view, const RenderContext& context, BoxShape& shape,
                          TextBlock& block, const BoxContent& content, const BoxLayout& layout) {
    return LayOut(view, context, shape, block, {&content, 1}, layout);
}

std::optional<PictureHit> Box_HitIndividual(const ViewState& view, const RenderContext& context,
                                            const BoxShape& shape, Point corner, const BoxContent& content,
                                            const BoxLayout& layout, Point point) {
    return Box_HitPeople(view, context, shape, corner, {&content, 1}, layout, point);
}
