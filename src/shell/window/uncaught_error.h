#pragma once
// What becomes of an error that nobody caught while a message was handled.

#include "shell/main_state.h"

// By the level of main.error a safe view is shown, or the file is closed: the
// error is 0 again then. True when the program must end.
bool Main_OnUncaughtError(MainState& main);
