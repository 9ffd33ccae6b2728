#pragma once
// The fans of ancestors, of descendants, and of both round a disc.

#include "charts/fan/fan_boxes.h"

struct FanView : ChartView {
    bool Build() override;
    void Clear() override;
    void Draw(const RenderContext& context) override;
    void Select(ViewPoint point) override;
    ChartPerson Selected() const override;
    ViewPlace PlaceOf(ViewEnd which) const override;
    std::vector<std::vector<RecordNo>> PeopleByPage() const override;

    FanChart fan;
    FanBoxes boxes;
    Point centre;       // where the fan's (0, 0) lies in the view
    int selected = -1;  // segment
};
