#pragma once
// Writes a family file, or its marked people, as a GEDCOM file.

#include <functional>
#include <string>

#include "exchange/gedcom/charset.h"
#include "storage/family_file.h"
#include "storage/field_code.h"

// Who will read the file; stored in family files.
enum class GedDestination { General, Vinekeep, Other, Temple, Archive };

struct GedExportOptions {
    GedDestination destination = GedDestination::General;
    GedCharset charset = GedCharset::Utf8;
    bool version_55 = true;  // else 4.0, for very old readers
    bool indent = false;
    bool abbreviate = true;
    FIELDCODE mark = FIELDCODE_NONE;  // IND_TEMP_1: only marked people
};
GedExportOptions Ged_LoadExportOptions(const FamilyFile& file);
void Ged_StoreExportOptions(FamilyFile& file, const GedExportOptions& options);

// A letter that the chosen character set lacks, in what is written about somebody.
struct GedLostLetter {
    char16_t letter = 0;
    RecordNo individual = 0;
};
// Asked once, before the file takes its name: go on without such letters?
using GedAskLost = std::function<bool(const GedLostLetter&)>;

// An existing file is replaced only when the new one is complete. Raises 101 when the user stops, 129 or 130
// when it can't be written.
void Ged_Export(const FamilyFile& file, const std::string& path, const GedExportOptions& options,
                const GedAskLost& ask = {});
