#pragma once
// Format > Change Map: the user chooses a map file, sees it, and chooses its area and size.

#include "maps/map_view.h"

bool ChangeMapDlg_Run(MapViewState& view);  // true: the view's style has the new map
