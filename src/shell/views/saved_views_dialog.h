#pragma once
// The dialogs about saved views.

#include <optional>
#include <string>

#include "platform/ui/windows/window.h"
#include "storage/books/books.h"

// Asks for the name of a new saved view, with the dialog's own caption or another. None: cancelled. When
// there is no room for another one, the user is told.
std::optional<std::u16string> SaveView_AskName(Window owner, const FamilyFile& file,
                                               std::u16string_view proposal, std::u16string caption = {});

struct SavedViewsAnswer {
    BookItem open;  // the one to show
    std::vector<BookItem> deleted;
};
// The list of saved views, to open, copy and delete them. `shown` can't be deleted. Cancel takes everything
// back.
SavedViewsAnswer SaveView_RunList(Window owner, FamilyFile& file, const BookItem& shown);
