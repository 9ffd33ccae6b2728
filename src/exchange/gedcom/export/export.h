#pragma once
// Writes a family file, or its marked people, as a GEDCOM file.

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "exchange/gedcom/lines/charset.h"
#include "model/sources/sources.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

// Who will read the file; stored in family files. What each takes is a table in export.cpp.
enum class GedDestination { General, Vinekeep, Other, Temple, Archive };

struct GedExportOptions {
    GedDestination destination = GedDestination::General;
    GedCharset charset = GedCharset::Utf8;
    bool version_55 = true;  // else 4.0, for very old readers
    bool indent = false;
    bool abbreviate = true;
    // These are not stored:
    FIELDCODE mark = FIELDCODE_NONE;  // IND_TEMP_1: only marked people, and the sources that they cite
    bool with_submitter = true;
    std::optional<MasterSource> origin;  // where the whole family file comes from: every fact cites it
};
// The character set always begins as today's programs want it.
GedExportOptions Ged_LoadExportOptions(const FamilyFile& file);
void Ged_StoreExportOptions(FamilyFile& file, const GedExportOptions& options);

// An archive's description of a family file as its origin: "title~author~publication~medium~comments".
MasterSource Ged_SourceOfDescription(std::u16string_view description);

// What the family file has and the GEDCOM file won't.
struct GedLoss {
    enum Kind {
        Letter,          // the character set lacks it
        FurtherParents,  // the destination takes one pair
        DeathCause,      // the destination takes none
        Pictures,        // no GEDCOM file holds them
        Journal,         // of research; nor that
    } kind;
    RecordNo individual = 0;  // the first whom it concerns; 0 when it is nobody, but a source or the header
    char16_t letter = 0;
};
// Asked once, with the first loss of each kind, before the file takes its name: write it all the same?
using GedAskLost = std::function<bool(const std::vector<GedLoss>&)>;

// An existing file is replaced only when the new one is complete. Raises ErrorCancelled when the user stops,
// ErrorCantCreate or ErrorCantWrite when it can't be written. The family file isn't changed.
void Ged_Export(const FamilyFile& file, const std::string& path, const GedExportOptions& options,
                const GedAskLost& ask = {});

// For programs and services to take over: in a form that loses no text, and without a question.
void Ged_ExportToPath(const FamilyFile& file, const std::string& path, FIELDCODE mark,
                      GedDestination destination, bool with_submitter);
// Hands `upload` such a file with its submitter, and removes it again. False after any error, which is
// cleared.
bool Ged_ExportAndUpload(const FamilyFile& file, FIELDCODE mark,
                         const std::function<void(const std::string& path)>& upload);
