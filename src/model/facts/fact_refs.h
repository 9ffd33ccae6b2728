#pragma once
// The alternates of a record's standard facts, and all occurrences of its custom facts, as the family file
// keeps them: a list of facts, each with a chain of entries. facts.h is the way to use them.

#include <vector>

#include "model/facts/facts.h"

// Lists are read whole, changed and written back: a record has few facts.
struct FactRef {
    FactNo fact = 0;
    RecordNo chain = 0;
};
std::vector<FactRef> FactRefs_Read(const FamilyFile& file, RecordRef record);
void FactRefs_Write(FamilyFile& file, RecordRef record, const std::vector<FactRef>& refs);

// Of one fact of a person. The records have room for no more.
inline constexpr int FactMostOccurrences = 3855;

// One occurrence, without the name: that one's text stands in the line.
struct FactEntry {
    DateValue date;
    RecordNo line = 0;
    RecordNo citations = 0;
    std::uint8_t subcode = 0;
    bool operator==(const FactEntry&) const = default;
};
std::vector<FactEntry> FactEntries_Read(const FamilyFile& file, RecordRef record, FactNo fact);
// An empty list takes the fact out of the record. Raises ErrorFileFault for more than fit.
void FactEntries_Write(FamilyFile& file, RecordRef record, FactNo fact,
                       const std::vector<FactEntry>& entries);

// The order in which alternates are kept: by date, then text. Never 0, even for two that are alike.
int Fact_CompareFactRefs(const FamilyFile& file, FactNo fact, const FactEntry& a, const FactEntry& b);

// The type of the records that hold an entry's text or citations.
FIELDCODE FactEntry_Tag(FIELDCODE code, FactPart part);
