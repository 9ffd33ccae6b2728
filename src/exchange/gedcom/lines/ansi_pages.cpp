#include "exchange/gedcom/lines/ansi_pages.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <unordered_set>

#include "exchange/gedcom/lines/charset.h"
#include "platform/base/text/languages.h"
#include "platform/base/text/locale.h"
#include "platform/base/text/named_pages.h"

namespace {

// What one family's file is likely to hold together: the letters of a language, and of its neighbors where
// other pages have them in the same places.
struct Alphabet {
    std::string_view page;
    std::string_view languages;  // two letters each
    std::u16string_view letters;
    std::u16string_view marks = {};  // they stand in words, too, and begin none
};
constexpr Alphabet alphabets[] = {
    {GedWesternPage, "de fr nl da nb no sv it es ca cy", u"áàâäæåçéèêëíìîïñóòôöøœßúùûüÿ"},
    {GedWesternPage, "pt", u"áàâãçéèêíñóòôõúü"},
    {GedWesternPage, "is fo", u"áäæåðéíóöøúüýþ"},
    {GedWesternPage, "fi", u"äåéöõüšž"},
    {GedWesternPage, "", u"áäåéöšž"},  // Åke and Tomáš
    {"windows-1250", "pl", u"ąćęłńóśźżäöüß"},
    {"windows-1250", "cs", u"áčďéěíňóřšťúůýžäöüß"},
    {"windows-1250", "sk", u"áäčďéíĺľňóôŕšťúýžöüß"},
    {"windows-1250", "hu", u"áéíóöőúüűä"},
    {"windows-1250", "ro", u"ăâîşţäöüß"},
    {"windows-1250", "sl hr bs sq", u"ćčđšžäöüß"},
    {"windows-1254", "tr az", u"âçğıîöşüäßi"},  // i is the small İ
    {"windows-1257", "lv", u"āčēģīķļņōšūžäöüß"},
    {"windows-1257", "lt", u"ąčęėįšųūžäöüß"},
    {"windows-1257", "et", u"äõöšüž"},
    {"windows-1255", "he yi", u"אבגדהוזחטיךכלםמןנסעףפץצקרשת",
     u"\u05B0\u05B1\u05B2\u05B3\u05B4\u05B5\u05B6\u05B7\u05B8\u05B9\u05BB\u05BC\u05BD\u05BE\u05BF\u05C1\u05C2"
     u"\u05F3\u05F4\u200E\u200F"},
    {"windows-1256", "ar fa ur", u"ءآأؤإئابةتثجحخدذرزسشصضطظعغفقكلمنهوىيپچژگ",
     u"\u0640\u064B\u064C\u064D\u064E\u064F\u0650\u0651\u0652"},
    {"windows-1253", "el", u"αβγδεζηθικλμνξοπρσςτυφχψωάέήίόύώϊϋ"},
    {"windows-1251", "ru bg", u"абвгдежзийклмнопрстуфхцчшщъыьэюяё"},
    {"windows-1251", "uk be", u"абвгдежзийклмнопрстуфхцчшщыьэюяёіўїєґ"},
    {"windows-1251", "mk", u"абвгдђежзијклљмнњопрстћуфхцчџшѓѕќ"},
};

bool IsPlain(char16_t c) { return c < 0x80; }

using Words = std::unordered_set<std::string_view>;

// The different ones that have more than plain letters. `part` answers what counts of each, nothing if it
// doesn't.
template <class IsInWord, class Part>
Words WordsOf(std::string_view bytes, IsInWord is_in_word, Part part) {
    std::array<bool, 256> in_words{};
    for (std::size_t byte = 0; byte < in_words.size(); ++byte)
        in_words[byte] = is_in_word(CodePage_Decode(CodePage::Windows, static_cast<std::uint8_t>(byte)));
    const auto is_plain = [](char byte) { return IsPlain(static_cast<std::uint8_t>(byte)); };
    Words words;
    for (std::size_t at = 0, end; at < bytes.size(); at = end + 1) {
        bool has_more = false;
        for (end = at; end < bytes.size() && in_words[static_cast<std::uint8_t>(bytes[end])]; ++end)
            has_more |= !is_plain(bytes[end]);
        if (!has_more) continue;
        const std::string_view word = part(bytes.substr(at, end - at));
        if (!std::ranges::all_of(word, is_plain)) words.insert(word);
    }
    return words;
}

// Each with a blank behind it.
std::string WordsOfWindows(std::string_view bytes) {
    // No letters in any page; and signs that only some pages have, where others have letters.
    constexpr std::u16string_view signs = u"‚„…†‡‰‹‘’“”•–—™›\u00A0¤¦§©«¬\u00AD®°±µ¶·»";
    const std::string at_edges = ToWindows(u"£¥ªº¹²³¼½¾¿");
    const auto is_in_word = [&](char16_t c) {
        return IsPlain(c) ? (Char_Type(c) & CharIsLetter) != 0 : signs.find(c) == signs.npos;
    };
    const auto part = [&](std::string_view word) {
        word = word.substr(0, word.find_last_not_of(at_edges) + 1);
        word.remove_prefix(std::min(word.find_first_not_of(at_edges), word.size()));
        // "¯¯¯¯" and "×××" are no words.
        return word.empty() || word.find_first_not_of(word[0]) == word.npos ? std::string_view() : word;
    };
    std::string all;
    for (const std::string_view word : WordsOf(bytes, is_in_word, part)) all.append(word) += ' ';
    return all;
}

bool IsOf(const Alphabet& alphabet, std::u16string_view word) {
    const bool is_latin = alphabet.letters[0] < u'Α', has_plain = std::ranges::any_of(word, IsPlain);
    const auto is_letter = [&](char16_t c) {
        return (IsPlain(c) && is_latin) ||
               alphabet.letters.find(Char_To(c, CharLower)) != alphabet.letters.npos;
    };
    // Three letters and none of them plain: that is a word in another script.
    if (is_latin && !has_plain && word.size() > 2) return false;
    return is_letter(word[0]) && std::ranges::all_of(word, [&](char16_t c) {
               return is_letter(c) || alphabet.marks.find(c) != alphabet.marks.npos;
           });
}

// Those that have only letters of the language.
int CountWords(const Alphabet& alphabet, std::u16string_view words) {
    int count = 0;
    for (std::size_t at = 0, end; (end = words.find(u' ', at)) != words.npos; at = end + 1) {
        const std::u16string_view word = words.substr(at, end - at);
        count += !std::ranges::all_of(word, IsPlain) && IsOf(alphabet, word);
    }
    return count;
}

// Read as ANSEL, letters of Windows become what hardly any word has: marks that go with no letter or make a
// rare one, signs before a letter, and capitals behind a small one.
bool CanBeAnsel(std::string_view word) {
    const auto is_in = [](std::u16string_view set, char16_t c) { return set.find(c) != set.npos; };
    // Between these are rare letters, and marks that were joined with none.
    const auto is_usual = [&](char16_t c) { return c <= u'ư' || c >= u'Ͱ' || is_in(u"ȘșȚțʹʺ", c); };
    const auto is_odd_pair = [&](char16_t before, char16_t c) {
        return (is_in(u"♭®±°ℓ℗©♯¿¡€", before) && Char_Type(c) & CharIsLetter) ||
               (is_in(u"ŁØĐÞÆŒƠƯ", c) && Char_Type(before) & CharIsLower);
    };
    const auto is_unknown = [](char byte) {
        const auto value = static_cast<std::uint8_t>(byte);
        return value >= 0x80 && value <= 0xA0;
    };
    bool lossy = false;
    const std::u16string text = Ged_Decode(GedCharset::Ansel, word, &lossy);
    const auto count = [&](char16_t half_tie) { return std::ranges::count(text, half_tie); };
    return !lossy && std::ranges::none_of(word, is_unknown) && std::ranges::all_of(text, is_usual) &&
           std::ranges::adjacent_find(text, is_odd_pair) == text.end() && count(0xFE20) == count(0xFE21) &&
           count(0xFE22) == count(0xFE23);
}

}  // namespace

std::string Ged_PageOfLanguage(std::u16string_view language) {
    const std::string code = Language_Find(language);
    if (code.size() != 2) return {};
    for (const Alphabet& alphabet : alphabets)
        if (alphabet.languages.find(code) != std::string_view::npos) return std::string(alphabet.page);
    return {};
}

std::string Ged_LikelyPage(std::string_view bytes) {
    const std::string words = WordsOfWindows(bytes);
    return std::string(std::ranges::max(alphabets, {}, [&](const Alphabet& alphabet) {
                           return CountWords(alphabet, Text_FromPage(alphabet.page, words).value_or(u""));
                       }).page);
}

bool Ged_LooksLikeAnsel(std::string_view bytes) {
    const auto is_in_word = [](char16_t c) {
        return (c > u'\u00A0' && c <= u'ÿ') || Char_Type(c) & (CharIsLetter | CharIsDigit);
    };
    // "¿Juan?" has a sign at its end, too. "Åse" begins with the same byte in Windows' letters.
    std::size_t sign = 0;
    const auto part = [&](std::string_view word) {
        // Those with digits say nothing: "48°N".
        if (word.find_first_of("0123456789") != word.npos) return std::string_view();
        const std::size_t end = static_cast<std::size_t>(word.data() - bytes.data()) + word.size();
        if (word[0] == '\xC5' || word[0] == '\xC6') {
            if (sign < end) sign = std::min(bytes.find_first_of("?!\r\n", end), bytes.size());
            word.remove_prefix(sign < bytes.size() && (bytes[sign] == '?' || bytes[sign] == '!'));
        }
        return word;
    };
    const Words words = WordsOf(bytes, is_in_word, part);
    return 4 * std::ranges::count_if(words, CanBeAnsel) >= 3 * std::ssize(words);
}
