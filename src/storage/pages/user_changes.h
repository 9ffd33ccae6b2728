#pragma once
// Has the user changed anything since the file was opened? Views also note for themselves how they were
// shown: whoever has only looked at a chart would miss none of that.

#include "storage/family_file.h"

// For undo.cpp: before changed pages are written.
void UserChanges_Note(const FamilyFile& file);
// Also what still waits to be committed.
bool UserChanges_Any(const FamilyFile& file);
