#pragma once
// When the automatic backup copy is made, and what the user reads about it. What it replaces is decided in
// storage/backup/backup_copy.h.

#include <string>

#include "shell/main_state.h"

// Of a family file that has just been closed. A copy that can't be made leaves the last one; the user is
// told.
void Main_CopyBackup(MainState& main, const std::string& path);
// While the user pauses: his own file is copied in the background on each day on which he changed something.
void Main_CopyDaily(MainState& main);
// Tells where an older backup copy lies that couldn't be replaced. Also after a run that ended before the
// user had read it.
void Main_TellKeptBackup(MainState& main);
