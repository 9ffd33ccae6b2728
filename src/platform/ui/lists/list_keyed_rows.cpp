/*
 * Keeps a window of keys onto a list that is known only through its owner's callbacks, which step
 * from one key to its neighbor. Moves work out a new top key and hand it to ShowFrom, which
 * refills the window and notes whether it touches either end. The thumb is an estimate between
 * those ends, so it is shifted before the window is refilled, and ShowFrom corrects it at an end.
 */
#include "platform/ui/internal/list_keyed_rows.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {
constexpr double Middle = VListThumbRange / 2;
}

KeyedRows::KeyedRows(VListKeys owner, int room) : owner_(std::move(owner)), room_(room) {
    ShowFrom(owner_.first());
}

// Away from both ends the thumb keeps off the outermost positions, so that the bar always has a
// way left to go.
int KeyedRows::thumb() const {
    if (at_first_ || at_last_) return static_cast<int>(thumb_);
    return std::clamp(static_cast<int>(thumb_), 1, VListThumbRange - 1);
}

int KeyedRows::RowOf(VListKey key) const {
    const auto found = std::ranges::find(shown_, key);
    return found == shown_.end() ? -1 : static_cast<int>(found - shown_.begin());
}

// Stops at the last key it can reach if the list ends before the steps do.
VListKey KeyedRows::Walk(VListKey from, int steps) const {
    for (int left = std::abs(steps); left > 0; --left) {
        const std::optional<VListKey> further = steps > 0 ? owner_.next(from) : owner_.previous(from);
        if (!further) break;
        from = *further;
    }
    return from;
}

// Near the end the items above `top` fill the room that is left.
void KeyedRows::ShowFrom(std::optional<VListKey> top) {
    // With keys 1 to 10, room for 5 and top 8, this takes 8, 9, 10 and then 7 and 6 before them.
    std::vector<VListKey> keys;
    const auto is_full = [&] { return std::ssize(keys) >= room_; };
    std::optional<VListKey> below = top, above = top ? owner_.previous(*top) : top;
    for (; below && !is_full(); below = owner_.next(*below)) keys.push_back(*below);
    for (; above && !is_full(); above = owner_.previous(*above)) keys.insert(keys.begin(), *above);
    at_first_ = !above;
    at_last_ = !below;
    if (at_first_ || at_last_) thumb_ = at_first_ ? 0 : VListThumbRange;

    // The new rows are in place before the owner hears which keys went out of sight.
    for (const VListKey before : std::exchange(shown_, std::move(keys)))
        if (owner_.dropped && RowOf(before) < 0) owner_.dropped(before);
}

// Without a count the distance is unknown, so leaving an end just puts the thumb in the middle.
void KeyedRows::ShiftThumb(int rows) {
    if (owner_.count)
        thumb_ += 1.0 * rows * VListThumbRange / std::max(owner_.count() - room_, 1);
    else if (at_first_ || at_last_)
        thumb_ = Middle;
}

void KeyedRows::SetRoom(int rows) {
    room_ = rows;
    Refresh();
}

void KeyedRows::Refresh() {
    if (selected_ && !owner_.has(*selected_)) selected_.reset();
    // The first shown key that still exists stays on top. If none is left, a list that stood at
    // its end stays there.
    const auto kept = std::ranges::find_if(shown_, owner_.has);
    ShowFrom(kept != shown_.end() ? *kept : at_last_ && !at_first_ ? owner_.last() : owner_.first());
}

void KeyedRows::Scroll(int rows) {
    if (shown_.empty()) return;
    ShiftThumb(rows);
    ShowFrom(Walk(shown_.front(), rows));
}

void KeyedRows::ScrollTo(int thumb) {
    const std::optional<VListKey> top = thumb <= 0                 ? owner_.first()
                                        : thumb >= VListThumbRange ? owner_.last()
                                                                   : owner_.at(thumb);
    // The owner has no key for this position, so nothing moves.
    if (!top) return;
    thumb_ = thumb;
    ShowFrom(top);
}

bool KeyedRows::Select(std::optional<VListKey> key) {
    if (key && !owner_.has(*key)) return false;
    selected_ = key;
    // A key out of sight becomes the top row. Where it lies in the list is unknown, hence the
    // middle.
    if (key && RowOf(*key) < 0) {
        thumb_ = Middle;
        ShowFrom(key);
    }
    return true;
}

void KeyedRows::MoveSelection(int rows) {
    if (shown_.empty()) return;
    if (!selected_) {
        selected_ = shown_.front();
        return;
    }
    // The selected key is gone, so there is nowhere to step from; Refresh drops it.
    if (!owner_.has(*selected_)) return Refresh();
    const int row = selectedRow();
    const VListKey target = Walk(*selected_, rows);
    // Scrolls first, by just what is missing, so that Select finds the target in sight and leaves
    // the thumb alone. With room for 10, going 3 down from row 8 scrolls by 2.
    if (row >= 0 && RowOf(target) < 0) Scroll(rows < 0 ? row + rows : row + rows - (room_ - 1));
    Select(target);
}
