#pragma once
// What the main menu offers in a view, as text: "Edit: Cut, (Copy), *Page Lines*", where () is grey and **
// ticked.

#include <functional>
#include <map>
#include <string>

#include "platform/base/resources/texts.h"
#include "platform/ui/menus/menu.h"

// An item as the user reads it, without the mark of its letter and its key.
inline std::string MenuItemName(Menu menu, int position) {
    const std::u16string text = GetMenuString(menu, position, MF_BYPOSITION);
    std::u16string name;
    for (std::size_t i = 0; i < text.size() && text[i] != u'\t'; ++i) {
        if (text[i] == u'&' && i + 1 < text.size()) ++i;
        name += text[i];
    }
    return ToUtf8(name);
}

class DescribedMenus {
  public:
    // Only those that differ from the ones described before.
    std::string Describe(Window view) {
        std::string changed;
        const Menu bar = LoadMenu("VKWMENUMAIN", nullptr);
        const std::function<void(Menu)> open = [&](Menu menu) {
            for (int i = 0; i < GetMenuItemCount(menu); ++i) {
                const Menu popup = GetSubMenu(menu, i);
                if (!popup) continue;
                Window_SendMessage(view, WM_INITMENUPOPUP, reinterpret_cast<WParam>(popup), i);
                open(popup);
                const std::string name = MenuItemName(menu, i), items = Items(popup);
                if (std::exchange(last_[name], items) != items) changed += "  " + name + ": " + items + "\n";
            }
        };
        open(bar);
        DestroyMenu(bar);
        return changed;
    }

  private:
    static std::string Items(Menu menu) {
        std::string items;
        for (int i = 0; i < GetMenuItemCount(menu); ++i) {
            const std::string name = MenuItemName(menu, i);
            if (name.empty()) continue;
            const int state = GetMenuState(menu, i, MF_BYPOSITION);
            const std::string mark = state & MF_GRAYED ? "()" : state & MF_CHECKED ? "**" : "";
            items += (items.empty() ? "" : ", ") + mark.substr(0, 1) + name + mark.substr(mark.size() / 2);
        }
        return items;
    }

    std::map<std::string, std::string> last_;
};
