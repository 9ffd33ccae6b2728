#pragma once
// Reads a GEDCOM file into a family file.
//
//   GedContent content = Ged_OpenContent(*File_ReadAll(path));
//   GedImporter import(*file, content);
//   import.Scan();            what is in it
//   ... the user chooses ...
//   import.Run(options);
//
// Nothing is left out silently: what the family file can't hold stands in the log with its line.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "exchange/gedcom/fact_map.h"
#include "exchange/gedcom/import_log.h"
#include "exchange/gedcom/reader.h"
#include "storage/family_file.h"

// Is the file's first line a GEDCOM header? A file that can't be read isn't one.
bool Ged_IsGedcomFile(const std::string& path);

struct GedImportOptions {
    bool drop_underscores = false;      // in names
    bool space_places = false;          // a blank after every comma
    bool keep_place_start = false;      // of a place that is too long; else its end
    const GedFactMap* facts = nullptr;  // what the user chose; none: everything, under its own name
    bool sort = true;                   // marriages by date, children by birth
};
GedImportOptions Ged_LoadImportOptions(const FamilyFile& file);
void Ged_StoreImportOptions(FamilyFile& file, const GedImportOptions& options);

class GedImport;

class GedImporter {
  public:
    GedImporter(FamilyFile& file, const GedContent& content);
    ~GedImporter();

    // The first pass: ids, and which tags there are. Raises 128 when it isn't GEDCOM, 132 when nobody is in
    // it.
    void Scan();
    const GedTagCounts& Tags() const;
    std::u16string FactNameOf(GedTag tag) const;  // the file's own name for it

    // Makes the records, and the file's first person the current one. Belongs to the caller's undoable
    // action; long files are committed on the way. Raises 101 when the user stops.
    void Run(const GedImportOptions& options);
    const GedLog& Log() const;

  private:
    std::unique_ptr<GedImport> import_;
};
