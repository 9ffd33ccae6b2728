#pragma once
// The All-in-One tree: everyone who is connected with one person, in one chart.

#include "charts/all_in_one/forest.h"
#include "charts/upright/sheet_view.h"

struct AllInOneView : SheetView {
    bool Build() override;
    void Clear() override;

    Forest forest;
};

// Does the chart in an All-in-One view lead from the one person to the other?
bool AllInOne_AreConnected(const ViewState& view, RecordNo a, RecordNo b);
