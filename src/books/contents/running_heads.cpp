/*
 * Turns page numbers into printed text and back, and composes the line above or below a book page.
 * RunningHead_Text takes a stored choice, fetches the titles or the page number it needs, and
 * joins two of them where both are wanted. Typed page numbers are trimmed, read as digits or
 * numerals, and refused unless the value is positive.
 */
#include "books/contents/running_heads.h"

#include <algorithm>

#include "model/kin/kin_words.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/books.h"

namespace {

// Listed in the order offered to the user, which differs from the enum, so the value and not the
// position has to be stored.
constexpr RunningHeadChoice kChoices[] = {
    {HeadBook, Text::HeadBookTitle},  {HeadBookAndChapter, Text::HeadTitleAndChapter},
    {HeadChapter, Text::HeadChapter}, {HeadChapterAndPage, Text::HeadChapterAndPage},
    {HeadPage, Text::HeadPageNumber}, {HeadNothing, Text::HeadNothing}};

int Roman_DigitValue(char16_t c) {
    constexpr int values[] = {1, 5, 10, 50, 100, 500, 1000};
    const std::size_t at = std::u16string_view(u"IVXLCDM").find(Char_To(c, CharUpper));
    return at < std::size(values) ? values[at] : 0;
}

int Roman_Parse(std::u16string_view text) {
    int value = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const int digit = Roman_DigitValue(text[i]);
        if (!digit) return 0;
        // A numeral before a larger one is subtracted: "xiv" gives 10 - 1 + 5 = 14.
        value += i + 1 < text.size() && digit < Roman_DigitValue(text[i + 1]) ? -digit : digit;
    }
    return value;
}

std::u16string Joined(const std::u16string& a, const std::u16string& b) {
    return a.empty() || b.empty() ? a + b : a + u": " + b;
}

}  // namespace

std::u16string Book_FormatPageNumber(PageNumber number) {
    if (!number.roman) return ToUtf16(std::to_string(number.value));
    return String_Convert(RelText_RomanNumeral(static_cast<unsigned>(number.value)), CharLower);
}

std::optional<PageNumber> Book_ReadPageNumber(std::u16string_view typed) {
    constexpr std::size_t most_digits = 9, most_numerals = 31;
    const std::u16string text = String_Trim(typed);
    const bool roman = !std::ranges::all_of(text, [](char16_t c) { return c >= u'0' && c <= u'9'; });
    // Nine digits stay below the limit of a 32-bit int, and 31 numerals give at most 31000. Empty
    // text counts as digits, reads as 0 and is refused below.
    if (text.size() > (roman ? most_numerals : most_digits)) return std::nullopt;
    const int value = roman ? Roman_Parse(text) : std::atoi(ToUtf8(text).c_str());
    return value > 0 ? std::optional(PageNumber{value, roman}) : std::nullopt;
}

std::span<const RunningHeadChoice> RunningHead_Choices() { return kChoices; }

std::u16string RunningHead_Text(const FamilyFile& file, const BookItem& item, int page,
                                std::uint32_t choice) {
    const auto book = [&] { return Book_GetTitle(file, item.book); };
    // An item below a chapter shows the chapter's title, not its own.
    const auto chapter = [&] { return Book_GetItemTitle(file, Book_GetTopItem(file, item)); };
    const auto number = [&] { return Book_FormatPageNumber(Book_GetPageNumber(file, item, page)); };
    switch (choice) {
        case HeadNothing: return {};
        case HeadBookAndChapter: return Joined(book(), chapter());
        case HeadChapter: return chapter();
        case HeadChapterAndPage: return Joined(chapter(), number());
        case HeadPage: return number();
        default: return book();
    }
}
