#pragma once
// The All-in-One chart as a sheet: its trees one below the other, from (0, 0) on.

#include "Tree/chart_sheet.h"
#include "charts/all_in_one/forest.h"

struct ForestSettings {
    bool also_down = false;  // boxes move up into rows with room, and then down
    RelationEnds path = {};
};

struct ForestChart {
    ChartSheet sheet;  // the first box is the root's, the last one the lowest of the others
    Extent size;
};

// Serves the progress box.
ForestChart Forest_Layout(Forest& forest, ChartMeasurer& measurer, const ForestSettings& settings = {});
