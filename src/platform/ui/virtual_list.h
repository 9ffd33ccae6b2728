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
// number.

#include <functional>
#include <string>
#include <string_view>

#include "platform/ui/window.h"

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
// the last and is gone, the new last one is selected.
void VList_Refresh(Window list);
