#include "shell/view_history.h"

#include "model/marriage.h"
#include "shell/view_switch.h"
#include "storage/ind_record.h"

namespace {

constexpr std::size_t MostEntries = 20;

bool IsShowable(const FamilyFile& file, const HistoryEntry& entry) { return !entry.individual || Ind_IsInUse(file, entry.individual); }

}  // namespace

void ViewHistory::Add(const HistoryEntry& entry) {
    if (entries_.empty()) {
        entries_ = {entry};
        return;
    }
    HistoryEntry& here = entries_[current_];
    if (here == entry) return;
    const bool was_empty = !here.individual && !here.marriage;
    if (here.kind == entry.kind && (here.kind != FamilyPage || was_empty)) {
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
        const std::size_t next = current_ + static_cast<std::size_t>(step);
        if (!IsShowable(file, entries_[next])) {
            entries_.erase(entries_.begin() + static_cast<std::ptrdiff_t>(next));
            if (step < 0) --current_;
            continue;
        }
        current_ = next;
        HistoryEntry entry = entries_[next];
        if (entry.marriage && (entry.marriage >= Aux_GetCount(file) || !Mrg_IsMrg(file, entry.marriage))) entry.marriage = 0;
        return entry;
    }
    return std::nullopt;
}
