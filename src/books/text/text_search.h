#pragma once
// The check of spelling, and Find and Replace, in the texts of books.

#include "search/replace/replace_run.h"
#include "viewkit/app_state.h"

// The texts of one book; then the user is asked about the rest of the file.
void BookSpell_RunCommand(AppState& app, RecordNo book);
// Each book that has a doubtful word is shown and checked, once. False when none has.
bool BookSpell_CheckAllBooks(AppState& app);

// False when the run is to end.
bool Book_ReplaceInTextItems(ReplaceRun& run, RecordNo book, const std::u16string& label);
