#pragma once
// Where a line may end: one rule for the texts of boxes and tables, and for formatted text.

#include <cstddef>
#include <string_view>
#include <vector>

struct LineEnd {
    std::size_t length = 0;  // characters on the line
    std::size_t taken = 0;   // with the one that is dropped there
};
// Behind a character of `after`, before the first of a row of `before`, and at the Text_ScriptBreaks.
// Ascending.
std::vector<LineEnd> Text_LineEnds(std::u16string_view text, std::u16string_view after,
                                   std::u16string_view before);
