/*
 * Checks that rich text survives being written as RTF and read again, and that RTF from other
 * programs gives the expected text and formats. Documents are built with RichBuilder, go through
 * Rtf_Text and Rtf_Read, and are compared by paragraph, run and format or as plain text. Where a
 * mistake made alike in writing and reading would cancel out, the result is held against kept text
 * instead. The builder, the plain text writer and Rich_Format, which the rest relies on, have
 * tests here too.
 */
#include <gtest/gtest.h>

#include "platform/base/resources/texts.h"
#include "richtext/builder.h"
#include "richtext/rtf/rtf_reader.h"
#include "richtext/rtf/rtf_writer.h"
#include "richtext/text_writer.h"
#include "richtext/whole_document.h"
#include "support/kept_text.h"

namespace {

// Shared by several tests, which also expect exact pieces of its RTF and its plain text, so a
// change here has to be followed there.
RichTextDoc Everything() {
    RichTextDoc doc;
    RichBuilder out(doc);
    // The values go by position, so a member put between others in either format would shift those
    // after it. The font name contains a brace, a backslash and a semicolon, which have a meaning
    // in RTF, and a letter outside ASCII.
    out.BeginParagraph(
        {ParaAlign::Justified,
         600,
         300,
         -600,
         150,
         50,
         150,
         {{300, TabAlign::Center}, {900, TabAlign::Right, true}},
         true,
         true},
        {u"Odd {\\b; Ł", 0x12, 19, true, true, true, true, true, RichScript::Lowered, 0x123456});
    RichPiece name;
    name.Mark(MarkKind::Anchor, 7);
    // Larger than a signed 16-bit number can be, so it has to be written in two parts.
    name.Mark(MarkKind::Person, 40000);
    name.Mark(MarkKind::Surname);
    name.Add(u"{\\b x} <b> & Łukasz 北京 שלום 😀\t1\u20282");
    name.Mark(MarkKind::SurnameEnd);
    out.Add(name);
    // A paragraph without text, which must not get lost on the way.
    out.BeginParagraph({}, {.half_points = 40});
    out.BeginParagraph({.space_before = 100}, {});
    out.Add(Rich_Link(Rich_Number(12, RichRaised), LinkTarget::Endnote, 12));
    out.AddObject({3});
    // The same object twice in a row must come back as two.
    out.AddObject({3});
    return doc;
}

TEST(Rtf, EverythingComesBackAndIsAscii) {
    const RichTextDoc doc = Everything();
    const std::string rtf = Rtf_Text(doc, RtfPaper{20400, 26400, 1200, 1200, 1200, 1200});
    // Taken as unsigned, because where char is signed a byte above 0x7F would be negative and
    // pass.
    EXPECT_TRUE(std::ranges::all_of(rtf, [](unsigned char c) { return c < 0x7F; }));
    // 40000 is written as 1 * 32768 + 7232.
    EXPECT_NE(rtf.find("\\vkwindhi1\\vkwindlo7232"), rtf.npos);
    // The emoji is a surrogate pair, and RTF writes its halves as signed numbers: 0xD83D is 55357
    // - 65536 = -10179, and 0xDE00 is -8704.
    EXPECT_NE(rtf.find("\\u-10179?\\u-8704?\\tab 1\\line 2"), rtf.npos);
    const RichTextDoc read = Rtf_Read(rtf);
    // Stops the test here if the counts differ, as the loop uses the same index for both
    // documents.
    ASSERT_EQ(read.paragraphs.size(), doc.paragraphs.size());
    for (std::size_t i = 0; i < doc.paragraphs.size(); ++i) {
        const RichParagraph &a = doc.paragraphs[i], &b = read.paragraphs[i];
        EXPECT_EQ(ToUtf8(a.text), ToUtf8(b.text));
        EXPECT_EQ(a.marks, b.marks);
        // The two documents may number their formats differently, so the formats themselves are
        // compared and not their numbers.
        EXPECT_EQ(doc.para_formats[a.format], read.para_formats[b.format]);
        ASSERT_EQ(a.runs.size(), b.runs.size());
        for (std::size_t run = 0; run < a.runs.size(); ++run)
            EXPECT_EQ(doc.char_formats[a.runs[run].format], read.char_formats[b.runs[run].format]);
    }
}

// What comes back could have been misspelt on both ways, and other programs see more than we read.
TEST(Rtf, IsWrittenAsOtherProgramsExpectIt) {
    RichTextDoc doc = Everything();
    RichBuilder out(doc);
    out.BeginParagraph({ParaAlign::Center}, {.face = u"Arial", .pitch_and_family = 0x22, .italic = true});
    out.Add(u"of one column");
    out.BeginParagraph({.align = ParaAlign::Right, .line_spacing = 200},
                       {.face = u"Odd", .pitch_and_family = 0x70});
    out.Add(Rich_Link(u"linked", LinkTarget::Entry, 2));
    // The four margins of the first paper differ, so two written in each other's place would show.
    // The second is wider than high and has two columns; its text "1" is no RTF and is read as
    // plain text.
    const RtfPaper upright{20400, 26400, 1200, 2400, 1800, 0}, wide{26400, 20400, 1200, 1200, 1200, 1200, 2};
    ExpectAsKept("written_rtf", Rtf_Text(doc, upright) + Rtf_Text(Rtf_Read("1"), wide));
}

// As a word processor saves a letter.
TEST(Rtf, LettersOfWordProcessorsKeepTheirLooks) {
    // Ordinary formatting is mixed with awkward input: tab stops out of order and one given twice,
    // font sizes of 1 and 9000, a font number that is not in the table, and bookmarks and links of
    // other programs beside our own. RTF ignores the line ends in the string.
    ExpectAsKept("read_rtf", InWords(Rtf_Read(R"({\rtf1\ansi\ansicpg1252\deff1\deflang1031
{\fonttbl{\f0\froman\fprq2\fcharset0 Times New Roman{\*\falt Tms Rmn};}{\f1\fswiss\fprq2\fcharset0 Arial;}
{\f2\fmodern\fprq1 Courier \u8212-New;}{\f3\fnil\fcharset2 Wingdings;}{\f4\fcharset204 Cyr;}}
{\colortbl;\red255\green0\blue0;\red0\green128\blue255;}{\stylesheet{\s0 Normal;}}{\info{\author Nobody}}
{\header top}\pard\qc\sb240\sa120\keepn{\f0\fs36\b\ul Our \b0 family\ulnone , \i 1850\endash 1910\i0}\par
\pard\qj\li720\ri360\fi-360\sl360\slmult1\tqr\tldot\tx5000\tx900\tqc\tx3000\tqdec\tx4000\tx900 \plain\fs20
\cf1 red\cf2 blue\cf0 {\strike gone}{\striked1 too}{\scaps small}m{\super 2}{\up6 up}H{\sub 2}{\dn4 down\dn0 level}
{\super a\nosupersub b}{\uldb two lines}{\fs1 tiny}{\fs9000 huge}{\fs usual}\par
{\pntext\f3\'a7\tab}point\par{\pntext\f3\'fc\tab}{\f4\'c8\'e2\'e0\'ed}{\f2  typed}{\v hidden\v0  shown}\par
\pard\sl-240\slmult0\pagebb{\f9 no such font}\page behind\page\page{\ldblquote\lquote x\rquote\rdblquote\bullet\emspace\enspace\_}
\pard\sl12\slmult1\li99999\fi99999\par\trowd\cell second\nestcell\row{\*\bkmkstart entry12}{\*\bkmkstart theirs}
{\field{\*\fldinst HYPERLINK \\l "endnote3"}{\fldrslt note}}{\field{\*\fldinst HYPERLINK "http://x"}{\fldrslt web}}
{\*\vkwobject 4}{\*\vkwobject x}{\field{\*\fldinst {HYPERLINK \\l }{"mark5"}}{\fldrslt {\b in }{pieces}}}\sect last})")));
}

TEST(Rtf, EachFontHasTheLettersOfItsCharacterSet) {
    // No code page is named in the text, so the character set of the font alone decides what the
    // bytes mean. Some letters take two bytes, and the second may look like ASCII: for 136, 5f
    // belongs to the letter and is no underscore.
    const struct {
        int char_set;
        const char *bytes, *text;
    } cases[] = {{0, "\\'e9", "é"},         {77, "\\'8e", "é"},        {128, "\\'93\\'fa", "日"},
                 {129, "\\'b1\\'e8", "김"}, {134, "\\'b1\\'b1", "北"}, {136, "\\'a5\\'5f", "北"},
                 {161, "\\'e1", "α"},       {162, "\\'fd", "ı"},       {163, "\\'f5", "ơ"},
                 {177, "\\'e0", "א"},       {178, "\\'c8", "ب"},       {186, "\\'e0", "ą"},
                 {204, "\\'c6", "Ж"},       {222, "\\'a1", "ก"},       {238, "\\'b3", "ł"},
                 {254, "\\'82", "é"},       {255, "\\'82", "é"}};
    for (const auto& each : cases)
        EXPECT_EQ(
            ToUtf8(PlainText_Of(Rtf_Read("{\\rtf1{\\fonttbl\\f0\\fcharset" + std::to_string(each.char_set) +
                                         " A;}\\f0" + each.bytes + "}"))),
            each.text)
            << each.char_set;
}

// Texts from anywhere, between what the program formats itself.
TEST(RichBuilder, KeepsFontsMarksAndLineEnds) {
    RichTextDoc doc;
    RichBuilder out(doc);
    // Text may come before any BeginParagraph.
    out.Add(u"first");
    out.BeginParagraph({.space_before = 100, .space_after = 70, .page_break_before = true},
                       Rich_CharFormat({.height = -400,
                                        .weight = 700,
                                        .italic = 1,
                                        .underline = 1,
                                        .strike_out = 1,
                                        .pitch_and_family = 0x12,
                                        .face = u"Georgia"},
                                       0x0000FF));
    // The line end is split: \r closes this text and \n opens the next one, with a new paragraph
    // begun in between.
    out.Add(u"a\r\nb\r");
    out.BeginParagraph({}, Rich_CharFormat({}, 0xFFFFFFFF));
    out.Add(u"\nc");
    RichPiece piece(u"Ann ");
    piece.Mark(MarkKind::Person, 5);
    piece.Add(u"Lee", RichSmallCaps);
    RichPiece all(u"by ", RichItalic);
    // The piece has a mark and small capitals of its own; it is added once with bold on top and
    // once without.
    all.AddPiece(piece, RichBold);
    all.AddPiece(piece);
    out.Add(all);
    ExpectAsKept("rich_text", InWords(doc));
}

TEST(Rtf, ALongTextIsThereOnce) {
    std::u16string text;
    // The numbers all differ, so a stretch that is lost, doubled or moved cannot go unnoticed in
    // the 108,890 characters.
    for (int i = 0; i < 20000; ++i) text += ToUtf16(std::to_string(i)) + u' ';
    RichTextDoc doc;
    RichBuilder(doc).Add(text);
    EXPECT_EQ(PlainText_Of(Rtf_Read(Rtf_Text(doc))), text);
}

TEST(Rtf, StoredByOlderProgramsHasLettersAsTheyAre) {
    // The length is given because the view would otherwise end at the zero character. The 25
    // characters take in the zero and "rest", which must not appear in the text. The letters stand
    // there as UTF-16, without escapes.
    constexpr std::u16string_view stored(u"{\\rtf1 \\b Łukasz, é}\0rest", 25);
    EXPECT_EQ(PlainText_Of(Rtf_ReadStored(stored)), u"Łukasz, é");
}

TEST(Rtf, EachWordKeepsItsOwnFont) {
    RichTextDoc doc;
    RichBuilder out(doc);
    out.BeginParagraph({}, {.face = u"Georgia"});
    // Neighbours differ, so four runs must come back. Courier New returns after another font,
    // which shows that a word finds its font again and not just the latest one.
    const std::u16string faces[] = {u"Georgia", u"Courier New", u"Arial", u"Courier New"};
    for (const std::u16string& face : faces) {
        out.SetFont({.face = face});
        out.Add(u"word ");
    }
    const std::string rtf = Rtf_Text(doc);
    EXPECT_NE(rtf.find(" Courier New;}"), rtf.npos) << rtf;
    const RichTextDoc read = Rtf_Read(rtf);
    std::vector<std::u16string> found;
    for (const RichRun& run : read.paragraphs.at(0).runs) found.push_back(read.char_formats[run.format].face);
    EXPECT_EQ(found, std::vector(std::begin(faces), std::end(faces)));
}

TEST(Rtf, TextOfOtherPrograms) {
    const std::pair<std::string, std::string> cases[] = {
        {R"({\rtf1 caf\'e9 \emdash\~x\par b})", "café —\u00A0x\nb"},
        {R"({\rtf1\ansicpg1250 \'a3})", "Ł"},
        {R"({\rtf1{\fonttbl\f0 A;\f1\fcharset134{\*\panose 02}B;}\f1\'b1\'b1})", "北"},
        {R"({\rtf1\uc2\u321\'3f\'3fa{\uc0\u321 b}})", "ŁaŁb"},
        {R"({\rtf1 a{\pict\bin2 }}}b{\*\new c}{\info{\title d}}{\v e}\unknown9 f})", "abf"},
        {R"({\rtf1{\fonttbl\f0 A;\f3\fcharset2 Symbol;}{\f3\'b7\tab\u-3929 ?}\'b7v})", "•\t▪·v"},
        {R"({\rtf1{\fonttbl\f0\fcharset2 Old English;}{\f0 Eva M\'fcller\par n\tab}n})", "Eva Müller\n■\tn"},
        {R"({\rtf1\trowd a\cell b\row c})", "a\tb\nc"},
        {R"({\rtf1 born{\super\chftn{\*\footnote\pard\plain{\super\chftn} Parish book\par p. 4\par}}, died{\footnote })",
         "born [Parish book p. 4], died"},
        {R"({\rtf1 born{\footnote Parish book{\*\vkwobject 4}}})", "born [Parish book]"},
        {R"({\rtf1{\field{\*\fldinst INCLUDETEXT "/etc/passwd"}{\fldrslt shown}}})", "shown"},
        {R"({\rtf1 in {\deleted\revauthdel1 1850{\pict 00}\par}{\revised 1851}\deleted x\plain .})",
         "in 1851."},
        {R"({\rtf1 left\column right\par\column last})", "left\nright\nlast"},
        {R"({\rtf1 a}behind)", "a"},
        {R"({\rtf1 Jose\u769?{\b\u776? n\u771?}o})", "José\u0308 ño"},
        {R"({\rtf1{\b\fs99999999999999 cut\)", "cut"},
        {"{\\rtf1" + std::string(100000, '{') + "deep" + std::string(100000, '}') + " out}", "deep out"},
        {"{\\rtf1" + std::string(300, '{') + "a" + std::string(290, '}') + "b}}}}}}}}}}}}", "ab"},
        {R"({\rtf1\uc3\u321 {a}b\u321 ???c})", "ŁabŁc"},
        {"no \\b RTF\r\nat all", "no \\b RTF\nat all"},
    };
    for (const auto& [rtf, text] : cases) {
        const RichTextDoc doc = Rtf_Read(rtf);
        // Some inputs are over 200,000 characters long, so a failure shows just the first 80.
        EXPECT_EQ(ToUtf8(PlainText_Of(doc)), text) << rtf.substr(0, 80);
        EXPECT_EQ(ToUtf8(PlainText_Of(Rtf_Read(Rtf_Text(doc)))), text) << "written and read again";
    }
}

TEST(PlainText, EndnoteMarksStandInBrackets) {
    std::string text;
    // The text may arrive in several parts, so they are joined. The line separator comes out as a
    // line end, and marks such as the person's leave no trace.
    PlainText_Write(Everything(), [&](std::string_view bytes) { text += bytes; });
    EXPECT_EQ(text, "{\\b x} <b> & Łukasz 北京 שלום 😀\t1\n2\n\n\n[12]\n");
}

TEST(RichFormat, LeavesNoDoubleBlankOrFullStop) {
    const RichPiece mark(u"1", RichRaised);
    // The digit picks the argument, so %s3 may stand before %s2. The first is empty, and the blank
    // before it goes too, which brings the mark right up to "born".
    EXPECT_EQ(Rich_Format(u"born %s1%s3 in %s2.", {u"", u"Rome", mark}).text(), u"born1 in Rome.");
    // "D.C." brings its own full stop, so the one after the mark is dropped, although the mark
    // stands between them.
    EXPECT_EQ(Rich_Format(u"in %s1%s2. He", {u"D.C.", mark}).text(), u"in D.C.1 He");
    // Text that was filled in is not searched for places again, so the argument "%s2" stays as it
    // is.
    EXPECT_EQ(Rich_Format(u"%s2 %s1", {u"%s2", u"100%"}).text(), u"100% %s2");
}

}  // namespace
