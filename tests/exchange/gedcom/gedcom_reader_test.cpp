/*
 * Checks the way from the bytes of a GEDCOM file to plain text. Ged_OpenContent settles the
 * character set from the header and from the bytes themselves, and its result feeds GedReader,
 * which splits lines into level, id, tag and value and decodes a value when Text() is called.
 * Ged_Encode and Ged_Decode are tested as a pair, with a lost letter or a lossy flag telling what
 * did not survive. The last tests take decoded text further: evidence figures become words and
 * return, and markup is taken out.
 */
#include <gtest/gtest.h>

#include "exchange/gedcom/evidence.h"
#include "exchange/gedcom/lines/markup.h"
#include "exchange/gedcom/lines/reader.h"
#include "platform/base/resources/texts.h"
#include "support/kept_text.h"

namespace {

using namespace std::string_literals;

TEST(GedCharset, BytesOfEachSet) {
    struct Case {
        GedCharset set;
        const char16_t* text;
        std::string bytes;
    };
    // ANSEL puts a mark before its letter, so é is E2 followed by "e", and a letter with two marks
    // has both in front, as in E3 E2 "e" for ế. The literals are broken after such bytes because a
    // hex escape swallows following hex digits: "\xE2e" would be a single escape.
    for (const Case& c :
         {Case{GedCharset::Ansel, u"é ß Š ã Łódź þ",
               "\xE2"
               "e \xCF \xE9S \xE4"
               "a \xA1\xE2"
               "od\xE2z \xB4"},
          {GedCharset::Ansel, u"ế",
           "\xE3\xE2"
           "e"},
          {GedCharset::Ansel, u"ỚỜỞỠỢỨỪỬỮỰ",
           "\xE2\xAC\xE1\xAC\xE0\xAC\xE4\xAC\xF2\xAC"
           "\xE2\xAD\xE1\xAD\xE0\xAD\xE4\xAD\xF2\xAD"},
          {GedCharset::Ansel, u"O’Brien",
           "O\xAE"
           "Brien"},
          {GedCharset::Ansel, u"ŁØĐÞÆŒʹ·♭®±łøđþæœʺı£ð°ℓ℗©♯¿¡",
           "\xA1\xA2\xA3\xA4\xA5\xA6\xA7\xA8\xA9\xAA\xAB\xB1\xB2\xB3\xB4\xB5\xB6\xB7\xB8\xB9\xBA"
           "\xC0\xC1\xC2\xC3\xC4\xC5\xC6"},
          {GedCharset::Ansi, u"Zoë Šimek €", "Zo\xEB \x8Aimek \x80"},
          {GedCharset::IbmPc, u"é Ñ", "\x82 \xA5"},
          {GedCharset::Macintosh, u"é Œ", "\x8E \xCE"},
          {GedCharset::Utf8, u"李 é", "\xE6\x9D\x8E \xC3\xA9"}}) {
        char16_t lost = 0;
        EXPECT_EQ(Ged_Encode(c.set, c.text, &lost), c.bytes);
        EXPECT_EQ(lost, 0);
        EXPECT_EQ(Ged_Decode(c.set, c.bytes), c.text) << c.bytes;
    }
    // Reading only: B8 is the dotless ı, and an acute before it must give the ordinary í, not a
    // dotless letter with a loose mark.
    EXPECT_EQ(Ged_Decode(GedCharset::Ansel,
                         "Mar\xE2\xB8"
                         "a"),
              u"María");
    // The mark CC 81 follows its i here and is joined with it to í. Full Unicode normalization
    // would do that too, but would also replace U+FA19 by another character.
    EXPECT_EQ(Ged_Decode(GedCharset::Utf8,
                         "Mari\xCC\x81"
                         "a \uFA19"),
              u"María \uFA19");  // the older form of a Japanese name stays
}

// The order here and the numbers of the enum both appear in the kept text, so changing either
// changes what the next test compares.
constexpr GedCharset kSets[] = {GedCharset::Ansel,     GedCharset::Ansi,  GedCharset::IbmPc,
                                GedCharset::Macintosh, GedCharset::Ascii, GedCharset::IbmDos};

TEST(GedCharset, EveryByteIsReadAndEveryLetterWritten) {
    std::string all;
    for (const GedCharset set : kSets) {
        all += "== " + std::to_string(static_cast<int>(set)) + " reads";
        for (int byte = 0x80; byte < 0x100; ++byte) {
            bool lossy = false;
            // From E0 on, an ANSEL byte is handled as a mark that needs a letter after it; the "a"
            // gives it one, so that it isn't read as a loose mark.
            const std::string bytes =
                static_cast<char>(byte) + (set == GedCharset::Ansel && byte >= 0xE0 ? "a"s : ""s);
            const std::u16string text = Ged_Decode(set, bytes, &lossy);
            all += (byte % 16 ? " " : "\n") + ToUtf8(text) + (lossy ? "!" : "");
        }
        all += "\n== writes";
        // The loop below covers 0xA0 to 0x17F, then jumps to 0x2010 and ends with 0x2122. This
        // counter starts a new row after sixteen written letters; the skipped ones don't count.
        int letters = 0;
        // Latin letters with their marks, and what typing and printing add to them.
        for (char16_t c = 0xA0; c < 0x2123; c = c == 0x17F ? 0x2010 : c + 1) {
            char16_t lost = 0;
            const std::string bytes = Ged_Encode(set, {&c, 1}, &lost);
            // A lone "?" means that the set has neither the letter nor a substitute for it.
            if (bytes == "?") continue;
            // After "=" comes the substitute if the letter was lost, as in "Ł=L" for ANSI, nothing
            // if the bytes read back as the same letter, and "other" if they read back
            // differently.
            all += (letters++ % 16 ? " " : "\n") + ToUtf8(std::u16string(1, c)) + "=" +
                   (lost                                                             ? bytes
                    : ToUtf8(Ged_Decode(set, bytes)) == ToUtf8(std::u16string(1, c)) ? ""
                                                                                     : "other");
        }
        all += "\n";
    }
    ExpectAsKept("gedcom_letters", all);
}

TEST(GedCharset, HasManyNames) {
    std::string all;
    for (const char* name :
         {"ANSEL",     "ANSI",   "WINDOWS-1252", "IBMPC", "IBM WINDOWS", "WINDOWS", "cp1252", "ISO-8859-1",
          "ISO8859-1", "Latin1", "IBM PC",       "OEM",   "MACINTOSH",   "MAC",     "ASCII",  "IBM DOS",
          "MSDOS",     "IBM",    "UTF-8",        "UTF8",  "UNICODE",     "UTF-16",  "UTF16"}) {
        // The long tag CHARACTER and the blank after the name must not get in the way. The bytes
        // are plain ASCII and so contradict none of the names.
        const GedContent content =
            Ged_OpenContent("0 HEAD\n1 CHARACTER " + std::string(name) + " \n0 TRLR\n");
        EXPECT_FALSE(content.other_than_named) << name;
        all += std::to_string(static_cast<int>(content.charset));
    }
    // One digit per name, in the order of the list, is the number of the set in the enum: ANSEL
    // gives 0, ANSI 1, IBMPC 2. A renumbered enum changes this string.
    EXPECT_EQ(all, "01121111112233455277777");
}

TEST(GedCharset, TellsWhatItCannotWrite) {
    char16_t lost = 0;
    // Two letters are missing from the set: Ł falls back to L and 李 to "?". The first of them is
    // the one reported. The curly quotes exist in ANSI and are no loss.
    EXPECT_EQ(Ged_Encode(GedCharset::Ansi, u"Łuk 李 “x”", &lost), "Luk ? \x93x\x94");
    EXPECT_EQ(lost, u'Ł');
    bool lossy = false;
    // Byte 81 has no letter and the E2 at the end has none to sit on; both vanish and the flag is
    // raised, while the tab stays.
    EXPECT_EQ(Ged_Decode(GedCharset::Ansel,
                         "a\x81"
                         "b\tc\xE2",
                         &lossy),
              u"ab\tc");
    EXPECT_TRUE(lossy);
}

TEST(GedCharset, BytesSpeakLouderThanTheHeader) {
    const std::string utf8 = "0 HEAD\n1 CHAR ANSEL\n0 @I1@ INDI\n1 NAME Zo\xC3\xAB\n";
    const std::string ansi = "0 HEAD\n1 CHAR UTF-8\n0 @I1@ INDI\n1 NAME Zo\xEB\n";
    std::string utf16;
    // The string suffix leaves out the terminating zero that a plain literal would add to the
    // loop. A zero after each character makes little endian; the next line moves the zeros in
    // front for big endian.
    for (const char c : "0 HEAD\n1 CHAR UNICODE\n"s) utf16 += {c, '\0'};
    const std::string big_endian = '\0' + utf16.substr(0, utf16.size() - 1);
    // The last field tells whether the file turned out to be in another set than the header names.
    // A UTF-8 byte order mark counts for more than the header, so an ANSEL header behind it gives
    // false.
    struct Case {
        std::string file;
        GedCharset set;
        bool other;
    };
    // Without such a mark the bytes are weighed against the header. E8 before u fits ANSEL, giving
    // Müller, whereas EB in "No\xEBl" makes sense as the ANSI ë and overrules an ANSEL header. A
    // character cut in two by CONC still counts as UTF-8. An unknown name such as KLINGON ends as
    // ANSI, and a file that names no set, even an empty one, as ANSEL.
    for (const Case& c :
         {Case{utf8, GedCharset::Utf8, true},
          {ansi, GedCharset::Ansi, true},
          {"\xEF\xBB\xBF" + utf8, GedCharset::Utf8, false},
          {"\xEF\xBB\xBF\xEF\xBB\xBF" + utf8, GedCharset::Utf8, false},
          {utf16, GedCharset::Utf8, false},
          {"\xFF\xFE" + utf16, GedCharset::Utf8, false},
          {big_endian, GedCharset::Utf8, false},
          {"\xFE\xFF" + big_endian, GedCharset::Utf8, false},
          {"0 HEAD\n1 CHAR IBMPC\n", GedCharset::IbmPc, false},
          {"0 HEAD\n1 CHAR IBM WINDOWS\n", GedCharset::Ansi, false},
          {"0 HEAD\n1 CHAR KLINGON\n", GedCharset::Ansi, true},
          {"0 HEAD\n1 CHAR UTF-8\n1 NOTE \xC3\xA9\xC3\xA9\xC3\n2 CONC \xA9t\xC3\xA9\n", GedCharset::Utf8,
           false},
          {"0 HEAD\n1 CHAR ANSEL\n1 NOTE Ren\xE9 M\xFCller\n", GedCharset::Ansi, true},
          {"0 HEAD\n1 CHAR ANSEL\n1 NOTE M\xE8uller \xA1\xE2od\xE2z\n", GedCharset::Ansel, false},
          {"0 HEAD\n1 CHAR ANSEL\n1 NOTE Mar\xE2\xB8"
           "a\n",
           GedCharset::Ansel, false},
          {"0 HEAD\n1 CHAR ANSEL\n1 NOTE Mari\xEBi\xEC"
           "a\n",
           GedCharset::Ansel, false},
          {"0 HEAD\n1 CHAR ANSEL\n1 NOTE hy\xADphen\n", GedCharset::Ansi, true},
          {"0 HEAD\n1 CHAR ANSEL\n1 NOTE No\xEBl B\xF6hm\n", GedCharset::Ansi, true},
          {"0 HEAD\n1 CHAR ANSEL\n1 NOTE Dani\xEBl\n", GedCharset::Ansi, true},
          // Müller, Szűcs, Dvořák: no language has all their letters.
          {"0 HEAD\n1 CHAR ANSEL\n1 NOTE M\xE8uller Sz\xEEucs Dvo\xE9r\xE2"
           "ak\n",
           GedCharset::Ansel, false},
          {"0 HEAD\n1 CHAR ANSEL\n1 NOTE Espa\xF1"
           "a, Espa\xF1"
           "a, Garc\xED"
           "a\n",
           GedCharset::Ansi, true},
          // Signs look like letters of the other set: "José, N° 45, ¿Juan?" and "Müller, N° 45, 48°N, £9".
          {"0 HEAD\n1 CHAR ANSEL\n1 NOTE Jos\xE2"
           "e, N\xC0 45, \xC5Juan?\n",
           GedCharset::Ansel, false},
          {"0 HEAD\n1 CHAR ANSEL\n1 NOTE M\xFCller, N\xB0 45, 48\xB0N, \xA3"
           "9\n",
           GedCharset::Ansi, true},
          {"0 HEAD\n1 CHAR ANSEL\n1 NAME \xC5se /G\xC5RD/\n", GedCharset::Ansi, true},  // "¿se G¿RD"
          {"0 HEAD\n1 CHAR ANSEL\n2 VERS ANSI Z39.47-1985\n0 NOTE \xF6w\n", GedCharset::Ansel, false},
          {"0 HEAD\n0 TRLR", GedCharset::Ansel, false},
          {"", GedCharset::Ansel, false}}) {
        const GedContent content = Ged_OpenContent(c.file);
        EXPECT_EQ(content.charset, c.set) << c.file;
        EXPECT_EQ(content.other_than_named, c.other) << c.file;
        // Byte order marks are gone by now, even a doubled one, and UTF-16 has been turned into
        // UTF-8, which is why those cases expect Utf8.
        EXPECT_TRUE(c.file.empty() || content.bytes.starts_with("0 HEAD"));
    }
}

TEST(GedReader, Lines) {
    const GedContent content = {
        "0 HEAD\r\n\r\r  1 NOTE  a@@b  \n\r0 @I 1@\tINDI\r12 CONT  two\n5000 X\nno level\n1 FAMS @F 1@\n1 "
        "NOTE "
        "@@home\n1 NOTE @home alone\n\x1A\x1A",
        GedCharset::Ansi, false};
    GedReader reader(content);
    std::string all;
    GedLine line;
    while (reader.Next(line)) {
        all += std::to_string(line.number) + ":" + std::to_string(line.level) + (line.has_level ? "" : "-") +
               "|" + std::string(line.id) + "|" + std::string(line.tag) + "|" +
               ToUtf8(reader.Text(line.value)) +
               (line.IsPointer() ? "->" + std::string(line.Pointer()) : "") + "\n";
    }
    // NOTE loses the blanks around its value, but CONT keeps those beyond the first, since they
    // belong to the continued text. Level 5000 is cut to 99, and a line without a level arrives
    // whole as a value. A doubled @ becomes a single one and makes no pointer.
    EXPECT_EQ(all,
              "1:0||HEAD|\n4:1||NOTE|a@b\n5:0|I 1|INDI|\n6:12||CONT| two\n7:99||X|\n8:0-|||no level\n"
              "9:1||FAMS|@F 1@->F 1\n10:1||NOTE|@home\n11:1||NOTE|@home alone\n");
}

TEST(GedEvidence, HasAWordForEachFigureAndKnowsItAgain) {
    const std::u16string known[] = {u"[unreliable evidence]", u"[questionable evidence]",
                                    u"[secondary evidence]", u"[primary evidence]"};
    for (char16_t figure = u'0'; const std::u16string& words : known) {
        const std::u16string written(1, figure++);
        EXPECT_EQ(Ged_EvidenceWords(written), words);
        // Taking the words out must also remove the blank before them and return the figure they
        // came from.
        std::u16string text = u"Seen " + words;
        EXPECT_EQ(Ged_TakeEvidence(text), written);
        EXPECT_EQ(text, u"Seen");
    }
    for (const char16_t* other : {u"4", u"/", u"12"})
        EXPECT_EQ(Ged_EvidenceWords(other), u"[Quality " + std::u16string(other) + u"]");
    EXPECT_EQ(Ged_EvidenceWords(u""), u"");
}

// Angle brackets alone don't make markup: "<unknown>" and a lone "<b>" stay. Struck-out text is
// put in brackets, a raised 1 becomes ¹, and a link adds its address unless its text already is
// that address.
TEST(GedMarkup, BecomesPlainText) {
    // Escaped tags count as markup if the text has no real ones: "&lt;br&gt;" breaks the line in
    // one case but stays a visible "<br>" inside a real paragraph. Numbers that stand for no
    // usable character are left as written, such as 31, the surrogate D800 and 1114112, which is
    // one past the last code point.
    const std::pair<const char16_t*, const char16_t*> cases[] = {
        {u"if a < b & c > d", u"if a < b & c > d"},
        {u"<unknown> father", u"<unknown> father"},
        {u"a lone <b> stays", u"a lone <b> stays"},
        {u"<b>bold</b> and <I>slanted</I>", u"bold and slanted"},
        {u"<p>One</p>\r\n<p class=\"x\">Two</p>", u"One\r\nTwo"},
        {u"One<br>Two<BR/>Three<br />Four", u"One\r\nTwo\r\nThree\r\nFour"},
        {u"<ul><li>One</li><li>Two</li></ul>", u"One\r\nTwo"},
        {u"<h1>Head</h1>Text", u"Head\r\nText"},
        {u"<table><tr><td>John</td><td>4217</td></tr> <tr><td></td> <td><p>c</p></td></tr></table>",
         u"John\t4217\r\n\tc"},
        {u"<p><s>1850</s> 1851, 5<sup>1</sup>/<sub>2</sub> acres, the 3<sup>rd</sup></p>",
         u"[1850] 1851, 5¹/2 acres, the 3rd"},
        {u"<a href=\"http://x.org?a&amp;b\">here</a>", u"here (http://x.org?a&b)"},
        {u"<a href='http://x.org'>http://x.org</a>", u"http://x.org"},
        {u"<a name=\"top\">top</a>", u"top"},
        {u"<p>See <img alt='the grave' SRC=http://x.org/1.jpg> <A HREF=http://x.org>here</A></p>",
         u"See the grave (http://x.org/1.jpg) here (http://x.org)"},
        {u"<br", u"<br"},
        {u"&lt;p&gt;One&lt;br&gt;two &amp;amp; three&lt;/p&gt;", u"One\r\ntwo & three"},
        {u"One&amp;lt;br&amp;gt;two", u"One\r\ntwo"},
        {u"<p>Write &lt;br&gt; here</p>", u"Write <br> here"},
        {u"&amp;&lt;&gt;&quot;&apos;&nbsp;&ndash;&mdash;", u"&<>\"' –—"},
        {u"n&eacute;, Gr&uuml;&szlig;e, &Oslash;ystein&hellip;", u"né, Grüße, Øystein…"},
        {u"&#233;&#xE9;&#XE9;&#160;&#128512;", u"ééé 😀"},
        {u"&#31; &#xD800; &#1114112; &#12x; &#; &unknown; &toolongname; &",
         u"&#31; &#xD800; &#1114112; &#12x; &#; &unknown; &toolongname; &"},
        {u"AT&T; &amp;amp;", u"AT&T; &amp;"},
    };
    for (const auto& [written, plain] : cases) EXPECT_EQ(ToUtf8(Ged_WithoutMarkup(written)), ToUtf8(plain));
}

}  // namespace
