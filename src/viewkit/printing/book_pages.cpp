/*
 * Enters people under their page while an index pass runs.
 */
#include "viewkit/printing/book_pages.h"

void BookPage_BeginItem(ViewState& view) {
    if (view.book_pages) view.book_pages->people.clear();
}

void BookPage_AddPage(ViewState& view, int page, std::span<const RecordNo> people) {
    if (!view.book_pages || page < 1) return;
    auto& pages = view.book_pages->people;
    // Page 3 after page 1 makes three lists, with that of page 2 empty.
    if (std::ssize(pages) < page) pages.resize(page);
    for (const RecordNo person : people)
        if (person) pages[page - 1].push_back(person);
}
