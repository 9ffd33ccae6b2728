#pragma once
// Moves occurrences of facts: to the front, to another fact, into order, into another file.

#include <vector>

#include "model/facts/facts.h"
#include "model/sources/citations.h"

// Takes an occurrence out of the record; its text and citations now belong to the caller.
FactValue Fact_Take(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence);
// Puts it before all others. A marriage takes on the kind or status that belongs to it.
void Fact_PutFirst(FamilyFile& file, RecordRef record, FIELDCODE code, const FactValue& value);

// Makes it the fact's first occurrence, the one that is shown. Those before it move one place down.
void Fact_MakeFirst(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence);
// The occurrence becomes the last one of another fact.
void Fact_Move(FamilyFile& file, RecordRef record, FIELDCODE from, FIELDCODE to, int occurrence);
// The same with every occurrence of every individual or marriage. Shows the progress box.
void Fact_MoveAll(FamilyFile& file, FIELDCODE from, FIELDCODE to);

// Puts alternates in the order of their dates, then texts, as the check of a file expects them: whoever
// changed a record's alternates calls it at the end, when nobody holds their numbers any more. First
// occurrences keep their place.
void Fact_Sort(FamilyFile& file, RecordRef record);

// What a record has beyond the first occurrences of standard facts, in the file's order.
struct FactOccurrence {
    FIELDCODE code = 0;  // of the date; of a marriage's facts 16 and 17, that of the kind or status
    DateValue date;
    RecordNo line = 0;
    RecordNo citations = 0;
};
std::vector<FactOccurrence> Fact_ListFurther(const FamilyFile& file, RecordRef record);

// Copies those into a record of another file, under the other file's numbers of the same labels.
// Fact_CopyFirst does so with the first occurrence of a standard fact.
void Fact_CopyFirst(const FamilyFile& source, RecordRef record, FIELDCODE code, FamilyFile& target,
                    RecordRef to, const SourceMap* sources);
void Fact_CopyFurther(const FamilyFile& source, RecordRef record, FamilyFile& target, RecordRef to,
                      const SourceMap* sources, int version = CurrentFormatVersion);
