/*
 * Tests the order in which names are sorted, partly against lists in a known order and partly
 * against an ICU collator set up with matching rules. Random texts, drawn from Latin characters or
 * from a set of awkward ones, go through both, and the results must agree wherever the two orders
 * are meant to. The awkward texts are also sorted on their own to show that the order is
 * consistent. Shorter tests cover beginnings, numbers inside texts and the version of the order.
 */
#include <gtest/gtest.h>
#include <unicode/tblcoll.h>
#include <unicode/ucol.h>
#include <unicode/uniset.h>
#include <unicode/usetiter.h>

#include <algorithm>
#include <memory>
#include <random>
#include <vector>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

// The tests use three values: 0 where everything counts, 1 where case does not, and 3 where
// accents don't either.
int Compare(int flags, std::u16string_view a, std::u16string_view b) {
    return Locale_StringCompare(a, b, static_cast<TextDifference>(flags));
}

std::unique_ptr<icu::Collator> Reference(int flags) {
    UErrorCode error = U_ZERO_ERROR;
    // The rules start from ICU's root order. The first puts the comma right after the tab and so
    // before the blank, which sorts "Berg, Zoe" before "Berg Holm". The second makes the backtick
    // and the acute accent mere variants of the apostrophe.
    auto collator = std::make_unique<icu::RuleBasedCollator>(u"&'\t'<',' &''<<<'`'<<<'\u00B4'", error);
    // Primary strength compares base letters only, secondary adds accents, tertiary adds case.
    collator->setStrength(flags == 3   ? icu::Collator::PRIMARY
                          : flags == 1 ? icu::Collator::SECONDARY
                                       : icu::Collator::TERTIARY);
    return collator;
}

// Short texts over few characters, so that they often share letters and differ only in accent or case.
class RandomTexts {
  public:
    explicit RandomTexts(std::u16string_view alphabet) : alphabet_(alphabet) {}
    std::u16string Next() {
        // From 0 to 4 units, so empty texts and beginnings of one another come up often. Units are
        // drawn singly, so halves of surrogate pairs can stand alone.
        std::u16string text(random_() % 5, u' ');
        for (char16_t& c : text) c = alphabet_[random_() % alphabet_.size()];
        return text;
    }

  private:
    // A copy, since the text passed in may be a temporary, as with Latin().
    std::u16string alphabet_;
    // The fixed seed gives the same texts in each run, so a failure can be repeated.
    std::mt19937 random_{1};
};

std::u16string Latin() {
    std::u16string all;
    for (char16_t c = 0; c < 0x180; ++c) all += c;
    return all;
}

const std::u16string kTricky =
    u"aAbBeElLoO\uFDD1\uFFFF\u00E6\u00C6\u00DF\u00E9\u00C9\u00EA\u00F8\u00B7\u00AD\u0301\u0302\u0323\u0430"
    u"\u4E16\U0001F600\U0001FAF6 -'1";

}  // namespace

TEST(Collation, SortsNamesAsPeopleExpect) {
    // 10 stands before 9 because digits are compared here one by one. After Berg come the comma,
    // the blank and the hyphen, in this order.
    const std::vector<std::u16string> sorted = {
        u"",           u"10",       u"9",         u"Ann",           u"Anna",
        u"\u00C5se",   u"Berg",     u"Berg, Zoe", u"Berg Holm, Al", u"Berg-Holm, Al",
        u"Bergen, Cy", u"de Vries", u"De Witt",   u"M\u00FCller",   u"Mullins",
        u"O'Brien",    u"Zola"};
    for (std::size_t i = 0; i < sorted.size(); ++i)
        for (std::size_t j = 0; j < sorted.size(); ++j)
            EXPECT_EQ(Compare(1, sorted[i], sorted[j]), (i > j) - (i < j))
                << ToUtf8(sorted[i]) << ToUtf8(sorted[j]);
}

TEST(Collation, FlagsSayWhatCounts) {
    struct Case {
        std::u16string a, b;
        int exact, no_case, no_accents;
    };
    const Case cases[] = {{u"smith", u"smith", 0, 0, 0},
                          {u"smith", u"Smith", -1, 0, 0},
                          {u"resume", u"r\u00E9sum\u00E9", -1, -1, 0},
                          {u"Resume", u"r\u00E9sume", -1, -1, 0},
                          {u"stra\u00DFe", u"strasse", 1, 1, -1},
                          {u"O'Brien-Li", u"O\u2019brien\u2010li", -1, 0, 0},
                          {u"\u00E9", u"e\u0301", -1, -1, -1}};
    for (const Case& c : cases) {
        EXPECT_EQ(Compare(0, c.a, c.b), c.exact) << ToUtf8(c.b);
        EXPECT_EQ(Compare(1, c.a, c.b), c.no_case) << ToUtf8(c.b);
        EXPECT_EQ(Compare(3, c.a, c.b), c.no_accents) << ToUtf8(c.b);
    }
}

TEST(Collation, TableForLatinAgreesWithIcu) {
    RandomTexts latin(Latin()), tricky(kTricky);
    for (int flags : {0, 1, 3}) {
        const auto reference = Reference(flags);
        auto check = [&](const std::u16string& a, const std::u16string& b) {
            // Where ICU finds no difference, length decides.
            UErrorCode error = U_ZERO_ERROR;
            const int order = reference->compare(a.data(), int(a.size()), b.data(), int(b.size()), error);
            // Such pairs can't be compared with ICU: ours puts the shorter first, and with flags 0
            // it also separates different texts of equal length. With other flags, equal length
            // must give 0, so those pairs are still checked.
            if (!order && (a.size() != b.size() || !flags)) return;
            ASSERT_EQ(Compare(flags, a, b), order) << flags << ": " << ToUtf8(a) << " " << ToUtf8(b);
        };
        // Each pair of single characters below 0x180, so a wrong entry can't slip through by
        // chance.
        for (char16_t a = 0; a < 0x180; ++a)
            for (char16_t b = 0; b < 0x180; ++b) check({a}, {b});
        for (int i = 0; i < 300'000; ++i) check(latin.Next(), latin.Next());
        for (int i = 0; i < 300'000; ++i) {
            const std::u16string a = tricky.Next(), b = tricky.Next();
            // What our order puts elsewhere than ICU.
            const std::u16string_view own = u"\uFDD1\uFFFF\u4E16\xD83D\xD83E";
            // D83D and D83E are the first halves of the two emoji. Texts left out here are still
            // covered by the test for a total order.
            if (a.find_first_of(own) == a.npos && b.find_first_of(own) == b.npos) check(a, b);
        }
    }
}

// The table decides at the first letter that differs. So no Latin character may change the place of the one
// before.
TEST(Collation, OnlyTheMiddleDotJoinsLatinLetters) {
    UErrorCode error = U_ZERO_ERROR;
    icu::UnicodeSet joined;
    // Collects the sequences that ICU sorts as one unit instead of character by character.
    ucol_getContractionsAndExpansions(Reference(0)->toUCollator(), joined.toUSet(), nullptr, true, &error);
    for (icu::UnicodeSetIterator i(joined); i.next();) {
        const icu::UnicodeString& text = i.getString();
        if (U_IS_UNICODE_NONCHAR(text[0])) continue;  // never handed to ICU
        // The first character may be Latin; what joins it must lie outside the table or be the
        // middle dot.
        for (int at = 1; at < text.length(); ++at)
            EXPECT_TRUE(text[at] >= 0x180 || text[at] == 0xB7) << int(text[at]);
    }
}

TEST(Collation, IsATotalOrder) {
    RandomTexts texts(kTricky);
    for (int flags : {0, 1, 3}) {
        std::vector<std::u16string> list(400);
        for (std::u16string& text : list) text = texts.Next();
        std::stable_sort(list.begin(), list.end(),
                         [&](const auto& a, const auto& b) { return Compare(flags, a, b) < 0; });
        // Sorted by a transitive order, no earlier text is greater than any later one.
        for (std::size_t i = 0; i < list.size(); ++i) {
            // Starts at i itself, so each text is also compared with itself.
            for (std::size_t j = i; j < list.size(); ++j) {
                const int order = Compare(flags, list[i], list[j]);
                ASSERT_LE(order, 0);
                ASSERT_EQ(Compare(flags, list[j], list[i]), -order);
                // Equal texts must have the same length, and with flags 0 they must be identical.
                ASSERT_TRUE(order || list[i].size() == list[j].size());
                ASSERT_TRUE(order || flags || list[i] == list[j]);
            }
        }
    }
}

TEST(Collation, ComparesBeginnings) {
    // Only the first five count, so Smith equals SMITH. A text that ends sooner comes first, and
    // with a count of zero nothing is left to differ.
    EXPECT_EQ(Locale_StringCompareN(u"Smithson", u"SMITHERS", 5, IgnoreCase), 0);
    EXPECT_EQ(Locale_StringCompareN(u"Smi", u"SMITHERS", 5, IgnoreCase), -1);
    EXPECT_EQ(Locale_StringCompareN(u"a", u"b", 0, IgnoreCase), 0);
}

TEST(Collation, ComparesDigitsAsNumbers) {
    // 2 comes before 10 and 10 before 100, even after letters and whatever their case. 010 has the
    // same value as 10 but sorts after it, so the two stay distinct.
    const std::vector<std::u16string> sorted = {u"9", u"10", u"010", u"A-2", u"a-10", u"A-10b", u"A-100"};
    for (std::size_t i = 0; i < sorted.size(); ++i)
        for (std::size_t j = 0; j < sorted.size(); ++j)
            EXPECT_EQ(Locale_StringCompareIDigits(sorted[i], sorted[j]), (i > j) - (i < j)) << i << " " << j;
}

// Stored in every family file: another value rebuilds all indexes. It may change only when ICU's order does.
TEST(Collation, VersionIsTheOrders) {
    const CollationVersion version = Locale_CollationVersion();
    // The version must not vary between calls, or a file just written would already seem out of
    // date.
    EXPECT_EQ(version, Locale_CollationVersion());
    EXPECT_NE(version, CollationVersion{});
}
