#pragma once
// Saved views and book items on the screen (viewkit/view/view_items.h), and the questions before a view goes.
//
// What the user changes is in the item at once; a snapshot tells whether there is something to ask about when
// he leaves, and brings the item back when he doesn't want it.

#include <string>

#include "shell/commands/commands.h"
#include "viewkit/view/view_items.h"

// Can this kind of view be saved under a name?
bool ViewMgr_CanSaveView(const MainState& main);
bool ViewMgr_HasSavedViews(const MainState& main);  // or books
// Is there nothing to ask about before the view goes: no item is shown, and no box was moved?
bool ViewMgr_IsPlainView(const MainState& main);

// Shows it. False when the user wants to stay where he is.
bool Main_OpenItem(MainState& main, const BookItem& item, bool history = true);
// When its person was deleted, the user chooses another one. False: he would rather not.
bool ViewMgr_CheckItemPerson(MainState& main, const BookItem& item);
// Asks about changes of the item shown, if any, and closes it. False when the user wants to stay.
bool ViewMgr_CloseWindowItem(MainState& main);
// Before the view goes: asks about changes of the item shown, which is closed then, and about boxes moved in
// a tree. False when the user wants to stay.
bool ViewMgr_MayLeave(MainState& main);
// Before the view that stays is built for that person: boxes moved and pictures placed belong to the tree of
// its present root, so the user may save that first. False when he wants to keep the root.
bool ViewMgr_MayShowPerson(MainState& main, RecordNo individual);
// A new view of that kind is about to come: an item that is still shown, because nobody could be asked, is
// closed with its changes. The empty view leaves it in its place.
void ViewMgr_PrepareSlot(MainState& main, int kind);
// The view is gone: frees the style that it showed, when the user gave up his changes of it.
void ViewMgr_FreeStyles(MainState& main);

// Where Back leads to, for the kind of view with the current people.
HistoryEntry ViewMgr_GetPlace(const MainState& main, int kind);
// What the window's title says about the view: the item's name, and its book's.
std::u16string ViewMgr_GetShownTitle(const MainState& main);

// ---- commands ----

void Main_SaveView(const CommandCall& call);  // argument: under a new name
void Main_ChooseSavedView(const CommandCall& call);
void Main_CloseItem(const CommandCall& call);
