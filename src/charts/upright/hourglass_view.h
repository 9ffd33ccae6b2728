#pragma once
// The hourglass tree, and the vertical ancestor tree, which is the same without descendants.

#include "charts/upright/sheet_view.h"

struct HourglassView : SheetView {
    bool Build() override;
};
