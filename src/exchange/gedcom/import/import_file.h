#pragma once
// Whole imports. Each is one undoable action without a name; after an error or Stop it is taken back.

#include <functional>
#include <optional>
#include <string>

#include "exchange/gedcom/import/import.h"

// Is the file's first line a GEDCOM header? A file that can't be read isn't one.
bool Ged_IsGedcomFile(const std::string& path);
// So that nobody is asked anything about a file that tells of nobody. Raises ErrorGedcomNotOpened when it
// can't be read.
bool Ged_HasPeople(const std::string& path);

// Called when it is known what there is to import, with the options that the family file has kept. It keeps
// the answers, too. False: the user gave up. import_dialog.h has such questions.
using GedAskImport = std::function<bool(FamilyFile&, const GedImporter&, GedImportOptions&)>;

struct GedImported {
    int warnings = 0;
    std::u16string producer;  // the program that wrote it
    std::string log;          // the path; empty for a text, and when it can't be written anywhere
    RecordRef last;           // the last family that was made, else the last individual
    bool is_whole = false;    // else it breaks off
};

// The log gets the GEDCOM file's name, or a free one like it, in the folder of `family_path`: the path that
// the family file is going to have. Without `ask` it is read as a batch (GedImportOptions). Raises
// ErrorCancelled when the user gives up, ErrorGedcomNotOpened when the file can't be read, and what
// GedImporter raises.
GedImported Ged_ImportFile(FamilyFile& file, const std::string& family_path, const std::string& path,
                           const GedAskImport& ask);

// Records out of an archive, with a header like a file's, into the user's open family file. For the viewer of
// archive discs, which can't read any yet (cddb/README.md). None: the user gave up at the question.
std::optional<GedImported> Ged_ImportText(FamilyFile& file, std::string text, const GedAskImport& ask);
