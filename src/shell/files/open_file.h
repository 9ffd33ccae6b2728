#pragma once
// What was chosen to be opened.

#include "shell/files/file_chooser_dialog.h"

// Goes by the file's kind: a family file is opened; of a GEDCOM file or a backup copy a new family file is
// made. Whatever is wrong with the file, the user has read it. False: he may choose again.
bool Main_OpenChosen(FileChooser& chooser, std::string path);

// For a file that can't be read. Yes: the path is its backup copy's from now on.
bool Main_OfferBackupCopy(Window owner, std::string& path);

// With the people that were current when it was closed. Tells the user when it can only be read, and where
// the original of an older format is. `cut_short`: he wants what is left of a file whose end is missing.
Workspace Main_OpenFamilyFile(Window owner, const std::string& path, bool cut_short = false);
// When there is nothing better: does he?
bool Main_AskOpenRest(Window owner);

// Is it held by somebody? The user has read so.
bool Main_CheckFileInUse(Window owner, const std::string& path);
