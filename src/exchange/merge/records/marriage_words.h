#pragma once
// How a marriage began and ended: its kind (MRG_KIND) and its status (MRG_STATUS). Each is a word that may
// stand alone, "Divorce", or name the marriage's first fact of that sort, "Divorce, 1950". A fact brings its
// word along into a merge, but a marriage has room for only one word that stands alone.

#include <optional>

#include "storage/family_file.h"
#include "storage/records/field_code.h"

inline constexpr FIELDCODE kMarriageWords[] = {MRG_KIND, MRG_STATUS};

int MrgWord_Get(const FamilyFile& file, RecordNo marriage, FIELDCODE code);
// A first fact under another word stays, as an alternate.
void MrgWord_Set(FamilyFile& file, RecordNo marriage, FIELDCODE code, int word);
bool MrgWord_HasFact(const FamilyFile& file, RecordNo marriage, FIELDCODE code);
// None when it has a fact, or is the word that every new marriage has.
std::optional<int> MrgWord_GetAlone(const FamilyFile& file, RecordNo marriage, FIELDCODE code);
