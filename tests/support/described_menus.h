#pragma once
// What the main menu offers in a view, as text: "Edit: Cut, (Copy), *Page Lines*", where () is grey and **
// ticked.

#include <functional>
#include <map>
#include <string>

#include "platform/base/resources/texts.h"
#include "platform/ui/menus/menu.h"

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
                const std::string name = Name(menu, i), items = Items(popup);
                if (std::exchange(last_[name], items) != items) changed += "  " + name + ": " + items + "\n";
            }
        };
        open(bar);
        DestroyMenu(bar);
        return changed;
    }

  private:
    static std::string Name(Menu menu, int position) {
        std::u16string text = GetMenuString(menu, position, MF_BYPOSITION);
        std::erase(text, u'&');
        return ToUtf8(text.substr(0, text.find(u'\t')));
    }
    static std::string Items(Menu menu) {
        std::string items;
        for (int i = 0; i < GetMenuItemCount(menu); ++i) {
            const std::string name = Name(menu, i);
            if (name.empty()) continue;
            const int state = GetMenuState(menu, i, MF_BYPOSITION);
            const std::string mark = state & MF_GRAYED ? "()" : state & MF_CHECKED ? "**" : "";
            items += (items.empty() ? "" : ", ") + mark.substr(0, 1) + name + mark.substr(mark.size() / 2);
        }
        return items;
    }

    std::map<std::string, std::string> last_;
};
