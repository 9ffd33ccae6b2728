#pragma once
// The commands of the File menu that open, make and copy family files.

#include "shell/commands.h"

void Main_ChooseFamilyFile(const CommandCall& call);  // argument: FilePurpose
