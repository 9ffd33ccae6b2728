#pragma once
// The groups of an open file in memory, for groups.cpp.

#include <map>
#include <optional>
#include <span>
#include <tuple>

#include "storage/indexes/groups.h"
#include "storage/records/marks.h"

struct Group {
    std::vector<RecordNo> members;  // in the order in which they were added, deleted individuals included
    MarkSet has;                    // the same, for quick answers
    bool changed = false;           // and not yet in its stream

    // The members that exist, in the order asked for last. Valid while the key is.
    std::vector<RecordNo> shown;
    std::optional<std::tuple<GroupOrder, std::uint64_t, RecordNo, bool>> shown_key;

    bool Add(RecordNo individual);  // false when it was there
};

struct GroupSet {
    std::map<GroupNo, Group> groups;  // those that changed, and some that were read
    std::map<GroupNo, Group> undone;  // `groups`, while the pending action is undone
    std::map<GroupNo, GroupOrder> orders;
};

// The common group and the list groups in use; the others are kept nowhere.
bool Group_IsStored(const FamilyFile& file, GroupNo group);
// Good until another group is loaded.
Group& Group_Load(const FamilyFile& file, GroupNo group);
Group& Group_LoadForChange(FamilyFile& file, GroupNo group);

// The list tells which list groups are in use.
bool Group_IsListSound(const FamilyFile& file);
// Every group that has members counts as in use.
void Group_MakeListAnew(FamilyFile& file);

// What the next commit would write, for saved_action.cpp: for each group its number, how many members, the
// members.
std::vector<std::uint32_t> Group_PackChanges(const FamilyFile& file);
void Group_UnpackChanges(FamilyFile& file, std::span<const std::uint32_t> packed);
