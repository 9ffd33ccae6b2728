#pragma once
// The hourglass tree, and the vertical ancestor tree, which is the same without descendants.

#include "charts/upright/sheet_view.h"

struct HourglassView : SheetView {
    bool Build() override;
    // Without the marriage: the family page shows the preferred one.
    ChartPerson Selected() const override { return {SheetView::Selected().individual}; }
};
