#pragma once
// Menus and keys that stand for commands, from the files in resources/menus (their README tells the form).
//
// Items are found by command in a menu and all its popups, or by position in the menu itself (MF_BYPOSITION).
// What is not there changes nothing and answers -1 or false.

#include <string_view>

#include "platform/ui/windows/message.h"

enum : unsigned {
    MF_ENABLED = 0,
    MF_STRING = 0,
    MF_GRAYED = 1,
    MF_DISABLED = 2,
    MF_CHECKED = 8,
    MF_POPUP = 0x10,
    MF_BYCOMMAND = 0,
    MF_BYPOSITION = 0x400,
    MF_SEPARATOR = 0x800,
};

using Accelerators = const struct AcceleratorTable*;
Accelerators LoadAccelerators(std::string_view name);  // none when there is no such file

// "&" marks a letter, "&&" is one ampersand; after a tab stands the key, the first that `keys` have for the
// command.
Menu LoadMenu(std::string_view name, Accelerators keys);  // none when there is no such file
Menu CreatePopupMenu();
void DestroyMenu(Menu menu);  // with its popups
Menu GetMenu(Window window);
Menu GetSubMenu(Menu menu, int position);
int GetMenuItemCount(Menu menu);             // below 0 when there is no such menu
int GetMenuItemId(Menu menu, int position);  // 0 separator, -1 a popup or nothing
std::u16string GetMenuString(Menu menu, int item, unsigned flags);
int GetMenuState(Menu menu, int item,
                 unsigned flags);  // MF_GRAYED | MF_CHECKED | MF_SEPARATOR | MF_POPUP; -1 not there

int EnableMenuItem(Menu menu, int item, unsigned flags);  // MF_ENABLED or MF_GRAYED
int CheckMenuItem(Menu menu, int item, unsigned flags);   // MF_CHECKED or 0
// `id` is the command, or with MF_POPUP the popup to hang in.
bool AppendMenu(Menu menu, unsigned flags, MenuOrId id, std::u16string_view text = {});
bool InsertMenu(Menu menu, int before, unsigned flags, MenuOrId id, std::u16string_view text = {});
// A popup keeps its items when the flags have MF_POPUP and `id` is the popup.
bool ModifyMenu(Menu menu, int item, unsigned flags, MenuOrId id, std::u16string_view text = {});
bool DeleteMenu(Menu menu, int item, unsigned flags);  // with its popup
// Shows a round mark in place of the tick.
bool SetMenuItemBullet(Menu menu, int item, unsigned flags);

// Opens a popup at a point of the screen. The command is posted to the owner after the menu closed.
void TrackPopupMenu(Menu popup, Point screen, Window owner);

// The popup that holds the command is asked first (WM_INITMENU, WM_INITMENUPOPUP); a greyed item swallows the
// key, and nothing goes to a disabled window. True when the key was taken.
bool TranslateAccelerator(Window window, Accelerators table, const Message& message);
