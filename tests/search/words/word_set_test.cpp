/*
 * Builds word sets from short comma-separated lists and checks that Find matches a whole text and
 * Scan the places inside a longer one, both whatever the case, blanks and punctuation.
 */
#include "search/words/word_set.h"

#include <gtest/gtest.h>

#include "platform/base/resources/texts.h"

namespace {

std::string Scanned(const WordSet& set, std::u16string_view text) {
    std::string all;
    for (const WordSet::Match& match : set.Scan(text))
        all +=
            std::to_string(match.entry->number) + "=" + ToUtf8(text.substr(match.start, match.length)) + ";";
    return all;
}

TEST(WordSet, FindsWhatReadsAlike) {
    // Any kind of line end, none at the last line; quotes, blanks, hexadecimal numbers.
    const WordSet set(
        "M\xFCller, 1\r\nO'Brien,0x10\r\r\"Washington, D.C.\" , 3\n new york ,4,more\nMULLER,5\n" +
        std::string(200, 'x') + ",6\n...,7\n4th,8");
    // Eight lines give six entries: MULLER reads like the first line, whose 1 stays, and "..." has
    // no letters or digits to go by.
    EXPECT_EQ(set.Count(), 6u);
    const auto number = [&](std::u16string_view text) {
        const WordSet::Entry* entry = set.Find(text);
        return entry ? static_cast<int>(entry->number) : -1;
    };
    const std::pair<std::u16string_view, int> table[] = {
        {u"muller", 1},        {u"M\u00DCLLER", 1}, {u"OBrien.", 16},
        {u"washington dc", 3}, {u"New York", 4},    {u"NewYork", 4},
        {u"4th", 8},           {u"th", -1},         {u"", -1},
        {u"...", -1},          {u"york", -1},       {u"\u041C\u043E\u0441\u043A\u0432\u0430", -1},
    };
    for (const auto& [text, expected] : table) EXPECT_EQ(number(text), expected) << ToUtf8(text);
    EXPECT_EQ(number(std::u16string(200, u'X')), 6);
    EXPECT_EQ(WordSet("").Find(u"a"), nullptr);
}

TEST(WordSet, ScansForWordsAndPairs) {
    const WordSet set("new york,1\nyork,2\nborn in,3\nin new york,4\nnewyork,5");
    // Matches come in the order of the entries, not of the text, and keep its blanks and comma.
    // Three words, as in entry 4, aren't matched; newyork reads like entry 1 and isn't told again.
    EXPECT_EQ(Scanned(set, u"born in  New   York, city"), "1=New   York,;2=York,;3=born in;");
    EXPECT_EQ(Scanned(set, u"york"), "2=york;");
    EXPECT_EQ(Scanned(set, u" \t "), "");
    EXPECT_EQ(Scanned(set, u"Yorkshire"), "");
}

}  // namespace
