/*
 * Changes menu items by command and popups by key. A key leads through kPopups to a command,
 * FindHolder searches the menu for the popup with that command among its own items, and the popup
 * is then changed by its position in the menu above it. Menu_GetPopupKey goes the other way, from
 * the items of a popup to its key. Nothing is remembered between calls, so each one sees the menu
 * as it is.
 */
#include "viewkit/frame/menu_tools.h"

#include <algorithm>

#include "platform/base/resources/texts.h"
#include "viewkit/command_ids.h"

namespace {

// Searched in this order: some popups hold a command of a later row, too.
constexpr struct {
    int key;
    int command;
} kPopups[] = {
    {PopupFile, CommandExit},
    {PopupEdit, CommandUndo},
    {PopupView, CommandFamilyPage},
    {PopupPeople, CommandSortChildren},
    {PopupPicture, CommandPictureFromFile},
    {PopupContents, CommandItems},
    {PopupFormat, CommandFormat},
    {PopupPreferences, CommandStartupPrefs},
    {PopupHelp, CommandHelpContents},
    {PopupFixRelations, CommandDetachChild},
    {PopupBooks, CommandNewBook},
    {PopupMoreIndividual, CommandFactsPage},
    {PopupMoreFamily, CommandMarriageFactsPage},
    {PopupAncestorTrees, CommandAncestorFan},
    {PopupDescendantTrees, CommandDescendantFan},
    {PopupHourglassTrees, CommandHourglassFan},
    {PopupNameSearch, CommandSearchCenter},
    {PopupInternet, CommandGoOnline},
    {PopupReports, CommandCustomReport},
    {PopupSearch, CommandSearchWizard},
    {PopupResources, CommandWebSite},
};

struct PopupItem {
    Menu parent = nullptr;  // holds the popup; none when it wasn't found
    int position = 0;
};

// Takes each popup in turn: first its own items, then the popups inside it. Items of `menu` itself
// aren't compared, so a popup can't be found by starting from itself. With CommandExit in the
// first popup of a menu bar, the answer is the bar and 0.
PopupItem FindHolder(Menu menu, int command) {
    for (int i = 0; i < GetMenuItemCount(menu); ++i) {
        const Menu popup = GetSubMenu(menu, i);
        if (!popup) continue;
        for (int item = 0; item < GetMenuItemCount(popup); ++item)
            if (!GetSubMenu(popup, item) && GetMenuItemId(popup, item) == command) return {menu, i};
        if (const PopupItem deeper = FindHolder(popup, command); deeper.parent) return deeper;
    }
    return {};
}

PopupItem FindPopup(Menu menu, int key) {
    const auto row = std::ranges::find(kPopups, key, [](const auto& popup) { return popup.key; });
    return row == std::end(kPopups) ? PopupItem() : FindHolder(menu, row->command);
}

void EnableEach(Menu popup, unsigned flag) {
    // Leaves out separators, whose id is 0. Goes by position, since popups can't be named by a
    // command.
    for (int i = 0; i < GetMenuItemCount(popup); ++i)
        if (GetMenuItemId(popup, i) != 0) EnableMenuItem(popup, i, MF_BYPOSITION | flag);
}

}  // namespace

int Menu_GetPopupKey(Menu popup) {
    for (int i = 0; i < GetMenuItemCount(popup); ++i)
        for (const auto& row : kPopups)
            if (!GetSubMenu(popup, i) && GetMenuItemId(popup, i) == row.command) return row.key;
    return -1;
}

void Menu_Enable(Menu menu, int command, bool on) {
    EnableMenuItem(menu, command, MF_BYCOMMAND | (on ? MF_ENABLED : MF_GRAYED));
}
void Menu_Gray(Menu menu, int command) { Menu_Enable(menu, command, false); }
void Menu_Check(Menu menu, int command, bool on) {
    // MF_ENABLED is 0, as is MF_UNCHECKED: the mark goes and nothing is enabled.
    CheckMenuItem(menu, command, MF_BYCOMMAND | (on ? MF_CHECKED : MF_ENABLED));
}
void Menu_EnableAll(Menu popup) { EnableEach(popup, MF_ENABLED); }
void Menu_GrayAll(Menu popup) { EnableEach(popup, MF_GRAYED); }
void Menu_SetText(Menu menu, int command, std::u16string_view text) {
    const int state = GetMenuState(menu, command, MF_BYCOMMAND);
    if (state < 0) return;
    std::u16string shown(text);
    const std::u16string before = GetMenuString(menu, command, MF_BYCOMMAND);
    // "Undo Delete" set on an item that shows "Undo", a tab and "Ctrl+Z" gets the tab and "Ctrl+Z"
    // behind it; a text with a tab of its own stays as given.
    if (const std::size_t key = before.find(u'\t'); key != before.npos && shown.find(u'\t') == shown.npos)
        shown += before.substr(key);
    // ModifyMenu sets the whole state anew, so gray and check mark are handed over from the old
    // item.
    ModifyMenu(menu, command, MF_BYCOMMAND | MF_STRING | (state & (MF_GRAYED | MF_CHECKED)), command, shown);
}
void Menu_SetTextId(Menu menu, int command, std::uint32_t text) {
    Menu_SetText(menu, command, String_Load(text));
}
void Menu_AppendText(Menu menu, int command, std::u16string_view text) {
    AppendMenu(menu, MF_STRING, command, text.substr(0, text.find(u'\t')));
}

void Menu_EnablePopup(Menu menu, int key, bool on) {
    if (const PopupItem item = FindPopup(menu, key); item.parent)
        EnableMenuItem(item.parent, item.position, MF_BYPOSITION | (on ? MF_ENABLED : MF_GRAYED));
}
void Menu_GrayPopup(Menu menu, int key) { Menu_EnablePopup(menu, key, false); }
