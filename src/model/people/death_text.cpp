#include "model/people/death_text.h"

#include <algorithm>
#include <sstream>

#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

// Lower case without accents, one blank between words and at both ends, so that a phrase is found as whole
// words. Scripts without blanks have a word for each character.
std::u16string Words(std::u16string_view text) {
    constexpr int letter_or_digit = 0x104;
    constexpr char16_t first_without_blanks = 0x2E80;
    std::u16string words = u" ";
    for (const char16_t c : String_Convert(text, CharLower)) {
        const bool is_in_word = Char_Type(c) & letter_or_digit;
        if ((!is_in_word || c >= first_without_blanks) && words.back() != u' ') words += u' ';
        if (is_in_word) words += Char_StripAccent(c);
    }
    return words.back() == u' ' ? words : words + u' ';
}

struct Phrase {
    char where;  // of the file's marks; a blank for anywhere
    std::u16string words;

    bool IsIn(std::u16string_view text) const {
        return where == '='   ? text == words
               : where == '^' ? text.starts_with(words)
                              : text.find(words) != text.npos;
    }
};

struct PhraseTable {
    std::vector<Phrase> places, alive, untold;

    PhraseTable() {
        std::istringstream lines(Resource_ReadFile("data/living_words.txt").value_or(""));
        std::vector<Phrase>* section = &places;
        for (std::string line; std::getline(lines, line);) {
            if (line.starts_with('['))
                section = line == "[alive]" ? &alive : &untold;
            else if (!line.empty() && line[0] != '#')
                section->push_back({line[0], Words(ToUtf16(line))});
        }
    }
};

const PhraseTable& Table() {
    static const PhraseTable table;
    return table;
}

bool HasAny(const std::vector<Phrase>& phrases, std::u16string_view text) {
    return std::ranges::any_of(phrases, [&](const Phrase& phrase) { return phrase.IsIn(text); });
}

std::u16string WithoutPlaces(std::u16string_view text) {
    std::u16string words = Words(text);
    for (const Phrase& place : Table().places)
        for (std::size_t at; (at = words.find(place.words)) != words.npos;)
            words.replace(at, place.words.size(), u" . ");
    return words;
}

}  // namespace

bool Life_SaysAlive(std::u16string_view text) {
    return !text.empty() && HasAny(Table().alive, WithoutPlaces(text));
}

bool Life_DeniesDeath(std::u16string_view text) {
    if (text.empty()) return true;
    const std::u16string words = WithoutPlaces(text);
    return words == u" " || HasAny(Table().alive, words) || HasAny(Table().untold, words);
}
