#pragma once
// List boxes whose rows stay with their owner: a list of all people of a file costs no more than one of ten.
//
//   const Window list = Window_CreateEx(0, Label(ClassListBox), {}, WS_CHILD | WS_VISIBLE | WS_VSCROLL |
//   LBS_NOTIFY,
//   ...); VList_SetRows(list, {.count = [&] { return index.Count(); }, .text = [&](int row) { return
//   index.NameAt(row); }});
//
// Everything else is as controls.h tells: styles, selection, notifications, tab stops, rows that the owner
// draws. Only rows can't be added, changed or deleted, each has the same height, and a row's data is its
// number. Where one row is selected, the scroll bar takes it along, so that it stays in sight; the wheel
// doesn't.

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "platform/ui/windows/window.h"

struct VListRows {
    std::function<int()> count;
    // Asked each time a row is painted or read aloud, for no others.
    std::function<std::u16string(int row)> text;
    // The next row after `after` (-1: from the first), round the end to the beginning, that begins with what
    // the user typed; -1 none. Give one where rows are sorted: without it the list reads one text after the
    // other.
    std::function<int(std::u16string_view beginning, int after)> find;
};
// The call-backs must live as long as the list, or until LB_RESETCONTENT, which makes it an ordinary one
// again.
void VList_SetRows(Window list, VListRows rows);
// The owner's rows have changed. The same row numbers stay selected and in view; when the selected row was
// the last and is gone, the new last one is selected. In a list by keys the same items stay, if they exist.
void VList_Refresh(Window list);

// ---- by keys ----
// For items that can be walked but not numbered. The box then holds only the rows that show, counted from 0,
// and a row's data is its key. One item is selected at most; typing finds nothing by itself.

using VListKey = LParam;
inline constexpr int VListThumbRange = 10'000;

struct VListKeys {
    // Nothing: there is no such item.
    std::function<std::optional<VListKey>()> first, last;
    std::function<std::optional<VListKey>(VListKey)> next, previous;
    std::function<std::optional<VListKey>(int thumb)> at;  // about so far down, of VListThumbRange
    std::function<bool(VListKey)> has;
    std::function<std::u16string(VListKey)> text;
    // These two may be left out.
    std::function<int()> count;             // lets the thumb move with the rows
    std::function<void(VListKey)> dropped;  // once for each row that shows no more: free what it needed
};
void VList_SetKeys(Window list, VListKeys keys);            // for as long as VList_SetRows
std::optional<VListKey> VList_GetSelectedKey(Window list);  // also when it was scrolled out of view
// Brings it into view; nothing selects none. False, and no change, for an item that the owner hasn't.
bool VList_SelectKey(Window list, std::optional<VListKey> key);
