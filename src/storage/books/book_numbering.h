#pragma once
// The numbers of a book's pages. Contents, index, running heads, the Print dialog and the print job all go by
// these.
//
// The title page is number 0 and isn't counted. With Roman front matter, what follows it counts i, ii, ... up
// to the end of the table of contents; the rest begins with the book's starting page.

#include <optional>
#include <vector>

#include "storage/books/books.h"

struct PageNumber {
    int value = 0;
    bool roman = false;
    bool operator==(const PageNumber&) const = default;
};

struct NumberedItem {
    BookItemKind kind = BookTextItem;
    int pages = 1;
    bool starts_odd = false;
    PageNumber first = {};  // what the numbering gives it
};

// An item by its position in the book, and a page of it from 1.
struct BookPlace {
    std::size_t position = 0;
    int page = 1;
    auto operator<=>(const BookPlace&) const = default;
};

class BookNumbering {
  public:
    BookNumbering(std::vector<NumberedItem> items, int start_page, bool roman_front);

    const std::vector<NumberedItem>& items() const { return items_; }
    PageNumber NumberOf(BookPlace place) const;
    int start_page() const { return start_page_; }
    int last_page() const;                                // below the starting page without Arabic pages
    int roman_pages() const { return roman_pages_; }      // 0 without front matter
    std::size_t front_end() const { return front_end_; }  // the position behind it; 0 without
    int total() const { return roman_pages_ + last_page() - start_page_ + 1; }

    // Odd numbers lie on the fronts of sheets, and so does the title page, in a book where that matters: some
    // item begins on an odd page, or the margins are mirrored. For that an item's last page may be followed
    // by a blank one.
    struct Sheets {
        bool mirrored = false;
        int across = 1;  // for each page of the item
    };
    bool HasBlankBack(std::size_t position, Sheets sheets) const;
    // The number by which the item's first page lies on its side of a sheet.
    int FirstSide(std::size_t position) const;
    // For the number of a blank page: the page behind it at the start of a range, else the one before it.
    std::optional<BookPlace> FindPage(PageNumber number, bool for_start) const;

  private:
    std::vector<NumberedItem> items_;
    int start_page_;
    int roman_pages_ = 0;
    std::size_t front_end_ = 0;
};

// By the page counts that the items had when they were laid out last.
BookNumbering Book_GetNumbering(const FamilyFile& file, RecordNo book);
// The same, and stores it. Not for the saved views.
BookNumbering Book_RenumberAll(FamilyFile& file, RecordNo book);
// As it was stored last. Number 0 for an item that is gone.
PageNumber Book_GetPageNumber(const FamilyFile& file, const BookItem& item, int page);
