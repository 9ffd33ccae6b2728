#pragma once
// Commands that only keys reach, for whoever looks after a damaged file.

#include "shell/commands/commands.h"

void Main_SortByLocale(const CommandCall& call);  // argument: on or off
void Main_CheckIndexes(const CommandCall& call);  // and builds them anew when they are damaged
void Main_CheckCache(const CommandCall& call);
void Main_CheckFile(const CommandCall& call);  // argument: with repair
void Main_ShowFileInfo(const CommandCall& call);
void Main_ClearCommonGroup(const CommandCall& call);
