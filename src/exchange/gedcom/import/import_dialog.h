#pragma once
// The user's part in an import (import_file.h).

#include "exchange/gedcom/import/import_file.h"
#include "platform/ui/windows/window.h"

GedAskImport Ged_AskOptions(Window owner);  // for a file: how names and places are read, and which items
GedAskImport Ged_AskItems(Window owner);    // for a text: which items go where

// Tells what came of reading the file at `path` into the family file at `target`, and offers the log.
void Ged_ShowResult(Window owner, const std::string& path, const std::string& target,
                    const GedImported& result);
