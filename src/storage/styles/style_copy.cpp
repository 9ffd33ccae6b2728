// Copies of styles with all they own, and the question whether two styles are the same.
#include <algorithm>
#include <map>

#include "storage/objects/attachment.h"
#include "storage/objects/attachment_origin.h"
#include "storage/objects/object_store.h"
#include "storage/records/chain.h"
#include "storage/styles/placed_items.h"
#include "storage/styles/style_defaults.h"
#include "storage/styles/style_store.h"

namespace {

// Style_Equal leaves values of the group kind out of its entry comparison and compares these keys
// instead, with what the parents supply. CopyGroups sets the same four.
constexpr StyleKey group_keys[] = {Opt::Group, Opt::ChosenGroup, Opt::SearchGroup, Opt::SearchChosenGroup};

FieldMapper map_field = nullptr;

// For these kinds the 32-bit value only leads to content stored elsewhere, which the style owns.
// Handing the bare number to a second style would let both free the same content.
bool IsChain(StyleKind kind) {
    return kind == StyleKind::Text || kind == StyleKind::Font || kind == StyleKind::Bytes;
}

// A number that is 0, past the end of the table or no longer an attachment gives 0, so the copy
// simply has no picture there. Between files the origin is carried over separately.
RecordNo CopyAttachment(const FamilyFile& source, RecordNo n, FamilyFile& target) {
    if (n == 0 || n >= Aux_GetCount(source) || !Attch_IsAttch(source, n)) return 0;
    if (&source == &target) return Attch_Duplicate(target, n, 0);
    const RecordNo copy = Attch_CreateInFile(source, n, target, 0);
    Attch_SetOrigin(target, copy, Attch_GetOrigin(source, n));
    return copy;
}

// Needs n < PlacedCount(list). The span points into `list`, so it is valid only until the list is
// resized.
std::span<std::uint8_t> PlacedRecord(Bytes& list, std::size_t n) {
    return std::span(list).subspan(PlacedHeadSize + n * PlacedRecordSize, PlacedRecordSize);
}

// Without the size test the unsigned subtraction would wrap for a list shorter than its head. An
// incomplete record at the end isn't counted.
std::size_t PlacedCount(const Bytes& list) {
    return list.size() < PlacedHeadSize ? 0 : (list.size() - PlacedHeadSize) / PlacedRecordSize;
}

// A copied tree has pictures of its own.
void CopyPlacedPictures(const FamilyFile& source, Bytes& list, FamilyFile& target) {
    for (std::size_t i = 0; i < PlacedCount(list); ++i) {
        std::uint8_t* attachment = &PlacedRecord(list, i)[PlacedSubjectAt];
        Store32(attachment, CopyAttachment(source, Load32(attachment), target));
    }
}

// Gives the number that the copy's entry must hold in `target`. Values of the group kind pass
// through unchanged; CopyGroups puts them right once the copy is saved.
std::uint32_t CopyValue(const FamilyFile& source, const StyleEntry& entry, FamilyFile& target) {
    const StyleKind kind = Style_KindOf(entry.key);
    if (kind == StyleKind::Attachment) return CopyAttachment(source, entry.value, target);
    const StyleKey property = Style_Property(entry.key);
    const bool is_field =
        property == Opt::Field || property == Opt::SortField || property == Opt::IncludeSortField;
    if (is_field && map_field && &source != &target) {
        constexpr std::uint32_t code_bits = 0xFFFF;  // some lists keep an occurrence above them
        // Only the low 16 bits are translated. With 0x00020105 and a mapper that turns 0x0105 into
        // 0x0110, the copy gets 0x00020110.
        const FIELDCODE code = map_field(source, static_cast<FIELDCODE>(entry.value & code_bits), target);
        return (entry.value & ~code_bits) | static_cast<std::uint32_t>(code);
    }
    if (!IsChain(kind)) return entry.value;
    Bytes bytes = Style_ReadValue(source, entry);
    // The pictures have to be replaced before the bytes are written, or the new chain would name
    // attachments of the source.
    if (property == Opt::PlacedPictures) CopyPlacedPictures(source, bytes, target);
    return Chain_Write(target, 0, bytes, StyleChainType, 0);
}

// The copy shows the same individuals, but choosing others in it mustn't change the source: it gets groups of
// its own.
void CopyGroups(const FamilyFile& source, RecordNo style, FamilyFile& target, RecordNo copy,
                const IndividualMap& map) {
    const auto set = [&](StyleKey key, GroupNo group) {
        // Compares with the value that counts, inherited ones included, so a copy that already
        // gets the right group from its parent receives no entry of its own.
        if (Style_GetValue(target, copy, key) != group) Style_SetValue(target, copy, key, group);
    };
    // Each source group is copied once. If two keys name list group 40, both get the same new
    // group and go on sharing it.
    std::map<GroupNo, GroupNo> copies;
    const auto copy_of = [&](GroupNo group) {
        const auto [at, is_new] = copies.try_emplace(group, 0);
        if (is_new) at->second = Group_CopyToFile(source, group, target, GroupNone, false, map);
        return at->second;
    };
    for (const StyleKey key : group_keys) {
        // Within one file these two keys depend on each other and are settled together at the end;
        // the rest are handled one by one.
        const bool by_pair = &source == &target && (key == Opt::Group || key == Opt::ChosenGroup);
        const GroupNo group = Style_GetValue(source, style, key);
        if (!by_pair) set(key, Group_IsList(group) ? copy_of(group) : group);
    }
    if (&source != &target) return;
    // With a group up to GroupEveryone, Opt::Group stays as the entries brought it. Otherwise both
    // keys get one copy, made from the chosen group and not from Opt::Group.
    if (Style_GetValue(source, style, Opt::Group) <= GroupEveryone) {
        set(Opt::ChosenGroup, GroupCommon);
    } else {
        // Even the common group is copied: it changes with every choice made elsewhere.
        const GroupNo chosen = copy_of(Style_GetValue(source, style, Opt::ChosenGroup));
        set(Opt::Group, chosen);
        set(Opt::ChosenGroup, chosen);
    }
}

bool SamePlaced(Bytes a, Bytes b) {
    if (PlacedCount(a) != PlacedCount(b)) return false;
    for (std::size_t i = 0; i < PlacedCount(a); ++i) {
        // Only the bytes from PlacedNumberAt up to PlacedSizeAt decide. The records are compared
        // in order, so the same pictures in another order count as different.
        const auto settings = [&](Bytes& list) {
            return PlacedRecord(list, i).subspan(PlacedNumberAt, PlacedSizeAt - PlacedNumberAt);
        };
        if (!std::ranges::equal(settings(a), settings(b))) return false;
    }
    return true;
}

// Numbers that name no attachment are equal only when they are the same number. Different objects
// are equal only if the hook says so; without a hook they differ.
bool SamePicture(const FamilyFile& file, RecordNo a, RecordNo b) {
    if (a == b) return true;
    const auto exists = [&](RecordNo n) {
        return n != 0 && n < Aux_GetCount(file) && Attch_IsAttch(file, n);
    };
    if (!exists(a) || !exists(b) || Attch_GetType(file, a) != Attch_GetType(file, b)) return false;
    if (Attch_GetObj(file, a) == Attch_GetObj(file, b)) return true;
    return ObjStore_GetHooks().same_picture && ObjStore_GetHooks().same_picture(file, a, b);
}

// Expects entries with equal keys, because the kind is taken from `a` alone. Equal numbers settle
// it before anything is read.
bool SameValue(const FamilyFile& file, const StyleEntry& a, const StyleEntry& b) {
    const StyleKind kind = Style_KindOf(a.key);
    if (a.value == b.value) return true;
    if (kind == StyleKind::Attachment) return SamePicture(file, a.value, b.value);
    if (!IsChain(kind)) return false;
    const Bytes left = Style_ReadValue(file, a), right = Style_ReadValue(file, b);
    return Style_Property(a.key) == Opt::PlacedPictures ? SamePlaced(left, right) : left == right;
}

// A list group of the user's choice stands for the common group in a view that shows everyone.
bool SameGroup(const FamilyFile& file, RecordNo style_a, RecordNo style_b, StyleKey key) {
    const GroupNo a = Style_GetValue(file, style_a, key), b = Style_GetValue(file, style_b, key);
    const bool is_choice = key == Opt::ChosenGroup || key == Opt::SearchChosenGroup;
    // Taking the smaller and the larger makes the test work both ways round: common group against
    // list, or list against common group.
    if (is_choice && std::min(a, b) == GroupCommon && Group_IsList(std::max(a, b))) return true;
    return Group_Equal(file, a, b);
}

}  // namespace

void Style_SetFieldMapper(FieldMapper mapper) { map_field = mapper; }

RecordNo Style_CopyToFile(const FamilyFile& source, RecordNo style, FamilyFile& target,
                          const PeopleMap& map) {
    const StyleTable* loaded = Style_Load(source, style);
    if (!loaded) return 0;
    StyleTable table = *loaded;
    const bool same_file = &source == &target;
    const RecordNo copy = Style_Create(target, same_file ? table.parent : Style_GetGlobal(target));
    std::vector<StyleEntry> entries = table.Entries();
    // In a read-only file, where nothing lasts, the copy shares pictures and groups with its source.
    const bool shares = same_file && target.IsReadOnly();
    // When pictures and groups are shared, strings, fonts and bytes are still copied, because each
    // style frees its own.
    for (StyleEntry& entry : entries)
        if (!shares || IsChain(Style_KindOf(entry.key))) entry.value = CopyValue(source, entry, target);
    // The table came with the source's parent, whose number means nothing in another file.
    table.parent = same_file ? table.parent : Style_GetGlobal(target);
    table.Replace(std::move(entries));
    Style_Save(target, copy, table);
    // Has to follow the save, since it reads the copy's values back from the file.
    if (!shares) CopyGroups(source, style, target, copy, map.individuals);
    if (map.individuals) Style_MapPeople(target, copy, map);
    return copy;
}

bool Style_Equal(const FamilyFile& file, RecordNo a, RecordNo b) {
    if (a == b) return true;
    const StyleTable *left = Style_Load(file, a), *right = Style_Load(file, b);
    if (!left || !right) return false;
    const auto settings = [](const StyleTable& table) {
        std::vector<StyleEntry> entries = table.Entries();
        std::erase_if(entries,
                      [](const StyleEntry& entry) { return Style_KindOf(entry.key) == StyleKind::Group; });
        return entries;
    };
    // Entries are compared pair by pair, so both tables must list them in the same order. Apart
    // from the groups, only what the styles hold themselves counts, not what they inherit.
    return std::ranges::equal(settings(*left), settings(*right),
                              [&](const StyleEntry& x, const StyleEntry& y) {
                                  return x.key == y.key && x.qualifier == y.qualifier &&
                                         SameValue(file, x, y);
                              }) &&
           std::ranges::all_of(group_keys, [&](StyleKey key) { return SameGroup(file, a, b, key); });
}
