// Where groups are kept: one stream for each in the storage INDGROUPS, and a list that tells which list
// groups are in use. Streams are written by the commit alone, so until then the old members are still there
// for undo.
#include "storage/indexes/group_store.h"

#include <algorithm>
#include <utility>

#include "platform/base/errors/error.h"
#include "storage/file/file_hooks.h"
#include "storage/file/streams.h"
#include "storage/pages/undo.h"
#include "storage/records/chain.h"
#include "storage/records/ind_record.h"

namespace {

constexpr const char16_t* storage_name = u"INDGROUPS";
constexpr std::uint32_t FreeSlot = 0xFFFFFFFF;
constexpr std::size_t MaxLists = 16383;
constexpr std::size_t MaxLoaded = 16;  // unchanged groups kept in memory

GroupSet& SetOf(const FamilyFile& file) { return File_State<GroupSet>(file); }

std::u16string StreamName(GroupNo group) {
    if (group == GroupCommon) return u"I0002COMMON.IGP";
    std::u16string name = u"I0000MULTI.IGP";
    // Writes the list's number as four hexadecimal digits from the right: GroupFirstList + 26
    // gives I001AMULTI.IGP.
    for (GroupNo i = 0, rest = group - GroupFirstList; i < 4; ++i, rest /= 16)
        name[4 - i] = u"0123456789ABCDEF"[rest % 16];
    return name;
}

// One word for each list group: free, or the group stamp of the header.
std::vector<std::uint32_t> ReadSlots(const FamilyFile& file) {
    const Bytes bytes = Chain_Read(file, file.header.Get32(HdrGroupList));
    // Bytes beyond the last whole word are ignored, and so are words beyond MaxLists.
    std::vector<std::uint32_t> slots(std::min(bytes.size() / 4, MaxLists));
    for (std::size_t i = 0; i < slots.size(); ++i) slots[i] = Load32(&bytes[4 * i]);
    return slots;
}

void WriteSlots(FamilyFile& file, const std::vector<std::uint32_t>& slots) {
    Bytes bytes(4 * slots.size());
    for (std::size_t i = 0; i < slots.size(); ++i) Store32(&bytes[4 * i], slots[i]);
    file.header.Set32(HdrGroupList, Chain_Write(file, file.header.Get32(HdrGroupList), bytes, IND_DATE_0, 0));
}

// For numbers that come from outside memory. 0 and numbers out of range are skipped, and
// Group::Add leaves out those it already has.
void AddStored(Group& group, RecordNo member) {
    if (member != 0 && member < IndMaxRecords) group.Add(member);
}

void ReadMembers(const FamilyFile& file, GroupNo n, Group& group) {
    std::unique_ptr<CompoundStorage> storage;
    std::unique_ptr<CompoundStream> stream;
    Bytes bytes;
    std::size_t done = 0;
    // Storage and stream are kept between tries, so a repeated call goes on at the step that
    // failed. If either doesn't exist, `done` stays 0 and the group is empty.
    Db_Retry(file, [&] {
        StgResult result = storage ? S_OK : file.storage->OpenStorage(storage_name, storage);
        if (result == S_OK && !stream) result = storage->OpenStream(StreamName(n), stream);
        if (result == STG_E_FILENOTFOUND) return S_OK;
        if (result != S_OK) return result;
        bytes.resize(std::min<std::uint64_t>(stream->Size(), 4 * IndMaxRecords));
        return stream->ReadAt(0, bytes.data(), bytes.size(), done);
    });
    // Goes by the bytes really read and takes whole words alone: 10 bytes give two members.
    for (std::size_t i = 0; i + 4 <= done; i += 4) AddStored(group, Load32(&bytes[i]));
}

void WriteMembers(FamilyFile& file, GroupNo n, const Group& group) {
    Bytes bytes(4 * group.members.size());
    for (std::size_t i = 0; i < group.members.size(); ++i) Store32(&bytes[4 * i], group.members[i]);
    std::unique_ptr<CompoundStorage> storage;
    Db_Retry(file, [&] {
        const StgResult result = file.storage->OpenStorage(storage_name, storage);
        return result == STG_E_FILENOTFOUND ? file.storage->CreateStorage(storage_name, false, storage)
                                            : result;
    });
    std::unique_ptr<CompoundStream> stream;
    Db_Retry(file, [&] { return storage->CreateStream(StreamName(n), true, stream); });
    Db_Retry(file, [&] {
        std::size_t done = 0;
        const StgResult result = stream->WriteAt(0, bytes.data(), bytes.size(), done);
        // A short write counts as a failure even when the call reports success. A new try writes
        // everything again from the start.
        return result == S_OK && done < bytes.size() ? STG_E_WRITEFAULT : result;
    });
}

// Takes the individuals that the pending action deleted out of every group.
void DropDeleted(FamilyFile& file) {
    const std::vector<RecordNo> deleted = Ind_GetReleased(file);
    if (deleted.empty()) return;
    MarkSet gone;
    bool common = false;
    for (const RecordNo n : deleted) {
        gone.Set(n, true);
        // The flag in the record tells whether the common group has the individual. If none of the
        // deleted ones carries it, that group needn't be loaded.
        common |= (Load16(Ind_Get(file, n) + IndFlagsOffset) & IndCommonGroupFlag) != 0;
    }
    for (GroupNo n = common ? GroupCommon : Group_NextList(file); n != GroupNone;
         n = Group_NextList(file, n)) {
        Group& group = Group_Load(file, n);
        // A group that lost nobody isn't marked, so the commit doesn't write its stream for
        // nothing.
        if (std::erase_if(group.members, [&](RecordNo member) { return gone.Has(member); }) == 0) continue;
        // `has` must agree with `members`. A number left in it would make Group::Add refuse a
        // later individual that gets the same record.
        for (const RecordNo member : deleted) group.has.Set(member, false);
        group.shown_key.reset();
        group.changed = true;
    }
}

void OnCreate(FamilyFile& file, const NewFile& how) {
    if (!how.full) return;
    WriteMembers(file, GroupCommon, {});
    // One free entry rather than none, because Group_IsListSound takes an empty list for a broken
    // one.
    WriteSlots(file, {FreeSlot});
}

void OnOpen(FamilyFile& file, const OpenedFile& how) {
    if (!Group_IsListSound(file)) Group_MakeListAnew(file);
    if (how.unclean) Group_ClearWithProgress(file, GroupCommon);
}

void OnCommit(FamilyFile& file) {
    if (Cache_GetUndoState(file) == UndoNothing || Cache_GetUndoState(file) == UndoUndone) return;
    GroupSet& set = SetOf(file);
    // Has to come before Ind_FreeReleased, as it needs the list of released records and their
    // flags, and before the loop, which writes the groups it has changed.
    DropDeleted(file);
    Ind_FreeReleased(file);
    for (auto& [n, group] : set.groups) {
        if (!group.changed) continue;
        WriteMembers(file, n, group);
        // Reset after the write has succeeded. If it raises an error, this group and those not
        // reached yet are still marked for the next commit.
        group.changed = false;
    }
    // Free entries at the end are cut off, but the first one stays: a used entry followed by two
    // free ones shrinks to one, and so do two free ones.
    std::vector<std::uint32_t> slots = ReadSlots(file);
    const std::size_t before = slots.size();
    while (slots.size() > 1 && slots.back() == FreeSlot) slots.pop_back();
    if (slots.size() < before) WriteSlots(file, slots);
}

// The streams hold the older members, memory the newer ones. After a commit that failed half-way even groups
// that it had written are newer than their streams, so all of them are kept aside.
void OnUndo(FamilyFile& file) { SetOf(file).undone = std::exchange(SetOf(file).groups, {}); }

void OnGiveUp(FamilyFile& file) { SetOf(file).undone.clear(); }

void OnRedo(FamilyFile& file) {
    GroupSet& set = SetOf(file);
    set.groups = std::exchange(set.undone, {});
    // Also those that weren't marked when they were put aside: their streams may hold older
    // members, and an unmarked group could be dropped from memory.
    for (auto& [n, group] : set.groups) group.changed = true;
}

}  // namespace

void Group_Startup() {
    File_SetHooks(FileModule::Groups, {.create = OnCreate,
                                       .open = OnOpen,
                                       .commit = OnCommit,
                                       .undo = OnUndo,
                                       .redo = OnRedo,
                                       .give_up = OnGiveUp});
}

// Rebuilds the list from the streams that exist. A list group counts as in use if its stream has
// any bytes.
void Group_MakeListAnew(FamilyFile& file) {
    // WriteSlots hands this value to Chain_Write, so the new list isn't written over a chain that
    // may be broken.
    file.header.Set32(HdrGroupList, 0);
    std::vector<std::uint32_t> slots{FreeSlot};
    std::unique_ptr<CompoundStorage> storage;
    // Without Db_Retry: if the storage can't be opened, the list simply starts with one free
    // entry.
    if (file.storage->OpenStorage(storage_name, storage) == S_OK) {
        for (const CompoundElement& element : storage->Elements()) {
            // Finds the number by making the name of each possible list until one matches. The
            // stream of the common group and foreign names match none and end at MaxLists.
            GroupNo n = GroupFirstList;
            while (n < GroupFirstList + MaxLists && StreamName(n) != element.name) ++n;
            const std::size_t slot = n - GroupFirstList;
            if (slot == MaxLists || element.size == 0) continue;
            // Fills gaps with free entries: if slot 2 alone has a stream, the list becomes free,
            // free, stamp.
            slots.resize(std::max(slots.size(), slot + 1), FreeSlot);
            slots[slot] = file.header.Get32(HdrGroupStamp);
        }
    }
    WriteSlots(file, slots);
}

bool Group_IsListSound(const FamilyFile& file) {
    // A damaged chain reads as an empty list, which the test below rejects.
    const std::vector<std::uint32_t> slots = Db_ReadDamaged([&] { return ReadSlots(file); });
    const std::uint32_t stamp = file.header.Get32(HdrGroupStamp);
    return !slots.empty() &&
           std::ranges::all_of(slots, [&](std::uint32_t slot) { return slot == FreeSlot || slot == stamp; });
}

bool Group::Add(RecordNo individual) {
    if (has.Has(individual)) return false;
    has.Set(individual, true);
    members.push_back(individual);
    return true;
}

bool Group_IsStored(const FamilyFile& file, GroupNo group) {
    if (!Group_IsList(group)) return group == GroupCommon;
    if (SetOf(file).groups.contains(group)) return true;
    const std::vector<std::uint32_t> slots = ReadSlots(file);
    return group - GroupFirstList < slots.size() && slots[group - GroupFirstList] != FreeSlot;
}

// Takes the group from memory or reads its stream. When 16 or more are loaded, the unchanged ones
// are all dropped first, so a reference to an unchanged group may not outlive the next call that
// loads another. Changed groups stay, whatever their number.
Group& Group_Load(const FamilyFile& file, GroupNo n) {
    GroupSet& set = SetOf(file);
    const auto found = set.groups.find(n);
    if (found != set.groups.end()) return found->second;
    // What an unfinished commit wrote isn't safe in its stream yet.
    if (set.groups.size() >= MaxLoaded && !file.undo.half_written)
        std::erase_if(set.groups, [](const auto& entry) { return !entry.second.changed; });
    Group group;
    ReadMembers(file, n, group);
    return set.groups[n] = std::move(group);
}

Group& Group_LoadForChange(FamilyFile& file, GroupNo n) {
    Cache_MarkChanged(file);
    Group& group = Group_Load(file, n);
    // The mark keeps the group in memory until the commit has written it.
    group.changed = true;
    group.shown_key.reset();
    return group;
}

GroupNo Group_CreateList(FamilyFile& file) {
    std::vector<std::uint32_t> slots = ReadSlots(file);
    // Without a free entry this is the size of the list, which is the index of the entry added
    // below.
    const auto slot = std::ranges::find(slots, FreeSlot) - slots.begin();
    if (slot == static_cast<std::ptrdiff_t>(slots.size())) {
        if (slots.size() == MaxLists) Error(ErrorTableFull);
        slots.push_back(FreeSlot);
    }
    slots[static_cast<std::size_t>(slot)] = file.header.Get32(HdrGroupStamp);
    WriteSlots(file, slots);
    const GroupNo group = GroupFirstList + static_cast<GroupNo>(slot);
    // The number may have been another group's, whose members are still in the stream.
    SetOf(file).groups.erase(group);
    // Creates an empty group in memory, which hides the old stream from Group_Load. The mark makes
    // the commit write over that stream.
    SetOf(file).groups[group].changed = true;
    return group;
}

// Frees the entry in the list and forgets the members in memory, so the commit won't write them.
// The stream itself isn't touched here.
void Group_Delete(FamilyFile& file, GroupNo group) {
    std::vector<std::uint32_t> slots = ReadSlots(file);
    if (!Group_IsList(group) || group - GroupFirstList >= slots.size()) return;
    slots[group - GroupFirstList] = FreeSlot;
    WriteSlots(file, slots);
    SetOf(file).groups.erase(group);
}

GroupNo Group_NextList(const FamilyFile& file, GroupNo after) {
    const std::vector<std::uint32_t> slots = ReadSlots(file);
    // Any number that isn't a list group starts at the first entry; that is how DropDeleted gets
    // from the common group to the lists. `after` itself need not be in use any more.
    for (std::size_t i = Group_IsList(after) ? after - GroupFirstList + 1 : 0; i < slots.size(); ++i)
        if (slots[i] != FreeSlot) return GroupFirstList + static_cast<GroupNo>(i);
    return GroupNone;
}

std::vector<std::uint32_t> Group_PackChanges(const FamilyFile& file) {
    std::vector<std::uint32_t> packed;
    for (const auto& [n, group] : SetOf(file).groups) {
        if (!group.changed) continue;
        // Each changed group becomes its number, its count and its members: members 7 and 9 of
        // group n give n, 2, 7, 9.
        packed.insert(packed.end(), {n, static_cast<std::uint32_t>(group.members.size())});
        packed.insert(packed.end(), group.members.begin(), group.members.end());
    }
    return packed;
}

void Group_UnpackChanges(FamilyFile& file, std::span<const std::uint32_t> packed) {
    while (packed.size() >= 2) {
        Group& group = SetOf(file).groups[packed[0]];
        // The count is limited to the words left, so a packet that was cut short gives fewer
        // members instead of reading beyond its end.
        const std::size_t count = std::min<std::size_t>(packed[1], packed.size() - 2);
        // Replaces what was in memory for this group, and marks it so that the commit writes it.
        group = {.changed = true};
        for (const RecordNo member : packed.subspan(2, count)) AddStored(group, member);
        packed = packed.subspan(2 + count);
    }
}
