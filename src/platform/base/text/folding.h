#pragma once
// Letters without their accents, by a table of our own. Family files that don't sort by the locale keep their
// indexes in this order, so it may never change.

#include <string_view>

// The characters 192 to 255 lose their accents. 0 for the two that become "AE".
char16_t Char_WithoutAccent(char16_t c);
char16_t Char_Fold(char16_t c);  // the same in capitals, and one letter for each
// -1, 0 or 1, letter by letter.
int Text_CompareFolded(std::u16string_view a, std::u16string_view b);
