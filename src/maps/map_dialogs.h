#pragma once
// The settings of a map. Each answers whether something changed.

#include "maps/map_view.h"

bool MapOptions_Run(ViewState& view);
bool MapFormat_Run(ViewState& view);
bool MapArea_Run(ViewState& view);  // Map Size and Area

// The same for a map that no view shows yet: with a `page`, it begins as large as that. False: cancelled.
bool MapArea_RunForNew(Window owner, const FamilyFile& file, PicMap& map, Size page);
