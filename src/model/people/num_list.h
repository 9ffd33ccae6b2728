#pragma once
// The people that a chart has met so far, each with a value, a count and some flags of the chart's own.
//
// A list is either a set, filled by NumList_Add and in the order of the record numbers, or a queue, filled by
// NumList_PushByCount and good only for NumList_Last and NumList_Pop. Never both. Copy it by assignment.

#include <array>
#include <cstdint>
#include <map>

#include "storage/family_file.h"
#include "storage/records/field_code.h"

struct NumList {
    struct Element {
        RecordNo number = 0;
        std::uint32_t value = 0;
        int count = 1;
        std::array<std::uint8_t, 6> flags{1, 1, 1, 1, 1, 1};
    };
    std::multimap<std::int64_t, Element> elements;  // by their place in the order
};

bool NumList_Add(NumList& list, RecordNo n);     // false: it was there
bool NumList_Remove(NumList& list, RecordNo n);  // false: it wasn't
void NumList_Clear(NumList& list);
// Null when the list lacks it. An element stays where it is until it is removed.
NumList::Element* NumList_Find(NumList& list, RecordNo n);
const NumList::Element* NumList_Find(const NumList& list, RecordNo n);

// For a number that the list lacks all of these change nothing, and answer 0.
int NumList_GetCount(const NumList& list, RecordNo n);
int NumList_AddCount(NumList& list, RecordNo n, int more);  // the new count
std::uint32_t NumList_GetValue(const NumList& list, RecordNo n);
bool NumList_SetValue(NumList& list, RecordNo n, std::uint32_t value);
std::uint8_t NumList_GetFlag(const NumList& list, RecordNo n, int flag);
bool NumList_SetFlag(NumList& list, RecordNo n, int flag, std::uint8_t value);

// One flag of all elements; or a flag that all these individuals have in the file, such as a work mark.
void NumList_SetFlagAll(NumList& list, int flag, std::uint8_t value);
void NumList_SetFlagAll(const NumList& list, FamilyFile& file, FIELDCODE flag, bool on);

// The lowest count comes out first; of equal ones, the one that went in first.
void NumList_PushByCount(NumList& list, RecordNo n, int count);
// What comes out next; of a set the highest number. 0 when the list is empty.
RecordNo NumList_Last(const NumList& list);
RecordNo NumList_Pop(NumList& list);
