#pragma once
// Items and popups of menus, by command.
//
// A popup has no command of its own. It has a key, and is found by a command that only it contains. Keys and
// commands that the menu doesn't have change nothing.

#include <cstdint>
#include <string_view>

#include "platform/ui/menus/menu.h"

enum PopupKey : int {
    PopupFile = 0,
    PopupEdit = 1,
    PopupView = 2,
    PopupPeople = 3,
    PopupPicture = 4,
    PopupContents = 5,
    PopupFormat = 6,
    PopupPreferences = 7,
    PopupHelp = 8,
    PopupMoreIndividual = 9,  // View > More About, while it lists an individual's pages
    PopupMoreFamily = 10,     // the same popup while it lists a family's
    PopupFixRelations = 11,
    PopupBooks = 15,
    PopupInternet = 16,
    PopupSearch = 17,
    PopupResources = 18,
    PopupReports = 208,
    PopupAncestorTrees = 415,
    PopupDescendantTrees = 416,
    PopupHourglassTrees = 417,
    PopupNameSearch = 424,
};

int Menu_GetPopupKey(Menu popup);  // -1 for a popup without one, and for a menu bar

void Menu_Enable(Menu menu, int command, bool on = true);
void Menu_Gray(Menu menu, int command);
void Menu_Check(Menu menu, int command, bool on = true);
void Menu_EnableAll(Menu popup);  // popups in it count as items
void Menu_GrayAll(Menu popup);
// A text without a key keeps the one that the item shows.
void Menu_SetText(Menu menu, int command, std::u16string_view text);
void Menu_SetTextId(Menu menu, int command, std::uint32_t text);
// For right-click menus: without the key that stands behind a tab.
void Menu_AppendText(Menu menu, int command, std::u16string_view text);

// The popup itself: its item in the menu that holds it.
void Menu_EnablePopup(Menu menu, int key, bool on = true);
void Menu_GrayPopup(Menu menu, int key);
