#pragma once
// Format > Sort of the custom report.

#include "viewkit/view/view_state.h"

bool CustomSortDlg_Run(ViewState& view);  // true when the order changed
