#pragma once
// In which fields two individuals, two marriages or two master sources differ. Citations, notes and pictures
// aren't compared: a merge keeps those of both.

#include <span>
#include <string>
#include <vector>

#include "model/people/record_ref.h"
#include "platform/base/dates/date.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

struct Difference {
    FIELDCODE field = FIELDCODE_NONE;  // of a fact, its date; IND_NAME for names
    int occurrence = 0;
    bool IsChoice() const;  // only one of the two values can stay; of a fact both do
    // A name, birth, death or marriage: both values stay, and one of them is shown everywhere.
    bool IsShownOnce() const;
    bool operator==(const Difference&) const = default;
};

struct Differences {
    std::vector<Difference> list;
    unsigned equal = 0;  // fields and occurrences in which both hold the same
};
// Behind an occurrence that differs, all further ones of that fact are listed too. A birth without a year
// always differs.
Differences Merge_Differences(const FamilyFile& file, RecordRef gone, RecordRef survivor,
                              std::span<const FIELDCODE> left_out = {});
std::vector<Difference> MergeSrc_ListDifferences(const FamilyFile& file, RecordNo a, RecordNo b);

// What an occurrence says, apart from its citations.
struct FactContent {
    DateValue date;
    std::u16string text;  // the place; of a name, the name as it was typed
    bool IsEmpty() const { return date == DateEmpty && text.empty(); }
};
FactContent Merge_ReadFact(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence);
bool Merge_IsSameFact(FIELDCODE code, const FactContent& a, const FactContent& b);
// Whether `a` tells all that `b` tells, and more: "3 March 1988" for "1988" or "Unknown", "Oslo, Norway" for
// "Oslo".
bool Merge_SaysMore(const FactContent& a, const FactContent& b);
// All occurrences, in their order.
bool Merge_HaveSameFacts(const FamilyFile& file, RecordRef a, RecordRef b, FIELDCODE code);

// Of a field that is no fact.
bool Merge_IsFieldEmpty(const FamilyFile& file, RecordRef record, FIELDCODE code);
void Merge_CopyField(FamilyFile& file, RecordRef from, RecordRef to, FIELDCODE code);

// It tells no year.
bool Dup_DateUnknown(DateValue date);
