#include "richtext/layout/pages.h"

#include <algorithm>
#include <utility>

namespace {

const ParaFormat& FormatOf(const RichTextDoc& doc, std::size_t paragraph) {
    return doc.para_formats[doc.paragraphs[paragraph].format];
}

}  // namespace

// Takes lines up to `limit` or until the column is full, and one at least.
RichLayout::Filled RichLayout::FillColumn(std::size_t column, RichPosition limit,
                                          std::vector<PageLine>* lines) const {
    const RichTextDoc& doc = metrics_.doc();
    const RichPosition start = starts_[column];
    const int width = shape_.column_width();
    const int left = static_cast<int>(column % shape_.columns) * (width + shape_.gap());
    int y = column < static_cast<std::size_t>(shape_.columns) ? shape_.first_page_top : 0;
    Filled filled{start, start, start};
    RichPosition& at = filled.end;
    while (at < limit) {
        const ParaFormat& format = FormatOf(doc, at.paragraph);
        if (at.offset == 0) {
            if (at != start && format.page_break_before) break;
            if (at != start || at.paragraph == 0 || format.page_break_before) y += format.space_before;
        }
        const RichLine line = Rich_BreakLine(metrics_, doc.paragraphs[at.paragraph], at.offset, width);
        if (y + line.height > shape_.height && at != start) break;
        if (lines) lines->push_back({line, at.paragraph, left, y});
        y += line.height + (line.last ? format.space_after : 0);
        filled.line_before = std::exchange(filled.last_line, at);
        at = line.last ? RichPosition{at.paragraph + 1, 0} : RichPosition{at.paragraph, line.next};
    }
    return filled;
}

// No line of a paragraph stands alone at the column's end or at the beginning of the next, unless the column
// is that small.
RichPosition RichLayout::WithoutLoneLines(RichPosition start, const Filled& column) const {
    const RichPosition end = column.end;
    if (end.offset == 0) return end;
    const RichParagraph& paragraph = metrics_.doc().paragraphs[end.paragraph];
    const bool one_follows = Rich_BreakLine(metrics_, paragraph, end.offset, shape_.column_width()).last;
    const RichPosition next = one_follows ? column.last_line : end;
    const RichPosition above = one_follows ? column.line_before : column.last_line;
    const RichPosition whole{end.paragraph, 0};
    const RichPosition kept = above == whole ? whole : next;
    return kept > start ? kept : end;
}

// Headings at the column's end go on to the next with their text, unless nothing else would stay.
RichPosition RichLayout::KeptTogether(RichPosition start, const Filled& column) const {
    const RichTextDoc& doc = metrics_.doc();
    const RichPosition end = WithoutLoneLines(start, column);
    if (end.offset != 0 || FormatOf(doc, end.paragraph).page_break_before) return end;
    RichPosition kept = end;
    while (kept > start && FormatOf(doc, kept.paragraph - 1).keep_with_next) --kept.paragraph;
    return kept > start ? kept : end;
}

// False when the last column holds the document's end.
bool RichLayout::AddColumn() {
    const RichPosition doc_end{paragraph_count_, 0};
    const Filled full = FillColumn(starts_.size() - 1, doc_end, nullptr);
    if (full.end == doc_end) return false;
    const RichPosition next = KeptTogether(starts_.back(), full);
    if (next.offset == 0 && FormatOf(metrics_.doc(), next.paragraph).page_break_before)
        while (starts_.size() % shape_.columns != 0) starts_.push_back(next);
    starts_.push_back(next);
    return true;
}

void RichLayout::LayOut(const PageShape& shape, const RichProgress& progress) {
    shape_ = shape;
    shape_.columns = std::max(shape.columns, 1);
    metrics_.ForgetFormats();
    paragraph_count_ = metrics_.doc().paragraphs.size();
    starts_.assign(1, {});
    while (AddColumn())
        if (progress) progress(starts_.back().paragraph, paragraph_count_);
}

void RichLayout::LayOutAgain(std::size_t first, std::size_t last) {
    const std::vector<RichPosition> before = starts_;
    const std::size_t count = metrics_.doc().paragraphs.size();
    const std::size_t added = count - std::exchange(paragraph_count_, count);  // wraps round when some went
    // The change may let lines move up to the page before; empty columns stand only at a page's end.
    const std::size_t page = PageOf({first, 0});
    starts_.resize((page > 0 ? page - 1 : 0) * shape_.columns + 1);
    while (AddColumn()) {
        const std::size_t column = starts_.size() - 1;
        const RichPosition start = starts_.back();
        if (start.paragraph <= last || column >= before.size() || column % shape_.columns != 0 ||
            before[column] != RichPosition{start.paragraph - added, start.offset})
            continue;
        // A page begins as it did, behind the change: so do all that follow.
        for (std::size_t i = column + 1; i < before.size(); ++i)
            starts_.push_back({before[i].paragraph + added, before[i].offset});
        return;
    }
}

std::size_t RichLayout::page_count() const { return (starts_.size() - 1) / shape_.columns + 1; }

std::size_t RichLayout::PageOf(RichPosition position) const {
    return (std::ranges::upper_bound(starts_, position) - starts_.begin() - 1) / shape_.columns;
}

std::vector<PageLine> RichLayout::LinesOf(std::size_t page) const {
    std::vector<PageLine> lines;
    if (page >= page_count()) return lines;
    const std::size_t end = std::min((page + 1) * shape_.columns, starts_.size());
    for (std::size_t column = page * shape_.columns; column < end; ++column)
        FillColumn(column,
                   column + 1 < starts_.size() ? starts_[column + 1] : RichPosition{paragraph_count_, 0},
                   &lines);
    return lines;
}
