#pragma once
// What a menu holds. Qt's menus are filled from it each time they open.

#include <string>
#include <vector>

#include "platform/ui/menus/menu.h"

struct MenuItem {
    int id = 0;
    std::u16string text;
    unsigned state = 0;  // MF_GRAYED, MF_CHECKED, MF_SEPARATOR
    Menu popup = nullptr;
    bool bullet = false;
};
struct MenuData {
    std::vector<MenuItem> items;
};

MenuData* Menu_Data(Menu menu);  // null when it doesn't exist
// The menu that holds the item, and where; null when it isn't there.
struct MenuPlace {
    Menu menu = nullptr;
    int position = -1;
};
MenuPlace Menu_Find(Menu menu, int item, unsigned flags);
// A key's name as menus and key files write it ("Ctrl+Shift+F8"): VK_ and modifiers, or nothing.
struct KeyCombination {
    int key = 0;
    bool shift = false;
    bool control = false;
    bool alt = false;
};
KeyCombination Key_FromName(std::string_view name);
std::string_view Keys_NameOf(Accelerators keys, int command);  // of its first key; empty for none

void MenuBar_Changed(Menu menu);  // its titles are brought up to date soon
