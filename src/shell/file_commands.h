#pragma once
// The commands of the File menu that open, make and copy family files.

#include "shell/commands.h"

void Main_NewFile(const CommandCall& call);
void Main_OpenFile(const CommandCall& call);
void Main_OpenStartupFile(const CommandCall& call);
