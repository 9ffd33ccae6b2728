#pragma once
// An individual's identifiers: the files and contributions that the record came through, in a numbered
// sequence.

#include <cstdint>
#include <string>
#include <string_view>

#include "model/people/individual.h"

struct IndIdEntry {
    std::uint8_t kind = 0;
    std::uint16_t sequence = 0;
    std::string text;
    bool operator==(const IndIdEntry&) const = default;
};
IndIdEntry IndId_Get(const FamilyFile& file, RecordNo individual, int position);  // from 1; 0 is the last

// The next in the sequence, which begins with 0. 20 characters are kept.
void IndId_Add(FamilyFile& file, RecordNo individual, std::uint8_t kind, std::string_view text);
// Adds the other's to the survivor's. The shorter sequence moves up, so that both end with the same number.
void IndId_Merge(FamilyFile& file, RecordNo survivor, RecordNo other);
