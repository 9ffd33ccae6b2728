#include "model/names/name_endings.h"

#include <algorithm>
#include <set>
#include <sstream>
#include <string>

#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

std::u16string Key(std::u16string_view text) {
    std::u16string key = String_Convert(text, CharUpper);
    std::erase_if(key, [](char16_t c) { return !(Char_Type(c) & (CharIsLetter | CharIsDigit)); });
    return key;
}

const std::set<std::u16string>& Titles() {
    static const std::set<std::u16string> titles = [] {
        constexpr std::string_view ends_name = "\",1";
        std::set<std::u16string> all;
        std::istringstream lines(Resource_ReadFile("data/titles.txt").value_or(""));
        for (std::string line; std::getline(lines, line);)
            if (line.starts_with('"') && line.ends_with(ends_name))
                all.insert(Key(ToUtf16(line.substr(1, line.size() - 1 - ends_name.size()))));
        return all;
    }();
    return titles;
}

bool IsOrdinal(std::u16string_view key) {  // "2ND"
    const std::size_t digits = std::min(key.find_first_not_of(u"0123456789"), key.size());
    const std::u16string_view ending = key.substr(digits);
    return digits && (ending == u"ST" || ending == u"ND" || ending == u"RD" || ending == u"TH");
}

}  // namespace

bool Name_IsEnding(std::u16string_view text) {
    const std::u16string key = Key(text);
    return Name_IsGeneration(text) || IsOrdinal(key) || Titles().contains(key);
}

bool Name_IsGeneration(std::u16string_view word) {
    return !word.empty() &&
           (word.find_first_not_of(u"IV") == word.npos || word.find_first_not_of(u"iv") == word.npos);
}

bool Name_IsJunior(std::u16string_view word) {
    constexpr std::size_t longest = 3;
    if (word.size() > longest) return false;
    const std::u16string lower = String_Convert(word, CharLower);
    return lower == u"jr" || lower == u"jr." || lower == u"sr" || lower == u"sr.";
}
