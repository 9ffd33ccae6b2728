#pragma once
// Format > Maximum Widths: of a report's columns, of a chart's boxes and pictures, of the pictures on labels.

#include "viewkit/view/view_state.h"

// The dialog that suits the view. True when something changed.
bool MaxWidthDlg_Run(ViewState& view);
bool ColumnWidthsDlg_Run(ViewState& view);
