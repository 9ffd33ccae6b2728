#pragma once
// The window in which a text item is written. The main window waits until it is closed. What is typed is
// saved at each pause, so nothing is asked then.

#include "storage/books/books.h"
#include "viewkit/app_state.h"

void TextEd_OpenEditor(AppState& app, const BookItem& item);
// Opens it only to go through its doubtful words. False when the user closed the check.
bool TextEd_SpellCheckItem(AppState& app, const BookItem& item);
