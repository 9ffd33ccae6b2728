#pragma once
// Books: lists of charts, reports and texts that belong together, each with a title, its people and settings
// of its own.
//
// The first book is hidden from the user. Its items are the saved views: charts and reports whose settings he
// keeps under a name. Every full file has it; Book_GetSavedViews is 0 only while no file has been opened for
// writing since it was made by an older version.
//
// Changes belong to the pending action.

#include <string>
#include <string_view>
#include <vector>

#include "storage/books/book_kinds.h"
#include "storage/records/chain_list.h"

struct BookItem {
    RecordNo book = 0;
    std::uint16_t slot = NoSlot;  // the item keeps it as long as it lives, wherever it is moved in its book
    explicit operator bool() const { return book != 0 && slot != NoSlot; }
    bool operator==(const BookItem&) const = default;
};

struct BookPeople {
    RecordNo individual = 0;
    RecordNo marriage = 0;
    bool operator==(const BookPeople&) const = default;
};

inline constexpr std::size_t BookMaxItems = 512, BookMaxTitle = 128;

// ---- books ----

RecordNo Db_GetBookRoot(FamilyFile& file);       // the record that all books hang on, made when it is missing
std::size_t Book_Count(const FamilyFile& file);  // with the saved views
// In the user's order; the saved views come first. Past the end it raises 521.
RecordNo Book_GetAt(const FamilyFile& file, std::size_t n);
RecordNo Book_GetSavedViews(const FamilyFile& file);
bool Book_IsBook(const FamilyFile& file, RecordNo book);
// A new book behind the others. The 33rd raises 496.
RecordNo Book_New(FamilyFile& file, std::u16string_view title);
std::u16string Book_GetTitle(const FamilyFile& file, RecordNo book);
void Book_SetTitle(FamilyFile& file, RecordNo book, std::u16string_view title);
RecordNo Book_GetStyle(const FamilyFile& file, RecordNo book);
void Book_ResetStyle(FamilyFile& file, RecordNo book);  // to that of a new book; frees none

// ---- items ----

std::size_t Book_GetItemCount(const FamilyFile& file, RecordNo book);
std::vector<BookItem> Book_GetItems(const FamilyFile& file, RecordNo book);  // in their order
// Is it still there? The other functions want an item that is.
bool Book_HasItem(const FamilyFile& file, const BookItem& item);

// A new item without title, people and style, which the caller gives it. None when the book is full.
BookItem Book_InsertItem(FamilyFile& file, RecordNo book, BookItemKind kind, std::uint16_t before = NoSlot);
// With its style and text.
void Book_DeleteItem(FamilyFile& file, const BookItem& item);
// A copy with its own title, style and text, at the end of the book; 500 when that is full.
BookItem Book_CopyItem(FamilyFile& file, const BookItem& item, RecordNo to);

BookItemKind Book_GetItemKind(const FamilyFile& file, const BookItem& item);
RecordNo Book_GetItemStyle(const FamilyFile& file, const BookItem& item);
void Book_SetItemStyle(FamilyFile& file, const BookItem& item, RecordNo style);  // frees none
std::u16string Book_GetItemTitle(const FamilyFile& file, const BookItem& item);
void Book_SetItemTitle(FamilyFile& file, const BookItem& item, std::u16string_view title);
// Nobody: the person was deleted.
BookPeople Book_GetItemPerson(const FamilyFile& file, const BookItem& item);
void Book_SetItemPerson(FamilyFile& file, const BookItem& item, const BookPeople& people);
// Header and footer of the book on its pages as its kind has them.
void Book_SetItemFlagDefaults(FamilyFile& file, const BookItem& item);

void Book_Startup();  // Db_Startup calls it
