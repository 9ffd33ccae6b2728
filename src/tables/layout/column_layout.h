#pragma once
// Rows of cells under headings. A text wraps where its column is too narrow, and a row is as high as its
// highest cell.

#include "tables/layout/row_layout.h"

class CellText;

// A column without a width of its own is as wide as its texts. What is wider than a page goes on beside it.
class ColumnLayout : public RowLayout {
  public:
    ColumnLayout(std::unique_ptr<RptRows> rows, std::vector<RptColumn> columns);

    int Measure(const RenderContext& context, Size page) override;
    int Width() const override;
    int HeadingHeight() const override { return heading_height_; }
    Size RowSize(std::size_t row) const override { return {Width(), heights_[row]}; }
    void DrawHeadings(const RenderContext& context, int top) const override;
    void DrawRow(const RenderContext& context, std::size_t row, const Rect& place, const Rect& visible,
                 int) const override;

  private:
    class Measurer;
    std::u16string TextOf(std::size_t row, int column, CellText& in_font) const;
    void WidenForHeadings(Measurer& measurer, int page_width);
    void WrapWidestColumn(Measurer& measurer, int page_width);

    std::vector<int> asked_;  // the columns' widths as they were given; columns_ has those that came of it
    std::vector<int> heights_;
    int heading_height_ = 0;
};
