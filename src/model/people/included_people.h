#pragma once
// The people that a report includes (Opt::Group), in the order that its style asks for (Opt::SortField).

#include <vector>

#include "storage/indexes/groups.h"

GroupOrder Style_GetGroupOrder(const FamilyFile& file, RecordNo style);

// Each member once. The group itself is left in its stored order.
std::vector<RecordNo> Group_People(FamilyFile& file, GroupNo group, GroupOrder order);
std::vector<RecordNo> Style_IncludedPeople(FamilyFile& file, RecordNo style);
// The same; who has an alternate name stands where that belongs, as far as the group lists such names.
std::vector<RecordNo> Style_IncludedPeopleByAka(FamilyFile& file, RecordNo style);
