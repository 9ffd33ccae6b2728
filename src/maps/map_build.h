#pragma once
// From the family file and the view's style to what is drawn.

#include "maps/map_view.h"

// Fills the view's map and sheet, and gives the view its size. Raises ErrorCancelled when the user stops it,
// or has been told why it can't be shown.
void Map_Build(MapViewState& view);

// Of the people and facts that the view includes. Its formats must be loaded.
LocCheck Map_MakeCheck(MapViewState& view);
