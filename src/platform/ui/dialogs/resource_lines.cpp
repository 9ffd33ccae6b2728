/*
 * Cuts a resource text into lines and words for a callback; blank lines and those starting with #
 * are passed over but still counted, so the numbers fit the text.
 */
#include "platform/ui/internal/resource_lines.h"

#include <algorithm>

#include "platform/base/resources/text_table.h"

void Resource_ForEachLine(std::string_view text, const std::function<void(const ResourceLine&)>& each) {
    for (int number = 1; !text.empty(); ++number) {
        const std::size_t end = text.find('\n');
        std::string_view line = text.substr(0, end);
        text = end == std::string_view::npos ? std::string_view() : text.substr(end + 1);
        if (line.ends_with('\r')) line.remove_suffix(1);
        const std::size_t begin = line.find_first_not_of(' ');
        if (begin == std::string_view::npos || line[begin] == '#') continue;

        ResourceLine result{.number = number, .indent = static_cast<int>(begin), .whole = line.substr(begin)};
        for (std::size_t at = begin; at < line.size();) {
            if (line[at] == ' ') {
                ++at;
            } else if (line[at] == '"') {
                // A backslash takes the next character along, so "a\"b" is one word. Without a
                // closing quote the word runs to the end of the line.
                std::size_t close = at + 1;
                while (close < line.size() && line[close] != '"') close += line[close] == '\\' ? 2 : 1;
                result.words.push_back({Text_Unescape(line.substr(at + 1, close - at - 1)), true});
                at = close + 1;
            } else {
                // Only a space ends a plain word, so a quote in its middle stays part of it.
                const std::size_t next = std::min(line.find(' ', at), line.size());
                result.words.push_back({std::string(line.substr(at, next - at)), false});
                at = next;
            }
        }
        each(result);
    }
}
