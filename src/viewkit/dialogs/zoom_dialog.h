#pragma once
// View > Zoom: how large a chart or report is shown.

#include "viewkit/view/view_state.h"

void ZoomDlg_Run(ViewState& view);
