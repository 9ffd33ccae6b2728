#pragma once
// The Undo item of menus.

#include "platform/ui/menus/menu.h"
#include "storage/pages/undo.h"

// "Undo Add Child", greyed when the code is 0. A window with an undo of its own, such as a text field, names
// it so.
void Undo_SetMenuText(Menu menu, int item, bool undo, int code);
// What the file can undo or redo.
void Undo_UpdateMenu(const FamilyFile* file, Menu menu, int item);
// The same in a right-click menu, which shows no keys.
void Undo_SetPopupMenuText(Menu menu, int item, bool undo, int code);
void Undo_UpdatePopupMenu(const FamilyFile* file, Menu menu, int item);
