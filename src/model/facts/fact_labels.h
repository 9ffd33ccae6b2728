#pragma once
// Fact labels: the names of a family file's facts. What a user calls "Occupation" or "Military Service" is a
// fact through its label; individuals and marriages have lists of their own.

#include <string>
#include <string_view>
#include <vector>

#include "model/facts/fact_codes.h"
#include "storage/family_file.h"

inline constexpr std::size_t FactLabelMaxLength = 25;

struct FactLabel {
    FactNo number = FactNone;
    std::u16string text;
    RecordNo line = 0;  // where the file keeps the text
    bool may_rename = false;
    bool renamed = false;
    bool foreign = false;  // known only in the program's own country
    bool listed = true;    // offered where facts are chosen
};

// In the file's order. Valid until the next change of a label, undo or redo.
const std::vector<FactLabel>& FactLabel_List(const FamilyFile& file, bool marriage);
std::u16string FactLabel_GetText(const FamilyFile& file, FactNo fact);  // empty for a fact without a label
bool FactLabel_Exists(const FamilyFile& file, FactNo fact);

// The label for another wording of a standard fact: "Birth" for "Born", "Divorce" for "Divorced". Any other
// name stays as it is.
std::u16string FactLabel_TranslateStdName(bool marriage, std::u16string_view name);
// Names are compared without regard to case and blanks around them, and in their other wordings. FactNone
// when there is none.
FactNo FactLabel_Find(const FamilyFile& file, bool marriage, std::u16string_view name);
FactNo FactLabel_FindOrAdd(FamilyFile& file, bool marriage, std::u16string_view name, bool may_rename = true);
// FactNone as number takes the next free one; 306 (individuals) or 307 (marriages) when all are used.
FactNo FactLabel_Add(FamilyFile& file, bool marriage, std::u16string_view name, FactNo number,
                     bool may_rename);

bool FactLabel_SetText(FamilyFile& file, FactNo fact,
                       std::u16string_view name);  // false: it may not be renamed
// Its facts must be moved or deleted first: the number will be used again.
bool FactLabel_Delete(FamilyFile& file, FactNo fact);

// The other file's number of the fact with this label, made when missing. 16 and 17 are the same in every
// file.
FactNo FactLabel_MapToFile(const FamilyFile& source, FactNo fact, FamilyFile& target,
                           int version = CurrentFormatVersion);

void FactLabels_Startup();  // the model's start-up calls it
