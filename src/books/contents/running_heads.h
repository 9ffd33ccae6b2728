#pragma once
// Page numbers as they are printed and typed, and what stands above and below the pages of a book.

#include <optional>
#include <span>
#include <string>

#include "storage/books/book_numbering.h"

std::u16string Book_FormatPageNumber(PageNumber number);  // "12", "xii"
// Digits, or Roman numerals in either case. Nothing for anything else, and for 0.
std::optional<PageNumber> Book_ReadPageNumber(std::u16string_view text);

// As Opt::Header and Opt::Footer of a book's style keep them.
enum RunningHead : std::uint32_t {
    HeadNothing,
    HeadBook,
    HeadBookAndChapter,
    HeadChapter,
    HeadChapterAndPage,
    HeadPage,
};
struct RunningHeadChoice {
    RunningHead value;
    int text;
};
std::span<const RunningHeadChoice> RunningHead_Choices();
inline bool RunningHead_HasPageNumber(std::uint32_t choice) {
    return choice == HeadChapterAndPage || choice == HeadPage;
}

// On page `page` of the item, from 1.
std::u16string RunningHead_Text(const FamilyFile& file, const BookItem& item, int page, std::uint32_t choice);
