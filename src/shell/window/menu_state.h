#pragma once
// Which commands are possible right now, and what the status bar says about them.

#include "platform/ui/menus/menu.h"
#include "shell/main_state.h"

// Which items there are, and those texts that name the view.
void Main_BuildMenuBar(const MainState& main);
void Main_OnInitMenuPopup(MainState& main, Menu popup, LParam position);
// The item that the user points at: `item` its command, or with MF_POPUP its position in `menu`.
void Main_OnMenuSelect(MainState& main, int item, unsigned flags, Menu menu);
