#include "tables/layout/column_layout.h"

#include <algorithm>
#include <map>

#include "tables/layout/cell_text.h"
#include "viewkit/drawing/text_wrap.h"
#include "viewkit/view/view_geometry.h"

namespace {

constexpr int kHeadingGap = 480;
constexpr int kMostLines = 99;  // of a cell

}  // namespace

class ColumnLayout::Measurer {
  public:
    Measurer(const RenderContext& context, ColumnLayout& layout) : context_(context), layout_(layout) {}

    CellText& In(Font font) { return texts_.try_emplace(font, context_, font).first->second; }

    CellText& InFontOf(std::size_t row, int column) {
        TextItem look = layout_.columns_[column].look;
        layout_.rows_->Style(row, column, look);
        return In(look.font);
    }

    int WordWidth(std::size_t row, int column) {
        return InFontOf(row, column).WordWidth(layout_.rows_->Cell(row, column));
    }

    // Raises the row's height to the cell's, and answers the cell's width.
    int Cell(std::size_t row, int column, int width) {
        CellText& in_font = InFontOf(row, column);
        const std::u16string text = layout_.TextOf(row, column, in_font);
        const CellLines& lines = in_font.Wrap(text, width, kMostLines);
        int& height = layout_.heights_[row];
        height = std::max({height, lines.height(), in_font.line_height()});
        cut |= lines.cut;
        return lines.width;
    }

    bool cut = false;

  private:
    const RenderContext& context_;
    ColumnLayout& layout_;
    std::map<Font, CellText> texts_;
};

ColumnLayout::ColumnLayout(std::unique_ptr<RptRows> rows, std::vector<RptColumn> columns)
    : RowLayout(std::move(rows), std::move(columns)) {
    for (const RptColumn& column : columns_) asked_.push_back(column.width);
    if (!columns_.empty()) columns_.back().gap = 0;
}

std::u16string ColumnLayout::TextOf(std::size_t row, int column, CellText& in_font) const {
    std::u16string text = rows_->Cell(row, column);
    if (!columns_[column].beside) return text;
    const std::u16string owners = rows_->Cell(row, column - 1);
    std::size_t at = 0;
    for (std::u16string_view left = owners; !left.empty() && at < text.size();) {
        const Paragraph owner = TextWrap_Paragraph(left);
        const std::size_t lines = in_font.Wrap(owner.text, columns_[column - 1].width).lines.size();
        const Paragraph line = TextWrap_Paragraph(std::u16string_view(text).substr(at));
        at += line.text.size() + line.end;
        for (std::size_t i = 1; i < lines && at < text.size(); ++i) text.insert(at++, 1, u'\n');
        left.remove_prefix(owner.text.size() + owner.end);
    }
    return text;
}

int ColumnLayout::Width() const {
    std::int64_t width = 0;
    for (const RptColumn& column : columns_) width += column.width + column.gap;
    return CutToInt(width);
}

int ColumnLayout::Measure(const RenderContext& context, Size page) {
    Measurer measurer(context, *this);
    const auto column_count = static_cast<int>(columns_.size());
    // No text is left wider than a page.
    const auto limit = [&](int c) { return asked_[c] ? asked_[c] : page.cx; };
    for (int c = 0; c < column_count; ++c) columns_[c].width = asked_[c];

    const std::size_t count = rows_->Count();
    heights_.assign(count, 0);
    for (std::size_t row = 0; row < count; ++row) {
        RowLayout_Progress(row, count);
        for (int c = 0; c < column_count; ++c)
            columns_[c].width = std::max(columns_[c].width, measurer.Cell(row, c, limit(c)));
    }
    WidenForHeadings(measurer, page.cx);
    WrapWidestColumn(measurer, page.cx);

    heading_height_ = 0;
    for (const RptColumn& column : columns_)
        if (!column.heading.empty())
            heading_height_ = std::max(
                heading_height_,
                measurer.In(column.look.font).Wrap(column.heading, column.width).height() + kHeadingGap);
    return (measurer.cut ? RptTextCut : 0) | (Width() > page.cx ? RptTooWide : 0);
}

// Headings wrap, and wide gaps narrow, rather than take another sheet beside each page for a few letters.
void ColumnLayout::WidenForHeadings(Measurer& measurer, int page_width) {
    std::vector<RptColumn> roomy = columns_;
    for (std::size_t c = 0; c < columns_.size(); ++c) {
        if (asked_[c]) continue;
        CellText& text = measurer.In(columns_[c].look.font);
        roomy[c].width = std::max(columns_[c].width, text.Wrap(columns_[c].heading, page_width).width);
        columns_[c].gap = std::min(columns_[c].gap, ViewInch / 4);
        columns_[c].width = std::max(columns_[c].width, text.WordWidth(columns_[c].heading));
    }
    const auto more_sheets = [&] { return std::max(Width() - 1, 0) / page_width; };
    const bool may_wrap = std::ranges::any_of(columns_, &RptColumn::wraps);
    const int tight_sheets = may_wrap ? 0 : more_sheets();
    columns_.swap(roomy);
    if (more_sheets() > tight_sheets) columns_.swap(roomy);
}

void ColumnLayout::WrapWidestColumn(Measurer& measurer, int page_width) {
    const auto widest = std::ranges::max_element(
        columns_, {}, [](const RptColumn& column) { return column.wraps ? column.width : 0; });
    if (widest == columns_.end() || !widest->wraps || Width() <= page_width) return;
    for (RptColumn& column : columns_) column.gap = std::min(column.gap, ViewInch / 4);
    const int room = page_width - (Width() - widest->width),
              column = static_cast<int>(widest - columns_.begin());
    int least = ViewInch;
    for (std::size_t row = 0; row < heights_.size() && least <= room; ++row)
        least = std::max(least, measurer.WordWidth(row, column));
    if (least > room) return;
    widest->width = std::min(widest->width, room);
    for (std::size_t row = 0; row < heights_.size(); ++row) measurer.Cell(row, column, widest->width);
}

void ColumnLayout::DrawHeadings(const RenderContext& context, int top) const {
    int x = 0;
    for (const RptColumn& column : columns_) {
        TextItem item = column.look;
        item.text = column.heading;
        CellText_Draw(context, item, {x, top, x + column.width, top + heading_height_});
        x += column.width + column.gap;
    }
}

void ColumnLayout::DrawRow(const RenderContext& context, std::size_t row, const Rect& place,
                           const Rect& visible, int) const {
    int x = place.left;
    for (int c = 0; c < std::ssize(columns_) && x <= visible.right; ++c) {
        const RptColumn& column = columns_[c];
        if (x + column.width >= visible.left) {
            TextItem item = column.look;
            rows_->Style(row, c, item);
            CellText in_font(context, item.font);
            const std::u16string text = TextOf(row, c, in_font);
            item.text = text;
            CellText_Draw(context, item, {x, place.top, x + column.width, place.bottom});
        }
        x += column.width + column.gap;
    }
}
