// Kinds and cases of single characters.
#include <unicode/uchar.h>
#include <unicode/unorm2.h>
#include <unicode/uset.h>

#include <algorithm>
#include <array>

#include "platform/base/text/composing.h"
#include "platform/base/text/locale.h"

namespace {

// Georgian and Cherokee names are written in one kind of letters. Unicode gives these another case all the
// same, in letters that few people read and few fonts have.
enum class OneCase { No, Small, Capital };
OneCase HasOneCase(char16_t c) {
    const auto is_within = [c](char16_t first, char16_t last) { return c >= first && c <= last; };
    if (c < 0x10D0) return OneCase::No;
    if (is_within(0x10D0, 0x10FF) || is_within(0x1C90, 0x1CBF)) return OneCase::Small;
    return is_within(0x13A0, 0x13FF) || is_within(0xAB70, 0xABBF) ? OneCase::Capital : OneCase::No;
}

int TypeOf(char16_t c) {
    if (c >= u'0' && c <= u'9') return CharIsDigit;
    if (u_isUWhiteSpace(c)) return CharIsBlank;
    // Half of a character beyond the first 65,536. Those in names are letters.
    if (U16_IS_SURROGATE(c)) return CharIsLetter;
    if (HasOneCase(c) != OneCase::No) return u_isUAlphabetic(c) ? CharIsLetter : 0;
    int type = 0;
    if (u_isUUppercase(c)) type |= CharIsUpper;
    if (u_isULowercase(c)) type |= CharIsLower;
    if (u_isUAlphabetic(c)) type |= CharIsLetter;
    return type;
}

}  // namespace

int Char_Type(char16_t c) {
    static const auto latin = [] {
        std::array<std::uint16_t, 0x180> types;
        for (std::size_t i = 0; i < types.size(); ++i)
            types[i] = static_cast<std::uint16_t>(TypeOf(static_cast<char16_t>(i)));
        return types;
    }();
    return c < latin.size() ? latin[c] : TypeOf(c);
}

char16_t Char_To(char16_t c, int which) {
    if (c < u'A') return c;  // most of what isn't a letter
    if (const OneCase one = HasOneCase(c); one != OneCase::No)
        which = one == OneCase::Small ? CharLower : CharUpper;
    const UChar32 other = which & CharUpper ? u_toupper(c) : which & CharLower ? u_tolower(c) : c;
    return other <= 0xFFFF ? static_cast<char16_t>(other) : c;
}

std::u16string String_Convert(std::u16string_view text, int which) {
    std::u16string converted(text);
    for (char16_t& c : converted) c = Char_To(c, which);
    return converted;
}

std::u16string String_Trim(std::u16string_view text) {
    while (!text.empty() && Char_Type(text.front()) & CharIsBlank) text.remove_prefix(1);
    while (!text.empty() && Char_Type(text.back()) & CharIsBlank) text.remove_suffix(1);
    return std::u16string(text);
}

namespace {

// Older forms of characters, with which Japanese and Korean families write their names. Unicode would put the
// usual forms in their place. ICU can't fail to load this: its data are part of its library.
const UNormalizer2* Composer() {
    static const UNormalizer2* const composer = [] {
        UErrorCode error = U_ZERO_ERROR;
        USet* const composed = uset_openPattern(u"[^\\uF900-\\uFAFF\\U0002F800-\\U0002FA1F]", -1, &error);
        uset_freeze(composed);
        return unorm2_openFiltered(unorm2_getNFCInstance(&error), composed, &error);
    }();
    return composer;
}

constexpr std::size_t kMostMarks = 64;  // letters have three at most

// Where a heap of marks on one letter, as in damaged texts, is too large to be put in order at once, which
// takes quadratic time; else the text's end.
std::size_t EndOfPiece(std::u16string_view text) {
    if (text.size() <= kMostMarks) return text.size();
    std::size_t marks = 0;
    for (std::size_t at = 0; at < text.size();) {
        UChar32 c = 0;
        U16_NEXT(text.data(), at, text.size(), c);
        marks = u_getCombiningClass(c) ? marks + 1 : 0;
        if (marks == kMostMarks) return at;
    }
    return text.size();
}

std::u16string NormalizePiece(const UNormalizer2* normalizer, std::u16string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    // A letter comes apart into at most four characters of two units.
    std::u16string normal(text.size() * 8 + 1, 0);
    const int length = unorm2_normalize(normalizer, text.data(), static_cast<int>(text.size()), normal.data(),
                                        static_cast<int>(normal.size()), &error);
    if (U_FAILURE(error)) return std::u16string(text);
    normal.resize(static_cast<std::size_t>(length));
    return normal;
}

std::u16string Normalize(const UNormalizer2* normalizer, std::u16string_view text) {
    std::u16string normal;
    for (std::size_t end = 0; !text.empty(); text.remove_prefix(end)) {
        end = EndOfPiece(text);
        normal += NormalizePiece(normalizer, text.substr(0, end));
    }
    return normal;
}

}  // namespace

bool Text_IsComposed(std::u16string_view text) {
    constexpr char16_t first_accent = 0x300;
    if (std::ranges::all_of(text, [](char16_t c) { return c < first_accent; })) return true;
    UErrorCode error = U_ZERO_ERROR;
    const int length = static_cast<int>(text.size());
    return unorm2_spanQuickCheckYes(Composer(), text.data(), length, &error) == length;
}

std::u16string Text_Compose(std::u16string_view text) {
    return Text_IsComposed(text) ? std::u16string(text) : Normalize(Composer(), text);
}

std::u16string Text_Decompose(std::u16string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    return Normalize(unorm2_getNFDInstance(&error), text);
}

std::u16string Text_PlainLetters(std::u16string_view text) {
    // Those that don't come apart into a letter and its accent; and each apostrophe and hyphen is the typed
    // one.
    static constexpr struct {
        char16_t letter;
        std::u16string_view plain;
    } others[] = {{u'ß', u"ss"}, {u'æ', u"ae"}, {u'ð', u"d"}, {u'ø', u"o"}, {u'đ', u"d"}, {u'ħ', u"h"},
                  {u'ł', u"l"},  {u'œ', u"oe"}, {u'´', u"'"}, {u'‘', u"'"}, {u'’', u"'"}, {u'‛', u"'"},
                  {u'′', u"'"},  {u'ʻ', u"'"},  {u'ʼ', u"'"}, {u'ʾ', u"'"}, {u'ʿ', u"'"}, {u'‐', u"-"},
                  {u'‑', u"-"},  {u'‒', u"-"},  {u'–', u"-"}, {u'−', u"-"}};
    if (std::ranges::all_of(text, [](char16_t c) { return c < 0x80; }))
        return String_Convert(text, CharLower);
    // Vowels of Thai or Hindi are marks, too.
    constexpr int first_accent_class = 10;
    std::u16string plain;
    for (const char16_t c : Text_Decompose(text)) {
        if (u_getCombiningClass(c) >= first_accent_class) continue;
        // Through the capital, so that both Greek forms of s are one letter.
        const char16_t small = Char_To(Char_To(c, CharUpper), CharLower);
        const auto* const other =
            std::ranges::find(others, small, [](const auto& row) { return row.letter; });
        if (other == std::end(others))
            plain += small;
        else
            plain += other->plain;
    }
    return Text_Compose(plain);
}

std::size_t Text_AppendComposed(std::u16string& text, std::u16string_view more) {
    std::size_t at = text.size();
    for (UChar32 c = more.empty() ? 0 : more[0]; at > 0 && !unorm2_hasBoundaryBefore(Composer(), c);) {
        U16_PREV(text.data(), 0, at, c);
        if (text.size() - at > kMostMarks) return text += more, text.size() - more.size();
    }
    if (at == text.size() && Text_IsComposed(more)) {
        text += more;
    } else {
        const std::u16string joined = text.substr(at).append(more);
        text.replace(at, text.npos, Text_Compose(joined));
    }
    return at;
}

char16_t Char_StripAccent(char16_t c) {
    const std::u16string parts = Text_Decompose({&c, 1});
    // A Korean syllable comes apart too, but into letters.
    return parts.size() > 1 && u_charType(parts[1]) == U_NON_SPACING_MARK ? parts[0] : c;
}
