/*
 * Decides what a typed text says about life or death by looking for phrases from a word list that
 * is read once, at the first question. Text and phrases both pass through Words, so a plain
 * substring search compares like with like. Place phrases are blotted out first, as a word inside
 * a place should decide nothing. Life_SaysDead asks Life_DeniesDeath before it looks for its own
 * phrases, so a denial outweighs them.
 */
#include "model/people/death_text.h"

#include <algorithm>
#include <sstream>

#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

// Lower case without accents, one blank between words and at both ends, so that a phrase is found as whole
// words. Scripts without blanks have a word for each character. What separates parts of a text is a comma.
std::u16string Words(std::u16string_view text) {
    constexpr char16_t first_without_blanks = 0x2E80;
    constexpr std::u16string_view separators = u",;:()[]";
    std::u16string words = u" ";
    char16_t before = 0;
    for (const char16_t c : String_Convert(text, CharLower)) {
        // `before` is the previous character, so only a dash after a blank parts the text: "Boston
        // - living" becomes " boston , living ", while a hyphen inside a word leaves just a blank.
        const bool is_dash = c == u'-' && before == u' ';  // "Boston - living"
        before = c;
        const bool is_in_word = Char_Type(c) & (CharIsLetter | CharIsDigit);
        if ((!is_in_word || c >= first_without_blanks) && words.back() != u' ') words += u' ';
        if (is_in_word) words += Char_StripAccent(c);
        // The size check keeps a comma from standing first, and the last check makes one comma of
        // several separators in a row.
        if ((is_dash || separators.find(c) != separators.npos) && words.size() > 1 && !words.ends_with(u", "))
            words += u", ";
    }
    if (words.back() != u' ') words += u' ';
    if (words.ends_with(u" , ")) words.resize(words.size() - 2);
    return words;
}

struct Phrase {
    char where;  // of the file's marks; a blank for anywhere
    std::u16string words;

    // Where it begins; npos for nowhere.
    std::size_t FindIn(std::u16string_view text) const {
        if (where == '=') return text == words ? 0 : text.npos;
        if (where == '^') return text.starts_with(words) ? 0 : text.npos;
        for (std::size_t at = 0; (at = text.find(words, at)) != text.npos; ++at) {
            const std::u16string_view before = text.substr(0, at), behind = text.substr(at + words.size());
            // Phrases begin and end with a blank, so a whole part has a comma, or the end of the
            // text, directly at both sides. When one occurrence fails, the search goes on to the
            // next.
            if (where != ',' ||
                ((before.empty() || before.ends_with(u',')) && (behind.empty() || behind.starts_with(u','))))
                return at;
        }
        return text.npos;
    }
};
using Phrases = std::vector<Phrase>;

struct PhraseTable {
    Phrases places, alive, waiting, untold, relatives, dead;

    PhraseTable() {
        std::istringstream lines(Resource_ReadFile("data/living_words.txt").value_or(""));
        Phrases* section = &places;
        // Lines before the first header are places, and a header not named here leads to
        // `relatives`. `where` takes the first character of a line, whatever it is; a letter
        // equals no mark, so that phrase may stand anywhere.
        for (std::string line; std::getline(lines, line);) {
            if (line.starts_with('['))
                section = line == "[alive]"     ? &alive
                          : line == "[waiting]" ? &waiting
                          : line == "[untold]"  ? &untold
                          : line == "[dead]"    ? &dead
                                                : &relatives;
            else if (!line.empty() && line[0] != '#')
                section->push_back({line[0], Words(ToUtf16(line.substr(line[0] == ',')))});
        }
    }
};

const PhraseTable& Table() {
    static const PhraseTable table;
    return table;
}

std::size_t FindFirst(const Phrases& phrases, std::u16string_view text) {
    std::size_t first = text.npos;
    for (const Phrase& phrase : phrases) first = std::min(first, phrase.FindIn(text));
    return first;
}
bool HasAny(const Phrases& phrases, std::u16string_view text) {
    return std::ranges::any_of(phrases,
                               [&](const Phrase& phrase) { return phrase.FindIn(text) != text.npos; });
}

std::u16string WithoutPlaces(std::u16string_view text) {
    std::u16string words = Words(text);
    // The marks of place phrases are ignored. The dot, which Words never produces, keeps the words
    // on both sides from joining into a phrase, and its blanks keep them whole.
    for (const Phrase& place : Table().places)
        for (std::size_t at; (at = words.find(place.words)) != words.npos;)
            words.replace(at, place.words.size(), u" . ");
    return words;
}

}  // namespace

bool Life_SaysAlive(std::u16string_view text) {
    if (text.empty()) return false;
    const std::u16string words = WithoutPlaces(text);
    return HasAny(Table().alive, words) || HasAny(Table().waiting, words);
}

bool Life_SaysRelativeLives(std::u16string_view text) {
    const std::u16string words = WithoutPlaces(text);
    // npos is the largest value, so a relative counts even if no alive phrase follows, and a text
    // with neither gives false.
    return FindFirst(Table().relatives, words) < FindFirst(Table().alive, words);
}

bool Life_SaysDead(std::u16string_view text) {
    return !Life_DeniesDeath(text) && HasAny(Table().dead, WithoutPlaces(text));
}

bool Life_IsGraveWaiting(std::u16string_view text) {
    return !text.empty() && HasAny(Table().waiting, WithoutPlaces(text));
}

bool Life_DeniesDeath(std::u16string_view text) {
    if (text.empty()) return true;
    const std::u16string words = WithoutPlaces(text);
    // A text of punctuation alone, such as "?", comes out as one blank and counts as nothing
    // typed.
    return words == u" " || HasAny(Table().alive, words) || HasAny(Table().waiting, words) ||
           HasAny(Table().untold, words);
}
