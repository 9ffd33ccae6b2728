#pragma once
// A document in pages. Only where each column begins is kept; a page's lines are broken again when it is
// wanted, so any page costs one page.

#include <vector>

#include "richtext/layout/line_breaker.h"

struct PageShape {  // 1/2400 inch
    int width = 0;
    int height = 0;
    int columns = 1;
    int first_page_top = 0;  // left free above the columns of the first page, for a title

    int gap() const { return columns > 1 ? width / 40 : 0; }
    int column_width() const { return (width - gap() * (columns - 1)) / columns; }
};

struct PageLine : RichLine {
    std::size_t paragraph = 0;
    int column_left = 0;  // from the page's top left corner
    int top = 0;
};

// The document and the measurer outlive it. After the document has changed, lay it out before anything else.
class RichLayout {
  public:
    RichLayout(const RichTextDoc& doc, TextMeasurer& measurer) : metrics_(doc, measurer) {}

    void LayOut(const PageShape& shape, const RichProgress& progress = {});
    // After an edit that has left the paragraphs before `first` and behind `last` as they were. Both count in
    // the document as it is now.
    void LayOutAgain(std::size_t first, std::size_t last);

    const PageShape& shape() const { return shape_; }
    std::size_t page_count() const;  // 1 at least; pages count from 0
    std::size_t PageOf(RichPosition position) const;
    std::vector<PageLine> LinesOf(std::size_t page) const;
    RichMetrics& metrics() const { return metrics_; }

  private:
    struct Filled {
        RichPosition end;                     // where the next column begins
        RichPosition last_line, line_before;  // where the last two lines begin
    };
    Filled FillColumn(std::size_t column, RichPosition limit, std::vector<PageLine>* lines) const;
    RichPosition WithoutLoneLines(RichPosition start, const Filled& column) const;
    RichPosition KeptTogether(RichPosition start, const Filled& column) const;
    bool AddColumn();

    mutable RichMetrics metrics_;
    PageShape shape_;
    std::vector<RichPosition> starts_{{}};  // of each column; an empty one begins where the next does
    std::size_t paragraph_count_ = 0;       // when it was laid out
};
