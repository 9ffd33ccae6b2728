/*
 * Defines the keys of the name, birth and source trees and the comparisons that order them. A key
 * carries its own copy of the name and birth, or of the title, so two entries compare without a
 * look at their records. What goes into a key comes from functions that NameNdx_SetPeople and
 * SourceNdx_SetTitles install; they are looked up at each use, so they have to be in place before
 * trees are built or searched.
 */
#include "storage/indexes/index_trees.h"

#include <algorithm>
#include <cstring>

#include "platform/base/dates/date.h"
#include "platform/base/text/locale.h"
#include "storage/file/preferences.h"
#include "storage/indexes/source_index.h"

namespace {

// The key of an individual's entry.
constexpr std::size_t birth_at = 0, individual_at = 4, name_at = 8, variant_at = 114;
// The key of a master source: its title with a closing NUL, then its number.
constexpr std::size_t max_title = 150, source_at = 2 * (max_title + 1);

// Until the model fills it in, nobody has a name.
IndexedPeople people{
    [](const FamilyFile&, IndEntry) { return StoredNameBytes{}; },
    [](std::span<const std::uint8_t>) { return std::u16string(); },
    [](const FamilyFile&, RecordNo) { return false; },
    [](const FamilyFile&, RecordNo) { return Date1stHalfEmpty; },
};
std::u16string (*title_of)(const FamilyFile&, RecordNo) = [](const FamilyFile&, RecordNo) {
    return std::u16string();
};

// Points into the key and is good only as long as the key is.
std::span<const std::uint8_t> NameOf(const std::uint8_t* key) {
    return {key + name_at, std::tuple_size_v<StoredNameBytes>};
}

// Gives -1, 0 or 1. Subtracting would go wrong with unsigned numbers, where 1 - 2 is huge.
template <class Number>
int Order(Number a, Number b) {
    return a < b ? -1 : a > b;
}

// Both trees of individuals share this layout; they differ only in which part is compared first.
// The variant is the last byte, at 114, which makes the key 115 bytes long.
BTreeKey MakeIndKey(const FamilyFile& file, BTreeItem item) {
    BTreeKey key;
    Store32(&key[birth_at], people.birth(file, item.record));
    Store32(&key[individual_at], item.record);
    const StoredNameBytes name = people.name(file, {item.record, item.variant});
    std::ranges::copy(name, key.begin() + name_at);
    key[variant_at] = static_cast<std::uint8_t>(item.variant);
    return key;
}

template <IndOrder order>
BTreeCompare SeekInd(const FamilyFile& file, const BTreeKey& key) {
    // The lambda holds its own copy of the key, but only a reference to the file. The sought name
    // is decoded once here, the other one at each comparison that needs it.
    return [&file, key, text = people.text(NameOf(key.data()))](const std::uint8_t* other) {
        const auto names = [&] {
            // Equal bytes mean equal names, which saves decoding and comparing by the file's
            // sorting rules.
            if (std::ranges::equal(NameOf(key.data()), NameOf(other))) return 0;
            return DBPrefsCompareText(file, text, people.text(NameOf(other)));
        };
        const auto births = [&] {
            return DateCompare({Load32(&key[birth_at]), 0}, {Load32(other + birth_at), 0});
        };
        if (const int first = order == IndOrder::ByName ? names() : births()) return first;
        if (const int second = order == IndOrder::ByName ? births() : names()) return second;
        // Number and variant settle what names and births leave open, so two entries tie only when
        // they are the same one.
        if (const int number = Order(Load32(&key[individual_at]), Load32(other + individual_at)))
            return number;
        return Order(key[variant_at], other[variant_at]);
    };
}

// The positions depend on each other: from 4 to 36 and from 36 to 68 there is room for eight
// 4-byte numbers each, and from 68 to 988 for eight keys of 115 bytes. Changing one means changing
// those after it.
constexpr BTreeKind IndTree(FileStream stream, int header, decltype(BTreeKind::seek) seek) {
    return {.stream = stream,
            .header = header,
            .leaf_capacity = 201,
            .leaf_size_at = 820,
            .variants_at = 822,
            .inner_capacity = 7,
            .inner_size_at = 988,
            .child_at = 4,
            .total_at = 36,
            .pair_step = 4,
            .key_at = 68,
            .key_step = 115,
            .key_size = 115,
            .make_key = MakeIndKey,
            .seek = seek};
}
constexpr BTreeKind name_tree = IndTree(StreamNameIndex, HdrNameIndex, SeekInd<IndOrder::ByName>);
constexpr BTreeKind birth_tree = IndTree(StreamBirthIndex, HdrBirthIndex, SeekInd<IndOrder::ByBirth>);

BTreeCompare SeekSource(const FamilyFile& file, const BTreeKey& key) {
    return [&file, title = Index_GetTitle(key.data()),
            source = Load32(&key[source_at])](const std::uint8_t* other) {
        // Titles that are cut to the same text compare equal here and are told apart by number.
        const int titles = DBPrefsCompareText(file, title, Index_GetTitle(other));
        return titles ? titles : Order(source, Load32(other + source_at));
    };
}

}  // namespace

// Child, total and key lie together here: 4 + 4 + 306 bytes make the step of 314, and three such
// steps after the first 4 bytes end at 946. The key is 302 bytes of title with its NUL, then 4 of
// number.
const BTreeKind source_tree{
    .stream = StreamSourceIndex,
    .header = HdrSourceIndex,
    .leaf_capacity = 251,
    .leaf_size_at = 1020,
    .variants_at = 0,
    .inner_capacity = 2,
    .inner_size_at = 946,
    .child_at = 4,
    .total_at = 8,
    .pair_step = 314,
    .key_at = 12,
    .key_step = 314,
    .key_size = 306,
    .make_key = [](const FamilyFile& file,
                   BTreeItem item) { return Index_MakeTitleKey(title_of(file, item.record), item.record); },
    .seek = SeekSource,
};

const BTreeKind& Index_GetTree(IndOrder order) { return order == IndOrder::ByName ? name_tree : birth_tree; }

const IndexedPeople& Index_GetPeople() { return people; }

std::vector<IndEntry> Index_GetEntries(const FamilyFile& file, RecordNo individual) {
    // Variant 0 is there for everybody, which lets a reader of the index find each person exactly
    // once.
    std::vector<IndEntry> entries{{individual, 0}};
    if (people.has_aka(file, individual)) entries.push_back({individual, 1});
    return entries;
}

std::u16string Index_GetText(const FamilyFile& file, IndEntry entry) {
    // Goes through the stored bytes, as SeekInd does with a key, so IndexBuilder sorts by the same
    // text that later searches compare.
    return people.text(people.name(file, entry));
}

BTreeKey Index_MakeTitleKey(std::u16string_view title, RecordNo source) {
    // The zeros supply the closing NUL: a title of 150 units or more fills bytes 0 to 299 and
    // leaves 300 and 301 at 0, with the number from 302.
    BTreeKey key{};
    title = title.substr(0, max_title);
    for (std::size_t i = 0; i < title.size(); ++i) Store16(&key[2 * i], ToStoredUnit(title[i]));
    Store32(&key[source_at], source);
    return key;
}

std::u16string Index_GetTitle(const std::uint8_t* key) {
    std::u16string title;
    // Stops at the limit even without a NUL, so it never runs into the source number.
    for (std::size_t i = 0; i < max_title; ++i) {
        const char16_t unit = Load16(key + 2 * i);
        if (!unit) break;
        title += FromStoredUnit(unit);
    }
    return title;
}

// Replaces all the functions at once, so the caller has to fill in each of them.
void NameNdx_SetPeople(const IndexedPeople& functions) { people = functions; }
void SourceNdx_SetTitles(std::u16string (*title)(const FamilyFile&, RecordNo)) { title_of = title; }
