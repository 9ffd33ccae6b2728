/*
 * Lists the members of a group as record numbers, in an order given by the caller or taken from a
 * style. Members does the work for all three list functions: it switches the group to that order,
 * reads it by position and switches it to the stored order again, which is why the file can't be
 * const.
 */
#include "model/people/included_people.h"

#include "model/people/individual.h"
#include "storage/styles/style.h"

namespace {

std::vector<RecordNo> Members(FamilyFile& file, GroupNo group, GroupOrder order, bool by_aka) {
    Group_SetOrder(file, group, order);
    by_aka = by_aka && group == GroupEveryone;
    std::vector<RecordNo> people;
    const std::uint32_t size = Group_GetSize(file, group);
    people.reserve(size);
    for (std::uint32_t i = 0; i < size; ++i) {
        const IndEntry entry = Group_GetMember(file, group, i);
        // Somebody can have several entries, and this lets one kind through: variant 0 as a rule,
        // the others for people with an alternate name when `by_aka` holds.
        if (entry.individual && (entry.variant != 0) == (by_aka && Ind_HasAka(file, entry.individual)))
            people.push_back(entry.individual);
    }
    Group_SetOrder(file, group, GroupOrder::Stored);
    return people;
}

}  // namespace

GroupOrder Style_GetGroupOrder(const FamilyFile& file, RecordNo style) {
    const bool up = Style_GetValue(file, style, Opt::SortAscending) != 0;
    switch (Style_GetValue(file, style, Opt::SortField)) {
        case IND_NAME: return up ? GroupOrder::NameUp : GroupOrder::NameDown;
        case IND_DATE_0: return up ? GroupOrder::BirthUp : GroupOrder::BirthDown;
        default: return GroupOrder::Stored;
    }
}

std::vector<RecordNo> Group_People(FamilyFile& file, GroupNo group, GroupOrder order) {
    return Members(file, group, order, false);
}

std::vector<RecordNo> Style_IncludedPeople(FamilyFile& file, RecordNo style) {
    return Members(file, Style_GetValue(file, style, Opt::Group), Style_GetGroupOrder(file, style), false);
}

std::vector<RecordNo> Style_IncludedPeopleByAka(FamilyFile& file, RecordNo style) {
    return Members(file, Style_GetValue(file, style, Opt::Group), Style_GetGroupOrder(file, style), true);
}
