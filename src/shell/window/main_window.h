#pragma once
// The program's one top-level window.

#include "shell/main_state.h"

// Makes it at the place where it was last, hidden, with its menu and status bar. The state must outlive it.
Window Main_CreateWindow(MainState& main);
// Shows it with its bars.
void Main_ShowWindows(MainState& main);
