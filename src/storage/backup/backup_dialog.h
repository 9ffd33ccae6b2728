#pragma once
// Asks where a backup goes.

#include <string>

#include "platform/ui/windows/window.h"

// The destination for Backup_Run; empty when the user cancels. `family_file` gives the backup its name.
std::string Backup_AskDestination(Window owner, const std::string& family_file);
