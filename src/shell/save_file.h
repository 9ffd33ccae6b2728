#pragma once
// New family files, copies and exports.

#include "shell/file_chooser_dialog.h"

// Writes the file that was named. What is there already is replaced only when the settings allow it and the user agrees,
// and only by a complete file. False: nothing has changed, and he may choose again.
bool Main_SaveChosen(FileChooser& chooser, std::string path);
