#pragma once
// Order and kinds of characters. There is one order for all texts, on every machine, because stored indexes
// are sorted by it.

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

std::uint32_t Locale_Id();  // the program's locale, 0x0409; stored in family files

// -1, 0 or 1. A total order; texts that are otherwise equal differ when one is longer.
enum TextDifference : int { IgnoreNothing = 0, IgnoreCase = 1, IgnoreCaseAndAccents = 3 };
int Locale_StringCompare(std::u16string_view a, std::u16string_view b, TextDifference ignored);
// The same for the first n characters.
int Locale_StringCompareN(std::u16string_view a, std::u16string_view b, int n, TextDifference ignored);
// Ignores case, and compares runs of digits as numbers: "A-9" before "A-10".
int Locale_StringCompareIDigits(std::u16string_view a, std::u16string_view b);

// Changes when the order does, and only then: indexes sorted under another version must be rebuilt.
struct CollationVersion {
    std::uint32_t first = 0, second = 0;
    bool operator==(const CollationVersion&) const = default;
};
CollationVersion Locale_CollationVersion();

// One character always becomes one character: "ß" has no capital letter.
inline constexpr int CharLower = 256, CharUpper = 512;
char16_t Char_To(char16_t c, int which);
char16_t Char_StripAccent(char16_t c);  // "é" becomes "e"; letters of their own, such as "ø", stay
std::u16string String_Convert(std::u16string_view text, int which);
// What a character is: none of these, or several together.
inline constexpr int CharIsUpper = 1, CharIsLower = 2, CharIsDigit = 4, CharIsBlank = 8, CharIsLetter = 0x100;
int Char_Type(char16_t c);
std::u16string String_Trim(std::u16string_view text);

// Where a line may end between the letters of scripts that are written without spaces: Chinese, Japanese,
// Thai and their like. Ascending; none for other texts.
std::vector<std::size_t> Text_ScriptBreaks(std::u16string_view text);
// `at`, or where the character begins that it would cut: letters keep their accents.
std::size_t Text_CharacterStart(std::u16string_view text, std::size_t at);

// Text of 8-bit files. Units 0x80-0x9F stand for the Western Windows page's characters there.
std::u16string FromWindows(std::string_view bytes);
std::string ToWindows(std::u16string_view text);  // what the page lacks becomes '?'
char16_t FromStoredUnit(char16_t unit);           // family file -> memory
char16_t ToStoredUnit(char16_t c);                // memory -> family file

enum class CodePage { Windows, Dos, Macintosh };
char16_t CodePage_Decode(CodePage page, std::uint8_t byte);
int CodePage_Encode(CodePage page, char16_t c);  // -1: the page lacks the character

// Letters with their accents as one character, or as a letter followed by combining marks.
std::u16string Text_Compose(std::u16string_view text);
std::u16string Text_Decompose(std::u16string_view text);
