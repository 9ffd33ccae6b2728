/*
 * Translates a readable table into bytes, one word after the other. Each turn skips blanks,
 * decides by the first word what follows, appends its bytes and cuts it off; the width set by a
 * keyword holds until the next keyword.
 */
#include "platform/base/resources/data_table.h"

#include <algorithm>
#include <charconv>

#include "platform/base/resources/text_table.h"
#include "platform/base/system.h"

std::vector<std::uint8_t> DataTable_Compile(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n";
    std::vector<std::uint8_t> bytes;
    int width = 4;
    while (true) {
        text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
        if (text.empty()) return bytes;
        std::size_t end = std::min(text.find_first_of(blanks), text.size());
        const std::string_view word = text.substr(0, end);
        long long number = 0;
        if (word[0] == '#') {
            // Replaces the end of the word, so that the comment goes on to the end of the line.
            end = std::min(text.find('\n'), text.size());
        } else if (word[0] == '"' && text.find('"', 1) != text.npos) {
            // Letters may contain blanks, so the closing quote decides where they end.
            end = text.find('"', 1) + 1;
            const std::string letters = Text_Unescape(text.substr(1, end - 2));
            // The one more is the zero behind the letters.
            bytes.insert(bytes.end(), letters.c_str(), letters.c_str() + letters.size() + 1);
        } else if (word == "bytes" || word == "words" || word == "longs") {
            width = word == "bytes" ? 1 : word == "words" ? 2 : 4;
        } else if (std::from_chars(word.data(), word.data() + word.size(), number).ptr ==
                   word.data() + word.size()) {
            // Low byte first: -3 as a word gives FD FF.
            for (int i = 0; i < width; ++i) bytes.push_back(static_cast<std::uint8_t>(number >> (8 * i)));
        } else {
            Log("data table: what is " + std::string(word) + "?");
            // Gives up what was translated so far, so no caller gets half a table.
            return {};
        }
        text.remove_prefix(end);
    }
}
