#pragma once
// Groups: named sets of individuals that views, reports, books and searches show or choose from.
//
// A change stays in memory until the pending action is committed, and undo and redo take it back and forth
// like every other change. Any number of groups can be changed at a time; reading one never drops another's
// changes. Deleted individuals leave their groups at once.

#include <functional>
#include <vector>

#include "storage/indexes/name_index.h"
#include "storage/records/field_code.h"

using GroupNo = std::uint32_t;
inline constexpr GroupNo GroupNone = 0;        // never has members
inline constexpr GroupNo GroupEveryone = 1;    // every individual
inline constexpr GroupNo GroupCommon = 2;      // the user's choice
inline constexpr GroupNo GroupFirstList = 32;  // from here on list groups, made by Group_CreateList
constexpr bool Group_IsList(GroupNo group) { return group >= GroupFirstList; }
// The flag that the group's members carry in their records, 0 for none.
constexpr FIELDCODE Group_AttrCode(GroupNo group) {
    return group == GroupCommon ? IND_INDGROUP_COMMON : FIELDCODE_NONE;
}

enum class GroupOrder { NameUp, NameDown, BirthUp, BirthDown, Stored };

// GroupEveryone lists an individual once for each name, the other groups once.
std::uint32_t Group_GetSize(const FamilyFile& file, GroupNo group);
// Positions count from 0, in the group's order. Past the end: individual 0.
IndEntry Group_GetMember(const FamilyFile& file, GroupNo group, std::uint32_t position);
bool Group_IsMember(const FamilyFile& file, RecordNo individual, GroupNo group);
bool Group_Equal(const FamilyFile& file, GroupNo a, GroupNo b);  // the same members, in any order

// The order counts until the file is closed. A new one lists its members as they were added, GroupEveryone by
// name.
void Group_SetOrder(FamilyFile& file, GroupNo group, GroupOrder order);

bool Group_AddMember(FamilyFile& file, GroupNo group, RecordNo individual);  // false when it was one already
void Group_Clear(FamilyFile& file, GroupNo group);
// The same when the members' flags may disagree with the list: it looks at everybody.
void Group_ClearWithProgress(FamilyFile& file, GroupNo group);

// Gives every member the work mark, beside the marks that are there.
void Group_MarkMembers(FamilyFile& file, GroupNo group);

// What becomes of an individual in a copy or an append: its new number, 0 when it wasn't copied.
using IndividualMap = std::function<RecordNo(RecordNo)>;

// Copies the members into group `to` of the target; 0 makes a new list group (in another file, the common
// group stays the common group). `keep` adds to the members that are there. -> the group. Without a map
// numbers stay.
GroupNo Group_CopyToFile(const FamilyFile& source, GroupNo from, FamilyFile& target, GroupNo to = GroupNone,
                         bool keep = false, const IndividualMap& map = {});
// After an append: a list group whose members still have the numbers of the appended file.
void Group_RemapMembers(FamilyFile& file, GroupNo group, const IndividualMap& map);

GroupNo Group_CreateList(FamilyFile& file);  // a new, empty list group; ErrorTableFull when there are 16,383
void Group_Delete(FamilyFile& file, GroupNo group);
// The next list group in use, 0 at the end.
GroupNo Group_NextList(const FamilyFile& file, GroupNo after = GroupNone);

void Group_Startup();  // Db_Startup calls it
