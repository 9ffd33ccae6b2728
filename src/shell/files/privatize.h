#pragma once
// Shows a copy of the family file in which the facts of the living are hidden, to print or pass on.
//
// The copy lies beside the file under another extension, can't be changed, and is deleted when it is closed.
// The family file itself is only read.

#include <functional>
#include <string>

#include "shell/commands/commands.h"

// False after an error, which the user has read, or when he wants to stay: what was shown before still is.
bool Main_PrivatizeFile(MainState& main);
// Back to the family file. False when it can't be opened: the copy stays on the screen.
bool Main_UnprivatizeFile(MainState& main);

// The dialog that switches between the two.
void Pref_RunPrivatize(const CommandCall& call);
