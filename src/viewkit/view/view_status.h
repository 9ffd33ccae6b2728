#pragma once
// The panes that a kind of view has in the status bar.

#include "viewkit/view/view_state.h"

void View_LayOutStatusBar(const ViewState& view);
