#pragma once
// The rows of a list whose owner knows his items only by key: those that show, and the selected one, which
// may lie anywhere. Knows nothing of windows.

#include <optional>
#include <vector>

#include "platform/ui/lists/virtual_list.h"

class KeyedRows {
  public:
    KeyedRows(VListKeys owner, int room);

    const VListKeys& owner() const { return owner_; }
    const std::vector<VListKey>& shown() const { return shown_; }
    const std::optional<VListKey>& selected() const { return selected_; }
    int selectedRow() const { return selected_ ? RowOf(*selected_) : -1; }  // -1 also when it doesn't show
    int room() const { return room_; }
    bool showsAll() const { return at_first_ && at_last_; }
    int thumb() const;  // 0 to VListThumbRange; exact only at the ends

    void SetRoom(int rows);
    void Refresh();  // the owner's items have changed
    void DropAll() { ShowFrom({}); }

    // The selection stays where it is.
    void Scroll(int rows);
    void ScrollTo(int thumb);

    // The selected item shows afterwards.
    bool Select(std::optional<VListKey> key);  // false when the owner doesn't have it
    void MoveSelection(int rows);              // without a selection the first row gets it

  private:
    int RowOf(VListKey key) const;
    VListKey Walk(VListKey from, int steps) const;  // as far as there are items
    void ShowFrom(std::optional<VListKey> top);
    void ShiftThumb(int rows);

    VListKeys owner_;
    int room_;  // rows that fit
    std::vector<VListKey> shown_;
    std::optional<VListKey> selected_;
    bool at_first_ = true;
    bool at_last_ = true;
    double thumb_ = 0;  // a guess: keys don't tell how far down they lie
};
