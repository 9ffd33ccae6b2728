#pragma once
// The views that the user looked at last, with their people: where Back and Forward lead. It belongs to the open file.

#include <cstddef>
#include <optional>
#include <vector>

#include "storage/family_file.h"

struct HistoryEntry {
    int kind = 0;
    RecordNo individual = 0;
    RecordNo marriage = 0;
    bool operator==(const HistoryEntry&) const = default;
};

class ViewHistory {
  public:
    // A new place, behind the one shown; those ahead of it are forgotten. The same view with other people only changes
    // its place, but each family on the family page is a place of its own.
    void Add(const HistoryEntry& entry);
    // The place to show. Those whose person is gone are passed over.
    std::optional<HistoryEntry> Back(const FamilyFile& file) { return Go(file, -1); }
    std::optional<HistoryEntry> Forward(const FamilyFile& file) { return Go(file, 1); }
    bool CanGoBack() const { return current_ > 0; }
    bool CanGoForward() const { return current_ + 1 < entries_.size(); }

  private:
    std::optional<HistoryEntry> Go(const FamilyFile& file, int step);

    std::vector<HistoryEntry> entries_;
    std::size_t current_ = 0;
};
