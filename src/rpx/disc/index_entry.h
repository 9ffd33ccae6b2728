#pragma once
// An individual in the name index of the CDs: 136 bytes in the individual info file, a line in the index
// text.

#include <optional>
#include <string>

#include "rpx/disc/place_coder.h"
#include "rpx/disc/records.h"

inline constexpr std::size_t RpxIndivEntrySize = 136;

enum RpxRelation {
    RpxHasSpouse = 1,
    RpxHasChildren = 2,
    RpxHasGrandchildren = 4,
    RpxHasParents = 8,
    RpxHasGrandparents = 16,
    RpxHasScrapbook = 32,
    RpxHasData = 64,
    RpxHasNote = 128,
};

struct RpxIndivEntry {
    std::int32_t tree_key = 0;  // the submission's number; on the CD its number << 16 and the tree's place
    RecordNo individual = 0;
    std::string surname, given_names;
    DateValue birth, death;
    int birth_code = 0, death_code = 0, locality = 0;  // search/index_codes.h
    int relations = 0;
    bool operator==(const RpxIndivEntry&) const = default;
};

// None for somebody without a name.
std::optional<RpxIndivEntry> RpxIndivEntry_Build(const FamilyFile& file, RpxPlaceCoder& places,
                                                 RpxNumber sequence, RecordNo individual, bool is_private);
RpxRecord RpxIndivEntry_ToRecord(const RpxIndivEntry& entry);
RpxIndivEntry RpxIndivEntry_FromRecord(const RpxRecord& record);
std::uint32_t RpxIndivEntry_PackKey(const RpxIndivEntry& entry);
std::string IndvText_FormatLine(const RpxIndivEntry& entry);
RpxRecordFile IndvInfo_OpenRead(const std::string& path);

// No name, no data and no relatives.
bool RpxIndiv_IsEmpty(const FamilyFile& file, RecordNo individual);
