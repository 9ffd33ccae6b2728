#include "storage/books/books.h"

#include <algorithm>

#include "platform/base/errors/error.h"
#include "storage/file/file_hooks.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_store.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "storage/records/line.h"

namespace {

constexpr std::size_t most_books = 32;
constexpr std::uint16_t book_entry = 2;

// The root names the list of books.
constexpr int list_at = 4;
// A book
enum {
    items_at = 0,
    style_at = 4,
    root_at = 8,
    title_at = 12,
    created_at = 20,
    edited_at = 24,
    first_page_at = 32
};
// What the list of items keeps of each beside its style and kind
enum {
    item_title_at = 0,
    page_count_at = 6,
    item_first_page_at = 10,
    individual_at = 14,
    marriage_at = 18,
    item_size = 26
};

RecordNo Get(const FamilyFile& file, RecordNo record, int at) {
    return record ? Load32(Aux_Get(file, record) + at) : 0;
}
void Set(FamilyFile& file, RecordNo record, int at, std::uint32_t value) {
    Store32(Aux_GetForWrite(file, record) + at, value);
}

RecordNo ListOf(const FamilyFile& file) { return Get(file, file.header.Get32(HdrBookRoot), list_at); }

RecordNo MakeList(FamilyFile& file) {
    const RecordNo root = Db_GetBookRoot(file);
    const RecordNo list = ChainList_Create(file, 0);
    Set(file, root, list_at, list);
    return list;
}

RecordNo ItemsOf(const FamilyFile& file, RecordNo book) { return Get(file, book, items_at); }
Bytes DataOf(const FamilyFile& file, const BookItem& item) {
    return ChainList_GetData(file, ItemsOf(file, item.book), item.slot);
}
void SetData(FamilyFile& file, const BookItem& item, const Bytes& data) {
    ChainList_SetData(file, ItemsOf(file, item.book), item.slot, data);
}

// The text that belongs to a text item.
RecordNo CopyNote(const FamilyFile& source, RecordNo note, FamilyFile& target) {
    if (note == 0 || note >= Aux_GetCount(source) || !Attch_IsAttch(source, note)) return 0;
    const RecordNo copy = Attch_Create(target, 0);
    Attch_CopyToFile(source, note, target, copy);
    Attch_SetObj(target, copy, ObjStore_CopyObject(source, Attch_GetObj(source, note), target, false));
    return copy;
}

struct Destination {
    FamilyFile& file;
    RecordNo book;
    std::u16string title;
    BookPeople people;
    IndividualMap map = {};
};

BookItem CopyItem(const FamilyFile& source, const BookItem& item, const Destination& to) {
    const BookItem copy = Book_InsertItem(to.file, to.book, Book_GetItemKind(source, item));
    if (!copy) Error(ErrorListFull);
    const RecordNo style = Book_GetItemStyle(source, item),
                   own = Style_CopyToFile(source, style, to.file, to.map);
    Book_SetItemStyle(to.file, copy, own);
    if (to.map)
        for (const StyleKey key : {Opt::LineRoot, Opt::LineEnd, Opt::RelationFrom, Opt::RelationTo})
            if (const RecordNo individual = Style_GetValue(to.file, own, key))
                Style_SetValue(to.file, own, key, to.map(individual));
    if (const RecordNo note = Style_GetValue(source, style, Opt::ItemNote))
        Style_SetValue(to.file, own, Opt::ItemNote, CopyNote(source, note, to.file));
    Book_SetItemTitle(to.file, copy, to.title);
    Book_SetItemPerson(to.file, copy, to.people);
    return copy;
}

void OnCreate(FamilyFile& file, const NewFile& how) {
    constexpr int first_with_books = 29;
    if (how.full && how.version >= first_with_books) Book_New(file, {});
}

void OnOpen(FamilyFile& file, const OpenedFile&) {
    // Books that can't be read mustn't keep anybody from his family.
    const bool readable = Error_Try([&] {
        for (std::size_t i = 0, count = Book_Count(file); i < count; ++i)
            Book_GetItems(file, Book_GetAt(file, i));
    });
    if (!readable) MakeList(file);
    if (Book_Count(file) == 0) Book_New(file, {});
}

// The numbers of deleted people are given to new ones, whom the items have never shown.
void OnCommit(FamilyFile& file) {
    if (file.header.Get32(HdrIndFreeList) == file.undo.committed.Get32(HdrIndFreeList)) return;
    for (std::size_t i = 0, count = Book_Count(file); i < count; ++i)
        for (const BookItem& item : Book_GetItems(file, Book_GetAt(file, i)))
            if (const RecordNo person = Book_GetItemPerson(file, item).individual;
                person && !Ind_IsInUse(file, person))
                Book_SetItemPerson(file, item, {});
}

// Kinds that older versions of the program don't know.
bool IsKnownTo(int version, BookItemKind kind) {
    constexpr BookItemKind vertical_tree = 39, kept_free = 40, map = 41;
    return version >= (kind == map ? 32 : kind == vertical_tree || kind == kept_free ? 31 : 0);
}

// The saved views go along. For people who don't, the user chooses somebody else when he opens them.
void OnCopy(const FamilyFile& source, FamilyFile& target, const CopiedPeople& copied) {
    const RecordNo to = Book_GetSavedViews(target);
    if (copied.appending || !to) return;
    for (const BookItem& item : Book_GetItems(source, Book_GetSavedViews(source))) {
        if (!IsKnownTo(copied.version, Book_GetItemKind(source, item))) continue;
        const BookPeople people = Book_GetItemPerson(source, item);
        const RecordNo individual = people.individual ? copied.individuals(people.individual) : 0;
        const RecordNo marriage = individual && people.marriage ? copied.marriages(people.marriage) : 0;
        CopyItem(source, item,
                 {target, to, Book_GetItemTitle(source, item), {individual, marriage}, copied.individuals});
    }
}

}  // namespace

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

RecordNo Book_GetAt(const FamilyFile& file, std::size_t n) {
    const RecordNo list = ListOf(file);
    return ChainList_GetValue(file, list, ChainList_GetNth(file, list, n));
}

RecordNo Book_GetSavedViews(const FamilyFile& file) { return Book_Count(file) > 0 ? Book_GetAt(file, 0) : 0; }

bool Book_IsBook(const FamilyFile& file, RecordNo book) {
    if (!book) return false;
    for (std::size_t i = 0, count = Book_Count(file); i < count; ++i)
        if (Book_GetAt(file, i) == book) return true;
    return false;
}

RecordNo Book_New(FamilyFile& file, std::u16string_view title) {
    if (Book_Count(file) >= most_books) Error(ErrorTooManyBooks);
    const RecordNo list = ListOf(file) ? ListOf(file) : MakeList(file),
                   book = Aux_Alloc(file, FIELDCODE_NONE, 0);
    ChainList_Append(file, list, book, book_entry, {});
    Set(file, book, items_at, ChainList_Create(file, item_size));
    Book_ResetStyle(file, book);
    Set(file, book, root_at, file.header.Get32(HdrBookRoot));
    for (const int date : {created_at, edited_at}) Set(file, book, date, DateOld({}));
    Set(file, book, first_page_at, 1);
    Book_SetTitle(file, book, title);
    return book;
}

RecordNo Book_GetStyle(const FamilyFile& file, RecordNo book) { return Get(file, book, style_at); }
void Book_ResetStyle(FamilyFile& file, RecordNo book) {
    Set(file, book, style_at, Style_CopyToFile(file, Style_GetPermanent(file, PermVerticalTree), file));
}

std::u16string Book_GetTitle(const FamilyFile& file, RecordNo book) {
    return Line_ReadPart(file, Get(file, book, title_at), FIELDCODE_NONE);
}

void Book_SetTitle(FamilyFile& file, RecordNo book, std::u16string_view title) {
    Set(file, book, title_at, Line_WritePart(file, book, Get(file, book, title_at), FIELDCODE_NONE, title));
}

std::size_t Book_GetItemCount(const FamilyFile& file, RecordNo book) {
    return book ? ChainList_GetCount(file, ItemsOf(file, book)) : 0;
}

std::vector<BookItem> Book_GetItems(const FamilyFile& file, RecordNo book) {
    std::vector<BookItem> items(Book_GetItemCount(file, book));
    for (std::size_t i = 0; i < items.size(); ++i)
        items[i] = {book, ChainList_GetNth(file, ItemsOf(file, book), i)};
    return items;
}

bool Book_HasItem(const FamilyFile& file, const BookItem& item) {
    if (!item || !Book_IsBook(file, item.book)) return false;
    const std::vector<BookItem> items = Book_GetItems(file, item.book);
    return std::ranges::find(items, item) != items.end();
}

BookItem Book_InsertItem(FamilyFile& file, RecordNo book, BookItemKind kind, std::uint16_t before) {
    Bytes data(item_size);
    Store32(&data[page_count_at], 1);
    Store32(&data[item_first_page_at], 1);
    return {book, ChainList_InsertBefore(file, ItemsOf(file, book), 0, kind, data, before)};
}

void Book_DeleteItem(FamilyFile& file, const BookItem& item) {
    const RecordNo style = Book_GetItemStyle(file, item), note = Style_GetValue(file, style, Opt::ItemNote);
    if (note && note < Aux_GetCount(file) && Attch_IsAttch(file, note)) Attch_Delete(file, note);
    Chain_Free(file, Load32(&DataOf(file, item)[item_title_at]));
    Style_Free(file, style);
    ChainList_Delete(file, ItemsOf(file, item.book), item.slot);
}

BookItem Book_CopyItem(FamilyFile& file, const BookItem& item, RecordNo to) {
    return CopyItem(file, item, {file, to, Book_GetItemTitle(file, item), Book_GetItemPerson(file, item)});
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

std::u16string Book_GetItemTitle(const FamilyFile& file, const BookItem& item) {
    return Line_ReadPart(file, Load32(&DataOf(file, item)[item_title_at]), FIELDCODE_NONE);
}

void Book_SetItemTitle(FamilyFile& file, const BookItem& item, std::u16string_view title) {
    Bytes data = DataOf(file, item);
    const RecordNo before = Load32(&data[item_title_at]),
                   line = Line_WritePart(file, item.book, before, FIELDCODE_NONE, title);
    if (line == before) return;
    Store32(&data[item_title_at], line);
    SetData(file, item, data);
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

void Book_SetItemFlagDefaults(FamilyFile& file, const BookItem& item) {
    constexpr std::uint32_t header = 2, footer = 4;
    const BookItemKind kind = Book_GetItemKind(file, item);
    const RecordNo style = Book_GetItemStyle(file, item);
    const std::uint32_t before = Style_GetValue(file, style, Opt::ItemFlags);
    const std::uint32_t flags = (before & ~(header | footer)) | (BookKind_DefaultHeader(kind) ? header : 0) |
                                (BookKind_DefaultFooter(kind) ? footer : 0);
    if (flags != before) Style_SetValue(file, style, Opt::ItemFlags, flags);
}

void Book_Startup() {
    File_SetHooks(FileModule::Books,
                  {.create = OnCreate, .open = OnOpen, .commit = OnCommit, .copy = OnCopy});
}
