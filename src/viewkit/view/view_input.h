#pragma once
// Dragging boxes with the mouse or the arrow keys. The rest of mouse and keys needs nothing of the kinds of
// views.

#include "viewkit/view/view_state.h"

// Answers VIEW_BEGIN_MOVE: begins to move what is selected. The view then adds an outline for each box that
// comes along to view.drag.outlines, in window pixels. `start` is the message's point; scrolling begins
// `scroll_edge` pixels from the border.
void View_BeginDrag(ViewState& view, Point start, int scroll_edge = 20);

// Ends a move, before a command, a click or the end of the window: one by keys, which would wait for the next
// key, is done; one by the mouse is given up.
void View_FinishMove(ViewState& view);

// The outlines are drawn over what is there. Whoever moves that takes them away first, and brings them back.
void View_HideOutlines(ViewState& view);
void View_ShowOutlines(ViewState& view);
void View_DrawOutlines(const ViewState& view, Device device);  // drawn twice they are gone

// For the window procedure
void View_OnButtonDown(ViewState& view, unsigned message, Point pixel, int keys);
void View_OnMouseMove(ViewState& view, Point pixel, int keys);
void View_OnLeftButtonUp(ViewState& view);
void View_OnKey(ViewState& view, int key, bool down);
void View_OnChar(ViewState& view, char16_t character, LParam repeat);
