#pragma once
// What the user is asked before a GEDCOM file is read into a family file.

#include "exchange/gedcom/import.h"
#include "platform/ui/window.h"

// How names and places are read, and which items go where. Call it between Scan and Run; the answers are kept
// in the family file. `facts` must live as long as the options. False: the user gave up.
bool Ged_AskImport(Window owner, FamilyFile& file, const GedImporter& import, GedImportOptions& options,
                   GedFactMap& facts);
