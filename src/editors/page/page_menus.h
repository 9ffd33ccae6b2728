#pragma once
// What the menus do and offer on every page that is typed in.

#include <initializer_list>

#include "platform/ui/menus/menu.h"

void Page_Gray(Menu menu, std::initializer_list<int> commands);
// The popups that are alike on all pages: File, Picture, Contents, Format, Books.
void Page_UpdateMenu(Menu popup);
// All of the Edit menu, or of a field's right-click menu, but for Undo, which is left grey. `edit` is the
// text field with the focus, if there is one.
void Page_OfferPictures(Menu picture_menu, bool on);  // for the scrapbook
void Page_UpdateEditMenu(Menu menu, Window edit, bool read_only);
// Undo and the clipboard, for the caller to add to and to destroy.
Menu Page_MakeFieldMenu();
void Page_AppendToMenu(Menu menu, int command, int text);  // behind a line

// Cut, Copy, Paste, Delete and Select All. False for any other command.
bool Page_RunTextCommand(Window edit, int command);
// Print, Batch Print and Print Setup.
bool Page_IsPrintCommand(int command);
