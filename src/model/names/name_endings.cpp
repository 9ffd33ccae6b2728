#include "model/names/name_endings.h"

#include <algorithm>
#include <set>
#include <sstream>
#include <string>

#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

// Folds spellings together: "Ph.D.", "PhD" and "PHD" become PHD.
std::u16string Key(std::u16string_view text) {
    std::u16string key = String_Convert(text, CharUpper);
    std::erase_if(key, [](char16_t c) { return !(Char_Type(c) & (CharIsLetter | CharIsDigit)); });
    return key;
}

struct Endings {
    std::set<std::u16string> titles;       // by their keys
    std::set<std::u16string> never_names;  // as they are written, and so are these:
    std::set<std::u16string> behind_comma;

    Endings() {
        constexpr std::string_view ends_name = "\",1", comma = ", ";
        std::istringstream lines(Resource_ReadFile("data/titles.txt").value_or("")),
            more_lines(Resource_ReadFile("data/name_endings.txt").value_or(""));
        for (std::string line; std::getline(lines, line);) {
            if (!line.starts_with('"') || !line.ends_with(ends_name)) continue;
            // The line "Ph.D.",1 has 9 characters: less the first quote and the 3 of ends_name, 5
            // are the title.
            const std::u16string title = ToUtf16(line.substr(1, line.size() - 1 - ends_name.size()));
            titles.insert(Key(title));
            // A title without a full stop counts only behind a comma, unless the second list has
            // it.
            if (title.find(u'.') != title.npos) never_names.insert(title);
        }
        for (std::string line; std::getline(more_lines, line);)
            if (line.starts_with(comma))
                behind_comma.insert(ToUtf16(line.substr(comma.size())));
            else if (!line.starts_with('#'))
                never_names.insert(ToUtf16(line));
    }
};

const Endings& All() {
    static const Endings endings;
    return endings;
}

bool IsOrdinal(std::u16string_view key) {  // "2ND"
    // With digits alone the search gives npos, which min turns into the length: "2" has an empty
    // ending and fails.
    const std::size_t digits = std::min(key.find_first_not_of(u"0123456789"), key.size());
    const std::u16string_view ending = key.substr(digits);
    return digits && (ending == u"ST" || ending == u"ND" || ending == u"RD" || ending == u"TH");
}

}  // namespace

bool Name_IsEnding(std::u16string_view text) {
    return Name_IsGeneration(text) || Name_IsNeverAName(text) || All().titles.contains(Key(text)) ||
           All().behind_comma.contains(std::u16string(text));
}

bool Name_IsNeverAName(std::u16string_view text) {
    return Name_IsJunior(text) || IsOrdinal(Key(text)) || All().never_names.contains(std::u16string(text));
}

bool Name_IsJunior(std::u16string_view word) {
    const std::u16string key = Key(word);
    // The first blank or dot has to come after both letters: at 2 in "Jr.", but at 1 in "J.R.".
    return (key == u"JR" || key == u"SR") && word.find_first_of(u" .") >= key.size();
}

bool Name_IsGeneration(std::u16string_view word) {
    return !word.empty() &&
           (word.find_first_not_of(u"IV") == word.npos || word.find_first_not_of(u"iv") == word.npos);
}
