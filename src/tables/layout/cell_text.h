#pragma once
// A text in a cell of a table or form: its line ends count, and it wraps at the cell's width.

#include <string_view>
#include <vector>

#include "viewkit/drawing/text_block.h"

struct CellLines {
    struct Line {
        std::u16string_view text;  // a part of the item's
        int indent = 0;
        int width = 0;
    };
    std::vector<Line> lines;  // none for an empty text
    int line_height = 0;
    int width = 0;     // of the widest line
    bool cut = false;  // there was more than the lines hold

    int height() const { return static_cast<int>(lines.size()) * line_height; }
};

// Lays out texts of one font. Keep it for many cells: it has the font selected for measuring.
class CellText {
  public:
    static constexpr int Unlimited = 1 << 28;

    CellText(const RenderContext& context, Font font);
    int line_height() const { return line_height_; }
    int line_height(std::u16string_view text) const;  // that each line of the text takes

    // Of the widest part that no wrap divides, if there is room for it.
    int WordWidth(std::u16string_view text) const;
    // Good until the next call. Lines that go on after a wrap are indented by `hanging`.
    const CellLines& Wrap(std::u16string_view text, int width, int most_lines = Unlimited, int hanging = 0);

  private:
    const RenderContext& context_;
    const Font font_;
    const int line_height_;
    CellLines lines_;
};

// Draws the lines that lie wholly inside `place`, from its top; the last one ends in an ellipsis when there
// are more. Answers their height.
int CellText_Draw(const RenderContext& context, const TextItem& item, const Rect& place, int hanging = 0);

// Cuts the widest of the columns, all to the same width, until they take no more than `room` together.
void Columns_ShareWidth(std::vector<int*> widths, int room);

Font Font_Bold(Font font);
