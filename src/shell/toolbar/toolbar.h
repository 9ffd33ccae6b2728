#pragma once
// The toolbars: one along the top of the main window, and one at the right edge with the tools of charts and
// reports. The user may have switched them off. Then there are none, and every function takes none.

#include "shell/main_state.h"

void Toolbar_Create(MainState& main);
// As the view shown needs them.
void Toolbar_SetButtons(MainState& main);
// Greys and checks the buttons anew, as the menus say; soon, and once however often it is called.
void Toolbar_Update(const AppState& app);

void Toolbar_Layout(MainState& main);  // the main window's size has changed
int Toolbar_Height(Window toolbar);
int Toolbar_Width(Window toolbar);  // 0 while it is hidden
