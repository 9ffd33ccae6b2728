#pragma once
// The window of a chart or report: what all of them have in common.
//
// A kind of view is a record derived from ViewState and a window procedure that answers the messages it needs
// (view_messages.h) and hands on the rest:
//
//     LResult Timeline_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
//         auto& view = static_cast<Timeline&>(*View_GetState(window));
//         switch (message) {
//             case VIEW_REBUILD: Build(view); View_SetExtent(view, width, height); return 0;
//             case VIEW_DRAW: Draw(view, view.drawing, view.drawing_rect); return 0;
//             case VIEW_CLICK: ...
//         }
//         return View_DefWndProc(window, message, wParam, lParam);
//     }
//
//     View_InitState(view, TimelineView, &workspace);
//     View_CreateWindow(view, Timeline_WndProc);
//
// Scrolling, zoom, pages, printing, selection by mouse, dragging, keys, copying and the menus then work by
// themselves. view_geometry.h tells sizes and places, view_services.h what the view base asks of others.

#include "storage/styles/view_type.h"
#include "viewkit/view/view_state.h"

// Back to a new record's head: everything off, the kind's permanent style. Then the kind sets what differs.
void View_InitState(ViewState& view, int type, AppState* owner);
// Makes the window, sets it up for its printer and builds the content. An error while building comes back
// here, and no window is left; when the user stops it, the view is empty.
Window View_CreateWindow(ViewState& view, WindowProc procedure);
// What views do when their kind leaves a message alone. Errors up to level 2 end the message quietly.
LResult View_DefWndProc(Window window, unsigned message, WParam wParam, LParam lParam);

// Of a view's window. Pages of controls (view_registry.h) have records of their own.
ViewState* View_GetState(Window window);

// The workspace's current person and family become the view's primary ones. Builds nothing.
void View_TakeCurrent(ViewState& view);

// Builds the content anew, after a change of the data or of the view's settings. Stopping it leaves the view
// empty.
void View_Rebuild(ViewState& view);
// The same without reading the data again: boxes were moved, pictures placed.
void View_RebuildLayout(ViewState& view);
// An empty view is one blank page. `warn` tells the user that there is nothing to show, and what to do about
// it.
void View_SetEmpty(ViewState& view, bool empty, bool warn = false);

// The main window shows the cue card of the topic. Kinds call it when their window stands.
void View_PostChanged(ViewState& view, int topic);
// Begins an undoable action. If undoing it brings people back, today's current person and family are current
// again.
void View_BeginEdit(ViewState& view, int action);

// The moved flag follows the style: call it after a change of its moved boxes or placed pictures.
void View_UpdateMovedFlag(ViewState& view);
// Did the chart change so much, against the size kept with moved boxes, that they may no longer fit?
bool View_ChartSizeChanged(const ViewState& view);

int View_StyleIndexOfType(int type);  // PermanentStyle, 0 none
bool View_IsPublishable(int type);    // on a home page
inline bool View_IsAncDescTree(int type) { return type == AncestorTree || type == DescendantTree; }

// Fills the panes that the kind of view has (view_status.cpp). Not active: empties them.
void View_UpdateStatusBar(ViewState& view, bool active = true, bool now = true);
