#pragma once
// Reads a GEDCOM file into a family file with the user at hand, and tells what came of it.

#include <string>

#include "platform/ui/window.h"
#include "storage/family_file.h"

struct GedcomResult {
    std::string log;  // path
    int warnings = 0;
};
// The log is written beside `target`, the path that the family file will have. Raises 101 when the user gives
// up.
GedcomResult Ged_ImportFile(Window owner, FamilyFile& file, const std::string& target,
                            const std::string& path);
// The user may have a look at the log.
void Ged_ShowResult(Window owner, const std::string& path, const std::string& target,
                    const GedcomResult& result);
