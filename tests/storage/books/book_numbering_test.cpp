// The numbers of a book's pages.

#include "storage/books/book_numbering.h"

#include <gtest/gtest.h>

namespace {

constexpr bool kOdd = true;
const NumberedItem kTitle{BookTitlePage};
NumberedItem Text(int pages, bool odd = false) { return {BookTextItem, pages, odd}; }
NumberedItem Contents(int pages = 1) { return {BookContents, pages}; }

// "0 r1 r3 1 _ 5": first pages, Roman ones with an r, and a _ for each blank back.
std::string Described(const BookNumbering& book, bool mirrored) {
    std::string text;
    for (std::size_t i = 0; i < book.items().size(); ++i) {
        const PageNumber first = book.items()[i].first;
        // The first item never gets an r, so a case can't tell whether its number is Roman: the
        // last case expects a bare 1 for contents that open the book.
        text += (i ? " " : "") + std::string(first.roman && i ? "r" : "") + std::to_string(first.value);
        if (book.HasBlankBack(i, {mirrored})) text += " _";
    }
    return text + " = " + std::to_string(book.total());
}

TEST(BookNumbering, NumbersEachKindOfBook) {
    // In the third case the text has pages 1 to 3 and the next item must begin on an odd page, so
    // page 4 stays blank and the item gets 5. The total of 5 counts that blank page but not the
    // two title pages. Where Roman numbers end, as in the sixth case, the blank isn't counted: 3
    // Roman pages and 10 others make 13.
    const struct {
        std::vector<NumberedItem> items;
        int start;
        bool roman;
        const char* expected;
        bool mirrored = false;
    } cases[] = {
        {{kTitle}, 5, false, "0 = 0"},
        {{kTitle, Text(1), Text(1), Text(1)}, 5, false, "0 5 6 7 = 3"},
        {{{BookTitlePage, 2}, Text(3), Text(1, kOdd)}, 1, false, "0 1 _ 5 = 5"},
        {{{BookTitlePage, 1, kOdd}, Text(2, kOdd), Text(1, kOdd)}, 1, false, "1 _ 1 3 = 3"},
        {{kTitle, Text(2), Contents(), Text(10)}, 1, true, "0 r1 r3 1 = 13"},
        {{kTitle, Text(2), Contents(), Text(10, kOdd)}, 7, true, "0 _ r1 r3 _ 7 = 13"},
        {{kTitle, Text(1, kOdd), Text(1, kOdd)}, 1, false, "0 _ 1 _ 3 = 3"},
        {{kTitle, Text(2), Contents(), Text(10)}, 1, true, "0 _ r1 r3 _ 1 = 13", true},
        {{kTitle, Text(1), Text(1)}, 4, false, "0 4 5 = 2", true},
        // Room for sheets of other origin lies between two of the book's own.
        {{kTitle, Text(1), {BookPlaceholder, 3}, Text(1)}, 1, false, "0 _ 1 _ 2 5 = 5", true},
        {{kTitle, Text(2), Contents()}, 7, true, "0 r1 r3 = 3"},
        {{kTitle, Text(2), Text(1)}, 1, true, "0 1 3 = 3"},  // no contents
        {{Contents(), Text(2)}, 1, true, "1 2 = 3"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(Described({each.items, each.start, each.roman}, each.mirrored), each.expected);
}

TEST(BookNumbering, SheetsBesideAPageCount) {
    // The text ends on page 3 and the next item starts on 5, so item 1 has a blank back on single
    // sheets, but none with two pages across.
    const BookNumbering book({kTitle, Text(3), Text(1, kOdd)}, 1, false);
    EXPECT_TRUE(book.HasBlankBack(1, {.across = 1}));
    EXPECT_FALSE(book.HasBlankBack(1, {.across = 2}));
}

TEST(BookNumbering, FindsPagesButNeverInTheTitlePage) {
    // The items after the title get r1, r2 to r3, 1 to 3, and 5 to 6. A BookPlace is the item's
    // index and the page within it, counted from 1.
    const BookNumbering book({{BookTitlePage, 2, kOdd}, Text(1), Contents(2), Text(3), Text(2, kOdd)}, 1,
                             true);
    EXPECT_EQ(book.FindPage({1, true}, true), (BookPlace{1, 1}));
    EXPECT_EQ(book.FindPage({2, true}, true), (BookPlace{2, 1}));
    EXPECT_EQ(book.FindPage({2, false}, true), (BookPlace{3, 2}));
    // Page 4 is blank.
    EXPECT_EQ(book.FindPage({4, false}, true), (BookPlace{4, 1}));
    // The flag decides where a blank page leads: true gives the item after it, false the last page
    // of the item before.
    EXPECT_EQ(book.FindPage({4, false}, false), (BookPlace{3, 3}));
    EXPECT_EQ(book.FindPage({7, false}, true), std::nullopt);
}

}  // namespace
