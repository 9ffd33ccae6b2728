#pragma once
// The first occurrence of a standard fact, as the individual's or marriage's own record holds it: what
// facts.h and citations.h are built on. Everyone else asks individual.h, marriage.h or them.
//
// A code may be any of the fact. Where the record has no such field, reading gives nothing and setting does
// nothing.

#include <string_view>

#include "model/facts/fact_codes.h"
#include "model/people/record_ref.h"
#include "platform/base/dates/date.h"
#include "storage/family_file.h"

DateValue First_GetDate(const FamilyFile& file, RecordRef record, FIELDCODE code);
void First_SetDate(FamilyFile& file, RecordRef record, FIELDCODE code, DateValue date);

// Heads of the text's line and of the citation list. The setters free nothing.
RecordNo First_GetLine(const FamilyFile& file, RecordRef record, FIELDCODE code);
void First_SetLine(FamilyFile& file, RecordRef record, FIELDCODE code, RecordNo line);
void First_SetText(FamilyFile& file, RecordRef record, FIELDCODE code, std::u16string_view text);
RecordNo First_GetCites(const FamilyFile& file, RecordRef record, FIELDCODE code);
void First_SetCites(FamilyFile& file, RecordRef record, FIELDCODE code, RecordNo list);

// The list of the record's further occurrences and custom facts.
RecordNo First_GetFieldRefs(const FamilyFile& file, RecordRef record);
void First_SetFieldRefs(FamilyFile& file, RecordRef record, RecordNo list);
