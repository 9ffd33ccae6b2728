#include "tables/layout/column_layout.h"

#include <map>
#include <ranges>

#include "tables/layout/cell_text.h"
#include "viewkit/view/view_geometry.h"

namespace {

constexpr int kHeadingGap = 480;
constexpr int kMostLines = 99;  // of a cell

}  // namespace

class ColumnLayout::Measurer {
  public:
    Measurer(const RenderContext& context, ColumnLayout& layout) : context_(context), layout_(layout) {}

    CellText& In(Font font) { return texts_.try_emplace(font, context_, font).first->second; }

    // Raises the row's height to the cell's, and answers the cell's width.
    int Cell(std::size_t row, int column, int width) {
        TextItem look = layout_.columns_[column].look;
        layout_.rows_->Style(row, column, look);
        CellText& in_font = In(look.font);
        const std::u16string text = layout_.rows_->Cell(row, column);
        const CellLines& lines = in_font.Wrap(text, width, kMostLines);
        int& height = layout_.heights_[row];
        height = std::max({height, lines.height(), in_font.line_height()});
        cut |= lines.cut;
        return lines.width;
    }

    int LongestWord(int column, std::u16string_view text) {
        const Font font = layout_.columns_[column].look.font;
        int longest = 0;
        for (const auto word : std::views::split(text, u' ')) {
            const auto [known, is_new] = words_[font].try_emplace({word.begin(), word.end()});
            if (is_new) known->second = In(font).Wrap(known->first, CellText::Unlimited).width;
            longest = std::max(longest, known->second);
        }
        return longest;
    }

    bool cut = false;

  private:
    const RenderContext& context_;
    ColumnLayout& layout_;
    std::map<Font, CellText> texts_;
    std::map<Font, std::unordered_map<std::u16string, int>> words_;  // months and places come again and again
};

ColumnLayout::ColumnLayout(std::unique_ptr<RptRows> rows, std::vector<RptColumn> columns)
    : RowLayout(std::move(rows), std::move(columns)) {
    for (const RptColumn& column : columns_) asked_.push_back(column.width);
    if (!columns_.empty()) columns_.back().gap = 0;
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
    for (int c = 0; c < column_count; ++c)
        columns_[c].width = asked_[c]
                                ? asked_[c]
                                : measurer.In(columns_[c].look.font).Wrap(columns_[c].heading, page.cx).width;

    const std::size_t count = rows_->Count();
    heights_.assign(count, 0);
    std::vector<int> cell_widths;
    cell_widths.reserve(count * columns_.size());
    for (std::size_t row = 0; row < count; ++row) {
        RowLayout_Progress(row, count);
        for (int c = 0; c < column_count; ++c) {
            const int width = measurer.Cell(row, c, limit(c));
            columns_[c].width = std::max(columns_[c].width, width);
            cell_widths.push_back(width);
        }
    }
    if (Width() > page.cx) NarrowToPage(measurer, page.cx, cell_widths);

    heading_height_ = 0;
    for (const RptColumn& column : columns_)
        if (!column.heading.empty())
            heading_height_ = std::max(
                heading_height_,
                measurer.In(column.look.font).Wrap(column.heading, column.width).height() + kHeadingGap);
    return (measurer.cut ? RptTextCut : 0) | (Width() > page.cx ? RptTooWide : 0);
}

// Headings wrap first, then texts, and words are broken last. Only the cells that are too wide now are
// fetched again.
void ColumnLayout::NarrowToPage(Measurer& measurer, int page_width, const std::vector<int>& cell_widths) {
    int room = page_width;
    for (std::size_t c = 0; c < columns_.size(); ++c) room -= columns_[c].gap + asked_[c];
    // Nobody could read columns narrower than this: then they take more sheets, but no more than that.
    const auto least = std::ranges::count(asked_, 0) * ViewInch / 2;
    while (room < least) room += page_width;

    const std::size_t count = columns_.size();
    std::vector<int> for_words(count), for_texts(count), for_headings(count);
    for (std::size_t c = 0; c < count; ++c)
        for_words[c] = measurer.LongestWord(static_cast<int>(c), columns_[c].heading);
    for (std::size_t cell = 0; cell < cell_widths.size(); ++cell) {
        const std::size_t c = cell % count;
        for_texts[c] = std::max(for_texts[c], cell_widths[cell]);
        if (!asked_[c] && cell_widths[cell] > for_words[c])
            for_words[c] = std::max(for_words[c],
                                    measurer.LongestWord(static_cast<int>(c), rows_->Cell(cell / count, c)));
    }
    for (std::size_t c = 0; c < count; ++c) {
        for_texts[c] = std::max(for_texts[c] - for_words[c], 0);
        for_headings[c] = std::max(columns_[c].width - for_texts[c] - for_words[c], 0);
        if (!asked_[c]) columns_[c].width = 0;
    }
    for (std::vector<int>* wanted : {&for_words, &for_texts, &for_headings}) {
        std::vector<int*> shares;
        for (std::size_t c = 0; c < count; ++c)
            if (!asked_[c]) shares.push_back(&(*wanted)[c]);
        Columns_ShareWidth(shares, room);
        for (const int* share : shares) room -= *share;
        for (std::size_t c = 0; c < count; ++c)
            if (!asked_[c]) columns_[c].width += (*wanted)[c];
    }

    for (std::size_t cell = 0; cell < cell_widths.size(); ++cell) {
        RowLayout_Progress(cell, cell_widths.size());
        const auto c = static_cast<int>(cell % columns_.size());
        if (cell_widths[cell] > columns_[c].width)
            measurer.Cell(cell / columns_.size(), c, columns_[c].width);
    }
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
            const std::u16string text = rows_->Cell(row, c);
            TextItem item = column.look;
            rows_->Style(row, c, item);
            item.text = text;
            CellText_Draw(context, item, {x, place.top, x + column.width, place.bottom});
        }
        x += column.width + column.gap;
    }
}
