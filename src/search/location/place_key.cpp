/*
 * Splits typed places into words and reduces them to keys, so that case, accents, apostrophes and
 * common short forms don't matter in a lookup. PlaceWords_Split folds the letters, PlaceKey_Of
 * hashes one or more words into a number, and PlaceKey_Capitals keeps apart what the folding
 * loses. LocDb compares these numbers with those in its table, so any change to the folding, the
 * replacements or the hash needs a table built by the same rules.
 */
#include "search/location/place_key.h"

#include <unicode/uchar.h>
#include <unicode/unorm2.h>

#include <utility>

namespace {

using Replacement = std::pair<std::u16string_view, std::u16string_view>;
// Compared with a whole folded word: "St." and "ST" both arrive here as "st".
constexpr Replacement kShortWords[] = {{u"st", u"saint"}, {u"sankt", u"saint"}, {u"ste", u"sainte"},
                                       {u"ft", u"fort"},  {u"mt", u"mount"},    {u"twp", u"township"}};
constexpr Replacement kDirections[] = {{u"n", u"north"},  {u"no", u"north"}, {u"s", u"south"},
                                       {u"so", u"south"}, {u"e", u"east"},   {u"w", u"west"}};
// Letters that are not a plain letter with an accent.
constexpr Replacement kOwnLetters[] = {{u"ß", u"ss"}, {u"æ", u"ae"}, {u"œ", u"oe"}, {u"ø", u"o"},
                                       {u"ł", u"l"},  {u"đ", u"d"},  {u"ı", u"i"}};

std::u16string_view Replaced(std::span<const Replacement> table, std::u16string_view text) {
    for (const auto& [from, to] : table)
        if (text == from) return to;
    return text;
}

bool IsApostrophe(char16_t c) { return std::u16string_view(u"'`‘’ʻʼ").find(c) != std::u16string_view::npos; }
bool IsAccent(char16_t c) { return U_GET_GC_MASK(c) & U_GC_M_MASK; }
// Some of the apostrophes, such as ʻ and ʼ, are letters to Unicode and have to be excluded by
// hand.
bool IsLetter(char16_t c) { return u_isalpha(c) && !IsApostrophe(c); }

// Only the first character of the decomposition is used, so é becomes e. A letter that has none,
// such as ø, stays in `plain` as it was and is looked up in kOwnLetters.
void AddToKey(std::u16string& key, char16_t letter) {
    char16_t plain[8] = {letter};
    if (letter >= 0x80) {
        UErrorCode status = U_ZERO_ERROR;
        unorm2_getDecomposition(unorm2_getNFDInstance(&status), letter, plain, std::size(plain), &status);
    }
    const auto lower = static_cast<char16_t>(u_tolower(plain[0]));
    if (lower < 0x80)
        key += lower;
    else
        key += Replaced(kOwnLetters, {&lower, 1});
}

}  // namespace

std::vector<PlaceWord> PlaceWords_Split(std::u16string_view text, std::size_t most_words) {
    std::vector<PlaceWord> words;
    for (std::size_t at = 0; at < text.size();) {
        if (!IsLetter(text[at])) {
            if (!words.empty() && (text[at] == u',' || text[at] == u'(' || text[at] == u')'))
                words.back().ends_part = true;
            ++at;
            continue;
        }
        if (words.size() == most_words) break;
        PlaceWord& word = words.emplace_back();
        const std::size_t start = at;
        // Apostrophes and combining accents neither end a word nor enter its key: "O'Fallon" is
        // one word with the key "ofallon".
        for (; at < text.size(); ++at) {
            if (IsLetter(text[at]))
                AddToKey(word.key, text[at]);
            else if (!IsApostrophe(text[at]) && !IsAccent(text[at]))
                break;
        }
        word.text = text.substr(start, at - start);
    }
    if (!words.empty()) words.back().ends_part = true;
    return words;
}

// The result may point into the word's key, so the word must outlive it.
std::u16string_view PlaceWord_SpelledOut(const PlaceWord& word) { return Replaced(kShortWords, word.key); }

std::uint64_t PlaceKey_Of(std::span<const PlaceWord> words) {
    // FNV-1a. With 64 bits for half a million names, the letters themselves need not be kept.
    std::uint64_t key = 14695981039346656037u;
    for (std::size_t i = 0; i < words.size(); ++i) {
        // A short form is spelled out only beside other words; "St" alone remains "st". Nothing
        // separates the words in the hash, so "La Salle" and "Lasalle" get the same key.
        std::u16string_view text = words.size() > 1 ? PlaceWord_SpelledOut(words[i]) : words[i].key;
        // "W. Chester"; but "N.Y." and "W. Va." are names of their own.
        if (i + 1 < words.size() && PlaceWord_SpelledOut(words[i + 1]).size() > 2)
            text = Replaced(kDirections, text);
        for (const char16_t c : text) key = (key ^ c) * 1099511628211u;
    }
    return key;
}

// "il" gives None, "Il" First and "IL" All. A ß among capitals doesn't count as a small letter.
PlaceCapitals PlaceKey_Capitals(std::span<const PlaceWord> words) {
    if (words.empty() || !u_isupper(words[0].text[0])) return PlaceCapitals::None;
    for (const PlaceWord& word : words)
        for (const char16_t c : word.text)
            if (u_islower(c) && c != u'ß') return PlaceCapitals::First;
    return PlaceCapitals::All;
}
