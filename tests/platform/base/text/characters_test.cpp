#include <gtest/gtest.h>

#include "platform/base/text/locale.h"

TEST(Characters, KindAndCase) {
    struct Case {
        char16_t c;
        int type;
        char16_t upper, lower;
    };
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
                          {u'\u4E16', 0x100, u'\u4E16', u'\u4E16'}};
    for (const Case& c : cases) {
        EXPECT_EQ(Char_Type(c.c), c.type) << int(c.c);
        EXPECT_EQ(Char_To(c.c, CharUpper), c.upper) << int(c.c);
        EXPECT_EQ(Char_To(c.c, CharLower), c.lower) << int(c.c);
    }
    EXPECT_EQ(String_Convert(u"Stra\u00DFe 5", CharUpper), u"STRA\u00DFE 5");
    EXPECT_EQ(String_Trim(u" \t\u00A0 Ann  Lee \r\n"), u"Ann  Lee");
    EXPECT_EQ(String_Trim(u"  "), u"");
}

TEST(CodePages, WindowsPageKeepsEveryByte) {
    std::string all;
    for (int i = 0; i < 256; ++i) all += static_cast<char>(i);
    EXPECT_EQ(ToWindows(FromWindows(all)), all);
    EXPECT_EQ(FromWindows("\x80 \x9C \xE9"), u"\u20AC \u0153 \u00E9");
    EXPECT_EQ(ToWindows(u"\u0141\u00F3d\u017A"),
              "?\xF3"
              "d?");
}

TEST(CodePages, StoredUnitsComeBackLetterByLetter) {
    for (int i = 0; i < 0x10000; ++i) {
        const auto unit = static_cast<char16_t>(i);
        const char16_t c = FromStoredUnit(unit);
        // What the page has at 0x80-0x9F is stored there, also when a file has it at its own place.
        if (c == unit && ToStoredUnit(unit) < 0x100) continue;
        EXPECT_EQ(ToStoredUnit(c), unit);
    }
    EXPECT_EQ(ToStoredUnit(u'\u2019'), 0x92);
    EXPECT_EQ(ToStoredUnit(u'\u0416'), u'\u0416');
}

TEST(Characters, AccentsComeOffButLettersStay) {
    std::u16string text = u"Éñệйøß김7";
    for (char16_t& c : text) c = Char_StripAccent(c);
    EXPECT_EQ(text, u"Eneиøß김7");
}

TEST(Characters, NamesAreComposedButKeepTheirOlderForms) {
    const std::pair<const char16_t*, const char16_t*> cases[] = {{u"Mu\u0308ller", u"M\u00FCller"},
                                                                 {u"M\u00FCller", u"M\u00FCller"},
                                                                 {u"\uF9D1", u"\uF9D1"},
                                                                 {u"\uFA12e\u0301", u"\uFA12\u00E9"}};
    for (const auto& [typed, kept] : cases) EXPECT_EQ(Text_Compose(typed), kept);
}
