#pragma once
// The All-in-One chart as a sheet: its trees one below the other, from (0, 0) on. Each box stands as far left
// as it can, with the first child right below its parents.

#include "Tree/chart_sheet.h"
#include "charts/all_in_one/forest.h"

struct ForestChart {
    ChartSheet sheet;  // the first box is the root's
    Extent size;
};

// Serves the progress box. `level_siblings`: see Forest_PlaceInRows.
ForestChart Forest_Layout(const Forest& forest, ChartMeasurer& measurer, const RelationEnds& path,
                          bool level_siblings = false);
