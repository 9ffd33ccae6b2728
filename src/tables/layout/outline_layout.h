#pragma once
// An outline: each row is indented by a run of one character, may have a number, and goes on with its texts
// joined into one paragraph.
//
//     1  John Smith  1820 - 1890
//     ......  +Mary Jones
//     ...... 2  Tim Smith

#include "tables/layout/row_layout.h"

// The cells of a row are the texts that are joined.
class OutlineRows : public RptRows {
  public:
    virtual int Depth(std::size_t row) const = 0;  // 0 is not indented
    // Empty: the indent runs on through the numbers' column.
    virtual std::u16string Number(std::size_t) const { return {}; }
    virtual int GapBefore(std::size_t) const { return 0; }
};

struct OutlineFormat {
    TextItem look = {};  // font and colour
    int texts = 1;       // cells of a row
    char16_t fill = u'.';
    int indent = 0;  // of each depth
    int most_lines = 1;
    int width_limit = 0;  // 0: one page
};

class OutlineLayout : public RowLayout {
  public:
    OutlineLayout(std::unique_ptr<OutlineRows> rows, const OutlineFormat& format);

    // Change it and paginate again, until the rows fit.
    OutlineFormat format;
    // After measuring: the longest of the rows' texts, as one line.
    int longest_text() const { return longest_text_; }

    int Measure(const RenderContext& context, Size page) override;
    int Width() const override { return width_; }
    Size RowSize(std::size_t row) const override { return sizes_[row]; }
    int GapBefore(std::size_t row) const override { return outline_.GapBefore(row); }
    void DrawRow(const RenderContext& context, std::size_t row, const Rect& place, const Rect& visible,
                 int) const override;
    // The indent, the number, then the texts.
    std::u16string ExportedCell(std::size_t row, int column) const override;

  private:
    std::u16string JoinedText(std::size_t row) const;
    std::u16string Leader(std::size_t row) const;
    int Indent(std::size_t row) const { return outline_.Depth(row) * format.indent; }

    const OutlineRows& outline_;
    std::vector<Size> sizes_;
    int number_width_ = 0, fill_width_ = 1, width_ = 0, longest_text_ = 0;
};
