#pragma once
// Errors that nobody caught while a message was handled.

#include "shell/main_state.h"

// By its level the action is taken back and a safe view shown, or the file is closed. True when the program
// must end.
bool Main_OnPendingError(MainState& main);
