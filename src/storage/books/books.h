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

#include "platform/base/dates/date.h"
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

inline constexpr std::size_t BookMaxBooks = 32, BookMaxItems = 512, BookMaxTitle = 128;

// ---- books ----

RecordNo Db_GetBookRoot(FamilyFile& file);       // the record that all books hang on, made when it is missing
std::size_t Book_Count(const FamilyFile& file);  // with the saved views
// In the user's order; the saved views come first. Past the end it raises ErrorFileMissing.
RecordNo Book_GetAt(const FamilyFile& file, std::size_t n);
RecordNo Book_GetSavedViews(const FamilyFile& file);
bool Book_IsBook(const FamilyFile& file, RecordNo book);
// A new book behind the others. The 33rd raises ErrorTooManyBooks.
RecordNo Book_New(FamilyFile& file, std::u16string_view title);
void Book_Delete(FamilyFile& file, RecordNo book);  // with all that is in it
// The user's book of that title, whatever its capitals; 0 for none.
RecordNo Book_FindByTitle(const FamilyFile& file, std::u16string_view title);

std::u16string Book_GetTitle(const FamilyFile& file, RecordNo book);
void Book_SetTitle(FamilyFile& file, RecordNo book, std::u16string_view title);
std::u16string Book_GetAuthor(const FamilyFile& file, RecordNo book);
void Book_SetAuthor(FamilyFile& file, RecordNo book, std::u16string_view author);
DateValue Book_GetCreated(const FamilyFile& file, RecordNo book);
void Book_SetCreated(FamilyFile& file, RecordNo book, DateValue date);
DateValue Book_GetEdited(const FamilyFile& file, RecordNo book);
void Book_SetEdited(FamilyFile& file, RecordNo book, DateValue date);
// After a change of these two: Book_RenumberAll (book_numbering.h).
int Book_GetStartPage(const FamilyFile& file, RecordNo book);
void Book_SetStartPage(FamilyFile& file, RecordNo book, int page);
bool Book_GetRomanFront(const FamilyFile& file, RecordNo book);  // i, ii, ... up to the table of contents
void Book_SetRomanFront(FamilyFile& file, RecordNo book, bool on);
RecordNo Book_GetStyle(const FamilyFile& file, RecordNo book);
void Book_ResetStyle(FamilyFile& file, RecordNo book);  // to that of a new book; frees none

// ---- items ----

std::size_t Book_GetItemCount(const FamilyFile& file, RecordNo book);
std::vector<BookItem> Book_GetItems(const FamilyFile& file, RecordNo book);  // in their order
// The same with what the list keeps of each.
struct BookEntry {
    BookItem item;
    BookItemKind kind = 0;
    RecordNo style = 0;
    int depth = 0;       // 0 begins a chapter, 1 belongs to the chapter above it
    int page_count = 0;  // when it was laid out last
    int first_page = 0;  // when the book was numbered last
};
std::vector<BookEntry> Book_GetEntries(const FamilyFile& file, RecordNo book);
std::size_t Book_GetItemIndex(const FamilyFile& file, const BookItem& item);           // its position, from 0
BookItem Book_FindItemKind(const FamilyFile& file, RecordNo book, BookItemKind kind);  // the first, or none
bool Book_IsItemTitleFree(const FamilyFile& file, RecordNo book, std::u16string_view title);
// The item that begins its chapter.
BookItem Book_GetTopItem(const FamilyFile& file, const BookItem& item);
// Is it still there? The other functions want an item that is.
bool Book_HasItem(const FamilyFile& file, const BookItem& item);

// A new item without title, people and style, which the caller gives it. None when the book is full.
BookItem Book_InsertItem(FamilyFile& file, RecordNo book, BookItemKind kind, std::uint16_t before = NoSlot);
// With its style and text.
void Book_DeleteItem(FamilyFile& file, const BookItem& item);
// A copy with its own title, style and text; ErrorListFull when the book is full.
BookItem Book_CopyItem(FamilyFile& file, const BookItem& item, RecordNo to, std::uint16_t before = NoSlot);
void Book_MoveItem(FamilyFile& file, const BookItem& item, std::uint16_t before);

BookItemKind Book_GetItemKind(const FamilyFile& file, const BookItem& item);
RecordNo Book_GetItemStyle(const FamilyFile& file, const BookItem& item);
void Book_SetItemStyle(FamilyFile& file, const BookItem& item, RecordNo style);  // frees none
std::u16string Book_GetItemTitle(const FamilyFile& file, const BookItem& item);
void Book_SetItemTitle(FamilyFile& file, const BookItem& item, std::u16string_view title);
// Nobody: the person was deleted.
BookPeople Book_GetItemPerson(const FamilyFile& file, const BookItem& item);
void Book_SetItemPerson(FamilyFile& file, const BookItem& item, const BookPeople& people);
int Book_GetItemDepth(const FamilyFile& file, const BookItem& item);
void Book_SetItemDepth(FamilyFile& file, const BookItem& item, int depth);
int Book_GetItemPageCount(const FamilyFile& file, const BookItem& item);
void Book_SetItemPageCount(FamilyFile& file, const BookItem& item, int count);
void Book_SetItemFirstPage(FamilyFile& file, const BookItem& item, int number);  // its style gets it, too

// The bits of Opt::ItemFlags.
enum BookItemFlag : std::uint32_t { ItemStartsOdd = 1, ItemHasHeader = 2, ItemHasFooter = 4 };
void Book_SetItemFlag(FamilyFile& file, const BookItem& item, BookItemFlag flag, bool on);
// The attachment that holds the text of a text item; 0 for none.
RecordNo Book_GetItemNote(const FamilyFile& file, const BookItem& item);
// Header and footer of the book on its pages as its kind has them.
void Book_SetItemFlagDefaults(FamilyFile& file, const BookItem& item);

void Book_Startup();  // Db_Startup calls it
