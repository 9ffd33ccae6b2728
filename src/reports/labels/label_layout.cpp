/*
 * Places labels on the grid of a sheet of label stock and draws the text of each as a person's
 * box. LabelStock_OnPage first brings the stock into the coordinates of the page; a LabelLayout
 * keeps that result and its labels unchanged. Places depend only on a running number, which serves
 * both the labels in use and the outlines of unused ones. Measuring, drawing and finding pictures
 * share the same content and the same room within the insets.
 */
#include "reports/labels/label_layout.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "boxes/box_border.h"
#include "boxes/box_text.h"
#include "model/kin/family_links.h"
#include "reports/columns/item_cells.h"

namespace {

void Turn(Size& size) { std::swap(size.cx, size.cy); }

// The insets at both ends of one direction of a label.
void KeepPrintable(int& near, int& far, int label, int space_near, int space_far, int rim_near, int rim_far) {
    // An inset needs to cover only the part of the rim that reaches into the label: with a rim of
    // 30 and 10 of space before the label, it becomes at least 20. The lower bound is capped at
    // the label's size because std::clamp must not get a lower bound above the upper one.
    near = std::clamp(rim_near - space_near, std::min(near, label), label);
    // The far inset gives way when both don't fit: for a label of 100 with near 70 and far 50 it
    // becomes 30. So the room for text can shrink to nothing but never turns negative.
    far = std::min(std::max(far, rim_far - space_far), label - near);
}

// For files and the clipboard, each line of the labels is a column.
ReportTable TextsOf(const ViewState& view, const std::vector<LabelRow>& labels) {
    std::vector<RowPeople> rows;
    for (const LabelRow& label : labels) rows.push_back({label.individual, label.marriage});
    ItemCells cells({*view.owner->file, view.style});
    cells.AddSecondAddressLine();
    return ItemCells_Table(cells, std::move(rows));
}

// Without the blank rows at its end: nobody misses those that a label has no room for.
int WrittenHeight(const TextBlock& block) {
    std::array<int, 3> heights{}, written{};  // of the columns
    for (const BlockLine& line : block.lines) {
        heights[line.column] += line.height;
        const auto* text = std::get_if<TextLine>(&line.what);
        // A blank line adds to its column's height, but counts only once something follows it.
        // Four lines of 10, the second and fourth blank, give 30. Whatever isn't a text line
        // counts as written. Columns must be 0 to 2.
        if (!text || !text->text.empty()) written[line.column] = heights[line.column];
    }
    return std::ranges::max(written);
}

}  // namespace

LabelStock LabelStock_OnPage(const LabelStock& measures, bool landscape, const PageMetrics& page) {
    LabelStock stock = LabelStock_ToUnits(measures);
    Edges& insets = stock.insets;
    // All x and y values change places, so 3 across and 7 down become 7 across and 3 down. This
    // must precede the sums below, which use the turned measures.
    if (landscape) {
        for (Size* size : {&stock.page, &stock.label, &stock.pitch, &stock.corner}) Turn(*size);
        std::swap(stock.across, stock.down);
        std::swap(stock.first.x, stock.first.y);
        insets = {insets.top, insets.left, insets.bottom, insets.right};
    }
    const Edges& rim = page.unprintable;
    // What the paper has left beyond the last column and the last row. A page of 2100 with first.x
    // 70, three labels of 640 and a pitch of 660 leaves 2100 - 70 - 1320 - 640 = 70.
    const int right = stock.page.cx - stock.first.x - (stock.across - 1) * stock.pitch.cx - stock.label.cx,
              below = stock.page.cy - stock.first.y - (stock.down - 1) * stock.pitch.cy - stock.label.cy;
    // All labels share one set of insets, so what the outer ones need applies to the inner ones
    // too.
    KeepPrintable(insets.left, insets.right, stock.label.cx, stock.first.x, right, rim.left, rim.right);
    KeepPrintable(insets.top, insets.bottom, stock.label.cy, stock.first.y, below, rim.top, rim.bottom);
    // Has to come last: the insets compare distances from the paper's edge, while from here on the
    // first label is counted from the margins.
    stock.first = {stock.first.x - page.margins.left, stock.first.y - page.margins.top};
    return stock;
}

LabelLayout::LabelLayout(ViewState& view, std::vector<LabelRow> labels, const LabelStock& stock)
    : RowLayout(nullptr, {}),
      view_(view),
      labels_(std::move(labels)),
      stock_(stock),
      mode_(LabelRows_Mode(*view.owner->file, view.style)) {
    // Uses labels_, since the parameter has been moved from by now.
    ReportTable texts = TextsOf(view, labels_);
    rows_ = std::move(texts.rows);
    for (std::u16string& heading : texts.headings)
        columns_.push_back({std::move(heading), Box_GetFormat(view, 1).Item({})});
}

// Numbers run along each row: with 3 across, number 4 is in the second column of the second row.
// The integer division has to come before the multiplication by the pitch. Having no place for a
// number means that the page is full.
std::optional<Rect> LabelLayout::PlaceNumber(std::size_t number) const {
    const auto n = static_cast<int>(number);
    if (n >= stock_.across * stock_.down) return {};
    return Rect{0, 0, stock_.label.cx, stock_.label.cy}.moved(
        stock_.first.x + n % stock_.across * stock_.pitch.cx,
        stock_.first.y + n / stock_.across * stock_.pitch.cy);
}

std::optional<Rect> LabelLayout::Place(std::size_t, std::span<const Rect> placed, const Rect&) const {
    return PlaceNumber(placed.size());
}

Rect LabelLayout::TextPlace(const Rect& label) const {
    const Edges& insets = stock_.insets;
    return {label.left + insets.left, label.top + insets.top, label.right - insets.right,
            label.bottom - insets.bottom};
}

BoxShape LabelLayout::TextShape(const Rect& label) const {
    const Rect place = TextPlace(label);
    return BoxShape_Sized(Box_InitPersonShape(view_), {place.width(), place.height()});
}

BoxContent LabelLayout::ContentOf(std::size_t row) const {
    const LabelRow& label = labels_[row];
    // A label with a marriage follows mode_. One without is named as an individual, though the
    // person's preferred marriage is passed along.
    if (label.marriage)
        return {.individual = label.individual, .marriage = label.marriage, .label_kind = mode_};
    return {.individual = label.individual,
            .marriage = Rec_GetPrefMarriage(*view_.owner->file, label.individual),
            .label_kind = NameOfIndividual};
}

// All labels have one size: measuring only tells whether some text doesn't fit.
int LabelLayout::Measure(const RenderContext& context, Size) {
    const Rect room = TextPlace({0, 0, stock_.label.cx, stock_.label.cy});
    Box_Look(view_).box_width = room.width();
    const BoxShape bare = Box_InitPersonShape(view_);
    for (std::size_t row = 0; row < labels_.size(); ++row) {
        RowLayout_Progress(row, labels_.size());
        // Each label starts from the bare shape, so that nothing measured for one carries over to
        // the next.
        BoxShape shape = bare;
        const bool fits = Box_MeasureIndividual(view_, context, shape, ContentOf(row), {.fit = true});
        const TextBlock& text = TextBlock_Get();
        // Only the blank end of the text is forgiven: a shape of 120 around a text of 100, of
        // which 80 is written, needs 100. One label that doesn't fit settles the answer, so the
        // rest aren't measured.
        if (!fits || shape.height - text.height + WrittenHeight(text) > room.height()) return RptTextCut;
    }
    return 0;
}

void LabelLayout::DrawOutline(const RenderContext& context, const Rect& label, bool dotted) const {
    if (context.kind != DeviceKind::Display) return;
    constexpr int steps = 12;  // of each corner
    const Size radius{stock_.corner.cx / 2, stock_.corner.cy / 2};
    const Rect centres = label.grown(-radius.cx - 1, -radius.cy - 1);
    // In the order of the angles below. As y grows downwards, 0 to 90 degrees is the bottom right
    // corner; corner 1 at step 6 is 135 degrees, at the bottom left.
    const Point corners[] = {{centres.right, centres.bottom},
                             {centres.left, centres.bottom},
                             {centres.left, centres.top},
                             {centres.right, centres.top}};
    std::vector<Point> outline;
    for (int corner = 0; corner < 4; ++corner)
        for (int step = 0; step <= steps; ++step) {
            const double angle = (corner + double(step) / steps) * std::numbers::pi / 2;
            outline.push_back({corners[corner].x + static_cast<int>(radius.cx * std::cos(angle)),
                               corners[corner].y + static_cast<int>(radius.cy * std::sin(angle))});
        }
    Gfx_SelectPen(context, dotted ? PS_DOT : PS_SOLID, 0, 0);
    // The outline is drawn after the text, which a filled polygon would cover.
    DC_SelectBrush(context.drawing, Brush(NULL_BRUSH));
    G32_Polygon(context.drawing, outline);
}

void LabelLayout::DrawRow(const RenderContext& context, std::size_t row, const Rect& place, const Rect&,
                          int selected_line) const {
    const Rect text = TextPlace(place);
    {
        // What doesn't fit is cut: it would stand on the next label.
        const SavedDevice saved(context.drawing);
        DC_IntersectClipRect(context.drawing, place);
        Box_DrawIndividual(view_, context, TextShape(place), {text.left, text.top}, ContentOf(row),
                           {.fit = true, .highlight_line = selected_line});
    }
    DrawOutline(context, place, labels_[row].borrowed && Box_ShowsAddress(view_));
}

std::optional<PictureHit> LabelLayout::HitPicture(const RenderContext& context, std::size_t row,
                                                  const Rect& place, Point point) const {
    const Rect text = TextPlace(place);
    // Shape, corner, content and fit must stay the same as in DrawRow, or pictures would be found
    // beside where they are drawn.
    return Box_HitIndividual(view_, context, TextShape(place), {text.left, text.top}, ContentOf(row),
                             {.fit = true}, point);
}

// The count of used labels is also the number of the first free place: with 21 places and 19 used,
// 19 and 20 are outlined, and 21 has no place and ends the loop.
void LabelLayout::DrawUnused(const RenderContext& context, std::size_t used) const {
    while (const std::optional<Rect> place = PlaceNumber(used++)) DrawOutline(context, *place, false);
}
