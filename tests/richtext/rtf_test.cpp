#include <gtest/gtest.h>

#include "platform/base/resources/texts.h"
#include "richtext/builder.h"
#include "richtext/rtf/rtf_reader.h"
#include "richtext/rtf/rtf_writer.h"
#include "richtext/text_writer.h"

namespace {

RichTextDoc Everything() {
    RichTextDoc doc;
    RichBuilder out(doc);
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
    name.Mark(MarkKind::Person, 40000);
    name.Mark(MarkKind::Surname);
    name.Add(u"{\\b x} <b> & Łukasz 北京 שלום 😀\t1\u20282");
    name.Mark(MarkKind::SurnameEnd);
    out.Add(name);
    out.BeginParagraph({}, {.half_points = 40});
    out.BeginParagraph({.space_before = 100}, {});
    out.Add(Rich_Link(Rich_Number(12, RichRaised), LinkTarget::Endnote, 12));
    out.AddObject({3});
    out.AddObject({3});
    return doc;
}

TEST(Rtf, EverythingComesBackAndIsAscii) {
    const RichTextDoc doc = Everything();
    const std::string rtf = Rtf_Text(doc, RtfPaper{20400, 26400, 1200, 1200, 1200, 1200});
    EXPECT_TRUE(std::ranges::all_of(rtf, [](unsigned char c) { return c < 0x7F; }));
    EXPECT_NE(rtf.find("\\vkwindhi1\\vkwindlo7232"), rtf.npos);
    EXPECT_NE(rtf.find("\\u-10179?\\u-8704?\\tab 1\\line 2"), rtf.npos);
    const RichTextDoc read = Rtf_Read(rtf);
    ASSERT_EQ(read.paragraphs.size(), doc.paragraphs.size());
    for (std::size_t i = 0; i < doc.paragraphs.size(); ++i) {
        const RichParagraph &a = doc.paragraphs[i], &b = read.paragraphs[i];
        EXPECT_EQ(ToUtf8(a.text), ToUtf8(b.text));
        EXPECT_EQ(a.marks, b.marks);
        EXPECT_EQ(doc.para_formats[a.format], read.para_formats[b.format]);
        ASSERT_EQ(a.runs.size(), b.runs.size());
        for (std::size_t run = 0; run < a.runs.size(); ++run)
            EXPECT_EQ(doc.char_formats[a.runs[run].format], read.char_formats[b.runs[run].format]);
    }
}

TEST(Rtf, EachWordKeepsItsOwnFont) {
    RichTextDoc doc;
    RichBuilder out(doc);
    out.BeginParagraph({}, {.face = u"Georgia"});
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
        {R"({\rtf1{\field{\*\fldinst INCLUDETEXT "/etc/passwd"}{\fldrslt shown}}})", "shown"},
        {R"({\rtf1 a}behind)", "a"},
        {R"({\rtf1 Jose\u769?{\b\u776? n\u771?}o})", "José\u0308 ño"},
        {R"({\rtf1{\b\fs99999999999999 cut\)", "cut"},
        {"{\\rtf1" + std::string(100000, '{') + "deep" + std::string(100000, '}') + " out}", "deep out"},
        {"no \\b RTF\r\nat all", "no \\b RTF\nat all"},
    };
    for (const auto& [rtf, text] : cases)
        EXPECT_EQ(ToUtf8(PlainText_Of(Rtf_Read(rtf))), text) << rtf.substr(0, 80);
}

TEST(PlainText, EndnoteMarksStandInBrackets) {
    std::string text;
    PlainText_Write(Everything(), [&](std::string_view bytes) { text += bytes; });
    EXPECT_EQ(text, "{\\b x} <b> & Łukasz 北京 שלום 😀\t1\n2\n\n\n[12]\n");
}

TEST(RichFormat, LeavesNoDoubleBlankOrFullStop) {
    const RichPiece mark(u"1", RichRaised);
    EXPECT_EQ(Rich_Format(u"born %s1%s3 in %s2.", {u"", u"Rome", mark}).text(), u"born1 in Rome.");
    EXPECT_EQ(Rich_Format(u"in %s1%s2. He", {u"D.C.", mark}).text(), u"in D.C.1 He");
    EXPECT_EQ(Rich_Format(u"%s2 %s1", {u"%s2", u"100%"}).text(), u"100% %s2");
}

}  // namespace
