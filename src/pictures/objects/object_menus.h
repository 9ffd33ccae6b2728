#pragma once
// The menu items that follow the selected picture or object, and the menu of the right mouse button.

#include "platform/ui/menus/menu.h"
#include "viewkit/app_state.h"

// For the Edit or the Picture popup of the menu bar, when it opens. Attachment 0: nothing is selected.
void Ole_UpdateEditMenu(const AppState& app, RecordNo attachment, Menu popup);
// What the menu bar offers for it right now, or for the view when there is none, at a point of the view's
// window.
void Ole_ContextMenu(const AppState& app, RecordNo attachment, Point at);
