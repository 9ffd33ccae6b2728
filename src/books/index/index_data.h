#pragma once
// Who stands on which page of the book that was paginated last. It is kept with the open file, and stored
// nowhere.

#include <string>
#include <vector>

#include "storage/books/book_numbering.h"
#include "storage/indexes/name_index.h"
#include "viewkit/printing/book_pages.h"

// Forgets what was gathered before. The items follow in the book's order.
void BookIndex_Begin(const FamilyFile& file, RecordNo book);
void BookIndex_AddItem(const FamilyFile& file, const BookItem& item, const BookPages& pages);

struct IndexRow {
    IndEntry name;                  // who has another name has two rows
    std::vector<PageNumber> pages;  // in the book's order, each once
};
// By name, with the numbers that the pages have now. None for another book. Uses the work marks.
std::vector<IndexRow> BookIndex_Build(FamilyFile& file, RecordNo book);

std::u16string BookIndex_FormatPages(const std::vector<PageNumber>& pages);  // "4-6, 9, 10"
