#pragma once
// The user's books, what can be put into one, and the rules for its order. No windows; changes belong to the
// pending action, and leave the book numbered.

#include <string>
#include <vector>

#include "storage/books/books.h"

inline constexpr int BookMostUserBooks = BookMaxBooks - 1;

// ---- books ----

std::vector<RecordNo> BookList_GetBooks(const FamilyFile& file);  // without the saved views
// The first while none was chosen, the last when the chosen one is gone, 0 without any.
RecordNo BookList_GetCurrent(const FamilyFile& file);
void BookList_SetCurrent(FamilyFile& file, RecordNo book);
// With its title page.
RecordNo BookList_NewBook(FamilyFile& file, std::u16string_view title, std::u16string_view author);

// ---- what can be added ----

struct AvailableItem {
    BookItemKind kind = BookSeparator;
    std::u16string title = {};
    BookItem saved_view = {};  // none: a new item of the kind
};
// The standard items that the book can still take, for this person; then the saved views.
std::vector<AvailableItem> BookList_GetAvailable(const FamilyFile& file, RecordNo book, RecordNo individual);
std::u16string BookList_TitleFor(const FamilyFile& file, int text,
                                 RecordNo individual);  // "... of Anna Smith"
// Has the saved view a layout that pages of a book can't have?
bool BooksView_IsSpecialLayout(const FamilyFile& file, const BookItem& view);

// ---- items ----

// Where an item of that kind comes to stand when the user wants it at `position`: behind the title page, the
// contents not last, and the index last.
std::size_t BookList_PlaceFor(const FamilyFile& file, RecordNo book, BookItemKind kind, std::size_t position);
// A new item begins with the settings that views of its kind have now. A full book raises ErrorListFull.
BookItem BookList_Add(FamilyFile& file, RecordNo book, std::size_t position, const AvailableItem& what,
                      const BookPeople& people);
// 0, or the user text that tells why it can't go there.
int BookList_Move(FamilyFile& file, RecordNo book, std::size_t from, std::size_t to);
// Texts, contents and their like make no sense outside their book.
bool BookList_CanBeSavedView(BookItemKind kind);
BookItem BookList_SaveAsView(FamilyFile& file, const BookItem& item, std::u16string_view title,
                             const BookItem& before);

// Makes the item's view take its header, footer and numbers from the book, and lay out single pages. Moved
// boxes and placed pictures are lost by it: never call it for a saved view.
void Book_PrepareItemStyle(FamilyFile& file, const BookItem& item);
