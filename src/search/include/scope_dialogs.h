#pragma once
// Whom a view shows: everybody or the chosen people; in a tree of descendants all of them or one direct line.

#include "viewkit/view/view_state.h"

// Stores the answer in the view's style, in an undoable action. False when cancelled.
bool IndInc_RunScopeDialog(ViewState& view);
