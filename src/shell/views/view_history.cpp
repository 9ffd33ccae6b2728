/*
 * Keeps the visited places in a list, oldest first, with current_ at the one shown. Add cuts off
 * what lies ahead and appends, while Go moves either way and drops places that can't be shown any
 * more. Items are looked up only when a place is reached, people whenever Go or the owner calls
 * ForgetDeleted.
 */
#include "shell/views/view_history.h"

#include <algorithm>
#include <utility>

#include "model/people/marriage.h"
#include "storage/records/ind_record.h"
#include "storage/styles/view_type.h"

namespace {

constexpr std::size_t MostEntries = 20;

// An item that was taken out and put back has another slot, but still its style.
bool FindItem(const FamilyFile& file, HistoryEntry& entry) {
    // A place without an item needs no search, and one without a slot only needs its book.
    if (!entry.item.book) return true;
    if (!Book_IsBook(file, entry.item.book)) return false;
    if (entry.item.slot == NoSlot) return true;
    const std::vector<BookItem> items = Book_GetItems(file, entry.item.book);
    const auto has_style = [&](const BookItem& item) { return Book_GetItemStyle(file, item) == entry.style; };
    // The slot alone proves nothing, since another item may have moved into it; the style has to
    // match as well.
    if (std::ranges::find(items, entry.item) != items.end() && has_style(entry.item)) return true;
    const auto found = std::ranges::find_if(items, has_style);
    if (found == items.end()) return false;
    entry.item = *found;
    return true;
}

}  // namespace

void ViewHistory::Add(const HistoryEntry& entry) {
    if (entries_.empty()) {
        entries_ = {entry};
        return;
    }
    HistoryEntry& here = entries_[current_];
    if (here == entry) return;
    const bool same_view = here.kind == entry.kind && here.item == entry.item && here.kind != FamilyPage;
    if (same_view || !here.individual) {
        here = entry;
        return;
    }
    // With five places and current_ at 1, the first two stay and the new one becomes number 2.
    // Beyond MostEntries the oldest goes.
    entries_.resize(current_ + 1);
    entries_.push_back(entry);
    if (entries_.size() > MostEntries) entries_.erase(entries_.begin());
    current_ = entries_.size() - 1;
}

std::optional<HistoryEntry> ViewHistory::Go(const FamilyFile& file, int step) {
    ForgetDeleted(file);
    while (step < 0 ? CanGoBack() : CanGoForward()) {
        // A step of -1 turns into a huge unsigned number, but the sum wraps round: from 3 it gives
        // 2.
        const std::size_t next = current_ + static_cast<std::size_t>(step);
        if (!FindItem(file, entries_[next])) {
            Remove(next);
            continue;
        }
        const std::size_t left = std::exchange(current_, next);
        // Remove lowers current_ if the place left lies before it, so it still points at the new
        // place.
        if (!entries_[left].individual) Remove(left);  // there is nothing to come back to
        return entries_[current_];
    }
    return std::nullopt;
}

void ViewHistory::Remove(std::size_t position) {
    entries_.erase(entries_.begin() + static_cast<std::ptrdiff_t>(position));
    // Removing the current place makes the one before it current. An emptied list leaves 0, so
    // users of current_ test for empty first.
    if (current_ > 0 && position <= current_) --current_;
}

void ViewHistory::ForgetDeleted(const FamilyFile& file) {
    // Backwards, because a removal moves only the places behind it, which have been dealt with.
    for (std::size_t i = entries_.size(); i-- > 0;) {
        HistoryEntry& entry = entries_[i];
        if (entry.marriage && (entry.marriage >= Aux_GetCount(file) || !Mrg_IsMrg(file, entry.marriage)))
            entry.marriage = 0;
        if (!entry.individual || Ind_IsInUse(file, entry.individual)) continue;
        entry.individual = 0;
        if (i != current_) Remove(i);  // the place shown waits for whoever is shown next
    }
}

void ViewHistory::Leave(int kind, RecordNo individual, RecordNo marriage) {
    if (entries_.empty() || kind != FamilyPage) return;
    HistoryEntry& here = entries_[current_];
    // One marriage is one family, whichever partner is current. Without a marriage the person
    // decides.
    const bool same_family = here.marriage == marriage && (marriage || here.individual == individual);
    if (here.kind == kind && !same_family) here = {kind, individual, marriage};
}

void ViewHistory::Replace(const HistoryEntry& entry) {
    if (!entries_.empty()) entries_[current_] = entry;
}

void ViewHistory::SetItemStyle(const BookItem& item, RecordNo style) {
    for (HistoryEntry& entry : entries_)
        if (entry.item == item) entry.style = style;
}

void ViewHistory::Forget(const BookItem& item) {
    for (std::size_t i = entries_.size(); i-- > 0;) {
        const BookItem& its = entries_[i].item;
        if (its.book == item.book && (item.slot == NoSlot || its == item)) Remove(i);
    }
}
