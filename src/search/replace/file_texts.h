#pragma once
// Every text of a family file, handed to a run of Find and Replace: people, marriages, sources, books, the
// journal, the titles and footnotes of the views, the user's own address. Call them inside ReplaceRun::Walk.

#include <functional>

#include "model/people/record_ref.h"
#include "search/replace/replace_run.h"

// Shows the progress box. `searched`: whose note was done already.
void Replace_SearchFile(ReplaceRun& run, RecordRef searched = {});
void Replace_SearchNote(ReplaceRun& run, RecordRef record);

// Texts that only the folders above know; each fills in its own at start-up. They call ReplaceRun::Search for
// each text, and answer false as soon as that does.
struct ReplacePasses {
    std::function<bool(ReplaceRun&, RecordNo book, const std::u16string& label)> book_text_items;
};
ReplacePasses& Replace_Passes();
