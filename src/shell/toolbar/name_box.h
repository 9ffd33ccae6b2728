#pragma once
// "Type name:" in the toolbar's second row. A view that lists the marked people switches it on
// (TOOLBAR_SET_STATE) and is told the row of each name that is typed (VIEW_GO_TO_ROW). Keys that move through
// the list go on to the view; Enter, Tab and Esc give it the keyboard back.

#include "shell/main_state.h"

// A hidden child of the toolbar, which hands it WM_SETFOCUS, WM_CHAR, WM_INITMENUPOPUP and the commands about
// text.
Window NameBox_Create(MainState& main, Window toolbar);
void NameBox_Clear(Window box);
