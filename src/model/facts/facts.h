#pragma once
// Facts: a date, a text and citations that belong together. A fact may occur several times.
//
// Occurrence 0 of a standard fact stands in the individual's or marriage's own record (individual.h,
// marriage.h); its alternates, and all occurrences of custom facts, are kept here. Functions take any field
// code of the fact.

#include "model/facts/fact_codes.h"
#include "model/names/name_value.h"
#include "model/people/record_ref.h"
#include "platform/base/dates/date.h"
#include "storage/family_file.h"

struct FactValue {
    DateValue date;
    RecordNo line = 0;         // head of the text's line
    RecordNo citations = 0;    // head of the citation list
    std::uint8_t subcode = 0;  // of a marriage's facts 16 and 17: the kind or status
    NameValue name;            // of the name fact alone
};
bool Fact_IsEmpty(const FactValue& value);

// An occurrence that doesn't exist reads as empty; a put at Fact_Count appends.
FactValue Fact_Get(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence);
void Fact_Put(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence, const FactValue& value);
int Fact_Count(const FamilyFile& file, RecordRef record, FIELDCODE code);
// With its text and citations. The first alternate takes the place of a deleted first occurrence.
void Fact_Delete(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence);

// One part of an occurrence. The address lines, death cause and medical notes of individuals have a text
// alone, once.
DateValue Fact_GetDate(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence);
void Fact_SetDate(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence, DateValue date);
RecordNo Fact_GetLine(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence);
void Fact_SetLineText(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence,
                      std::u16string_view text);
RecordNo Fact_GetCites(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence);
void Fact_SetCites(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence, RecordNo citations);
NameValue Fact_GetName(const FamilyFile& file, RecordNo individual, int occurrence);
void Fact_SetName(FamilyFile& file, RecordNo individual, int occurrence, const NameValue& name);

// When a program last changed the record: GEDCOM files bring that along for everybody, and it tells nothing
// about a life. With a text or a source it is a fact of the user's own.
bool Fact_IsRecordChange(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence);

// All alternates and custom facts of a record that is about to be deleted; the first occurrences of standard
// facts stay.
void Fact_DeleteAll(FamilyFile& file, RecordRef record);
// Whether the record has alternates or custom facts.
bool Fact_HasFieldRefs(const FamilyFile& file, RecordRef record);
// Whether they all belong to the code's fact, whose first occurrence isn't empty.
bool Fact_OnlyFactIs(const FamilyFile& file, RecordRef record, FIELDCODE code);
