#pragma once
// What the journal and the report list, and in which order. Each answers whether the view's style has
// changed.

#include "viewkit/view/view_state.h"

bool NsDlg_Sort(ViewState& view);
bool NsDlg_ItemsToDisplay(ViewState& view);
bool NsDlg_LevelOption(ViewState& view);  // the report's
