#pragma once
// How the rows of the journal and of the report look on a page.

#include "namesearch/view/list_content.h"
#include "tables/layout/row_layout.h"

class NsListLayout : public RowLayout {
  public:
    // All three must outlive it. The view's formats are loaded.
    NsListLayout(const ViewState& view, const NsListContent& content, const NsListSelection& selected);

    int Measure(const RenderContext& context, Size page) override;
    int Width() const override { return edges_.back(); }
    int HeadingHeight() const override { return heading_height_; }
    Size RowSize(std::size_t row) const override { return {Width(), heights_[row]}; }
    int GapBefore(std::size_t row) const override { return gaps_[row]; }
    void DrawHeadings(const RenderContext& context, int top) const override;
    void DrawRow(const RenderContext& context, std::size_t row, const Rect& place, const Rect& visible,
                 int) const override;

    // What a click at that distance from the left edge means; none beyond selecting the row.
    std::optional<NsListAction> ActionAt(const NsListRow& row, int x) const;

  private:
    TextItem Look(NsListRow::Look look) const;
    int TextLeft(const NsListRow& row) const;
    int Texts(const RenderContext& context, NsListRow row, int top, bool draw) const;
    void DrawMarks(const RenderContext& context, const NsListRow& row, int top) const;

    const ViewState& view_;
    const NsListContent& content_;
    const NsListSelection& selected_;
    std::array<int, 6> edges_{};  // of the five columns
    int line_ = 0, padding_ = 0, heading_height_ = 0, most_height_ = 0;
    std::vector<int> heights_, gaps_;
};
