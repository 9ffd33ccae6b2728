#pragma once
// Saved views and book items in the place of a view's own settings.
//
// An item's style stands in the slot of its kind while it is shown or printed (storage/styles/style.h,
// LentSlot), so that the view and its dialogs know nothing of items. One slot is lent at a time. Each step is
// committed as a whole: however the program ends, the view has its own settings again when the file is
// opened.
//
//     ViewMgr_LoadItem(file, item);    ViewMgr_ActivateItem(app, item);
//     ... make a view of its kind, print it ...
//     ViewMgr_CloseItem(app);
//
// To show one in the main window, with the questions that belong to it: View_Services().open_item.

#include <string>

#include "storage/books/books.h"
#include "viewkit/app_state.h"

// ---- which item ----

// The one that stands in the slot (a PermanentStyle); none while the slot has its own settings.
BookItem ViewMgr_GetShownItem(const FamilyFile& file, int slot);
BookItem ViewMgr_GetShownItem(const AppState& app);  // in the view on the screen

// ---- into the slot and out of it ----

// An item that was lent before goes back first, with its changes.
void ViewMgr_LoadItem(FamilyFile& file, const BookItem& item);
// Makes the item's people the current ones. From here on it counts what the user changes.
void ViewMgr_ActivateItem(AppState& app, const BookItem& item);
// Saves the lent item as it is now, with the current people. It stays in the slot.
void ViewMgr_StoreItemPerson(AppState& app);
// Has the lent item other settings or another person than when it was activated or stored?
bool ViewMgr_IsItemChanged(const AppState& app);
// Saves the lent item and gives the slot its own settings back. Asks nothing.
void ViewMgr_CloseItem(AppState& app);

// ---- new items ----

// At the end of the book, with a copy of the style. None when the book is full.
BookItem ViewMgr_NewItem(FamilyFile& file, RecordNo book, RecordNo style, BookItemKind kind,
                         std::u16string_view title, const BookPeople& people);
// The same with the settings that views of that kind have now, and the current people.
BookItem ViewMgr_AddWindowItem(AppState& app, RecordNo book, BookItemKind kind, std::u16string_view title);

// A name for the view with the slot's settings, such as "Ancestor Tree of Anna Smith".
std::u16string ViewMgr_GetViewName(const FamilyFile& file, RecordNo individual, int slot);
std::u16string ViewKind_GetName(int kind);  // "Standard Ancestor Tree"
