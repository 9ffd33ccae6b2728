/*
 * Keeps a list of the places shown and moves an index through it. Add writes at the index or cuts
 * off what lies ahead of it; Go walks away from it and erases places that can't be shown any more.
 * Either way the index stays inside the list, or is 0 when the list is empty.
 */
#include "shell/view_history.h"

#include <algorithm>

#include "model/marriage.h"
#include "shell/view_switch.h"
#include "storage/ind_record.h"

namespace {

constexpr std::size_t MostEntries = 20;

// An item that was taken out and put back has another slot, but still its style.
bool FindItem(const FamilyFile& file, HistoryEntry& entry) {
    if (!entry.item.book) return true;
    if (!Book_IsBook(file, entry.item.book)) return false;
    if (entry.item.slot == NoSlot) return true;
    const std::vector<BookItem> items = Book_GetItems(file, entry.item.book);
    const auto has_style = [&](const BookItem& item) { return Book_GetItemStyle(file, item) == entry.style; };
    if (std::ranges::find(items, entry.item) != items.end() && has_style(entry.item)) return true;
    const auto found = std::ranges::find_if(items, has_style);
    if (found == items.end()) return false;
    entry.item = *found;
    return true;
}

bool IsShowable(const FamilyFile& file, HistoryEntry& entry) {
    return (!entry.individual || Ind_IsInUse(file, entry.individual)) && FindItem(file, entry);
}

}  // namespace

void ViewHistory::Add(const HistoryEntry& entry) {
    if (entries_.empty()) {
        entries_ = {entry};
        return;
    }
    HistoryEntry& here = entries_[current_];
    if (here == entry) return;
    // An empty family page is filled in place, so that Back doesn't lead to a page without people.
    const bool was_empty = !here.individual && !here.marriage;
    if (here.kind == entry.kind && here.item == entry.item && (here.kind != FamilyPage || was_empty)) {
        here = entry;
        return;
    }
    entries_.resize(current_ + 1);
    entries_.push_back(entry);
    if (entries_.size() > MostEntries) entries_.erase(entries_.begin());
    current_ = entries_.size() - 1;
}

std::optional<HistoryEntry> ViewHistory::Go(const FamilyFile& file, int step) {
    while (step < 0 ? CanGoBack() : CanGoForward()) {
        // For step -1 the cast wraps around and the unsigned sum comes out right: 5 becomes 4.
        const std::size_t next = current_ + static_cast<std::size_t>(step);
        if (!IsShowable(file, entries_[next])) {
            entries_.erase(entries_.begin() + static_cast<std::ptrdiff_t>(next));
            // The erased place lay before the current one, which has moved down by one.
            if (step < 0) --current_;
            continue;
        }
        current_ = next;
        HistoryEntry entry = entries_[next];
        // Only the copy loses a marriage that is gone.
        if (entry.marriage && (entry.marriage >= Aux_GetCount(file) || !Mrg_IsMrg(file, entry.marriage)))
            entry.marriage = 0;
        return entry;
    }
    return std::nullopt;
}

void ViewHistory::Replace(const HistoryEntry& entry) {
    if (!entries_.empty()) entries_[current_] = entry;
}

// FindItem knows an item by its style, so entries must follow when the item gets another record,
// or Go could drop them.
void ViewHistory::SetItemStyle(const BookItem& item, RecordNo style) {
    for (HistoryEntry& entry : entries_)
        if (entry.item == item) entry.style = style;
}

void ViewHistory::Forget(const BookItem& item) {
    // Backwards, so that erasing doesn't shift places still to be checked.
    for (std::size_t i = entries_.size(); i-- > 0;) {
        const BookItem& its = entries_[i].item;
        if (its.book != item.book || (item.slot != NoSlot && its != item)) continue;
        entries_.erase(entries_.begin() + static_cast<std::ptrdiff_t>(i));
        if (current_ > 0 && i <= current_) --current_;
    }
}
