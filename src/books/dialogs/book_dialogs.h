#pragma once
// The dialogs about whole books.

#include "platform/ui/windows/window.h"
#include "storage/books/books.h"

// Makes the book the current one, in an action of its own. False: none was made.
bool BookNewDlg_Run(Window owner, FamilyFile& file);

enum class BookChoice { Open, Delete, Publish };
// 0: cancelled. Before a deletion the user is asked once more.
RecordNo BookChooseDlg_Run(Window owner, const FamilyFile& file, BookChoice purpose);

bool BookPropsDlg_Run(Window owner, FamilyFile& file, RecordNo book);
void BookHeaderDlg_Run(Window owner, FamilyFile& file, RecordNo book);

// Two user texts, one behind the other, until the user has had enough of the warning with this number.
void BookWarningDlg_Run(Window owner, int number, int first_text, int second_text);
