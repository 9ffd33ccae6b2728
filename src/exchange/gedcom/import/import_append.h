#pragma once

#include "exchange/gedcom/import/import_file.h"

// Ged_ImportFile into the file that an append has given (merge/append.h): the user's choices are those that
// the `target` has kept, and it keeps the new ones.
GedImported Ged_ImportForAppend(FamilyFile& file, FamilyFile& target, const std::string& path,
                                const GedAskImport& ask);
