#pragma once
// The timeline: each chosen person is a bar from birth to death, under a scale of years. In a window it is
// one drawing; as a book's item it fills whole pages.

#include "charts/chart_view.h"
#include "treeviews/timeline/timeline_layout.h"

struct TimelineChart : ChartView {
    bool Build() override;
    void Clear() override;
    void Draw(const RenderContext& context) override;  // timeline_paint.cpp
    void Select(ViewPoint point) override;
    std::optional<LResult> Answer(unsigned message, WParam wParam, LParam lParam) override;
    ChartPerson Selected() const override;
    ViewPlace PlaceOf(ViewEnd which) const override;
    RecordNo PersonNear(ViewPoint point) const override;
    std::optional<ViewPlace> PlaceOfPerson(RecordNo person) const override;
    std::vector<std::vector<RecordNo>> PeopleByPage() const override;

    const TimelinePage& PageAt(int number) const;  // any number gives a page
    BoxContent ContentOf(const TimelineBar& bar) const;

    std::vector<TimelineBar> bars;
    std::vector<TimelinePage> pages;
    TimelineScale scale;
    int this_year = 0;

    const TimelineBar* selected = nullptr;
    int selected_line = -1;          // of the picture in it
    std::vector<RecordNo> reported;  // as undated: the user isn't told of the same people twice
};
