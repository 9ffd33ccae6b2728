#pragma once
// What the main window does for the views and for the message loop.

#include "shell/main_state.h"

// An error that no one caught after a message: what to do by its level. True when the program must end.
bool Main_OnPendingError(MainState& main);

// MAIN_GET_PANE and MAIN_SET_FOCUS_PANE
Window Main_GetPane(const MainState& main, int which);
void Main_SetFocusPane(MainState& main, Window pane);
