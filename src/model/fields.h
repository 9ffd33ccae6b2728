#pragma once
// What kind of datum a field code names, and what it is called.

#include <string>
#include <string_view>
#include <vector>

#include "model/fact_codes.h"
#include "model/record_ref.h"
#include "storage/family_file.h"

// Whose record holds the field.
enum class FieldClass { None, Individual, Marriage, Attachment, Source, Journal, Label };
// How its value is kept and shown.
enum class FieldType {
    None,
    Date,
    Text,
    Name,
    Sex,
    Parentage,
    MarriageKind,
    MarriageStatus,
    Number,
    Measure,
    RefNum,
    Citations,
    Title,
    Flag,
    Record,
    MarriageList,
    Attachments,
    ObjectType,
    NameFormat,
    ImportStatus,
};
FieldClass Field_GetClass(FIELDCODE code);
FieldType Field_GetType(FIELDCODE code);
// Has a date, or belongs to one that has.
constexpr bool Field_IsFactField(FIELDCODE code) {
    const FactNo fact = Fact_Number(code);
    return fact != FactNone && fact != FactName;
}
// A marriage's kind and status stand for its facts 16 and 17: the fixed code of the same part, or the code
// itself.
FIELDCODE Field_BaseField(FIELDCODE code);
// MRG_DATE_0 or MRG_DATE_1 as the fact of this marriage's kind or status: "Marriage", "Friends", "Divorce".
FIELDCODE Field_MrgKindField(const FamilyFile& file, RecordNo marriage, FIELDCODE code);

// Wordings of a field's name. The words stand in resources/texts/fields.tsv.
enum class Caption {
    Label,  // before the value: "Born", "in"
    Name,   // by itself, in lists: "Birth", "Birth place"
    Short,  // where space is scarce: "b."
};
// The file gives labels of the user's own, the marriage its kind's words. Both may be missing.
std::u16string Field_GetCaption(const FamilyFile* file, FIELDCODE code, Caption caption,
                                RecordNo marriage = 0);
// The name as the file labels it.
std::u16string Field_GetLabel(const FamilyFile* file, FIELDCODE code);
std::u16string Field_GetName(FIELDCODE code, Caption caption);
FIELDCODE Field_CodeByName(std::u16string_view name);  // of a fixed field; 0 for none

// The fact with a label: its code, 0 for none.
FIELDCODE Field_IndFactByLabel(const FamilyFile& file, std::u16string_view label, FactPart part);
FIELDCODE Field_MrgFactByLabel(const FamilyFile& file, std::u16string_view label, FactPart part);
// The same, made when it is missing; the date's code.
FIELDCODE Field_IndFactByName(FamilyFile& file, std::u16string_view label);
FIELDCODE Field_MrgFactByName(FamilyFile& file, std::u16string_view label);

// The file's labelled facts by their names; the dates' codes. Facts that only another country knows are left
// out, unless `all`.
std::vector<FIELDCODE> Field_BuildFactList(const FamilyFile& file, bool individuals, bool marriages,
                                           bool all = false);

struct FactTally {
    FIELDCODE code = 0;  // of the date; IND_NAME for the name
    int count = 0;
};
// The facts that a record holds, with their occurrences. A marriage's own first come as its kind and status.
std::vector<FactTally> Field_ListFacts(const FamilyFile& file, RecordRef record);
