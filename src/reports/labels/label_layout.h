#pragma once
// Labels on their sheets: where each lies, and its text as a box of a chart.

#include "boxes/line_values.h"
#include "reports/labels/label_rows.h"
#include "tables/layout/row_layout.h"
#include "viewkit/printing/label_stocks.h"

// The stock in a view's units and coordinates: turned for landscape, counted from the page's margins, and
// with insets that keep the texts out of what the printer can't reach.
LabelStock LabelStock_OnPage(const LabelStock& stock, bool landscape, const PageMetrics& page);

class LabelLayout : public RowLayout {
  public:
    LabelLayout(ViewState& view, std::vector<LabelRow> labels, const LabelStock& stock);

    int Measure(const RenderContext& context, Size page) override;
    int Width() const override { return 0; }  // never more than its page
    Size RowSize(std::size_t) const override { return stock_.label; }
    std::optional<Rect> Place(std::size_t row, std::span<const Rect> placed, const Rect&) const override;
    void DrawRow(const RenderContext& context, std::size_t row, const Rect& place, const Rect& visible,
                 int selected_line) const override;
    std::optional<PictureHit> HitPicture(const RenderContext& context, std::size_t row, const Rect& place,
                                         Point point) const override;

    // The outlines of the labels that a page leaves unused. Like all outlines, only on the screen.
    void DrawUnused(const RenderContext& context, std::size_t used) const;

  private:
    std::optional<Rect> PlaceNumber(std::size_t number) const;
    Rect TextPlace(const Rect& label) const;
    BoxShape TextShape(const Rect& label) const;
    BoxContent ContentOf(std::size_t row) const;
    void DrawOutline(const RenderContext& context, const Rect& label, bool dotted) const;

    ViewState& view_;
    const std::vector<LabelRow> labels_;
    const LabelStock stock_;
    const NameItemMode mode_;
};
