#pragma once
// The dialogs about one item of a book.

#include <optional>
#include <string>

#include "books/contents/book_list.h"
#include "books/contents/standard_texts.h"
#include "platform/ui/windows/window.h"

// These two only ask; nothing: cancelled.
const StandardText* BookAddTextDlg_Run(Window owner);
std::optional<AvailableItem> BookAddGenRptDlg_Run(Window owner, const FamilyFile& file, RecordNo individual);

// For a placeholder it asks for the number of pages in place of header and footer. An item that `is_new`
// belongs to the pending action; else the dialog begins one. False: cancelled.
bool ItemPropsDlg_Run(Window owner, FamilyFile& file, const BookItem& item, bool is_new = false);

// Asks for a name that no saved view has yet.
std::optional<std::u16string> CopyItemDlg_Run(Window owner, const FamilyFile& file,
                                              const std::u16string& taken);
