// The one order of all texts: ICU's root collation. It is the same for every language and on every machine,
// and it suits names from many countries in one list. Only the comma sorts before blanks and hyphens, so that
// "Berg, Zoe" comes before "Berg Hansen, Al" and "Berg-Hansen, Al". All apostrophes are one, as a letter and
// its capital are, and so are all hyphens: the O'Briens stand together, however each of them was typed.
#include <unicode/tblcoll.h>
#include <unicode/uchar.h>
#include <unicode/utf16.h>

#include <algorithm>
#include <array>
#include <memory>
#include <numeric>
#include <stdexcept>
#include <tuple>
#include <vector>

#include "platform/base/text/locale.h"

namespace {

constexpr std::uint32_t ProgramLocale = 0x0409;

using CollatorPtr = std::unique_ptr<icu::Collator>;

CollatorPtr MakeCollator(icu::Collator::ECollationStrength strength) {
    static const icu::RuleBasedCollator order = [] {
        UErrorCode error = U_ZERO_ERROR;
        icu::RuleBasedCollator made(
            u"&'\t'<','"
            u"&''<<<'`'<<<'\u00B4'<<<'\u2018'<<<'\u2019'<<<'\u201B'<<<'\u2032'"
            u"<<<\u02BB<<<\u02BC<<<\u02BE<<<\u02BF"
            u"&'-'<<<'\u2010'<<<'\u2011'<<<'\u2012'<<<'\u2013'<<<'\u2212'",
            error);
        if (U_FAILURE(error)) throw std::runtime_error("ICU has no collation data");
        return made;
    }();
    CollatorPtr collator(order.clone());
    collator->setStrength(strength);
    return collator;
}

// Where ICU puts ideographs, characters that Unicode added lately, and those beyond the first 65,536 differs
// from one of its versions to the next, and some codes that are no characters steer the collation. All these
// sort behind the others, by their code.
constexpr int NewestUnicode = 13;
constexpr char32_t FirstUnsettled = 0x0530;

bool IsSettled(char32_t c) {
    const bool ideograph = (c >= 0x3400 && c < 0x4DC0) || (c >= 0x4E00 && c < 0xA000);
    if (c > 0xFFFF || ideograph || U_IS_UNICODE_NONCHAR(c)) return false;
    UVersionInfo age;
    u_charAge(static_cast<UChar32>(c), age);
    return age[0] != 0 && age[0] <= NewestUnicode;
}

// The text as ICU is to see it: an unsettled character becomes two private ones. Uses `copy` when need be.
std::u16string_view Settled(std::u16string_view text, std::u16string& copy) {
    const auto length = static_cast<std::int32_t>(text.size());
    bool changed = false;
    for (std::int32_t i = 0; i < length;) {
        const std::int32_t start = i;
        char32_t c;
        U16_NEXT(text.data(), i, length, c);
        const bool settled = c < FirstUnsettled || IsSettled(c);
        if (settled && !changed) continue;
        if (!changed) copy = text.substr(0, static_cast<std::size_t>(start));
        changed = true;
        if (settled) {
            copy += static_cast<char16_t>(c);
        } else {
            copy += static_cast<char16_t>(0xE000 + (c >> 11));
            copy += static_cast<char16_t>(0xE800 + (c & 0x7FF));
        }
    }
    return changed ? copy : text;
}

int Collate(const icu::Collator& collator, std::u16string_view a, std::u16string_view b) {
    std::u16string copy_a, copy_b;
    a = Settled(a, copy_a);
    b = Settled(b, copy_b);
    UErrorCode error = U_ZERO_ERROR;
    return collator.compare(a.data(), static_cast<std::int32_t>(a.size()), b.data(),
                            static_cast<std::int32_t>(b.size()), error);
}

// Nearly all names are Latin, and for their characters ICU's answer comes from a table: the place of the
// letter, then of its accent, then of its case. That holds for a character that makes up one place in the
// order by itself. The others have no weight here, and texts that depend on them go to ICU.
class LatinOrder {
  public:
    static constexpr char16_t Limit = 0x180;
    struct Weight {
        std::uint16_t letter = 0;
        std::uint8_t accent = 0, letter_case = 0;
    };

    LatinOrder() {
        const CollatorPtr letters = MakeCollator(icu::Collator::PRIMARY);
        const CollatorPtr accents = MakeCollator(icu::Collator::SECONDARY);
        const CollatorPtr cases = MakeCollator(icu::Collator::TERTIARY);
        auto compare = [](const CollatorPtr& collator, std::u16string_view a, std::u16string_view b) {
            UErrorCode error = U_ZERO_ERROR;
            return collator->compare(a.data(), static_cast<std::int32_t>(a.size()), b.data(),
                                     static_cast<std::int32_t>(b.size()), error);
        };
        std::array<char16_t, Limit> all;
        std::iota(all.begin(), all.end(), u'\0');
        std::sort(all.begin(), all.end(), [&](char16_t a, char16_t b) {
            const int order = compare(cases, {&a, 1}, {&b, 1});
            return order ? order < 0 : a < b;
        });
        // In this order everything that begins with a letter's place follows it, up to the letter and U+FFFF.
        // So "æ", which sorts as "ae", is found out between "a" and "b".
        Weight last;
        char16_t previous = 0;
        for (char16_t c : all) {
            const bool counts = compare(letters, {&c, 1}, {}) != 0;
            // Changes the place of an "l" before it.
            if (!counts || c == u'\u00B7') continue;
            const char16_t end[] = {previous, 0xFFFF};
            if (last.letter && compare(letters, {&previous, 1}, {&c, 1}) == 0) {
                if (compare(accents, {&previous, 1}, {&c, 1}) != 0) {
                    ++last.accent;
                    last.letter_case = 0;
                } else if (compare(cases, {&previous, 1}, {&c, 1}) != 0) {
                    ++last.letter_case;
                }
            } else if (last.letter && compare(letters, {&c, 1}, {end, 2}) < 0) {
                continue;
            } else {
                last = {static_cast<std::uint16_t>(last.letter + 1), 0, 0};
            }
            previous = c;
            weights_[c] = last;
        }
    }

    // -1, 0 or 1, or Unsure.
    static constexpr int Unsure = 2;
    int Compare(std::u16string_view a, std::u16string_view b, int flags) const {
        const std::size_t shorter = std::min(a.size(), b.size());
        int accent = 0, letter_case = 0;
        for (std::size_t i = 0; i < shorter; ++i) {
            if (a[i] == b[i]) continue;
            const Weight x = Of(a[i]), y = Of(b[i]);
            if (!x.letter || !y.letter) return Unsure;
            if (x.letter != y.letter) return x.letter < y.letter ? -1 : 1;
            if (!accent) accent = x.accent - y.accent;
            if (!letter_case) letter_case = x.letter_case - y.letter_case;
        }
        if (a.size() != b.size()) {
            const bool a_longer = a.size() > b.size();
            if (!Of((a_longer ? a : b)[shorter]).letter) return Unsure;
            return a_longer ? 1 : -1;
        }
        const int order = flags & 2 ? 0 : accent ? accent : flags & 1 ? 0 : letter_case;
        if (!order) return 0;
        // An accent written as a character of its own may come after the difference.
        for (char16_t c : a)
            if (!Of(c).letter) return Unsure;
        return order < 0 ? -1 : 1;
    }

  private:
    Weight Of(char16_t c) const { return c < Limit ? weights_[c] : Weight{}; }

    std::array<Weight, Limit> weights_{};
};

// Equal texts have equal length, so that callers may exchange them.
int OrderByLength(std::u16string_view a, std::u16string_view b) {
    return a.size() == b.size() ? 0 : a.size() < b.size() ? -1 : 1;
}

const icu::Collator& CollatorFor(int flags) {
    static const CollatorPtr cases = MakeCollator(icu::Collator::TERTIARY);
    static const CollatorPtr accents = MakeCollator(icu::Collator::SECONDARY);
    static const CollatorPtr letters = MakeCollator(icu::Collator::PRIMARY);
    return flags & 2 ? *letters : flags & 1 ? *accents : *cases;
}

// What the order of all single characters comes to. ICU's own version also changes when only its data does.
std::uint64_t HashOfOrder() {
    struct Place {
        std::array<std::uint8_t, 20> key{};
        char16_t c = 0;
        bool operator<(const Place& other) const { return std::tie(key, c) < std::tie(other.key, other.c); }
    };
    const icu::Collator& collator = CollatorFor(0);
    std::vector<Place> places;
    places.reserve(0x5000);
    for (char32_t c = 0; c < 0x10000; ++c) {
        const bool always_by_code = c >= 0xAC00 && c < 0xF900;  // Hangul and private characters
        if (always_by_code || !IsSettled(c)) continue;
        Place& place = places.emplace_back();
        place.c = static_cast<char16_t>(c);
        collator.getSortKey(&place.c, 1, place.key.data(), static_cast<std::int32_t>(place.key.size()));
    }
    std::sort(places.begin(), places.end());

    std::uint64_t hash = 0xCBF29CE484222325;
    auto add = [&](std::uint64_t value) { hash = (hash ^ value) * 0x100000001B3; };
    const Place* previous = &places.front();
    for (const Place& place : places) {
        // A key holds letters, accents and cases, with a 1 after each: which of them tells the two apart?
        const auto differs = std::mismatch(place.key.begin(), place.key.end(), previous->key.begin()).first;
        add(place.c);
        add(static_cast<std::uint64_t>(std::count(place.key.begin(), differs, 1)));
        previous = &place;
    }
    return hash;
}

}  // namespace

std::uint32_t Locale_Id() { return ProgramLocale; }

int Locale_StringCompare(std::u16string_view a, std::u16string_view b, TextDifference ignored) {
    static const LatinOrder latin;
    int order = latin.Compare(a, b, ignored);
    if (order == LatinOrder::Unsure) order = Collate(CollatorFor(ignored), a, b);
    if (!order) order = OrderByLength(a, b);
    if (!order && ignored == IgnoreNothing) order = a.compare(b);
    return order < 0 ? -1 : order > 0;
}

int Locale_StringCompareN(std::u16string_view a, std::u16string_view b, int n, TextDifference ignored) {
    const auto length = static_cast<std::size_t>(std::max(n, 0));
    return Locale_StringCompare(a.substr(0, length), b.substr(0, length), ignored);
}

int Locale_StringCompareIDigits(std::u16string_view a, std::u16string_view b) {
    static const CollatorPtr numbers = [] {
        CollatorPtr collator = MakeCollator(icu::Collator::SECONDARY);
        UErrorCode error = U_ZERO_ERROR;
        collator->setAttribute(UCOL_NUMERIC_COLLATION, UCOL_ON, error);
        return collator;
    }();
    const int order = Collate(*numbers, a, b);
    return order ? order : OrderByLength(a, b);
}

CollationVersion Locale_CollationVersion() {
    static const std::uint64_t hash = HashOfOrder();
    return {static_cast<std::uint32_t>(hash), static_cast<std::uint32_t>(hash >> 32)};
}
