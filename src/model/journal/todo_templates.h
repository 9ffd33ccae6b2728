#pragma once
// What a new item of each type says (resources/data/todo_templates.table), and texts with places to fill in.

#include <array>
#include <string>
#include <string_view>
#include <vector>

struct TodoTemplate {
    int stars = 0;
    int second_number = 0;
    std::array<std::u16string, 4> texts;  // the first is the item's
    std::vector<std::u16string> list;     // in pairs
};
TodoTemplate Journal_GetTemplate(int type);  // an empty one where the table has none

// Puts the value in place of each token. "%else" right behind a token begins a text, up to "%end", that
// stands there only when the value is empty. What a value holds is never taken for a token.
std::u16string Template_Substitute(std::u16string text, std::u16string_view token, std::u16string_view value);
inline std::u16string Journal_ExpandPercent(std::u16string text) {
    return Template_Substitute(std::move(text), u"%ps", u"%");
}
