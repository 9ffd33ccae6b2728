/*
 * Orders and classifies UTF-16 text by ICU's root collation, which does not depend on the
 * machine's own settings. The comparisons all end in Locale_StringCompare, which asks one of three
 * collators and then breaks ties itself. Conversion and trimming go unit by unit through Char_To
 * and Char_Type, so surrogate pairs are not joined.
 */
#include "platform/base/locale.h"

#include <unicode/coll.h>
#include <unicode/locid.h>
#include <unicode/uchar.h>

#include <algorithm>
#include <memory>

namespace {

constexpr std::uint32_t kEnglish = 0x0409;

// All three collators are made at the first call and shared from then on. Flags other than 1 and 3
// get the exact one.
const icu::Collator& CollatorFor(int flags) {
    auto make = [](icu::Collator::ECollationStrength strength) {
        UErrorCode error = U_ZERO_ERROR;
        std::unique_ptr<icu::Collator> collator(icu::Collator::createInstance(icu::Locale::getRoot(), error));
        collator->setStrength(strength);
        return collator;
    };
    static const auto exact = make(icu::Collator::TERTIARY);
    static const auto no_case = make(icu::Collator::SECONDARY);
    static const auto no_accents = make(icu::Collator::PRIMARY);
    return flags == 3 ? *no_accents : flags == 1 ? *no_case : *exact;
}

int Sign(long long value) { return value < 0 ? -1 : value > 0; }

}  // namespace

std::uint32_t Locale_Id() { return kEnglish; }
int Locale_Initialize() { return 0; }

int Locale_StringCompare(std::uint32_t, int flags, std::u16string_view a, std::u16string_view b) {
    UErrorCode error = U_ZERO_ERROR;
    const int order = CollatorFor(flags).compare(a.data(), int(a.size()), b.data(), int(b.size()), error);
    if (order) return order;
    // ICU ignores some characters: "a" and "a" followed by U+0001 come out equal, so the length
    // decides, and with flags 0 the code units after it. Only identical texts give 0 there, while
    // "a" and "A" give 0 with flags 1.
    if (a.size() != b.size()) return a.size() < b.size() ? -1 : 1;
    return flags == 0 ? Sign(a.compare(b)) : 0;
}

int Locale_StringCompareN(std::uint32_t locale, std::u16string_view a, std::u16string_view b, int n,
                          int flags) {
    // substr stops at the end of the text, so n may exceed either length.
    return Locale_StringCompare(locale, flags, a.substr(0, n), b.substr(0, n));
}

int Locale_StringCompareIDigits(std::uint32_t locale, std::u16string_view a, std::u16string_view b) {
    return Locale_StringCompare(locale, 1, a, b);
}

CollationVersion Locale_CollationVersion() {
    UVersionInfo version;
    CollatorFor(0).getVersion(version);
    return {std::uint32_t(version[0]) << 24 | version[1] << 16 | version[2] << 8 | version[3], 0};
}

char16_t Char_To(char16_t c, int which) {
    const UChar32 other = which & CharUpper ? u_toupper(c) : which & CharLower ? u_tolower(c) : c;
    // A counterpart that needs more than one unit is refused, so String_Convert keeps the length
    // of its text.
    return other <= 0xFFFF ? static_cast<char16_t>(other) : c;
}

std::u16string String_Convert(std::u16string_view text, int which) {
    std::u16string converted(text);
    for (char16_t& c : converted) c = Char_To(c, which);
    return converted;
}

int Char_Type(char16_t c) {
    int type = 0;
    if (u_isUUppercase(c)) type |= 1;
    if (u_isULowercase(c)) type |= 2;
    if (c >= u'0' && c <= u'9') type |= 4;
    if (u_isUWhiteSpace(c)) type |= 8;
    if (u_isUAlphabetic(c)) type |= 0x100;
    return type;
}

std::u16string String_Trim(std::u16string_view text) {
    while (!text.empty() && Char_Type(text.front()) & 8) text.remove_prefix(1);
    while (!text.empty() && Char_Type(text.back()) & 8) text.remove_suffix(1);
    return std::u16string(text);
}
