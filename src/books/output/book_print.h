#pragma once
// A book on paper, or in one PDF file.

#include <optional>
#include <string>

#include "storage/books/book_numbering.h"
#include "viewkit/app_state.h"

struct BookRange {
    BookPlace first, last;
    bool operator==(const BookRange&) const = default;
};
BookRange BookPrint_ItemRange(const BookNumbering& numbering, std::size_t first, std::size_t last);
// From what the user typed; without `to` up to the end. Nothing when the book hasn't such pages, or they
// are the wrong way round. A range of nothing but a blank page ends before it begins.
std::optional<BookRange> BookPrint_PageRange(const BookNumbering& numbering, std::u16string_view from,
                                             std::u16string_view to);
// With the blank ones, and without those of placeholders.
int BookPrint_CountPages(const BookNumbering& numbering, const BookRange& range, bool mirror_margins = false);

struct BookPrintRequest {
    BookRange range;
    int copies = 1;
    bool use_color = true;
    bool mirror_margins = false;
    std::string file = {};  // all goes into this PDF file, whatever the items' printers
};
// The book has just been paginated. Items that follow each other on one printer are one document. Failures
// and the user's Cancel are raised.
void BookPrint_Run(AppState& app, RecordNo book, const BookPrintRequest& request);
