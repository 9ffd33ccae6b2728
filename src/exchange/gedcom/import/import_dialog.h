#pragma once
// The user's part in an import (import_file.h).

#include "exchange/gedcom/import/import_file.h"
#include "platform/ui/windows/window.h"

// For the file at `path`: how names and places are read, and which items.
GedAskImport Ged_AskOptions(Window owner, const std::string& path);
// For Ged_ImportText: which items go where.
GedAskImport Ged_AskItems(Window owner);

// Tells what came of reading the file at `path` into the family file at `target`, and offers the log.
void Ged_ShowResult(Window owner, const std::string& path, const std::string& target,
                    const GedImported& result);
