/*
 * Maintains a table in the file header that gives, for each tab of the name order, the position
 * where it begins and a copy of its first entry. Insertions and deletions in the name tree are
 * reported here one at a time, after the tree has changed, and every later tab then moves by one.
 * Counts and entries come straight from the tree, without settling those who wait.
 */
#include "storage/indexes/name_tabs.h"

#include <algorithm>

#include "storage/file/preferences.h"
#include "storage/indexes/index_trees.h"

namespace {

constexpr int tab_size = 116;
// The stored name takes the 106 bytes from 8 to 113, the variant the last two, which makes 116.
constexpr int individual_at = 0, position_at = 4, name_at = 8, variant_at = 114;

// Tabs change in the middle of an insertion or deletion, when nobody else may be entered: so they read the
// tree itself.
const BTreeKind& Names() { return Index_GetTree(IndOrder::ByName); }

int Place(int tab) { return HdrNameTabs + tab * tab_size; }

void SetFirst(FamilyFile& file, int tab, IndEntry first) {
    const int at = Place(tab);
    file.header.Set32(at + individual_at, first.individual);
    // For an empty tab the old name and variant bytes stay behind; individual 0 tells readers to
    // ignore them.
    if (!first.individual) return;
    std::ranges::copy(Index_GetPeople().name(file, first), file.header.At(at + name_at));
    file.header.Set16(at + variant_at, static_cast<std::uint16_t>(first.variant));
}

// Leaves the tab itself alone and moves those after it. For -1 the cast gives 4294967295, and
// unsigned addition wraps: 5 becomes 4.
void ShiftAbove(FamilyFile& file, int tab, int by) {
    while (++tab < NameTabCount) {
        file.header.Set32(Place(tab) + position_at,
                          NameTab_GetPosition(file, tab) + static_cast<std::uint32_t>(by));
    }
}

}  // namespace

int NameTab_Of(const FamilyFile& file, std::u16string_view text) {
    if (DBPrefsCompareText(file, text, {}) == 0) return 0;
    constexpr std::u16string_view letters = u"ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    // Counts the letters that don't sort behind the text: 19 for "Smith", hence tab 20; none for
    // what comes before A, hence tab 1. The projection takes the letter by reference because the
    // view made from it must point into `letters`.
    const auto after = std::ranges::upper_bound(
        letters, text,
        [&](std::u16string_view a, std::u16string_view b) { return DBPrefsCompareText(file, a, b) < 0; },
        [](const char16_t& letter) { return std::u16string_view(&letter, 1); });
    return static_cast<int>(after - letters.begin()) + 1;
}

std::uint32_t NameTab_GetPosition(const FamilyFile& file, int tab) {
    return tab < NameTabCount ? file.header.Get32(Place(tab) + position_at) : BTree_GetCount(file, Names());
}

IndEntry NameTab_GetFirst(const FamilyFile& file, int tab) {
    const RecordNo individual = file.header.Get32(Place(tab) + individual_at);
    return {individual, individual ? file.header.Get16(Place(tab) + variant_at) : 0};
}

void NameTab_Set(FamilyFile& file, int tab, std::uint32_t position, IndEntry first) {
    file.header.Set32(Place(tab) + position_at, position);
    SetFirst(file, tab, first);
}

void NameTab_Inserted(FamilyFile& file, IndEntry entry, std::uint32_t position) {
    const int tab = NameTab_Of(file, Index_GetText(file, entry));
    // An entry at the tab's own position becomes its first. The position itself stays, as only
    // later tabs move.
    if (position == NameTab_GetPosition(file, tab)) SetFirst(file, tab, entry);
    ShiftAbove(file, tab, 1);
}

void NameTab_Deleted(FamilyFile& file, std::uint32_t position) {
    // Of tabs with the same position only the last one has entries.
    int tab = NameTabCount - 1;
    while (tab > 0 && NameTab_GetPosition(file, tab) > position) --tab;
    // With tabs 5 and 6 both at 40, an entry leaving 40 belonged to tab 6, since the search came
    // from behind.
    ShiftAbove(file, tab, -1);
    if (position != NameTab_GetPosition(file, tab)) return;
    IndEntry first;
    // If the next tab now begins here too, this one has become empty and keeps individual 0. For
    // the last tab the comparison is with the tree's count, so the entry must already be gone.
    if (position < NameTab_GetPosition(file, tab + 1)) {
        BTreeCursor cursor;
        const BTreeItem item = BTree_GetAt(file, Names(), position, cursor);
        first = {item.record, item.variant};
    }
    SetFirst(file, tab, first);
}
