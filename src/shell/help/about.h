#pragma once
// What the program tells about itself, the family file and the computer.

#include <cstdint>

#include "shell/commands/commands.h"

void About_Run(const CommandCall& call);
void FileStatus_Run(const CommandCall& call);  // only looks: the last step can still be undone
void SysInfo_Run(const CommandCall& call);

// Marriages in which the partners have an ancestor in common, or one descends from the other. When the user
// stops the count, the rest is estimated.
std::uint64_t Stats_CountRelated(const FamilyFile& file);
void Stats_ShowRelated(const CommandCall& call);
