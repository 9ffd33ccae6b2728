/*
 * Collects every name entry in memory, sorts the lot twice and writes each order out as a tree in
 * one go. Add has to be called for everybody before Build, which sorts by name, sets the tabs from
 * that order and then sorts by birth.
 */
#include "storage/indexes/index_builder.h"

#include <algorithm>
#include <tuple>

#include "platform/base/dates/date.h"
#include "storage/file/preferences.h"
#include "storage/indexes/index_trees.h"
#include "storage/indexes/name_tabs.h"
#include "storage/records/ind_record.h"

IndexBuilder::IndexBuilder(FamilyFile& file) : file_(file) {
    constexpr std::size_t long_name = 24;
    // Only an estimate: alternate names or longer texts make the vectors grow.
    const std::size_t people = std::min(Ind_GetTableSize(file), IndMaxRecords);
    all_.reserve(people);
    texts_.reserve(people * long_name);
}

void IndexBuilder::Add(RecordNo individual) {
    const std::uint32_t birth = Index_GetPeople().birth(file_, individual);
    for (const IndEntry entry : Index_GetEntries(file_, individual)) {
        const std::u16string text = Index_GetText(file_, entry);
        // Holds an offset and not a pointer, since `texts_` may move as it grows. It is taken
        // before the text is appended: "Ann" gets 0 and 3, a following "Bob" 3 and 3.
        all_.push_back({entry, birth, static_cast<std::uint32_t>(texts_.size()),
                        static_cast<std::uint32_t>(text.size())});
        texts_ += text;
    }
}

void IndexBuilder::Build() {
    const auto by_birth = [](const Listed& a, const Listed& b) {
        return DateCompare({a.birth, 0}, {b.birth, 0});
    };
    // Must rank entries as SeekInd does, or searches in the finished tree would go astray.
    std::ranges::sort(all_, [&](const Listed& a, const Listed& b) {
        if (const int names = DBPrefsCompareText(file_, TextOf(a), TextOf(b))) return names < 0;
        if (const int births = by_birth(a, b)) return births < 0;
        return std::tie(a.entry.individual, a.entry.variant) < std::tie(b.entry.individual, b.entry.variant);
    });
    BuildTree(IndOrder::ByName);
    // Needs `all_` in name order, so it can't wait until after the second sort.
    SetTabs();

    // Among those born on one day the order by name holds, and their names needn't be compared again.
    for (std::uint32_t i = 0; i < all_.size(); ++i) all_[i].by_name = i;
    std::ranges::sort(all_, [&](const Listed& a, const Listed& b) {
        const int births = by_birth(a, b);
        return births ? births < 0 : a.by_name < b.by_name;
    });
    BuildTree(IndOrder::ByBirth);
}

// Takes `all_` as it stands; the caller has sorted it to suit `order`.
void IndexBuilder::BuildTree(IndOrder order) {
    std::vector<BTreeItem> items;
    items.reserve(all_.size());
    for (const Listed& listed : all_) items.push_back({listed.entry.individual, listed.entry.variant});
    BTree_Build(file_, Index_GetTree(order), items);
}

void IndexBuilder::SetTabs() {
    auto first = all_.begin();
    for (int tab = 0; tab < NameTabCount; ++tab) {
        // Relies on tab numbers never falling along the name order. With names in tabs 0, 0, 2,
        // tab 0 starts at 0, tab 1 at 2 with an empty entry, and tab 2 at 2.
        const auto end = std::partition_point(first, all_.end(), [&](const Listed& listed) {
            return NameTab_Of(file_, TextOf(listed)) <= tab;
        });
        NameTab_Set(file_, tab, static_cast<std::uint32_t>(first - all_.begin()),
                    first == end ? IndEntry{} : first->entry);
        first = end;
    }
}
