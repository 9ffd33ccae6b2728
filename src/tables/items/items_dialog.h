#pragma once
// Contents > Items to Include, for every view that has a list of items (item_list.h).

#include "viewkit/view/view_state.h"

// One undoable action; Cancel leaves the style as it was. True when the view must be built anew.
bool ItemsDlg_Run(ViewState& view);
