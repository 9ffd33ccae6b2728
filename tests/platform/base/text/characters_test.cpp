/*
 * Checks the handling of single characters and of the places between them: kind and case, code
 * pages, the units stored in files, accents, composition, line ends and whole characters.
 * Conversions are mostly tested by going there and back over a full range. What can't be checked
 * that way, such as the exact letters of each code page, is gathered into one text and compared
 * with a kept copy.
 */
#include <gtest/gtest.h>

#include "platform/base/resources/texts.h"
#include "platform/base/text/folding.h"
#include "platform/base/text/line_ends.h"
#include "platform/base/text/locale.h"
#include "support/kept_text.h"

TEST(Characters, KindAndCase) {
    struct Case {
        char16_t c;
        int type;
        char16_t upper, lower;
    };
    // The rows show the bits of the type: 0x100 for a letter, with 1 for upper or 2 for lower
    // case, 4 for a digit and 8 for a blank. Letters without case have 0x100 alone. Georgian
    // capitals turn into the ordinary letters in both directions.
    const Case cases[] = {{u'a', 0x102, u'A', u'a'},
                          {u'Z', 0x101, u'Z', u'z'},
                          {u'7', 4, u'7', u'7'},
                          {u'\t', 8, u'\t', u'\t'},
                          {u'\u00A0', 8, u'\u00A0', u'\u00A0'},
                          {u'-', 0, u'-', u'-'},
                          {u'\u00E9', 0x102, u'\u00C9', u'\u00E9'},
                          {u'\u00DF', 0x102, u'\u00DF', u'\u00DF'},  // would become two letters
                          {u'\u00FF', 0x102, u'\u0178', u'\u00FF'},
                          {u'\u0416', 0x101, u'\u0416', u'\u0436'},
                          {u'\u10D0', 0x100, u'\u10D0', u'\u10D0'},  // Georgian
                          {u'\u1C90', 0x100, u'\u10D0', u'\u10D0'},
                          {u'\u4E16', 0x100, u'\u4E16', u'\u4E16'}};
    for (const Case& c : cases) {
        EXPECT_EQ(Char_Type(c.c), c.type) << int(c.c);
        EXPECT_EQ(Char_To(c.c, CharUpper), c.upper) << int(c.c);
        EXPECT_EQ(Char_To(c.c, CharLower), c.lower) << int(c.c);
    }
    EXPECT_EQ(String_Convert(u"Stra\u00DFe 5", CharUpper), u"STRA\u00DFE 5");
    // The no-break space is trimmed like other blanks; the two blanks inside stay.
    EXPECT_EQ(String_Trim(u" \t\u00A0 Ann  Lee \r\n"), u"Ann  Lee");
    EXPECT_EQ(String_Trim(u"  "), u"");
}

TEST(CodePages, WindowsPageKeepsEveryByte) {
    // Includes bytes to which the Windows page gives no character; they must survive too.
    std::string all;
    for (int i = 0; i < 256; ++i) all += static_cast<char>(i);
    EXPECT_EQ(ToWindows(FromWindows(all)), all);
    EXPECT_EQ(FromWindows("\x80 \x9C \xE9"), u"\u20AC \u0153 \u00E9");
    // Letters that the page lacks become question marks. The literal is split because d would be
    // read as part of the hex number.
    EXPECT_EQ(ToWindows(u"\u0141\u00F3d\u017A"),
              "?\xF3"
              "d?");
}

TEST(CodePages, StoredUnitsComeBackLetterByLetter) {
    // Two units can mean one character: 0x92 and 0x2019 both read as the curly apostrophe, which
    // is stored as 0x92. So 0x2019 can't come back and is passed over.
    for (int i = 0; i < 0x10000; ++i) {
        const auto unit = static_cast<char16_t>(i);
        const char16_t c = FromStoredUnit(unit);
        // What the page has at 0x80-0x9F is stored there, also when a file has it at its own place.
        if (c == unit && ToStoredUnit(unit) < 0x100) continue;
        EXPECT_EQ(ToStoredUnit(c), unit);
    }
    EXPECT_EQ(ToStoredUnit(u'\u2019'), 0x92);
    // What the page lacks is stored as its own UTF-16 unit.
    EXPECT_EQ(ToStoredUnit(u'\u0416'), u'\u0416');
}

TEST(Characters, AccentsComeOffButLettersStay) {
    std::u16string text = u"Éñệйøß김7";
    for (char16_t& c : text) c = Char_StripAccent(c);
    // Two marks come off one letter, and Cyrillic loses its breve. The stroke of ø is no accent,
    // and a Hangul syllable is not taken apart.
    EXPECT_EQ(text, u"Eneиøß김7");
}

TEST(Characters, NamesAreComposedButKeepTheirOlderForms) {
    // Standard composition would also replace the compatibility ideographs U+F9D1 and U+FA12 by
    // their unified forms and so change how a name is written. They stay, even where an accent
    // beside them is composed.
    const std::pair<const char16_t*, const char16_t*> cases[] = {{u"Mu\u0308ller", u"M\u00FCller"},
                                                                 {u"M\u00FCller", u"M\u00FCller"},
                                                                 {u"\uF9D1", u"\uF9D1"},
                                                                 {u"\uFA12e\u0301", u"\uFA12\u00E9"}};
    for (const auto& [typed, kept] : cases) EXPECT_EQ(Text_Compose(typed), kept);
}

// Put in order as a whole, it would take an hour.
TEST(Characters, AHeapOfAccentsTakesNoTime) {
    std::u16string heap = u"a";
    // The two marks belong to different combining classes, so canonical order would move the dots
    // below in front of the acutes, across the whole heap.
    for (int i = 0; i < 4'000'000; ++i) heap += i % 2 ? u'\u0301' : u'\u0323';
    EXPECT_EQ(Text_Compose(heap).size(), heap.size() - 1);  // the first joins its letter
}

// A slip in one place of these tables would garble that letter in every file that has it.
TEST(CodePages, HaveTheLettersThatTheyAlwaysHad) {
    std::u16string all;
    for (const CodePage page : {CodePage::Windows, CodePage::Dos, CodePage::Macintosh}) {
        for (int byte = 0xA0; byte < 0x100; ++byte)
            all += CodePage_Decode(page, static_cast<std::uint8_t>(byte));
        all += u'\n';
        for (int byte = 0x80; byte < 0xA0; ++byte) {
            const char16_t c = CodePage_Decode(page, static_cast<std::uint8_t>(byte));
            // Control codes mark places without a character and would be unreadable in the kept
            // text. They still have to encode to the same byte, as checked next.
            all += c < 0xA0 ? u'?' : c;
            EXPECT_EQ(CodePage_Encode(page, c), byte);
        }
        all += u'\n';
    }
    for (char16_t c = 0xA0; c < 0x180; ++c) all += Char_Fold(c);
    ExpectAsKept("code_pages", ToUtf8(all) + "\n");
}

TEST(LineEnds, StandWhereEachScriptMayBreak) {
    // A bar marks each place where a line may end. Chinese breaks between characters but not
    // before its punctuation, Korean only at blanks here, and Thai between words although nothing
    // separates them.
    const std::pair<const char16_t*, const char16_t*> cases[] = {
        {u"one two-three", u"one| two-|three"}, {u"  two  words  ", u"  two|  words|  "},
        {u"北京、上海。", u"北|京、|上|海。"},  {u"Anna 李小龙 Lee", u"Anna| 李|小|龙| Lee"},
        {u"김철수 이영희", u"김철수| 이영희"},  {u"ภาษาไทย", u"ภาษา|ไทย"},
    };
    for (const auto& [text, broken] : cases) {
        std::u16string marked = text;
        const std::vector<LineEnd> ends = Text_LineEnds(text, u"-", u" ");
        // From the last to the first, so that an inserted bar doesn't shift the places still to be
        // marked. An end at the very end of the text gets no bar.
        for (auto end = ends.rbegin(); end != ends.rend(); ++end)
            if (end->length < marked.size()) marked.insert(end->length, 1, u'|');
        EXPECT_EQ(ToUtf8(marked), ToUtf8(broken));
    }
}

TEST(Characters, AreWholeWithAllThatBelongsToThem) {
    // A position inside a character goes back to its start: past a combining accent, past half a
    // surrogate pair, and past a whole emoji sequence held together by U+200D. A position beyond
    // the text gives its length, as 5 in "ab" gives 2.
    const struct {
        const char16_t* text;
        std::size_t at, start;
    } cases[] = {{u"ab", 1, 1},       {u"ab", 5, 2},          {u"a\u0301b", 1, 0},
                 {u"a\u0301b", 2, 2}, {u"x\U0001F600", 2, 1}, {u"x\U0001F468\u200D\U0001F469", 4, 1}};
    for (const auto& each : cases)
        EXPECT_EQ(Text_CharacterStart(each.text, each.at), each.start) << ToUtf8(each.text) << each.at;
}
