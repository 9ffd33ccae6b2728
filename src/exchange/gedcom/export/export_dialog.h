#pragma once
// Writes a GEDCOM file with the user at hand.

#include <optional>
#include <string>

#include "model/sources/sources.h"
#include "platform/ui/windows/window.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

// Which destination the dialog proposes.
enum class GedReaders { AnyProgram, AsLastTime };

// Asks for whom and in which characters the file is written, warns before anything is lost, and writes it
// with progress. `mark` and `origin` as in GedExportOptions. False: the user gave up, and nothing is
// written. Errors as Ged_Export.
bool Ged_ExportWithUser(Window owner, FamilyFile& file, const std::string& path, GedReaders readers,
                        FIELDCODE mark = FIELDCODE_NONE, const std::optional<MasterSource>& origin = {});
