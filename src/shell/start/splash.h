#pragma once
// The program's picture and name as it starts: a card in a corner of the main window. Nobody waits for it. It
// takes neither keys nor clicks, and goes after five seconds or with the first of them.

#include "shell/main_state.h"

void Splash_Show(MainState& main);  // unless the user has switched it off
// In its corner and above the view, after either has changed.
void Splash_Layout(const MainState& main);
