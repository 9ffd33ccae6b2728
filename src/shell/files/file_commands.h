#pragma once
// The commands of the File menu that open, make and copy family files.

#include "shell/commands/commands.h"

void Main_ChooseFamilyFile(const CommandCall& call);  // argument: FilePurpose
void Main_BackupFile(const CommandCall& call);
// Writes the family file anew, without the room that deleted records left in it.
void Main_CompactFile(const CommandCall& call);
