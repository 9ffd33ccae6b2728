/*
 * Turns the rows of an NsListContent into a measured and painted table with a tick box, stars and
 * three text columns. Measure has to run first: it derives the line height, the column edges and
 * the row heights, and the drawing methods and ActionAt read those fields. Texts serves both
 * measuring and drawing, so a wrapped row is painted with the same line breaks that gave it its
 * height. The marks are sized in tenths of a line, and ActionAt tests clicks against the edges
 * they are drawn at. The number of rows is taken at construction, so changed content needs a new
 * object.
 */
#include "namesearch/view/list_layout_view.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <numbers>

#include "boxes/box_formats.h"
#include "platform/base/resources/texts.h"
#include "storage/styles/view_type.h"
#include "viewkit/drawing/text_wrap.h"

namespace {

// These values also index edges_: column n runs from edges_[n] to edges_[n + 1], so there is one
// edge more than there are columns. Text n of a row belongs to column FirstText + n.
enum Column { DoneColumn, StarsColumn, FirstText, ColumnCount = FirstText + 3 };
enum ReportSlot {
    SlotLargeText = 2036,
    SlotColumnHeading = 2041,
    SlotExplanation = 2042,
    SlotSectionHeading = 2043
};

constexpr int kMostStars = 5;
constexpr ColorRef kGrey = Color_FromRGB(112, 112, 112), kRule = Color_FromRGB(208, 208, 208),
                   kGold = Color_FromRGB(232, 168, 24), kSelected = Color_FromRGB(206, 226, 250);

// The rows as texts, for the clipboard and for files.
class NsListTexts : public RptRows {
  public:
    // Counts the rows once and keeps a reference to the content, so this object must be replaced
    // when rows come or go.
    explicit NsListTexts(const NsListContent& content) : content_(content), count_(content.Count()) {}
    std::size_t Count() const override { return count_; }
    RowPeople People(std::size_t) const override { return {}; }
    std::u16string Cell(std::size_t number, int column) const override {
        const NsListRow row = content_.Row(number);
        // A row across the table has a single text, which goes into the first column and leaves
        // the others empty.
        if (row.across) return column == DoneColumn ? row.texts[0] : u"";
        if (column == DoneColumn) return row.done.value_or(false) ? u"X" : u"";
        // The stars become characters: three of them give "***".
        return column == StarsColumn ? std::u16string(row.stars, u'*') : row.texts[column - FirstText];
    }

  private:
    const NsListContent& content_;
    const std::size_t count_;
};

// Ten corners, 36 degrees apart and clockwise from the top, lie in turn on the full radius and on
// 0.42 of it, which gives five points.
void DrawStar(const RenderContext& context, Point centre, int radius) {
    std::array<Point, 10> corners;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const double angle = std::numbers::pi * static_cast<double>(i) / 5,
                     reach = i % 2 ? 0.42 * radius : radius;
        // The cosine is subtracted because y grows downwards; corner 0 is thus straight above the
        // centre.
        corners[i] = {centre.x + static_cast<int>(reach * std::sin(angle)),
                      centre.y - static_cast<int>(reach * std::cos(angle))};
    }
    G32_Polygon(context.drawing, corners);
}

void DrawRule(const RenderContext& context, int right, int y, ColorRef color) {
    Gfx_SelectPen(context, PS_SOLID, 0, color);
    G32_Polyline(context.drawing, std::array<Point, 2>{{{0, y}, {right, y}}});
}

// Also where there are no colours, and nothing would be filled.
void SelectSolid(const RenderContext& context, ColorRef color) {
    Gfx_SelectPen(context, PS_SOLID, 0, color);
    DC_SelectBrush(context.drawing, Brush(BLACK_BRUSH));
    if (context.use_color) Gfx_SelectBrush(context, color);
}

}  // namespace

NsListLayout::NsListLayout(const ViewState& view, const NsListContent& content,
                           const NsListSelection& selected)
    : RowLayout(std::make_unique<NsListTexts>(content), {}),
      view_(view),
      content_(content),
      selected_(selected) {
    // The heading texts have consecutive numbers in the order of Column, so a new column needs its
    // text in the same place.
    for (int column = 0; column < ColumnCount; ++column)
        columns_.push_back({.heading = String_Load(content.Columns().first_heading + column),
                            .look = Look(NsListRow::Plain)});
}

// The journal has one font for all its rows.
TextItem NsListLayout::Look(NsListRow::Look look) const {
    // Indexed by the look itself, so the order here must stay that of the enumeration
    // NsListRow::Look.
    constexpr int slots[] = {SlotSmallText, SlotSectionHeading, SlotExplanation, SlotLargeText};
    return Box_GetFormat(view_, view_.type == KinseekerReport ? slots[look] : int{SlotSmallText})
        .Item({}, TextAlignment::Left);
}

// ---- measuring ----

int NsListLayout::Measure(const RenderContext& context, Size page) {
    // The line height is read from the font selected here, and all sizes below depend on it, so
    // this comes first.
    Gfx_SelectMeasureFont(context, Look(NsListRow::Plain).font);
    line_ = TextWrap_LineHeight(context);
    padding_ = line_ / 4;
    most_height_ = page.cy * 2 / 3;

    TextItem heading =
        Box_GetFormat(view_, view_.type == KinseekerReport ? int{SlotColumnHeading} : int{SlotSmallText})
            .Item({});
    const auto heading_size = [&](int column) {
        heading.text = columns_[column].heading;
        return TextBlock_MeasureItem(context, heading);
    };
    heading_height_ = heading_size(DoneColumn).cy + 2 * padding_;
    // With a line of 100 and narrow headings, the stars begin at 200 and the texts at 200 + 400 +
    // 75 = 675. The 400 are five stars of 4/5 line each, the width DrawMarks gives them.
    edges_[StarsColumn] = std::max(heading_size(DoneColumn).cx, line_) + line_;
    edges_[FirstText] = edges_[StarsColumn] +
                        std::max(heading_size(StarsColumn).cx, kMostStars * line_ * 4 / 5) + line_ * 3 / 4;
    // The texts share at least twenty lines' width. On a narrow page the table can therefore
    // become wider than the page, which the return value reports.
    const int for_texts = std::max(page.cx - edges_[FirstText] - line_, 20 * line_);
    for (int column = FirstText; column < ColumnCount; ++column)
        edges_[column + 1] = edges_[column] + for_texts * content_.Columns().shares[column - FirstText] / 100;
    edges_.back() += line_;
    for (int column = 0; column < ColumnCount; ++column)
        columns_[column].width = edges_[column + 1] - edges_[column];

    const std::size_t count = rows().Count();
    // This height already suits the rows of one line, so the loop passes over them without
    // fetching or wrapping them.
    heights_.assign(count, line_ + 2 * padding_);
    gaps_.assign(count, 0);
    for (std::size_t n = 0; n < count; ++n) {
        RowLayout_Progress(n, count);
        if (content_.IsOneLine(n)) continue;
        const NsListRow row = content_.Row(n);
        // DrawRow moves selectable rows down by one padding, so they need it above and below; the
        // others need it only below.
        heights_[n] = Texts(context, row, 0, false) + (row.IsSelectable() ? 2 : 1) * padding_;
        if (row.look == NsListRow::Heading) gaps_[n] = line_;
    }
    return Width() > page.cx ? RptTooWide : 0;
}

// Each indent shifts the text by one line height, and a fold mark takes one more, the strip in
// which DrawMarks puts the triangle and ActionAt looks for it.
int NsListLayout::TextLeft(const NsListRow& row) const {
    return (row.across ? padding_ : edges_[FirstText]) +
           (row.indent + (row.fold != NsListRow::NoFold)) * line_;
}

// Wraps them -> their height.
int NsListLayout::Texts(const RenderContext& context, NsListRow row, int top, bool draw) const {
    TextItem item = Look(row.look);
    if (row.done.value_or(false)) item.color = kGrey;
    int height = line_;
    for (int n = 0; n < (row.across ? 1 : std::ssize(row.texts)); ++n) {
        const int right = row.across ? Width() - padding_ : edges_[FirstText + n + 1] - line_ / 2;
        // Practically without a lower limit, so that the wrapping alone decides the height.
        const Rect room{n == 0 ? TextLeft(row) : edges_[FirstText + n], top, right, INT_MAX / 2};
        const auto flow = [&](bool drawing) {
            item.text = row.texts[n];
            return TextBlock_LayoutWideText(context, item, room, drawing).bottom - top;
        };
        int needed = flow(false);
        if (needed > most_height_) {  // so many line breaks that no page would hold it
            // Dropping the returns first makes a return and line feed one space instead of two.
            std::erase(row.texts[n], u'\r');
            std::ranges::replace(row.texts[n], u'\n', u' ');
            needed = flow(false);
        }
        if (draw) flow(true);
        height = std::max(height, needed);
    }
    return height;
}

// ---- drawing ----

void NsListLayout::DrawHeadings(const RenderContext& context, int top) const {
    const BoxFormat& format =
        Box_GetFormat(view_, view_.type == KinseekerReport ? int{SlotColumnHeading} : int{SlotSmallText});
    // The padding matters for the first column, whose edge is 0; the other columns begin at their
    // own edge.
    for (int column = 0; column < ColumnCount; ++column)
        TextBlock_LayoutWideText(
            context, format.Item(columns_[column].heading, TextAlignment::Left),
            {std::max(edges_[column], padding_), top, edges_[column + 1], top + heading_height_}, true);
    DrawRule(context, Width(), top + heading_height_ - padding_, format.color);
}

void NsListLayout::DrawMarks(const RenderContext& context, const NsListRow& row, int top) const {
    // A line of 160 gives a unit of 16, so the box is 8 units or 128 wide.
    const int middle = top + line_ / 2, unit = line_ / 10;
    const bool done = row.done.value_or(false);
    const ColorRef ink = done ? kGrey : Look(NsListRow::Plain).color;
    // An empty done means that the row has no box at all, whereas false draws an empty box.
    if (row.done) {
        const int x = edges_[StarsColumn] / 2 - unit;
        Gfx_SelectPen(context, PS_SOLID, 0, ink);
        DC_SelectBrush(context.drawing, Brush(NULL_BRUSH));
        G32_Rectangle(context.drawing, {x - 4 * unit, middle - 4 * unit, x + 4 * unit, middle + 4 * unit});
        Gfx_SelectPen(context, PS_SOLID, unit, ink);
        const Point tick[] = {{x - 5 * unit / 2, middle},
                              {x - unit / 2, middle + 2 * unit},
                              {x + 5 * unit / 2, middle - 5 * unit / 2}};
        if (done) G32_Polyline(context.drawing, tick);
    }
    SelectSolid(context, done ? kGrey : kGold);
    // Star 0 has its centre 4 units into the column and star 1 at 12; with a radius of 4 units
    // they stand side by side without overlapping.
    for (int star = 0; star < row.stars; ++star)
        DrawStar(context, {edges_[StarsColumn] + (8 * star + 4) * unit, middle + unit / 2}, 4 * unit);
    if (row.fold == NsListRow::NoFold) return;
    // Either triangle stays between 9 and 3 units left of the text, inside the strip that ActionAt
    // takes as a click on it.
    const int x = TextLeft(row) - 6 * unit;
    const Point closed[] = {
        {x - unit, middle - 3 * unit}, {x + 2 * unit, middle}, {x - unit, middle + 3 * unit}};
    const Point open[] = {
        {x - 3 * unit, middle - unit}, {x + 3 * unit, middle - unit}, {x, middle + 2 * unit}};
    SelectSolid(context, kGrey);
    G32_Polygon(context.drawing, row.fold == NsListRow::Open ? open : closed);
}

void NsListLayout::DrawRow(const RenderContext& context, std::size_t number, const Rect& place, const Rect&,
                           int) const {
    const NsListRow row = content_.Row(number);
    // Filled before anything else, since it would cover the marks and texts. Printouts show no
    // selection.
    if (selected_ == number && context.kind == DeviceKind::Display) Gfx_FillRect(context, place, kSelected);
    if (row.done && row.indent == 0 && context.use_color) DrawRule(context, Width(), place.top, kRule);
    const int top = place.top + (row.IsSelectable() ? padding_ : 0);
    DrawMarks(context, row, top);
    if (!content_.IsOneLine(number)) {
        Texts(context, row, top, true);
        return;
    }
    // Rows of one line are cut off with an ellipsis instead of wrapped, which keeps them at the
    // height Measure gave them unseen.
    const TextItem item = Look(row.look);
    Gfx_SelectFont(context, item.font, row.done.value_or(false) ? kGrey : item.color);
    DC_SetBkMode(context.drawing, TRANSPARENT);
    for (int n = 0; n < std::ssize(row.texts); ++n) {
        const Rect room{n == 0 ? TextLeft(row) : edges_[FirstText + n], top,
                        edges_[FirstText + n + 1] - line_ / 2, place.bottom};
        DC_ExtTextOutClipWithEllipsis(context.drawing, room.left, top, ETO_CLIPPED, room, row.texts[n]);
    }
}

std::optional<NsListAction> NsListLayout::ActionAt(const NsListRow& row, int x) const {
    // The whole width of the first column counts as the box, not just the square drawn in it.
    if (row.done && x < edges_[StarsColumn]) return NsListAction::Done;
    if (row.fold != NsListRow::NoFold && x >= TextLeft(row) - line_ && x < TextLeft(row))
        return NsListAction::Open;
    return {};
}
