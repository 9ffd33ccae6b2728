#pragma once
// Who stands on which page of a book's item, for the book's index. The book hangs a BookPages on the view
// before it is built; the view fills it whenever it has laid out its pages.

#include <span>

#include "viewkit/view/view_state.h"

struct BookPages {
    std::vector<std::vector<RecordNo>> people;  // of page 1, 2, ...; pages at the end without any are missing
};

inline bool BookPage_IsIndexPass(const ViewState& view) { return view.book_pages; }

// Both do nothing outside an index pass.
void BookPage_BeginItem(ViewState& view);  // forgets what an earlier layout entered
void BookPage_AddPage(ViewState& view, int page, std::span<const RecordNo> people);  // 0 is passed over
