/*
 * Works out page numbers for a book's items from their kinds, page counts and odd starts. The
 * constructor makes one pass and gives each item its first number; the other methods only read
 * that result. Book_GetNumbering feeds it from the file, and Book_RenumberAll also writes the
 * outcome back, from where Book_GetPageNumber takes it without counting again. After a change to
 * items or page counts, the stored numbers are therefore old until Book_RenumberAll runs.
 */
#include "storage/books/book_numbering.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "storage/books/book_record.h"

namespace {

// The position behind the table of contents; 0 when there is none, or when it stands first.
template <class Items>
std::size_t FrontEnd(const Items& items, bool roman_front) {
    // With title page, text, contents and tree, the contents stand at 2 and the result is 3. It is
    // a template because it serves both NumberedItem and BookEntry.
    const auto contents =
        std::ranges::find_if(items, [](const auto& item) { return item.kind == BookContents; });
    if (!roman_front || contents == items.end() || contents == items.begin()) return 0;
    return static_cast<std::size_t>(contents - items.begin()) + 1;
}

}  // namespace

// front_end_ is computed from the member items_, not from the parameter, which has been moved from
// by then. So items_ must stay declared before it.
BookNumbering::BookNumbering(std::vector<NumberedItem> items, int start_page, bool roman_front)
    : items_(std::move(items)), start_page_(start_page), front_end_(FrontEnd(items_, roman_front)) {
    int next = front_end_ ? 1 : start_page_;
    for (std::size_t i = 0; i < items_.size(); ++i) {
        NumberedItem& item = items_[i];
        item.first.roman = i < front_end_;
        if (item.kind == BookTitlePage) {
            item.first.value = item.starts_odd ? 1 : 0;
            continue;
        }
        // If 4 would be next, the item gets 5, and 4 is left to a blank page.
        if (item.starts_odd && next % 2 == 0) ++next;
        item.first.value = next;
        next += item.pages;
        // At the end of the front matter the count is kept and starts anew. A text of 3 pages and
        // contents of 2 take i to v: next is 6, roman_pages_ becomes 5, and the following item
        // gets the starting page.
        if (i + 1 == front_end_) roman_pages_ = std::exchange(next, start_page_) - 1;
    }
}

PageNumber BookNumbering::NumberOf(BookPlace place) const {
    const PageNumber first = items_.at(place.position).first;
    return {first.value + place.page - 1, first.roman};
}

int BookNumbering::last_page() const {
    // One below the starting page makes total() come out as roman_pages_ alone, and as 0 for an
    // empty book.
    if (items_.empty() || items_.back().first.roman || items_.back().kind == BookTitlePage)
        return start_page_ - 1;
    return items_.back().first.value + items_.back().pages - 1;
}

int BookNumbering::FirstSide(std::size_t position) const {
    const NumberedItem& item = items_.at(position);
    return item.kind == BookTitlePage ? 1 : item.first.value;
}

bool BookNumbering::HasBlankBack(std::size_t position, Sheets sheets) const {
    const auto is_printed = [](const NumberedItem& item) { return item.kind != BookPlaceholder; };
    // Placeholders are skipped, since their pages aren't printed here: what matters is the next
    // item that is.
    const auto next =
        std::find_if(items_.begin() + static_cast<std::ptrdiff_t>(position) + 1, items_.end(), is_printed);
    if (!is_printed(items_[position]) || next == items_.end()) return false;
    // An odd start of the first item alone doesn't count, as nothing is printed before it.
    if (!sheets.mirrored && std::ranges::none_of(items_ | std::views::drop(1), &NumberedItem::starts_odd))
        return false;
    // The side after the item's last one. Three pages from side 1 lead to 4; if the next item
    // begins on 5, the parities differ and a blank side lies between. With two sides for each page
    // it would be 7, and none is needed.
    const int next_side = FirstSide(position) + items_[position].pages * sheets.across;
    return next_side % 2 != FirstSide(static_cast<std::size_t>(next - items_.begin())) % 2;
}

std::optional<BookPlace> BookNumbering::FindPage(PageNumber number, bool for_start) const {
    for (std::size_t i = 0; i < items_.size(); ++i) {
        const NumberedItem& item = items_[i];
        if (item.kind == BookTitlePage || item.first.roman != number.roman) continue;
        if (number.value >= item.first.value + item.pages) continue;
        if (number.value >= item.first.value) return BookPlace{i, number.value - item.first.value + 1};
        // The number lies in a gap before this item. With items on 1 to 3 and 5 to 8, number 4
        // gives page 1 of the second for a start, else page 3 of the first.
        if (for_start) return BookPlace{i, 1};
        return i > 0 ? std::optional(BookPlace{i - 1, items_[i - 1].pages}) : std::nullopt;
    }
    return std::nullopt;
}

BookNumbering Book_GetNumbering(const FamilyFile& file, RecordNo book) {
    std::vector<NumberedItem> items;
    for (const BookEntry& entry : Book_GetEntries(file, book))
        items.push_back({entry.kind, entry.page_count,
                         (Style_GetValue(file, entry.style, Opt::ItemFlags) & ItemStartsOdd) != 0});
    return {std::move(items), Book_GetStartPage(file, book), Book_GetRomanFront(file, book)};
}

BookNumbering Book_RenumberAll(FamilyFile& file, RecordNo book) {
    const BookNumbering numbering = Book_GetNumbering(file, book);
    const std::vector<BookEntry> entries = Book_GetEntries(file, book);
    // Entries and numbering come from the same list in the same order, so one index serves both.
    // Only numbers that changed are written.
    for (std::size_t i = 0; i < entries.size(); ++i)
        if (const int first = numbering.items()[i].first.value; first != entries[i].first_page)
            Book_SetItemFirstPage(file, entries[i].item, first);
    const bool has_end = numbering.front_end() > 0;
    Book_SetField(file, book, BookFrontEndAt, static_cast<std::uint32_t>(numbering.front_end()));
    // Stores the Roman number that would come next, 6 after five pages, so that 0 can mean no
    // front matter.
    Book_SetField(file, book, BookFrontCounterAt,
                  has_end ? static_cast<std::uint32_t>(numbering.roman_pages()) + 1 : 0);
    return numbering;
}

PageNumber Book_GetPageNumber(const FamilyFile& file, const BookItem& item, int page) {
    const std::vector<BookEntry> entries = Book_GetEntries(file, item.book);
    const auto entry = std::ranges::find(entries, item, &BookEntry::item);
    if (entry == entries.end()) return {};
    const auto position = static_cast<std::size_t>(entry - entries.begin());
    return {entry->first_page + page - 1, position < FrontEnd(entries, Book_GetRomanFront(file, item.book))};
}
