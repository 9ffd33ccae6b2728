#pragma once
// Order and kinds of characters. One fixed collation on every machine: stored indexes are sorted by it.

#include <cstdint>
#include <string>
#include <string_view>

std::uint32_t Locale_Id();
int Locale_Initialize();  // non-zero when the locale differs from the one seen before

// -1, 0, 1. Flags: 0 exact, 1 ignores case, 3 ignores case and accents. A total order; length breaks a tie.
int Locale_StringCompare(std::uint32_t locale, int flags, std::u16string_view a, std::u16string_view b);
int Locale_StringCompareN(std::uint32_t locale, std::u16string_view a, std::u16string_view b, int n, int flags);
int Locale_StringCompareIDigits(std::uint32_t locale, std::u16string_view a, std::u16string_view b);
struct CollationVersion {
    std::uint32_t first = 0, second = 0;
    bool operator==(const CollationVersion&) const = default;
};
CollationVersion Locale_CollationVersion();

inline constexpr int CharLower = 256, CharUpper = 512;
char16_t Char_To(char16_t c, int which);
std::u16string String_Convert(std::u16string_view text, int which);
int Char_Type(char16_t c);  // bits: 1 upper, 2 lower, 4 digit, 8 blank, 0x100 letter
std::u16string String_Trim(std::u16string_view text);

// Text of 8-bit files. Units 0x80-0x9F stand for the Western Windows page's characters there.
std::u16string FromWindows(std::string_view bytes);
std::string ToWindows(std::u16string_view text);  // what the page lacks becomes '?'
char16_t FromStoredUnit(char16_t unit);           // family file -> memory
char16_t ToStoredUnit(char16_t c);                // memory -> family file
std::string OemToCharA(std::string_view bytes);   // DOS page 437 -> Western Windows page
std::string CharToOemA(std::string_view bytes);
