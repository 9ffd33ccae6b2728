#pragma once
// The automatic backup copy: the family file as it was closed last, beside it.

#include <string>

#include "platform/ui/windows/window.h"

std::string Main_BackupPath(const std::string& path);
// Of a family file that has just been closed. A copy that can't be made leaves the last one; the user is
// told.
void Main_CopyBackup(Window owner, const std::string& path);
