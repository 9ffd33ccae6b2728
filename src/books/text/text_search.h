#pragma once
// The check of spelling, and Find and Replace, in the texts of books.

#include "search/replace/replace_run.h"
#include "viewkit/app_state.h"

// The texts of one book; then the user is asked about the rest of the file.
void BookSpell_RunCommand(AppState& app, RecordNo book);
// Shows each book that has a doubtful word, and asks about it. False when the user closed the check.
bool BookSpell_CheckAllBooks(AppState& app);

// False when the run is to end.
bool Book_ReplaceInTextItems(ReplaceRun& run, RecordNo book, const std::u16string& label);
