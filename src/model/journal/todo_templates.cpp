/*
 * Looks up what a new journal item says and fills in its places. The table is a row of entries
 * without type numbers: an entry's position, from 0, is its type. Each has two 16-bit numbers,
 * four texts and a list, all texts ending in a zero byte, so earlier entries must be read through
 * to find a later one.
 */
#include "model/journal/todo_templates.h"

#include <algorithm>
#include <ranges>

#include "platform/base/resources/data_table.h"
#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "storage/types.h"

TodoTemplate Journal_GetTemplate(int type) {
    constexpr int numbers_size = 4;
    constexpr char16_t list_separator = 1;
    const Bytes table = DataTable_Compile(Resource_ReadFile("data/todo_templates.table").value_or(""));
    auto at = table.begin();
    const auto next_text = [&] {
        const auto end = std::find(at, table.end(), 0);
        const std::string text(at, end);
        // Steps over the zero byte, but not beyond the table when the last text has none.
        at = end + (end != table.end());
        return ToUtf16(text);
    };
    for (int entry_type = 0; table.end() - at >= numbers_size; ++entry_type) {
        TodoTemplate entry;
        entry.stars = Load16(&at[0]);
        entry.second_number = Load16(&at[2]);
        at += numbers_size;
        for (std::u16string& text : entry.texts) text = next_text();
        // Read even for entries that aren't wanted, to get to the start of the next.
        const std::u16string list = next_text();
        if (entry_type != type) continue;
        for (const auto part : std::views::split(list, list_separator))
            entry.list.emplace_back(part.begin(), part.end());
        return entry;
    }
    return {};
}

std::u16string Template_Substitute(std::u16string text, std::u16string_view token,
                                   std::u16string_view value) {
    constexpr std::u16string_view begin_mark = u"%else", end_mark = u"%end";
    // An empty token would be found at every place, and the loop would never end.
    if (token.empty()) return text;
    for (std::size_t at = text.find(token); at != text.npos; at = text.find(token, at)) {
        text.replace(at, token.size(), value);
        // The search goes on behind the value: "%psps" with "%" for "%ps" becomes "%ps" and stays
        // so.
        at += value.size();
        if (text.compare(at, begin_mark.size(), begin_mark) != 0) continue;
        text.erase(at, begin_mark.size());
        const std::size_t end = text.find(end_mark, at);
        // Without an "%end" only the mark goes, and the text behind it stays.
        if (end == text.npos) continue;
        // "a%ps%elseb%endc" becomes "a%c" with the value "%", and "abc" with an empty one, where
        // only "%end" is erased.
        const std::size_t from = value.empty() ? end : at;
        text.erase(from, end + end_mark.size() - from);
    }
    return text;
}
