#pragma once
// Writes a GEDCOM file with the user at hand.

#include <string>

#include "platform/ui/window.h"
#include "storage/family_file.h"
#include "storage/field_code.h"

// Asks for whom and in which characters the file is written, warns before a letter is lost, and writes it
// with progress. `mark`: IND_TEMP_1 for the marked people alone. False: the user gave up, and nothing is
// written. Errors as Ged_Export.
bool Ged_ExportWithUser(Window owner, FamilyFile& file, const std::string& path,
                        FIELDCODE mark = FIELDCODE_NONE);
