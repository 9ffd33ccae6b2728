#pragma once
// A dialog in which the user picks some things out of many: two lists, and buttons that move rows between
// them.

#include <string>
#include <vector>

#include "platform/ui/windows/window.h"

struct PickListDlg {
    struct Item {
        int id = 0;
        std::u16string text;
    };
    std::u16string title, available_caption, chosen_caption;
    std::u16string help_topic;
    std::vector<Item> available;
    std::vector<Item> chosen;  // stay among the available ones too
    bool by_text = true;       // both lists start sorted; else in the given order
};
// True when the user confirmed; only then `chosen` has changed. New rows come last.
bool PickListDlg_Run(Window owner, PickListDlg& list);
