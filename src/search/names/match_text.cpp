#include "search/names/match_text.h"

#include <algorithm>
#include <array>

#include "platform/base/text/folding.h"
#include "platform/base/text/locale.h"

namespace {

constexpr bool PlainUpper(char16_t c) { return c >= u'A' && c <= u'Z'; }
constexpr bool PlainLower(char16_t c) { return c >= u'a' && c <= u'z'; }

// For the characters 192 to 255; "0" and "1" stand for the letters that become two.
constexpr std::u16string_view kOldFold =
    u"AAAAAA0CEEEEIIIIDNOOOOOOOUUUUY\u00DE\u00DFaaaaaa1ceeeeiiiidooooooouuuuy\u00FE\u00FFA";
static_assert(kOldFold.size() == 64);

constexpr std::array<std::u16string_view, 30> kParticles = {
    u"D",     u"DA", u"DAL", u"DE",   u"DEL",   u"DELA",   u"DELOS",  u"DEN", u"DES",    u"DI",
    u"DU",    u"L",  u"LA",  u"LE",   u"LOS",   u"MAC",    u"MC",     u"O",   u"SAINT",  u"SAN",
    u"SANTA", u"ST", u"VAN", u"VAND", u"VANDE", u"VANDEN", u"VANDER", u"VON", u"VONDEN", u"VONDER"};
static_assert(std::is_sorted(kParticles.begin(), kParticles.end()));

bool OnlyNameCharacters(std::u16string_view text, bool (*unwanted)(char16_t)) {
    return std::all_of(text.begin(), text.end(), [&](char16_t c) {
        return Match_IsLetter(c) ? !unwanted(c)
                                 : std::u16string_view(u"?'- .").find(c) != std::u16string_view::npos;
    });
}

bool FirstWordHasNone(std::u16string_view text, bool (*unwanted)(char16_t)) {
    const std::u16string_view word = text.substr(0, text.find_first_of(u" '-"));
    return std::none_of(word.begin(), word.end(), unwanted);
}

}  // namespace

bool Match_IsLetter(char16_t c) {
    if (c < 256) return PlainUpper(c) || PlainLower(c) || c >= 192;
    return Char_Type(c) & CharIsLetter;
}
bool Match_IsUpperLetter(char16_t c) {
    return c < 256 ? PlainUpper(c) || (c >= 192 && c <= 222) : (Char_Type(c) & CharIsUpper) != 0;
}
bool Match_IsLowerLetter(char16_t c) {
    return c < 256 ? PlainLower(c) || c >= 223 : (Char_Type(c) & CharIsLower) != 0;
}
bool Match_IsDigit(char16_t c) { return c >= u'0' && c <= u'9'; }
char16_t Match_Upper(char16_t c) { return Match_IsLowerLetter(c) ? Char_To(c, CharUpper) : c; }
char16_t Match_Lower(char16_t c) { return Match_IsUpperLetter(c) ? Char_To(c, CharLower) : c; }

char16_t Match_FoldLetter(FoldTable table, char16_t c) {
    if (table == FoldTable::Current || c < 192 || c > 255) return Char_WithoutAccent(c);
    const char16_t folded = kOldFold[c - 192];
    return folded == u'0' || folded == u'1' ? 0 : folded;
}

char16_t Match_FoldChar(char16_t c) { return Char_Fold(c); }

std::u16string Match_FoldText(FoldTable table, std::u16string_view text, std::u16string_view extra) {
    std::u16string folded;
    folded.reserve(text.size() + 1);
    for (const char16_t original : text) {
        const char16_t c = Match_FoldLetter(table, original);
        const bool has_no_plain_letter = c >= 222 && c <= 255;
        if (c == 0)
            folded += u"AE";
        else if ((Match_IsLetter(c) && !has_no_plain_letter) || c == 31 || c == u'?')
            folded += Match_Upper(c);
        else if (c == u' ' || c == u'\t')
            folded += u' ';
        else if (extra.find(c) != extra.npos)
            folded += c;
    }
    return Match_NormalizeBlanks(folded);
}

int Match_CompareFolded(std::u16string_view a, std::u16string_view b) { return Text_CompareFolded(a, b); }

int Match_CompareNames(FoldTable table, std::u16string_view a, std::u16string_view b) {
    const auto what_counts = [table](std::u16string_view name) {
        std::u16string letters;
        for (const char16_t c : name) {
            if (Match_IsLetter(c)) {
                const char16_t folded = Match_FoldLetter(table, Match_Upper(c));
                letters += folded ? folded : u'A';
            } else if (c == u' ' && !Match_IsParticle(letters)) {
                letters += c;
            }
        }
        return letters;
    };
    return Match_CompareFolded(what_counts(a), what_counts(b));
}

std::u16string Match_SwapCase(std::u16string text) {
    // Below 256 as stored keys have it: two ranges change places, with the signs in them, and the rest stays.
    constexpr char16_t first = 192, last = 221, to_lower = 32;
    for (char16_t& c : text) {
        if (c >= first && c <= last)
            c += to_lower;
        else if (c >= first + to_lower && c <= last + to_lower)
            c -= to_lower;
        else if (c < first || c > 255)
            c = Match_IsUpperLetter(c) ? Match_Lower(c) : Match_Upper(c);
    }
    return text;
}

bool Match_IsParticle(std::u16string_view text) {
    std::u16string word;
    for (const char16_t c : text) {
        if (!PlainUpper(c) && !PlainLower(c)) break;
        if (word.size() == 6) return false;  // longer than any of them
        word += static_cast<char16_t>(c & ~0x20);
    }
    return std::binary_search(kParticles.begin(), kParticles.end(), word);
}

bool Match_IsAllUpper(std::u16string_view text) { return OnlyNameCharacters(text, Match_IsLowerLetter); }
bool Match_IsAllLower(std::u16string_view text) { return OnlyNameCharacters(text, Match_IsUpperLetter); }
bool Match_WordHasNoLower(std::u16string_view text) { return FirstWordHasNone(text, Match_IsLowerLetter); }
bool Match_WordHasNoUpper(std::u16string_view text) { return FirstWordHasNone(text, Match_IsUpperLetter); }

bool Match_IsRomanNumeral(std::u16string_view text) {
    const std::size_t end = text.find_first_not_of(u"IVXivx");
    return end == text.npos || text[end] == u' ' || text[end] == u',';
}

std::size_t Match_FindRomanSuffix(std::u16string_view text) {
    std::size_t found = text.npos;
    for (std::size_t at = 0; at < text.size();) {
        if (!Match_IsLetter(text[at])) {
            ++at;
            continue;
        }
        if (Match_IsRomanNumeral(text.substr(at))) found = at;
        at = std::min(text.find(u' ', at), text.size());
    }
    return found;
}

std::u16string Match_NormalizeBlanks(std::u16string_view text) {
    std::u16string normal;
    normal.reserve(text.size());
    for (const char16_t c : text) {
        const bool blank = c == u' ' || c == u'\t';
        if (!blank)
            normal += c;
        else if (!normal.empty() && normal.back() != u' ')
            normal += u' ';
    }
    if (!normal.empty() && normal.back() == u' ') normal.pop_back();
    return normal;
}
