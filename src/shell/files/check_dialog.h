#pragma once
// The windows of the family file's check (storage/check/check.h).

#include "platform/ui/windows/message.h"
#include "storage/family_file.h"

// Shows what is wrong with the file.
void Check_RunDialog(Window owner, const FamilyFile& file);
// The same, and offers to repair it. When something is beyond repair, it offers to copy everybody who can be
// read into a new file; this one then stays as it was. Before the repair the user may choose the backup copy
// instead: true, and nothing was repaired.
bool Check_RunFixerDialog(Window owner, FamilyFile& file);
