#pragma once
// Adding another file to the user's, merging duplicates, and the way back. Before each a safety copy of the
// family file is made (MainState::safety_copy); it stays only when the file was changed.

#include <string>

#include "shell/commands/commands.h"

// A family file or any that can be imported. False when nothing was added.
bool Main_AppendFile(MainState& main, const std::string& path);
// While an archive's file is shown, that one is merged into the user's own.
void Main_MergeDuplicates(const CommandCall& call);
// Puts the safety copy in the place of the family file.
void Main_UndoAppend(const CommandCall& call);
// After a file was opened: a run that ended in the middle of a merge has left its safety copy. The user reads
// so, and can still put it back.
void Main_FindSafetyCopy(MainState& main);
