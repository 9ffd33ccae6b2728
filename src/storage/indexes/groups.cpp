/*
 * Keeps who belongs to each group and lists the members in the order chosen for it. Readers go
 * through Shown, which caches the visible members in the Group, while changes go through
 * Group_LoadForChange. GroupEveryone has no stored list: its answers come from the name index or
 * the table of individuals. The common group is held twice, as a member list and as a flag in each
 * member's record, so code that changes one has to change the other.
 */
#include "storage/indexes/groups.h"

#include <algorithm>
#include <utility>

#include "platform/base/progress.h"
#include "storage/indexes/group_store.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "texts/storage.h"

namespace {

// Stored falls to ByName here; Shown never asks for it, but GroupEveryone gets it when that order
// is set for it.
IndOrder IndexOf(GroupOrder order) {
    return order == GroupOrder::BirthUp || order == GroupOrder::BirthDown ? IndOrder::ByBirth
                                                                          : IndOrder::ByName;
}
bool IsDown(GroupOrder order) { return order == GroupOrder::NameDown || order == GroupOrder::BirthDown; }

GroupOrder OrderOf(const FamilyFile& file, GroupNo group) {
    const auto& set = File_State<GroupSet>(file).orders;
    const auto found = set.find(group);
    if (found != set.end()) return found->second;
    return group == GroupEveryone ? GroupOrder::NameUp : GroupOrder::Stored;
}

// The individuals of the index that `wanted` accepts, each once.
template <class Wanted>
std::vector<RecordNo> InOrder(const FamilyFile& file, IndOrder order, Wanted wanted) {
    std::vector<RecordNo> found;
    const std::uint32_t count = NameNdx_GetCount(file);
    for (std::uint32_t i = 0; i < count; ++i) {
        const IndEntry entry = NameNdx_GetAt(file, i, IndList::All, order);
        // Somebody with an alternate name has a second entry with variant 1. Taking variant 0
        // alone is what lists each person once.
        if (entry.variant == 0 && wanted(entry.individual)) found.push_back(entry.individual);
    }
    return found;
}

// The members that exist, in the group's order. Good until another group is loaded.
const std::vector<RecordNo>& Shown(const FamilyFile& file, GroupNo n) {
    // Gives the function something lasting to refer to when the group isn't stored.
    static const std::vector<RecordNo> nobody;
    if (!Group_IsStored(file, n)) return nobody;
    Group& group = Group_Load(file, n);
    const GroupOrder order = OrderOf(file, n);
    // Stored order doesn't depend on the name index, so its key holds 0 in place of the revision
    // and the list survives changes there.
    const bool sorted = order != GroupOrder::Stored;
    // Deleting somebody, and undoing that, changes who exists.
    const auto key = std::tuple(order, sorted ? NameNdx_GetRevision(file) : 0, file.deleted_individuals,
                                Cache_GetUndoState(file) == UndoUndone);
    // Membership isn't part of the key, so a change to the members doesn't by itself make it
    // differ.
    if (group.shown_key == key) return group.shown;
    if (sorted) {
        // This walks the whole index rather than the group, so the cost grows with the file, even
        // for a group of two.
        group.shown =
            InOrder(file, IndexOf(order), [&](RecordNo individual) { return group.has.Has(individual); });
        if (IsDown(order)) std::ranges::reverse(group.shown);
    } else {
        group.shown.clear();
        // Deleted members stay in `members` and are only left out here, so when a deletion is
        // undone they show up again in their old place.
        std::ranges::copy_if(group.members, std::back_inserter(group.shown),
                             [&](RecordNo individual) { return Ind_IsInUse(file, individual); });
    }
    group.shown_key = key;
    return group.shown;
}

// Returns a copy, so the caller may load or change groups while going through it. Everyone is read
// from the table and not from the index, which would give those with an alternate name twice.
std::vector<RecordNo> MembersOf(const FamilyFile& file, GroupNo group) {
    if (group != GroupEveryone) return Shown(file, group);
    std::vector<RecordNo> everyone;
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n)
        if (Ind_IsInUse(file, n)) everyone.push_back(n);
    return everyone;
}

void SetCommonFlag(FamilyFile& file, RecordNo individual, bool on) {
    std::uint8_t* flags = Ind_GetForWrite(file, individual) + IndFlagsOffset;
    Store16(flags, static_cast<std::uint16_t>(on ? Load16(flags) | IndCommonGroupFlag
                                                 : Load16(flags) & ~IndCommonGroupFlag));
}

// -> the first one who wasn't a member yet, 0 for none.
RecordNo Add(FamilyFile& file, GroupNo n, const std::vector<RecordNo>& individuals) {
    if (!Group_IsStored(file, n)) return 0;
    RecordNo first = 0;
    for (const RecordNo individual : individuals) {
        // Tested anew for each one, so a number that occurs twice in `individuals` is added once.
        // The group is loaded for change only when somebody new turns up.
        if (!Ind_IsInUse(file, individual) || Group_IsMember(file, individual, n)) continue;
        Group_LoadForChange(file, n).Add(individual);
        // Group_IsMember reads this flag and not the list, so without it the common group would
        // seem to lack its new member.
        if (n == GroupCommon) SetCommonFlag(file, individual, true);
        if (!first) first = individual;
    }
    return first;
}

}  // namespace

std::uint32_t Group_GetSize(const FamilyFile& file, GroupNo group) {
    if (group == GroupEveryone) return NameNdx_GetCount(file);
    return static_cast<std::uint32_t>(Shown(file, group).size());
}

IndEntry Group_GetMember(const FamilyFile& file, GroupNo group, std::uint32_t position) {
    const GroupOrder order = OrderOf(file, group);
    if (group == GroupEveryone) {
        const std::uint32_t count = Group_GetSize(file, group);
        // Has to come before the subtraction below, which would wrap around for a position past
        // the end. With 5 entries in a downward order, position 0 gives entry 4 and position 4
        // gives entry 0.
        if (position >= count) return {};
        return NameNdx_GetAt(file, IsDown(order) ? count - 1 - position : position, IndList::All,
                             IndexOf(order));
    }
    const std::vector<RecordNo>& members = Shown(file, group);
    return position < members.size() ? IndEntry{members[position]} : IndEntry{};
}

bool Group_IsMember(const FamilyFile& file, RecordNo individual, GroupNo group) {
    if (!Ind_IsInUse(file, individual)) return false;
    if (group == GroupEveryone) return true;
    // Answered from the record alone, without loading the group.
    if (group == GroupCommon) return Load16(Ind_Get(file, individual) + IndFlagsOffset) & IndCommonGroupFlag;
    return Group_IsStored(file, group) && Group_Load(file, group).has.Has(individual);
}

bool Group_Equal(const FamilyFile& file, GroupNo a, GroupNo b) {
    if (a == b) return true;
    // GroupNone and GroupEveryone equal nobody but themselves.
    if (a <= GroupEveryone || b <= GroupEveryone) return false;
    // Copies, because loading the second group may end the life of the first reference, and
    // because sorting in place would spoil the cached order.
    std::vector<RecordNo> left = Shown(file, a), right = Shown(file, b);
    std::ranges::sort(left);
    std::ranges::sort(right);
    return left == right;
}

void Group_SetOrder(FamilyFile& file, GroupNo group, GroupOrder order) {
    // Nothing is sorted here; the order is part of Shown's key, so the next reading makes the list
    // again.
    File_State<GroupSet>(file).orders[group] = order;
}

bool Group_AddMember(FamilyFile& file, GroupNo group, RecordNo individual) {
    // Also false when the group isn't stored or the individual isn't in use.
    return Add(file, group, {individual}) != 0;
}

void Group_Clear(FamilyFile& file, GroupNo n) {
    // A copy, since the group changes below. Deleted members aren't shown and so stay: in stored
    // order, 5, 9, 7 with 9 deleted leaves 9 in the list.
    const std::vector<RecordNo> leaving = Shown(file, n);
    if (leaving.empty()) return;
    Group& group = Group_LoadForChange(file, n);
    for (const RecordNo member : leaving) {
        group.has.Set(member, false);
        if (n == GroupCommon) SetCommonFlag(file, member, false);
    }
    // With the marks already cleared, one pass removes everybody, with no search for each member.
    std::erase_if(group.members, [&](RecordNo member) { return !group.has.Has(member); });
}

void Group_ClearWithProgress(FamilyFile& file, GroupNo group) {
    if (group != GroupCommon) return Group_Clear(file, group);
    const WaitBoxScope box(Text::Emptying);
    WaitBox_SetRange(0, 100);
    const RecordNo size = Ind_GetTableSize(file);
    for (RecordNo n = 1; n < size; ++n) {
        // Only records that carry the flag are written.
        if (Group_IsMember(file, n, GroupCommon)) SetCommonFlag(file, n, false);
        if (n % 4096 == 0) WaitBox(n, size);
    }
    // Replaces the whole group, deleted members and cached list included. `changed` must be given,
    // or the assignment would set it back to false.
    Group_LoadForChange(file, GroupCommon) = {.changed = true};
}

void Group_MarkMembers(FamilyFile& file, GroupNo group) {
    for (const RecordNo member : MembersOf(file, group)) file.marks.Set(member, true);
}

GroupNo Group_CopyToFile(const FamilyFile& source, GroupNo from, FamilyFile& target, GroupNo to, bool keep,
                         const IndividualMap& map) {
    // Taken before anything is cleared, so a group can be copied onto itself.
    std::vector<RecordNo> members = MembersOf(source, from);
    if (map)
        for (RecordNo& member : members) member = map(member);
    // The common group stays common in another file; copied within its own file it becomes a new
    // list, as any list group does.
    if (to == GroupNone)
        to = from == GroupCommon && &source != &target ? GroupCommon : Group_CreateList(target);
    if (!keep) Group_Clear(target, to);
    // Numbers that aren't in use in the target are passed over by Add.
    Add(target, to, members);
    return to;
}

void Group_RemapMembers(FamilyFile& file, GroupNo n, const IndividualMap& map) {
    // The common group is left out: its members are also flagged in their records, which this
    // doesn't touch.
    if (!Group_IsList(n) || !Group_IsStored(file, n)) return;
    Group& group = Group_LoadForChange(file, n);
    const std::vector<RecordNo> members = std::exchange(group.members, {});
    // Old and new numbers may overlap. With 3 becoming 5 and 5 becoming 8, a mark left from the
    // old 5 would make Add take the new 5 for a member already there.
    group.has.Clear();
    for (const RecordNo member : members)
        if (const RecordNo mapped = map(member)) group.Add(mapped);
}
