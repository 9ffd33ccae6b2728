#pragma once
// Lists of fields: those to choose from, and those that a record holds.

#include <span>
#include <vector>

#include "model/fields/fields.h"

// Which of a file's custom facts a list takes in.
struct FactListOptions {
    bool individuals = true, marriages = true;
    bool with_parts = false;  // their texts and citations too; else the dates' codes alone
    Caption order = Caption::Name;
    bool all = false;  // also those that only another country knows
};
// `base` and the custom facts, each once, in the order of their captions. The parts of a fact stay together.
std::vector<FIELDCODE> Field_BuildFactList(const FamilyFile& file, const FactListOptions& options,
                                           std::span<const FIELDCODE> base = {});
// `sections` are three lists, each ended by FIELDCODE_LAST: the first and the last stay as they are, the
// middle one is the base of a fact list.
std::vector<FIELDCODE> Field_ExpandFieldList(const FamilyFile& file, const FactListOptions& options,
                                             std::span<const FIELDCODE> sections);
// The caption in such a list. A marriage's fact is marked when people have one of the same name: "Change
// (marriage)".
std::u16string Field_ListCaption(const FamilyFile& file, FIELDCODE code, Caption caption);
// For lists that have MRG_DATE_0: the fact of the kind "married" would be there twice.
void Field_DropMrgKindFact(std::vector<FIELDCODE>& codes);

struct FactTally {
    FIELDCODE code = 0;  // of the date; IND_NAME for the name
    int count = 0;       // as Fact_Count has it
    bool operator==(const FactTally&) const = default;
};
// The facts that a record holds, with their occurrences. A marriage's own first come as its kind and status.
std::vector<FactTally> Field_ListFacts(const FamilyFile& file, RecordRef record);
