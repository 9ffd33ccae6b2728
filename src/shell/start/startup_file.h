#pragma once
// The family file that the program begins with.

#include "shell/commands/commands.h"

// The one named on the command line, else the one that was open last. Without one the user chooses, or makes
// his first; the viewers make one by themselves.
void Main_OpenStartupFile(const CommandCall& call);
// The one that the user asked for by starting the program once more.
void Main_OpenAskedFile(MainState& main);
// The next start begins with the file shown, or shown last.
void Main_StoreLastFile(const MainState& main);
void Main_ForgetLastFile();
std::string Main_LastFolder();  // of that file; empty before the first one
