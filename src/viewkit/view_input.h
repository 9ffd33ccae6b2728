#pragma once
// Dragging boxes with the mouse or the arrow keys. The rest of mouse and keys needs nothing of the kinds of views.

#include "viewkit/view_state.h"

// Answers VIEW_BEGIN_MOVE: begins to move what is selected. The view then adds an outline for each box that comes
// along to view.drag.outlines. `start` is where the mouse went down; scrolling begins `scroll_edge` pixels from the border.
void View_BeginDrag(ViewState& view, Point start, int scroll_edge = 20);

enum class MoveRule { Never, NotNow, Allowed };  // no kind for it; forbidden by the view's settings
// Tells the user why not, when he tries.
MoveRule View_CanMoveBoxes(ViewState& view);
