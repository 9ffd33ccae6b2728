/*
 * Splits texts into numbered rows that point into one shared string, and finds them by binary
 * search. Both loaders end in SetContent, which sorts the rows; lookups rely on that order and on
 * the mask given there. Escapes stay in the rows until Text resolves them.
 */
#include "platform/base/resources/text_table.h"

#include <algorithm>
#include <charconv>
#include <filesystem>

#include "platform/base/files/files.h"
#include "platform/base/resources/resource_file.h"

bool TextTable::Load(const std::string& path, std::uint32_t mask) {
    std::optional<std::string> content = File_ReadAll(path);
    SetContent(content.value_or(""), mask);
    return content.has_value();
}

void TextTable::SetContent(std::string content, std::uint32_t mask) {
    rows_.clear();
    mask_ = mask;
    // Copies of a table share this string, so their rows stay valid. A new load makes a new string
    // and leaves earlier copies alone.
    content_ = std::make_shared<const std::string>(std::move(content));

    std::string_view rest = *content_;
    while (!rest.empty()) {
        std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(rest.size(), line.size() + 1));
        if (!line.empty() && line.back() == '\r') line.remove_suffix(1);
        std::uint32_t number = 0;
        const auto [end, error] = std::from_chars(line.data(), line.data() + line.size(), number);
        const std::size_t tab = line.find('\t');
        // The tab is checked before *end is read: with a tab in the line, the digits stop inside
        // it. A number too large for 32 bits is an error too, and its line is skipped.
        if (error != std::errc() || tab == line.npos || (*end != '\t' && *end != ' ')) continue;
        line.remove_prefix(tab + 1);
        rows_.push_back({number & mask, line});
    }
    auto by_number = [](const Row& a, const Row& b) { return a.number < b.number; };
    if (!std::is_sorted(rows_.begin(), rows_.end(), by_number)) {
        // Stable, so of several rows with one number the first in the content stays in front, and
        // Find returns that one. With the mask 0xFFFF, 65537 and 1 are such a pair.
        std::stable_sort(rows_.begin(), rows_.end(), by_number);
    }
}

std::string_view TextTable::Find(std::uint32_t number) const {
    number &= mask_;
    auto row = std::lower_bound(rows_.begin(), rows_.end(), number,
                                [](const Row& row, std::uint32_t wanted) { return row.number < wanted; });
    return row != rows_.end() && row->number == number ? row->text : std::string_view();
}

std::string TextTable::Text(std::uint32_t number) const {
    std::string_view text = Find(number);
    // Cut before unescaping: a written \t belongs to the text, a real tab ends it.
    return Text_Unescape(text.substr(0, text.find('\t')));
}

TextTable TextTable_Load(const std::string& name, std::uint32_t mask) {
    TextTable table;
    table.Load(Resource_Folder() + "texts/" + name, mask);
    return table;
}

TextTable TextTable_LoadFolder(const std::string& name, std::uint32_t mask) {
    std::string all;
    std::error_code none;
    for (const auto& file : std::filesystem::directory_iterator(Resource_Folder() + "texts/" + name, none))
        if (file.path().extension() == ".tsv") all += File_ReadAll(file.path().string()).value_or("");
    TextTable table;
    table.SetContent(std::move(all), mask);
    return table;
}

std::string Text_Unescape(std::string_view text) {
    std::string plain;
    plain.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        // A backslash at the very end stands for itself.
        if (text[i] != '\\' || i + 1 == text.size()) {
            plain += text[i];
            continue;
        }
        char kind = text[++i];
        unsigned code = 0;
        if (kind == 'n')
            plain += '\n';
        else if (kind == 'r')
            plain += '\r';
        else if (kind == 't')
            plain += '\t';
        else if (kind == 'x' && i + 2 < text.size() &&
                 std::from_chars(text.data() + i + 1, text.data() + i + 3, code, 16).ptr ==
                     text.data() + i + 3) {
            // Two bytes of UTF-8 from 0x80 on: \xE9 gives 0xC3 0xA9. Without two hex digits, \x
            // falls through to the last branch and leaves just the x.
            if (code >= 0x80) plain += static_cast<char>(0xC0 | code >> 6), code = 0x80 | (code & 0x3F);
            plain += static_cast<char>(code);
            i += 2;
        } else
            plain += kind;
    }
    return plain;
}
