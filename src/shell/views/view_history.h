#pragma once
// The views that the user looked at last, with their people: where Back and Forward lead. It belongs to the
// open file.

#include <cstddef>
#include <optional>
#include <vector>

#include "storage/books/books.h"

struct HistoryEntry {
    int kind = 0;
    RecordNo individual = 0;
    RecordNo marriage = 0;
    BookItem item = {};  // a saved view or book item; without a slot the book that the Books window shows
    RecordNo style = 0;  // the item's: finds it again in another slot
    bool operator==(const HistoryEntry&) const = default;
};

class ViewHistory {
  public:
    // A new place, behind the one shown; those ahead of it are forgotten. The same view with other people
    // only changes its place, but each family on the family page and each saved view is a place of its own.
    void Add(const HistoryEntry& entry);
    // The place to show. Those whose person or item is gone are passed over.
    std::optional<HistoryEntry> Back(const FamilyFile& file) { return Go(file, -1); }
    std::optional<HistoryEntry> Forward(const FamilyFile& file) { return Go(file, 1); }
    bool CanGoBack() const { return current_ > 0; }
    bool CanGoForward() const { return current_ + 1 < entries_.size(); }

    // Whom the view shows as it is left. On the family page somebody may have come or gone, and with him the
    // family that was shown.
    void Leave(int kind, RecordNo individual, RecordNo marriage);
    // The place shown was saved under a name: from now on that leads to it.
    void Replace(const HistoryEntry& entry);
    void SetItemStyle(const BookItem& item, RecordNo style);
    // Forgets people and marriages that aren't in the file any more, before others get their numbers.
    void ForgetDeleted(const FamilyFile& file);
    // It was deleted. Without a slot: the whole book was.
    void Forget(const BookItem& item);

  private:
    std::optional<HistoryEntry> Go(const FamilyFile& file, int step);
    void Remove(std::size_t position);

    std::vector<HistoryEntry> entries_;
    std::size_t current_ = 0;
};
