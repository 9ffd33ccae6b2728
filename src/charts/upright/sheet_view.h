#pragma once
// The view of a chart of upright boxes, on one sheet or on one for each page: the hourglass, the vertical
// tree and the All-in-One tree only differ in how they come by their sheets.

#include <map>

#include "charts/chart_view.h"

struct SheetView : ChartView {
    void Clear() override;
    void Draw(const RenderContext& context) override;
    void Select(ViewPoint point) override;
    bool OpenSelected() override;  // a continuation box leads to its twin
    ChartPerson Selected() const override;
    ViewPlace PlaceOf(ViewEnd which) const override;
    RecordNo PersonNear(ViewPoint point) const override;
    std::optional<ViewPlace> PlaceOfPerson(RecordNo person) const override;
    std::vector<std::vector<RecordNo>> PeopleByPage() const override;

    // Whom a box tells about; nobody for one that stays empty.
    virtual std::vector<BoxContent> PeopleIn(int sheet, int box) const;
    virtual void DrawBehindBoxes(const RenderContext&) {}  // and over the lines

    std::vector<ChartSheet> sheets;
    bool text_was_cut = false;  // in a box that was painted
    RecordNo thick_frame = 0;   // whose boxes stand out
    bool notched_clones = true;

    struct Selection {
        int sheet = 0;
        int box = -1;
        int picture_line = -1;  // of the box; -1: the box as a whole
    };
    Selection selection;
};

// Measures with the view's formats, each person once.
class SheetMeasurer : public ChartMeasurer {
  public:
    explicit SheetMeasurer(const SheetView& view) : view_(view) {}
    Extent Box(const ChartPerson& who) override;
    Extent ContinuationBox() override;
    Length LabelWidth(int generation) override;

  private:
    const SheetView& view_;
    std::map<std::pair<RecordNo, RecordNo>, Extent> repeated_;  // by person and marriage
};
