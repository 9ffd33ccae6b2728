#pragma once
// The panes that a kind of view has in the status bar.

#include "viewkit/view/view_state.h"

void View_LayOutStatusBar(const ViewState& view);

// What the user has done to a tree by hand: "boxes moved", "pictures or text added", or nothing.
std::u16string View_HandworkText(const ViewState& view);
