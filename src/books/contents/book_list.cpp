/*
 * Keeps the list of books and the order of items in each: the title page stands first and an index
 * last. BookList_PlaceFor enforces this by shifting a new item to an allowed place, BookList_Move
 * by refusing with a message. After a change of order the book is renumbered, and only then can
 * Book_PrepareItemStyle fit an item's style to its book, because it reads the new page numbers.
 */
#include "books/contents/book_list.h"

#include <algorithm>

#include "books/contents/running_heads.h"
#include "books/contents/standard_texts.h"
#include "model/names/record_names.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "storage/books/book_numbering.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "storage/styles/placed_items.h"
#include "texts/books.h"
#include "texts/shared.h"
#include "viewkit/view/view_items.h"

namespace {

// NamesPerson puts the individual's name into the offered title; OnlyOnce takes the item off the
// list while the book has one of its kind.
enum Trait { Plain, NamesPerson, OnlyOnce };
struct StandardItem {
    BookItemKind kind;
    int name = 0;  // a user text
    Trait trait = Plain;
    int switched_off_by = 0;  // a text that holds a number: editions without this item set it
};
// The order here is the order on offer. A separator becomes an empty entry, and the last one
// divides these items from the saved views that BookList_GetAvailable appends.
constexpr StandardItem kStandardItems[] = {
    {BookAncestorTree, Text::AncestorTreeItem, NamesPerson},
    {BookAncestorFan, Text::AncestorFanItem, NamesPerson},
    {BookVerticalTree, Text::VerticalTreeItem, NamesPerson},
    {BookDescendantTree, Text::DescendantTreeItem, NamesPerson},
    {BookDescendantFan, Text::DescendantFanItem, NamesPerson},
    {BookHourglass, Text::HourglassTreeItem, NamesPerson},
    {BookHourglassFan, Text::HourglassFanItem, NamesPerson},
    {BookKinship, Text::KinshipReportItem, NamesPerson},
    {BookOutline, Text::OutlineItem, NamesPerson},
    {BookGroupSheet, Text::GroupSheetItem},
    {BookGeneralReport, Text::GenealogyReportItem, Plain, Text::WithoutGenealogyReports},
    {BookMap, Text::MapItem, Plain, Text::WithoutMaps},
    {BookTimeline, Text::TimelineItem},
    {BookSeparator},
    {BookNewText, Text::TextItem},
    {BookCalendar, Text::CalendarItem},
    {BookCustomReport, Text::CustomReportItem},
    {BookContents, Text::ContentsItem, OnlyOnce},
    {BookIndex, Text::IndexItem, OnlyOnce},
    {BookPlaceholder, Text::PlaceHolderItem},
    {BookSeparator},
};

bool IsOffered(const FamilyFile& file, RecordNo book, const StandardItem& item) {
    // std::atoi gives 0 for a text that is empty or no number, so the item stays on offer; a text
    // of 1 removes it.
    if (item.switched_off_by && std::atoi(ToUtf8(String_Load(item.switched_off_by)).c_str()) != 0)
        return false;
    return item.trait != OnlyOnce || !Book_FindItemKind(file, book, item.kind);
}

// The setting by which a chart is laid out as single pages.
struct PageLayout {
    BookItemKind kind;
    StyleKey key;
    std::uint32_t in_books;
    std::optional<std::uint32_t> special;  // the user is warned that he loses this one
};
// A vertical tree, for example, is set to 1 in a book, and the user is warned if its view had 0.
// Kinds that aren't listed keep their layout.
constexpr PageLayout kPageLayouts[] = {
    {BookAncestorTree, Opt::TreeFormat, 2, 1}, {BookDescendantTree, Opt::DescendantBook, 1, 0},
    {BookAncestorFan, Opt::TreeFormat, 0, 1},  {BookDescendantFan, Opt::TreeFormat, 0, 1},
    {BookHourglassFan, Opt::TreeFormat, 0, 1}, {BookHourglass, Opt::TreeFormat, 1, {}},
    {BookVerticalTree, Opt::TreeFormat, 1, 0}, {BookTimeline, Opt::TimelineFormat, 0, 1},
    {BookMap, Opt::MapLayout, 0, 1},
};
const PageLayout* LayoutOf(BookItemKind kind) {
    const auto found = std::ranges::find(kPageLayouts, kind, &PageLayout::kind);
    return found == std::end(kPageLayouts) ? nullptr : found;
}

// Turns a position into the slot to insert before; NoSlot, for positions past the last entry,
// stands for the end.
std::uint16_t SlotAt(const std::vector<BookEntry>& entries, std::size_t position) {
    return position < entries.size() ? entries[position].item.slot : NoSlot;
}

}  // namespace

std::vector<RecordNo> BookList_GetBooks(const FamilyFile& file) {
    std::vector<RecordNo> books;
    // Begins at 1, so entry 0 never shows up as a book.
    for (std::size_t i = 1, count = Book_Count(file); i < count; ++i) books.push_back(Book_GetAt(file, i));
    return books;
}

RecordNo BookList_GetCurrent(const FamilyFile& file) {
    const std::vector<RecordNo> books = BookList_GetBooks(file);
    if (books.empty()) return 0;
    const RecordNo stored = Style_GetValue(file, Style_GetPermanent(file, PermBooks), Opt::CurrentBook);
    // With books 5, 8 and 9, a stored 8 gives 8, a stored 7 that no longer exists gives 9, and
    // nothing stored gives 5.
    return !stored ? books.front() : std::ranges::count(books, stored) ? stored : books.back();
}

void BookList_SetCurrent(FamilyFile& file, RecordNo book) {
    Style_SetValue(file, Style_GetPermanent(file, PermBooks), Opt::CurrentBook, book);
}

RecordNo BookList_NewBook(FamilyFile& file, std::u16string_view title, std::u16string_view author) {
    const RecordNo book = Book_New(file, title);
    Book_SetAuthor(file, book, author);
    Book_SetCreated(file, book, DateSystem());
    Book_SetEdited(file, book, DateSystem());
    // Position 0 works only because the book is still empty; in any other, BookList_PlaceFor would
    // move the page behind the first item.
    const BookItem page = BookList_Add(file, book, 0, {BookTitlePage, String_Load(Text::TitlePage)}, {});
    for (const BookItemFlag flag : {ItemHasHeader, ItemHasFooter}) Book_SetItemFlag(file, page, flag, false);
    StandardText_WriteTitlePage(file, page);
    return book;
}

// Falls back to the bare text without a usable individual; BookList_GetAvailable passes 0 for
// items that don't name anyone.
std::u16string BookList_TitleFor(const FamilyFile& file, int text, RecordNo individual) {
    if (!Ind_IsInUse(file, individual)) return String_Load(text);
    return Text_Format(String_Load(Text::ViewOfPerson),
                       {String_Load(text), Rec_IndName(file, individual, NameFull)});
}

std::vector<AvailableItem> BookList_GetAvailable(const FamilyFile& file, RecordNo book, RecordNo individual) {
    std::vector<AvailableItem> list;
    for (const StandardItem& item : kStandardItems) {
        if (item.kind == BookSeparator)
            list.emplace_back();
        else if (IsOffered(file, book, item))
            list.push_back(
                {item.kind, BookList_TitleFor(file, item.name, item.trait == NamesPerson ? individual : 0)});
    }
    for (const BookEntry& view : Book_GetEntries(file, Book_GetSavedViews(file)))
        list.push_back({view.kind, Book_GetItemTitle(file, view.item), view.item});
    return list;
}

bool BooksView_IsSpecialLayout(const FamilyFile& file, const BookItem& view) {
    const PageLayout* layout = LayoutOf(Book_GetItemKind(file, view));
    // An empty `special` equals no value, so an hourglass tree never gives a warning.
    return layout && layout->special == Style_GetValue(file, Book_GetItemStyle(file, view), layout->key);
}

std::size_t BookList_PlaceFor(const FamilyFile& file, RecordNo book, BookItemKind kind,
                              std::size_t position) {
    const std::vector<BookEntry> entries = Book_GetEntries(file, book);
    if (kind == BookIndex) return entries.size();
    const bool ends_with_index = !entries.empty() && entries.back().kind == BookIndex;
    // The bool counts as 1: title, tree, text and index make 4 entries with the end at 3. Position
    // 0 then becomes 1, position 9 becomes 3, and contents asked for at 3 go to 1. An index always
    // goes to the very end.
    const std::size_t end = entries.size() - ends_with_index;
    if (kind == BookContents && position >= end) position = 1;  // they list what follows them
    // The upper limit is applied last, so that an empty book gives 0 and not 1.
    return std::min(std::max<std::size_t>(position, 1), end);
}

BookItem BookList_Add(FamilyFile& file, RecordNo book, std::size_t position, const AvailableItem& what,
                      const BookPeople& people) {
    // The slot is looked up before the new item exists, since that would shift the positions in
    // the list.
    const std::uint16_t before =
        SlotAt(Book_GetEntries(file, book), BookList_PlaceFor(file, book, what.kind, position));
    const RecordNo model = Style_GetPermanent(file, BookKind_GetStyleIndex(what.kind));
    // Title and people serve only a newly made item; a saved view is copied instead.
    const BookItem item = what.saved_view ? Book_CopyItem(file, what.saved_view, book)
                                          : ViewMgr_NewItem(file, book, model, what.kind, what.title, people);
    if (!item) Error(ErrorListFull);
    Book_MoveItem(file, item, before);
    // Renumbering follows the move and precedes the style, which takes over the first page number.
    Book_RenumberAll(file, book);
    Book_PrepareItemStyle(file, item);
    return item;
}

// Returns 0 when the item was moved or there was nothing to do, otherwise the text that tells the
// user why not. `to` is the position that the item has afterwards.
int BookList_Move(FamilyFile& file, RecordNo book, std::size_t from, std::size_t to) {
    const std::vector<BookEntry> entries = Book_GetEntries(file, book);
    if (from == to) return 0;
    if (from == 0) return Text::TitleStaysFirst;  // also while there is nothing else
    if (std::max(from, to) >= entries.size()) return 0;
    if (to == 0) return Text::NothingAboveTitle;
    if (entries[from].kind == BookIndex) return Text::IndexStaysLast;
    if (entries[to].kind == BookIndex) return Text::NothingBelowIndex;
    // Begun only after all checks, so a refused move doesn't open an undo action. It lives until
    // the return and so spans both the move and the renumbering.
    const UndoAction action(file, 0);
    // In A B C D, moving 1 to 2 inserts B before D, moving 2 to 1 inserts C before B; both give A
    // C B D. Without the + 1, B would be put before C, where it already is.
    Book_MoveItem(file, entries[from].item, SlotAt(entries, from < to ? to + 1 : to));
    Book_RenumberAll(file, book);
    return 0;
}

bool BookList_CanBeSavedView(BookItemKind kind) { return BookKind_HasView(kind) && kind != BookPlaceholder; }

BookItem BookList_SaveAsView(FamilyFile& file, const BookItem& item, std::u16string_view title,
                             const BookItem& before) {
    const BookItem view = Book_CopyItem(file, item, Book_GetSavedViews(file), before.slot);
    Book_SetItemTitle(file, view, title);
    // From here on the copy loses what ties it to a book. BookList_Add sets the first page and the
    // BookItem option again, through Book_PrepareItemStyle, when the view goes into one.
    Book_SetItemDepth(file, view, 0);
    Book_SetItemFirstPage(file, view, 1);
    Style_SetValue(file, Book_GetItemStyle(file, view), Opt::BookItem, 0);
    return view;
}

void Book_PrepareItemStyle(FamilyFile& file, const BookItem& item) {
    const BookItemKind kind = Book_GetItemKind(file, item);
    // The item gets a copy of its kind's permanent style, so that the settings below aren't
    // written into the shared one.
    if (!Book_GetItemStyle(file, item))  // a repair took it away
        Book_SetItemStyle(
            file, item, Style_CopyToFile(file, Style_GetPermanent(file, BookKind_GetStyleIndex(kind)), file));
    // Read only after the repair above, which may just have set it.
    const RecordNo style = Book_GetItemStyle(file, item), book_style = Book_GetStyle(file, item.book);
    const auto shows_number = [&](StyleKey key) {
        return RunningHead_HasPageNumber(Style_GetValue(file, book_style, key));
    };
    // The item shows page numbers as soon as either the header or the footer of the book contains
    // one.
    Style_SetValue(file, style, Opt::PageNumbers, shows_number(Opt::Header) || shows_number(Opt::Footer));
    if (Style_GetValue(file, style, Opt::MovedBoxes) || Style_GetValue(file, style, Opt::PlacedPictures))
        BoxDelta_Clear(file, style);
    // Overrides whatever layout the item had, each time it is prepared; BooksView_IsSpecialLayout
    // can tell beforehand whether a special one will be lost.
    if (const PageLayout* layout = LayoutOf(kind)) Style_SetValue(file, style, layout->key, layout->in_books);
    Style_SetValue(file, style, Opt::BookItem, 1);
    Style_SetValue(file, style, Opt::BookStyle, book_style);
    // The number that the item's page 1 has within the book, so the book must have been renumbered
    // by now.
    Book_SetItemFirstPage(file, item, Book_GetPageNumber(file, item, 1).value);
}
