#pragma once
// Reads GEDCOM into a family file, step by step; import_file.h does it all for a file on the disk.
//
//   const GedContent content = Ged_OpenContent(bytes);
//   GedImporter import(*file, content);
//   import.Scan();            what is in it
//   ... the user chooses ...
//   import.Run(options);
//
// Nothing is left out silently: what the family file can't hold stands in the log with its line.

#include <memory>
#include <optional>
#include <string>

#include "exchange/gedcom/fact_map.h"
#include "exchange/gedcom/import/import_log.h"
#include "exchange/gedcom/lines/charset.h"
#include "model/people/record_ref.h"
#include "storage/family_file.h"

struct GedImportOptions {
    bool drop_underscores = false;    // in names
    bool space_places = false;        // a blank after every comma
    bool keep_place_start = false;    // of a place that is too long; else its end
    std::optional<GedFactMap> facts;  // what the user chose; none: everything, under its own name
    bool sort = true;                 // marriages by date, children by birth
    // A record out of an archive: a date line that can't be read still says that the event took place.
    bool from_archive = false;
    // A contribution that is read with nobody at hand: its submitter becomes the family file's user, a 29th
    // of February that never was the 28th, and harmless habits of other programs don't count as warnings.
    bool batch = false;
};
GedImportOptions Ged_LoadImportOptions(const FamilyFile& file, GedOrigin origin);
void Ged_StoreImportOptions(FamilyFile& file, GedOrigin origin, const GedImportOptions& options);

class GedImport;

class GedImporter {
  public:
    GedImporter(FamilyFile& file, const GedContent& content);  // both must outlive it
    ~GedImporter();

    // The first pass: ids, and which tags there are. Changes nothing. Raises ErrorNoGedcom when it isn't
    // GEDCOM, ErrorNobodyToImport when it has records, but no people.
    void Scan();
    std::size_t CountPeople() const;  // 0: it is a header alone
    const GedTagCounts& Tags() const;
    std::u16string FactNameOf(GedTag tag) const;  // the file's own name for it

    // Makes the records, and the file's first person the current one. Belongs to the caller's undoable
    // action. Raises ErrorCancelled when the user stops, ErrorNobodyToImport without people.
    void Run(const GedImportOptions& options);
    const GedLog& Log() const;
    const std::u16string& Producer() const;  // the program that wrote the file, with its version
    bool IsWhole() const;                    // false: the file breaks off
    RecordRef LastRecord() const;            // the last family that was made, else the last individual

  private:
    std::unique_ptr<GedImport> import_;
};
