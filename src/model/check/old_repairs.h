#pragma once
// Faults that earlier programs left in family files. Each file gets these repairs once, when it is opened.

#include "storage/family_file.h"

// Families with less than two members, of which nothing else is known. An import calls it too.
void DBPrefsRemoveEmptyMarriages(FamilyFile& file);
// Entries in people's marriages that are something else; the marriages that they stood for come back.
void DBPrefsRepairMarriageLists(FamilyFile& file);

void OldRepairs_Startup();  // Model_Startup calls it
