#pragma once
// What the rows of the outline say: one cell for each line of the view's boxes.

#include "tables/layout/outline_layout.h"
#include "treeviews/outline/outline_rows.h"
#include "viewkit/view/view_state.h"

class OutlineTexts : public OutlineRows {
  public:
    OutlineTexts(const ViewState& view, std::vector<OutlineRow> rows);

    std::size_t Count() const override { return rows_.size(); }
    std::u16string Cell(std::size_t row, int column) const override;
    RowPeople People(std::size_t row) const override { return {rows_[row].individual, rows_[row].marriage}; }
    int Depth(std::size_t row) const override { return rows_[row].depth - 1; }
    std::u16string Number(std::size_t row) const override;
    // Who is named again stays with the spouse below.
    int GapBefore(std::size_t row) const override {
        return row > 0 && rows_[row - 1].kind == OutlineRow::Repeated ? 0 : gap_;
    }

  private:
    std::u16string Outline_FieldText(const OutlineRow& row, int line) const;
    std::u16string RepeatedText(const OutlineRow& row) const;

    const ViewState& view_;
    const FamilyFile& file_;
    std::vector<OutlineRow> rows_;
    std::optional<int> first_number_;  // of the root's generation; none: generations aren't numbered
    int gap_ = 0;
};
