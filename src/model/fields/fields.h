#pragma once
// What kind of datum a field code names, and what it is called.

#include <string>
#include <string_view>

#include "model/facts/fact_codes.h"
#include "model/people/record_ref.h"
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
    Stored,  // what only the file's own workings read
};
FieldClass Field_GetClass(FIELDCODE code);
FieldType Field_GetType(FIELDCODE code);
// Has a date, or belongs to one that has.
constexpr bool Field_IsFactField(FIELDCODE code) {
    const FactNo fact = Fact_Number(code);
    return fact != FactNone && fact != FactName;
}
// A line of the address, several of them together, or the phone.
constexpr bool Field_IsAddress(FIELDCODE code) {
    return (code >= IND_STREET_1 && code <= IND_PHONE) || code == IND_CITYSTZIP || code == IND_ZIPCITY ||
           code == IND_ADDR_MULTILINE;
}
constexpr bool Field_IsAge(FIELDCODE code) { return code >= RPT_AGEBIRTHFIRSTCHLD && code <= RPT_AGEMRG; }
// A marriage's kind and status stand for its facts 16 and 17: the fixed code of the same part, or the code
// itself.
FIELDCODE Field_BaseField(FIELDCODE code);
// MRG_DATE_0 or MRG_DATE_1 as the fact of this marriage's kind or status: "Marriage", "Friends", "Divorce".
// 0 for other codes.
FIELDCODE Field_MrgKindField(const FamilyFile& file, RecordNo marriage, FIELDCODE code);

// Whether the code belongs to a fact that has a label in the file.
bool Field_IsFactDefined(const FamilyFile& file, FIELDCODE code);

// What a row of a report or a box of a chart shows; 0 where it shows none. Each field is read from the record
// of its class.
struct FieldRow {
    RecordNo individual = 0;
    RecordNo marriage = 0;
    RecordNo attachment = 0;
};
constexpr FieldRow Field_GetRow(RecordRef record) {
    return record.marriage ? FieldRow{.marriage = record.number} : FieldRow{record.number};
}
// The individual or the marriage, as the field's class wants it; number 0 for any other class.
RecordRef Field_GetRecord(const FieldRow& row, FIELDCODE code);
// The occurrences of the code's fact; 1 for a field that is no fact, and without its record.
int Field_FactCount(const FamilyFile& file, const FieldRow& row, FIELDCODE code);

// Wordings of a field's name: the columns of resources/texts/fields.tsv, in their order.
enum class Caption {
    None,
    Label,    // where it is typed: "Born", "in"
    Name,     // by itself: "Birth", "Birth place"
    Report,   // before its value in reports and charts
    Item,     // among what a view may include; RPT_CUSTOMFLD and the pictures keep a %s for what they show
    Heading,  // of a column, and in lists of fields: "Birth date"
    Lds,      // the label on the forms of that church; few fields have one
    Short,    // where space is scarce: "b."
};
struct CaptionEnd {
    int number = 0;  // counts from 1: "Birth 2"
    bool colon = false;
    int value = 0;  // of a field that has several: "Sources2", or "(2)" without a caption
};
// The file gives labels of the user's own and its units, the marriage its kind's words. Both may be missing.
std::u16string Field_GetCaption(const FamilyFile* file, FIELDCODE code, Caption caption,
                                RecordNo marriage = 0, CaptionEnd end = {});
// The name of the fact that the code is a part of, for the heading of its citations.
std::u16string Field_FactCaption(const FamilyFile& file, FIELDCODE code, int number = 0);
// "Marriage", or what stands for it between friends and partners.
std::u16string Field_MarriageWord(const FamilyFile* file, RecordNo marriage);
// The name as the file labels it.
std::u16string Field_GetLabel(const FamilyFile* file, FIELDCODE code);
// Of a fixed field, whatever the file calls it.
std::u16string Field_GetName(FIELDCODE code, Caption caption);
FIELDCODE Field_CodeByName(std::u16string_view name, Caption caption);  // of a fixed field; 0 for none

// The fact with a label: its code, 0 for none.
FIELDCODE Field_IndFactByLabel(const FamilyFile& file, std::u16string_view label, FactPart part);
FIELDCODE Field_MrgFactByLabel(const FamilyFile& file, std::u16string_view label, FactPart part);
// The same, made when it is missing; the date's code. `or_fixed`: a fixed field of that name, such as
// "Height", comes first, and its own code is the answer.
FIELDCODE Field_IndFactByName(FamilyFile& file, std::u16string_view label, bool or_fixed = false);
FIELDCODE Field_MrgFactByName(FamilyFile& file, std::u16string_view label, bool or_fixed = false);

// The height, whole or in its large or small unit.
inline bool Field_IsHeight(FIELDCODE code) {
    return code == IND_HEIGHT || code == IND_HEIGHT_DIV || code == IND_HEIGHT_MOD;
}
