/*
 * Sets the state of menu items just before a popup opens, and shows help in the status bar while
 * the user moves through a menu. Main_OnInitMenuPopup first exchanges the pages of More About
 * where needed, then works out each item's state, lets the view adjust its own commands, and last
 * grays again what StateOf forbids. A popup gets its state from its items, by recursion.
 */
#include "shell/menu_state.h"

#include "platform/base/texts.h"
#include "platform/ui/message.h"
#include "shell/commands.h"
#include "viewkit/menu_tools.h"
#include "viewkit/status_bar.h"
#include "viewkit/view_messages.h"

namespace {

struct ItemState {
    bool enabled = false;
    bool shown = false;  // the command of the view on the screen
};

ItemState StateOf(const MainState& main, Menu menu, int position);

// A popup counts as what is in it.
ItemState StateOfPopup(const MainState& main, Menu popup) {
    // Starts with both false, so a popup that is empty or has only separators is grayed. One
    // enabled item at any depth is enough to enable it.
    ItemState all;
    for (int i = 0; i < GetMenuItemCount(popup); ++i) {
        const ItemState item = StateOf(main, popup, i);
        all.enabled = all.enabled || item.enabled;
        all.shown = all.shown || item.shown;
    }
    return all;
}

ItemState StateOf(const MainState& main, Menu menu, int position) {
    if (const Menu popup = GetSubMenu(menu, position)) return StateOfPopup(main, popup);
    const int command = GetMenuItemId(menu, position);
    if (command == 0) return {};  // separator
    return {Main_CanRun(main, command), main.app.view && command == Main_GetViewCommand(main.view_kind)};
}

// The pages of More About: those of a person, or those of a marriage.
void FillMoreAbout(const MainState& main, Menu view_menu) {
    const bool family = Window_SendMessage(main.app.view, VIEW_SHOWS_FAMILY) != 0;
    Menu pages = nullptr;
    for (int i = 0; i < GetMenuItemCount(view_menu) && !pages; ++i) {
        const int key = Menu_GetPopupKey(GetSubMenu(view_menu, i));
        // Looks for the opposite set: a view that shows a family needs the marriage pages, so the
        // popup to refill is the one that still holds a person's pages.
        if (key == (family ? PopupMoreIndividual : PopupMoreFamily)) pages = GetSubMenu(view_menu, i);
    }
    if (!pages) return;  // they are there already
    while (GetMenuItemCount(pages) > 0) DeleteMenu(pages, 0, MF_BYPOSITION);
    struct Page {
        int command;
        int text;
    };
    constexpr Page of_person[] = {{390, 1654}, {392, 1655}, {393, 1656}, {394, 1657}, {391, 1658}};
    constexpr Page of_marriage[] = {{395, 1654}, {396, 1658}};
    const auto add = [&](const Page& page) {
        AppendMenu(pages, MF_STRING, page.command, String_Load(page.text));
    };
    if (family)
        for (const Page& page : of_marriage) add(page);
    else
        for (const Page& page : of_person) add(page);
}

}  // namespace

void Main_OnInitMenuPopup(MainState& main, Menu popup, LParam position) {
    // Must come before the loop, so that the exchanged pages get their states too.
    if (Menu_GetPopupKey(popup) == PopupView) FillMoreAbout(main, popup);
    for (int i = 0; i < GetMenuItemCount(popup); ++i) {
        const ItemState state = StateOf(main, popup, i);
        EnableMenuItem(popup, i, MF_BYPOSITION | (state.enabled ? MF_ENABLED : MF_GRAYED));
        if (state.shown) SetMenuItemBullet(popup, i, MF_BYPOSITION);
        // MF_ENABLED is 0, as MF_UNCHECKED is, so it takes an old check mark away.
        CheckMenuItem(popup, i, MF_BYPOSITION | (state.shown ? MF_CHECKED : MF_ENABLED));
    }
    if (!main.app.view) return;
    Window_SendMessage(main.app.view, WM_INITMENUPOPUP, reinterpret_cast<WParam>(popup), position);
    // The view decides about its own commands, but it can't allow what the file forbids.
    for (int i = 0; i < GetMenuItemCount(popup); ++i)
        if (!StateOf(main, popup, i).enabled) EnableMenuItem(popup, i, MF_BYPOSITION | MF_GRAYED);
}

// For a popup, item is its position in menu; otherwise it is the command. A null menu with flags
// 0xFFFF says that the menu was closed.
void Main_OnMenuSelect(MainState& main, int item, unsigned flags, Menu menu) {
    const bool closed = !menu && flags == 0xFFFF;
    const Menu popup = flags & MF_POPUP ? GetSubMenu(menu, item) : nullptr;
    main.menu_item = closed || popup ? 0 : item;
    if (closed) {
        StatusBar_RedrawPanes(main.app.status_bar, false);
        Window_PostMessage(main.focus_pane, VIEW_UPDATE_STATUS, 1);
        return;
    }
    // Command 390, for example, has its help in text 3710. A popup whose key is negative gets an
    // empty line.
    constexpr int first_text = 3320;  // of command 0; popups have theirs by key
    const int number = popup ? Menu_GetPopupKey(popup) : item;
    StatusBar_SetText(main.app.status_bar, 0,
                      number < 0 ? std::u16string() : String_Load(first_text + number));
}
