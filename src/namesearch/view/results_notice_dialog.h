#pragma once
// Tells of the matches in a family file that was just opened.

#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

// Once after each search that has left new matches good enough for a star. True: the user wants to see them.
// A file without a report, or with a damaged one, brings no question.
bool NsDlg_PickResult(Window owner, FamilyFile& file);
