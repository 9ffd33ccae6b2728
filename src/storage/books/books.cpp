/*
 * Keeps the books of a family file in auxiliary records: a root record, whose number stands in the
 * file header, leads to a chain list of books, and each book's record leads to a chain list of
 * items. An item's entry has the kind as its word, the style as its value, and title, depth, pages
 * and people in its data bytes. Nothing is cached here: getters read the records anew, and many
 * setters compare first, so that an unchanged value causes no write. Book_Startup registers the
 * hooks, through which an opened file gets its first book and its old settings are converted.
 */
#include "storage/books/books.h"

#include <algorithm>

#include "platform/base/errors/error.h"
#include "platform/base/text/locale.h"
#include "storage/books/book_care.h"
#include "storage/books/book_record.h"
#include "storage/file/file_hooks.h"
#include "storage/objects/attachment.h"
#include "storage/pages/undo.h"
#include "storage/records/line.h"

namespace {

constexpr std::uint16_t book_entry = 2;
constexpr std::uint32_t roman_front_bit = 4;
constexpr int list_at = 4;  // of the root: the list of books

// What the list of items keeps of each beside its style and kind
enum {
    // Byte offsets into the data of an entry. The depth takes only 16 bits, so the numbers behind
    // it start at 6, 10, 14 and 18, off the 4-byte boundaries, and go through Load32 and Store32.
    // The people end at 22; setters write the whole data back, so the last four bytes stay as they
    // were read.
    item_title_at = 0,
    depth_at = 4,  // 16 bits
    page_count_at = 6,
    item_first_page_at = 10,
    individual_at = 14,
    marriage_at = 18,
    item_size = 26
};

// A file without a root has 0 in its header, and Book_GetField turns that into list 0, which
// Book_Count takes for no books.
RecordNo ListOf(const FamilyFile& file) {
    return Book_GetField(file, file.header.Get32(HdrBookRoot), list_at);
}

// Puts an empty list in the place of whatever the root named before. An older list isn't freed:
// OnOpen comes here when it couldn't be read. Book_Count is 0 afterwards, so a first book has to
// follow.
RecordNo MakeList(FamilyFile& file) {
    const RecordNo root = Db_GetBookRoot(file);
    const RecordNo list = ChainList_Create(file, 0);
    Book_SetField(file, root, list_at, list);
    return list;
}

RecordNo ItemsOf(const FamilyFile& file, RecordNo book) { return Book_GetField(file, book, BookItemsAt); }
// Hands out a copy of the entry's bytes. A change to it reaches the file only through SetData.
Bytes DataOf(const FamilyFile& file, const BookItem& item) {
    return ChainList_GetData(file, ItemsOf(file, item.book), item.slot);
}
void SetData(FamilyFile& file, const BookItem& item, const Bytes& data) {
    ChainList_SetData(file, ItemsOf(file, item.book), item.slot, data);
}

// For the 32-bit numbers only. At depth_at it would write bytes 4 to 7 and so spoil the start of
// the page count at 6; that is why Book_SetItemDepth stores its 16 bits itself.
void SetNumber(FamilyFile& file, const BookItem& item, int at, int value) {
    Bytes data = DataOf(file, item);
    if (Load32(&data[at]) == static_cast<std::uint32_t>(value)) return;
    Store32(&data[at], static_cast<std::uint32_t>(value));
    SetData(file, item, data);
}

// Whatever a damaged file holds, the pages of a whole book can be added up.
int AsPages(std::uint32_t stored) { return static_cast<int>(std::min<std::uint32_t>(stored, 1'000'000)); }

bool SameTitle(std::u16string_view a, std::u16string_view b) {
    return Locale_StringCompare(a, b, IgnoreCase) == 0;
}

std::u16string GetLine(const FamilyFile& file, RecordNo book, BookField field) {
    return Line_ReadPart(file, Book_GetField(file, book, field), FIELDCODE_NONE);
}
// Writing may put the text into another line than before, so the number that comes back is stored
// in the field again. Book_SetField skips the write when it is the same.
void SetLine(FamilyFile& file, RecordNo book, BookField field, std::u16string_view text) {
    Book_SetField(file, book, field,
                  Line_WritePart(file, book, Book_GetField(file, book, field), FIELDCODE_NONE, text));
}

// A full file of version 29 gets its first book at once, one of version 28 none. What is left out
// here is made up for in OnOpen.
void OnCreate(FamilyFile& file, const NewFile& how) {
    constexpr int first_with_books = 29;
    if (how.full && how.version >= first_with_books) Book_New(file, {});
}

// The order matters: first a trial reading of everything, then a new list if that failed, then the
// first book, and the conversion last, because it walks through all items and would raise the same
// errors.
void OnOpen(FamilyFile& file, const OpenedFile& how) {
    // Books that can't be read mustn't keep anybody from his family.
    const bool readable = Error_Try([&] {
        // The entries are read only for the errors they raise. A single item with too little data
        // is enough to make the whole list count as unreadable.
        for (std::size_t i = 0, count = Book_Count(file); i < count; ++i)
            Book_GetItems(file, Book_GetAt(file, i));
    });
    if (!readable) MakeList(file);
    // True for a file that never had books and also right after MakeList. The book made here
    // becomes number 0, the saved views.
    if (Book_Count(file) == 0) Book_New(file, {});
    constexpr int first_with_boxes_by_sex = 30;
    if (how.version < first_with_boxes_by_sex) Book_ConvertItemOptions(file);
}

// Where the title has the whole name that gives way to another, and npos when it has none. A title may call
// somebody by more names than his record had: the one that the record gets now isn't put there twice.
std::size_t FindWholeName(std::u16string_view title, std::u16string_view name, std::u16string_view other) {
    // The new name contains the old one, as when "Ann Lee" becomes "Ann Lee Hill". Only then can a
    // title that already has the new name match the old one as well.
    const bool grows = other.find(name) != other.npos;
    // A letter or hyphen next to the match means that it is just part of a longer name: "Ann" in
    // "Anna", or "Lee" in "Lee-Hill".
    const auto goes_on = [&](std::size_t at) {
        return at < title.size() && (title[at] == u'-' || Char_Type(title[at]) & CharIsLetter);
    };
    const auto is_name = [&](std::size_t word) {
        return word < title.size() && Char_Type(title[word]) & CharIsUpper;
    };
    for (std::size_t at = title.find(name); at != title.npos; at = title.find(name, at + 1)) {
        // The character at end is taken for the space behind the name, so the next word begins at
        // end + 1. The search backwards starts at at - 2 to pass over the space right before the
        // name; at > 1 keeps that from wrapping below zero.
        const std::size_t end = at + name.size(),
                          word_before = at > 1 ? title.rfind(u' ', at - 2) : title.npos;
        if (goes_on(end) || (at && goes_on(at - 1))) continue;
        // With "Ann Lee" growing to "Ann Lee Hill", the title "Family of Ann Lee Hill" matches at
        // 10 and ends at 17; the capital H at 18 shows that the longer name is there already, and
        // the match is passed over.
        if (grows && (is_name(end + 1) || (word_before != title.npos && is_name(word_before + 1)))) continue;
        return at;
    }
    return title.npos;
}

}  // namespace

std::uint32_t Book_GetField(const FamilyFile& file, RecordNo record, int at) {
    return record ? Load32(Aux_Get(file, record) + at) : 0;
}
// Comparing first keeps Aux_GetForWrite, and with it a change in the pending action, away from
// records that already hold the value.
void Book_SetField(FamilyFile& file, RecordNo record, int at, std::uint32_t value) {
    if (Book_GetField(file, record, at) != value) Store32(Aux_GetForWrite(file, record) + at, value);
}

// The range is tested before the type, so that the type is asked only of a record that exists. A
// new root has its number put straight into the header, hence the explicit mark that something
// changed.
RecordNo Db_GetBookRoot(FamilyFile& file) {
    RecordNo root = file.header.Get32(HdrBookRoot);
    // A damaged number may lead to somebody's data.
    if (!root || root >= Aux_GetCount(file) || Aux_GetType(file, root) != FIELDCODE_NONE) {
        root = Aux_Alloc(file, FIELDCODE_NONE, 0);
        file.header.Set32(HdrBookRoot, root);
        Cache_MarkChanged(file);
    }
    return root;
}

std::size_t Book_Count(const FamilyFile& file) {
    const RecordNo list = ListOf(file);
    return list ? ChainList_GetCount(file, list) : 0;
}

// Positions shift when a book before this one is deleted. Keep the record number, not n.
RecordNo Book_GetAt(const FamilyFile& file, std::size_t n) {
    const RecordNo list = ListOf(file);
    return ChainList_GetValue(file, list, ChainList_GetNth(file, list, n));
}

RecordNo Book_GetSavedViews(const FamilyFile& file) { return Book_Count(file) > 0 ? Book_GetAt(file, 0) : 0; }

// Looks the number up in the list and reads nothing from the record itself, so it may be asked
// about a number whose record has been freed or reused.
bool Book_IsBook(const FamilyFile& file, RecordNo book) {
    if (!book) return false;
    for (std::size_t i = 0, count = Book_Count(file); i < count; ++i)
        if (Book_GetAt(file, i) == book) return true;
    return false;
}

// The saved views count towards the limit of 32, which leaves 31 books for the user. The limit is
// tested before anything is allocated.
RecordNo Book_New(FamilyFile& file, std::u16string_view title) {
    if (Book_Count(file) >= BookMaxBooks) Error(ErrorTooManyBooks);
    const RecordNo list = ListOf(file) ? ListOf(file) : MakeList(file),
                   book = Aux_Alloc(file, FIELDCODE_NONE, 0);
    ChainList_Append(file, list, book, book_entry, {});
    Book_SetField(file, book, BookItemsAt, ChainList_Create(file, item_size));
    Book_ResetStyle(file, book);
    Book_SetField(file, book, BookRootAt, file.header.Get32(HdrBookRoot));
    for (const int date : {BookCreatedAt, BookEditedAt}) Book_SetField(file, book, date, DateOld({}));
    // The check of books takes a starting page of 0 for an error in a user's book, so a new one
    // begins with 1.
    Book_SetField(file, book, BookStartPageAt, 1);
    Book_SetTitle(file, book, title);
    return book;
}

RecordNo Book_GetStyle(const FamilyFile& file, RecordNo book) {
    return Book_GetField(file, book, BookStyleAt);
}
// Each book gets a copy of its own, because Book_Delete frees the style along with the book.
void Book_ResetStyle(FamilyFile& file, RecordNo book) {
    Book_SetField(file, book, BookStyleAt,
                  Style_CopyToFile(file, Style_GetPermanent(file, PermVerticalTree), file));
}

// Goes from the outside in: the entry in the list first, so that nobody finds a half-deleted book,
// and the book's record last, since the numbers of its items, style and lines are read from it
// until then.
void Book_Delete(FamilyFile& file, RecordNo book) {
    for (const ChainListEntry& entry : ChainList_GetEntries(file, ListOf(file)))
        if (entry.value == book) ChainList_Delete(file, ListOf(file), entry.slot);
    for (const BookItem& item : Book_GetItems(file, book)) Book_DeleteItem(file, item);
    ChainList_Free(file, ItemsOf(file, book));
    Style_Free(file, Book_GetStyle(file, book));
    for (const BookField line : {BookTitleAt, BookAuthorAt})
        Chain_Free(file, Book_GetField(file, book, line));
    Aux_Free(file, book);
}

RecordNo Book_FindByTitle(const FamilyFile& file, std::u16string_view title) {
    // Begins at 1 to leave out the saved views. Of two books with the same title, the one earlier
    // in the list is found.
    for (std::size_t i = 1, count = Book_Count(file); i < count; ++i)
        if (const RecordNo book = Book_GetAt(file, i); SameTitle(Book_GetTitle(file, book), title))
            return book;
    return 0;
}

std::u16string Book_GetTitle(const FamilyFile& file, RecordNo book) {
    return GetLine(file, book, BookTitleAt);
}
void Book_SetTitle(FamilyFile& file, RecordNo book, std::u16string_view title) {
    SetLine(file, book, BookTitleAt, title);
}
std::u16string Book_GetAuthor(const FamilyFile& file, RecordNo book) {
    return GetLine(file, book, BookAuthorAt);
}
void Book_SetAuthor(FamilyFile& file, RecordNo book, std::u16string_view author) {
    SetLine(file, book, BookAuthorAt, author);
}

DateValue Book_GetCreated(const FamilyFile& file, RecordNo book) {
    return DateNew(Book_GetField(file, book, BookCreatedAt));
}
void Book_SetCreated(FamilyFile& file, RecordNo book, DateValue date) {
    Book_SetField(file, book, BookCreatedAt, DateOld(date));
}
DateValue Book_GetEdited(const FamilyFile& file, RecordNo book) {
    return DateNew(Book_GetField(file, book, BookEditedAt));
}
void Book_SetEdited(FamilyFile& file, RecordNo book, DateValue date) {
    Book_SetField(file, book, BookEditedAt, DateOld(date));
}

// Reading caps the number at 1,000,000: a damaged 0xFFFFFFFF gives that and not -1. Even 512 items
// of that many pages add up to 512,000,000, which still fits an int.
int Book_GetStartPage(const FamilyFile& file, RecordNo book) {
    return AsPages(Book_GetField(file, book, BookStartPageAt));
}
void Book_SetStartPage(FamilyFile& file, RecordNo book, int page) {
    Book_SetField(file, book, BookStartPageAt, static_cast<std::uint32_t>(page));
}
bool Book_GetRomanFront(const FamilyFile& file, RecordNo book) {
    return Book_GetField(file, book, BookOptionsAt) & roman_front_bit;
}
// The other option bits must survive: 5 with the Roman numbers switched off becomes 1.
void Book_SetRomanFront(FamilyFile& file, RecordNo book, bool on) {
    const std::uint32_t others = Book_GetField(file, book, BookOptionsAt) & ~roman_front_bit;
    Book_SetField(file, book, BookOptionsAt, others | (on ? roman_front_bit : 0));
}

std::size_t Book_GetItemCount(const FamilyFile& file, RecordNo book) {
    return book ? ChainList_GetCount(file, ItemsOf(file, book)) : 0;
}

std::vector<BookEntry> Book_GetEntries(const FamilyFile& file, RecordNo book) {
    std::vector<BookEntry> entries;
    if (!book) return entries;
    for (const ChainListEntry& entry : ChainList_GetEntries(file, ItemsOf(file, book))) {
        // Shorter data would let the loads below read past its end. OnOpen relies on this error to
        // notice damaged books.
        if (entry.data.size() < item_size) Error(ErrorFileMissing);
        entries.push_back({{book, entry.slot},
                           entry.word,
                           entry.value,
                           Load16(&entry.data[depth_at]),
                           AsPages(Load32(&entry.data[page_count_at])),
                           AsPages(Load32(&entry.data[item_first_page_at]))});
    }
    return entries;
}

std::vector<BookItem> Book_GetItems(const FamilyFile& file, RecordNo book) {
    std::vector<BookItem> items;
    for (const BookEntry& entry : Book_GetEntries(file, book)) items.push_back(entry.item);
    return items;
}

std::size_t Book_GetItemIndex(const FamilyFile& file, const BookItem& item) {
    return ChainList_PositionOf(file, ItemsOf(file, item.book), item.slot);
}

BookItem Book_FindItemKind(const FamilyFile& file, RecordNo book, BookItemKind kind) {
    for (const BookEntry& entry : Book_GetEntries(file, book))
        if (entry.kind == kind) return entry.item;
    return {};
}

// Every item of the book is compared, so one that is being renamed finds its own present title
// taken.
bool Book_IsItemTitleFree(const FamilyFile& file, RecordNo book, std::u16string_view title) {
    return std::ranges::none_of(
        ChainList_GetEntries(file, ItemsOf(file, book)), [&](const ChainListEntry& entry) {
            return SameTitle(Line_ReadPart(file, Load32(&entry.data[item_title_at]), FIELDCODE_NONE), title);
        });
}

// Remembers the latest beginning of a chapter until it meets the item. With depths 0, 1, 1, 0, 1
// the third item gives the first and the fifth gives the fourth. An item of depth 0 is its own
// top, because top is set before the loop ends. If the book begins with depth 1, its first item
// stands in for the missing beginning.
BookItem Book_GetTopItem(const FamilyFile& file, const BookItem& item) {
    BookItem top;
    for (const BookEntry& entry : Book_GetEntries(file, item.book)) {
        if (!top || entry.depth == 0) top = entry.item;
        if (entry.item == item) break;
    }
    return top;
}

// The book is looked up first, because the number of its item list may be read only from a record
// that is still a book.
bool Book_HasItem(const FamilyFile& file, const BookItem& item) {
    if (!item || !Book_IsBook(file, item.book)) return false;
    const std::vector<BookItem> items = Book_GetItems(file, item.book);
    return std::ranges::find(items, item) != items.end();
}

// The result carries the book's number even when its slot is NoSlot, so test it as a bool and not
// by its book.
BookItem Book_InsertItem(FamilyFile& file, RecordNo book, BookItemKind kind, std::uint16_t before) {
    Bytes data(item_size);
    Store32(&data[page_count_at], 1);
    Store32(&data[item_first_page_at], 1);
    return {book, ChainList_InsertBefore(file, ItemsOf(file, book), 0, kind, data, before)};
}

// The number of the note is kept in the style, those of the title line and style in the entry. So
// the note goes first and the entry last; in another order they couldn't be found any more.
void Book_DeleteItem(FamilyFile& file, const BookItem& item) {
    if (const RecordNo note = Book_GetItemNote(file, item)) Attch_Delete(file, note);
    Chain_Free(file, Book_GetItemTitleLine(file, item));
    Style_Free(file, Book_GetItemStyle(file, item));
    ChainList_Delete(file, ItemsOf(file, item.book), item.slot);
}

void Book_MoveItem(FamilyFile& file, const BookItem& item, std::uint16_t before) {
    if (before != item.slot) ChainList_MoveBefore(file, ItemsOf(file, item.book), item.slot, before);
}

BookItemKind Book_GetItemKind(const FamilyFile& file, const BookItem& item) {
    return ChainList_GetWord(file, ItemsOf(file, item.book), item.slot);
}
RecordNo Book_GetItemStyle(const FamilyFile& file, const BookItem& item) {
    return ChainList_GetValue(file, ItemsOf(file, item.book), item.slot);
}

void Book_SetItemStyle(FamilyFile& file, const BookItem& item, RecordNo style) {
    if (Book_GetItemStyle(file, item) != style)
        ChainList_SetValue(file, ItemsOf(file, item.book), item.slot, style);
}

RecordNo Book_GetItemTitleLine(const FamilyFile& file, const BookItem& item) {
    return Load32(&DataOf(file, item)[item_title_at]);
}
void Book_ForgetItemTitle(FamilyFile& file, const BookItem& item) { SetNumber(file, item, item_title_at, 0); }

std::u16string Book_GetItemTitle(const FamilyFile& file, const BookItem& item) {
    return Line_ReadPart(file, Book_GetItemTitleLine(file, item), FIELDCODE_NONE);
}

// The text itself is written by Line_WritePart. The entry needs a change only when the text landed
// in a line with another number.
void Book_SetItemTitle(FamilyFile& file, const BookItem& item, std::u16string_view title) {
    Bytes data = DataOf(file, item);
    const RecordNo before = Load32(&data[item_title_at]),
                   line = Line_WritePart(file, item.book, before, FIELDCODE_NONE, title);
    if (line == before) return;
    Store32(&data[item_title_at], line);
    SetData(file, item, data);
}

void Book_FollowName(FamilyFile& file, RecordNo individual, std::u16string_view before,
                     std::u16string_view after) {
    // An empty old name would be found at the start of any title.
    if (before.empty() || after.empty() || before == after) return;
    for (std::size_t i = 0; i < Book_Count(file); ++i)
        for (const BookItem& item : Book_GetItems(file, Book_GetAt(file, i))) {
            if (Book_GetItemPerson(file, item).individual != individual) continue;
            std::u16string title = Book_GetItemTitle(file, item);
            const std::size_t at = FindWholeName(title, before, after);
            // Only the first match in a title is replaced. A title of 120 characters whose name
            // grows from 10 to 20 would reach 130, over the limit of 128, and stays as it is. The
            // old length is taken off first, which can't go below zero, as the name was found in
            // the title.
            if (at == title.npos || title.size() - before.size() + after.size() > BookMaxTitle) continue;
            Book_SetItemTitle(file, item, title.replace(at, before.size(), after));
        }
}

BookPeople Book_GetItemPerson(const FamilyFile& file, const BookItem& item) {
    const Bytes data = DataOf(file, item);
    return {Load32(&data[individual_at]), Load32(&data[marriage_at])};
}

void Book_SetItemPerson(FamilyFile& file, const BookItem& item, const BookPeople& people) {
    if (Book_GetItemPerson(file, item) == people) return;
    Bytes data = DataOf(file, item);
    Store32(&data[individual_at], people.individual);
    Store32(&data[marriage_at], people.marriage);
    SetData(file, item, data);
}

int Book_GetItemDepth(const FamilyFile& file, const BookItem& item) {
    return Load16(&DataOf(file, item)[depth_at]);
}

void Book_SetItemDepth(FamilyFile& file, const BookItem& item, int depth) {
    Bytes data = DataOf(file, item);
    if (Load16(&data[depth_at]) == depth) return;
    Store16(&data[depth_at], static_cast<std::uint16_t>(depth));
    SetData(file, item, data);
}

int Book_GetItemPageCount(const FamilyFile& file, const BookItem& item) {
    return AsPages(Load32(&DataOf(file, item)[page_count_at]));
}
void Book_SetItemPageCount(FamilyFile& file, const BookItem& item, int count) {
    SetNumber(file, item, page_count_at, count);
}

// The number is kept twice, in the list and in the style, and both must agree. The style is set
// even when the list already had the number.
void Book_SetItemFirstPage(FamilyFile& file, const BookItem& item, int number) {
    SetNumber(file, item, item_first_page_at, number);
    Style_SetValue(file, Book_GetItemStyle(file, item), Opt::FirstPage, static_cast<std::uint32_t>(number));
}

void Book_SetItemFlag(FamilyFile& file, const BookItem& item, BookItemFlag flag, bool on) {
    const RecordNo style = Book_GetItemStyle(file, item);
    const std::uint32_t before = Style_GetValue(file, style, Opt::ItemFlags);
    // The exclusive or flips just this bit, and only when it differs from what is wanted: 6
    // without ItemHasHeader becomes 4, and the other flags stay.
    if (((before & flag) != 0) != on) Style_SetValue(file, style, Opt::ItemFlags, before ^ flag);
}

// The flags are kept in the style, so give the item its style first. ItemStartsOdd isn't touched.
void Book_SetItemFlagDefaults(FamilyFile& file, const BookItem& item) {
    const BookItemKind kind = Book_GetItemKind(file, item);
    Book_SetItemFlag(file, item, ItemHasHeader, BookKind_DefaultHeader(kind));
    Book_SetItemFlag(file, item, ItemHasFooter, BookKind_DefaultFooter(kind));
}

// Each test protects the next one: the number must lie in the table before its record is looked
// at, and be an attachment before its type is asked. Book_DeleteItem deletes what comes back here,
// so a stray number mustn't lead to something else.
RecordNo Book_GetItemNote(const FamilyFile& file, const BookItem& item) {
    const RecordNo note = Style_GetValue(file, Book_GetItemStyle(file, item), Opt::ItemNote);
    const bool is_note = note && note < Aux_GetCount(file) && Attch_IsAttch(file, note) &&
                         Attch_GetType(file, note) == AttchNote;
    return is_note ? note : 0;
}

void Book_Startup() {
    File_SetHooks(FileModule::Books,
                  {.create = OnCreate, .open = OnOpen, .commit = Book_ForgetDeleted, .copy = Book_CopyAll});
    Check_SetPass(CheckPass::Books, BookCheck_Run);
}
