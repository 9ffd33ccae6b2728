#pragma once
// The program from start to end.

#include "shell/main_state.h"

// Runs it and answers the exit code. The arguments are those of main: at most one path is used.
int App_Main(int count, char** arguments);

// Starts all parts and shows the main window. False when the program must end: it is running already, or an
// error was raised, which the user has seen.
bool App_Init(MainState& main);
// Ends what was started, in reverse; also after half a start.
void App_Shutdown();
// Handles messages until the main window is gone, and errors that nobody caught.
void App_RunLoop(MainState& main);
