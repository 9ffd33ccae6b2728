#pragma once
// The family file that the program begins with.

#include "shell/commands.h"

// The one named on the command line, else the one that was open last. Without one the user chooses, or makes
// his first.
void Main_OpenStartupFile(const CommandCall& call);
// The one that the user asked for by starting the program once more.
void Main_OpenAskedFile(MainState& main);
// The next start begins with the file shown.
void Main_StoreLastFile(const MainState& main);
