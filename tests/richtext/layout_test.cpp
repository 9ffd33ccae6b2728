/*
 * Checks how rich text is broken into lines, columns and pages, where the pieces of a line stand,
 * and how the layout follows edits. A test fills a document through a builder, lays it out with a
 * measurer whose letters are equally wide, and reads back the lines of a page or the places within
 * a line. Expected positions can thus be found by counting letters, without real fonts. After a
 * change to the document the layout has to be made again before it is read, in full or for the
 * changed paragraphs. A few tests look at raised text and small capitals without any layout.
 */
#include <gtest/gtest.h>

#include <random>

#include "even_measurer.h"
#include "platform/base/resources/texts.h"
#include "richtext/builder.h"
#include "richtext/editing.h"
#include "richtext/layout/caret.h"
#include "richtext/layout/fragments.h"
#include "richtext/rtf/rtf_writer.h"
#include "richtext/text_writer.h"
#include "support/kept_text.h"

namespace {

// These hold for the default font as EvenMeasurer sees it: font number 400 gives letters of 400 /
// 2 = 200 and lines of 300 + 100 = 400. With another default size the counted positions below
// would no longer fit.
constexpr int kLetter = 200, kLine = 400;
using Texts = std::vector<std::string>;

class Layout : public testing::Test {
  protected:
    // The paragraph starts in the default character format, whatever SetFont chose before. Line
    // ends in the text begin further paragraphs, so one call can add several.
    void Add(const RichPiece& text, const ParaFormat& format = {}) {
        out.BeginParagraph(format, {});
        out.Add(text);
    }
    // The width is that of the page, shared by its columns: with 3 letters and two columns, "1 2"
    // no longer fits on a line.
    void LayOut(int letters, int lines, int columns = 1) {
        layout.LayOut({letters * kLetter, lines * kLine, columns});
    }
    // Offsets count UTF-16 units, so the text is cut first and converted afterwards; in UTF-8 the
    // same offsets would fall elsewhere.
    std::string TextOf(std::size_t paragraph, std::size_t begin, std::size_t end) {
        return ToUtf8(doc.paragraphs[paragraph].text.substr(begin, end - begin));
    }
    Texts Lines(std::size_t page) {
        Texts texts;
        for (const PageLine& line : layout.LinesOf(page))
            texts.push_back(TextOf(line.paragraph, line.begin, line.end));
        return texts;
    }
    // "text@x", x in letters.
    Texts Places(std::size_t number) {
        // The number counts lines through the whole first page, not within a paragraph. A number
        // past the last line throws instead of reading beyond the list.
        const PageLine line = layout.LinesOf(0).at(number);
        Texts places;
        // A lone blank or tab is left out, but a blank joined to other text stays, as in " cd".
        // The division drops the rest, so a shift of less than a letter can go unnoticed.
        for (const Fragment& f : Rich_PlaceLine(layout.metrics(), doc.paragraphs[line.paragraph], line))
            if (const std::string text = TextOf(line.paragraph, f.begin, f.end); text != " " && text != "\t")
                places.push_back(text + "@" + std::to_string(f.x / kLetter));
        return places;
    }

    // Members are constructed in the order they are declared, so the document and the measurer
    // must stand before the builder and the layout that are given them.
    RichTextDoc doc;
    RichBuilder out{doc};
    EvenMeasurer measurer;
    RichLayout layout{doc, measurer};
};

TEST_F(Layout, LinesEndAtBlanksHyphensAndBreaks) {
    // With 8 letters to a line, "exactly8" fills one, and the blanks after it do not open the
    // next. A word of 11 letters starts on its own line and is cut after 8. The measurer counts
    // the accent U+0302 as a ninth letter, so its x moves down with it. Chinese may break between
    // any two of these characters. U+2028 at the end leaves an empty line, and the control
    // character \x01 disappears.
    const std::pair<const char16_t*, Texts> cases[] = {
        {u"one two three", {"one two", "three"}},
        {u"exactly8   next", {"exactly8", "next"}},
        {u"Anne-Marie", {"Anne-", "Marie"}},
        {u"a abcdefghijk", {"a", "abcdefgh", "ijk"}},
        {u"abcdefgx\u0302y", {"abcdefg", "x\u0302y"}},
        {u"北京北京北京北京北京", {"北京北京北京北京", "北京"}},
        {u"a\u2028b\u2028", {"a", "b", ""}},
        {u"a\r\nb\n\nc\rd\x01", {"a", "b", "", "c", "d"}},
    };
    for (const auto& [text, lines] : cases) {
        // Leaves just the current case on the page. Add begins a paragraph of its own, so it can
        // start from an empty list.
        doc.paragraphs.clear();
        Add(text);
        LayOut(8, 20);
        EXPECT_EQ(Lines(0), lines);
    }
}

TEST_F(Layout, AWordMaySpanRuns) {
    // The word "defgh" is 9 letters in with its bold part, one too many. A break where the bold
    // begins would give "abc de", but the line must go back to the blank.
    Add(Rich_Format(u"abc de%s1", {RichPiece(u"fgh", RichBold)}));
    LayOut(8, 20);
    EXPECT_EQ(Lines(0), (Texts{"abc", "defgh"}));
}

TEST_F(Layout, EachRunIsAsWideAndHighAsItsFont) {
    // At 24 points "cd" is as wide as four normal letters, so "EF" starts at 2 + 4 = 6. Capitals
    // in small caps keep their full size. The first line is as high as its largest font, which
    // puts the next one at 800.
    Add(u"ab");
    out.SetFont({.half_points = 48});
    out.Add(u"cd");
    out.SetFont({.half_points = 24, .small_caps = true});
    out.Add(u"EF\ng");
    LayOut(20, 9);
    EXPECT_EQ(Places(0), (Texts{"ab@0", "cd@2", "EF@6"}));
    EXPECT_EQ(layout.LinesOf(0).at(1).top, 2 * kLine);
}

TEST_F(Layout, TabsIndentsAndAlignment) {
    // The first line starts at 10 - 10 = 0. "iv." ends at the right tab 8 and so begins at 5. No
    // tab stop is left after that, and the next tab goes to the left indent at 10.
    Add(u"2.\tiv.\tAnn Lee of Kent", {.left_indent = 10 * kLetter,
                                      .first_indent = -10 * kLetter,
                                      .tabs = {{8 * kLetter, TabAlign::Right}}});
    Add(u"Index\tpage 12", {.tabs = {{20 * kLetter, TabAlign::Right, true}}});
    Add(u"four", {.align = ParaAlign::Center});
    // Three words take 6 of the 20 letters; the other 14 are shared by two gaps of 7, so "bb"
    // stands at 2 + 7 = 9 and "cc" at 18.
    Add(u"aa bb cc dddddddddddddddd", {.align = ParaAlign::Justified});
    Add(u"ab שלום עולם cd");
    Add(u"abcdefghijkl אבגדה (דה) אב");
    LayOut(20, 20);
    EXPECT_EQ(Places(0), (Texts{"2.@0", "iv.@5", "Ann Lee of@10"}));
    EXPECT_EQ(Places(1), (Texts{"Kent@10"}));
    EXPECT_EQ(Places(2), (Texts{"Index@0", "page 12@13"}));
    EXPECT_EQ(Places(3), (Texts{"four@8"}));
    EXPECT_EQ(Places(4), (Texts{"aa@0", "bb@9", "cc@18"}));
    // The text begins in Latin letters and runs from the left, but the two Hebrew words form one
    // stretch read from the right, so the second of them stands further left.
    EXPECT_EQ(Places(6), (Texts{"ab @0", "עולם@3", "שלום@8", " cd@12"}));
    EXPECT_EQ(Places(8), (Texts{"אב@0", "(דה)@3"}));
}

TEST_F(Layout, ATextRunsFromTheSideWhereItBegins) {
    const auto name = [](std::u16string_view text) {
        RichPiece piece;
        piece.Mark(MarkKind::Name);
        piece.Add(text);
        piece.Mark(MarkKind::NameEnd);
        return piece;
    };
    // In a text that begins in Hebrew the indents count from the right: 21 - 2 - 1 = 18 is where
    // the first word ends, so it begins at 15. The full stop comes last in reading and lands at
    // the far left.
    Add(u"אבג\tדה 12 ab.", {.left_indent = 2 * kLetter, .first_indent = kLetter});
    Add(u"אבג", {.align = ParaAlign::Right});
    Add(u"אבג", {.align = ParaAlign::Center});
    // The only letters here are inside the marked names. The line still runs from the left, and
    // the two names keep their order instead of joining into one stretch read from the right.
    Add(Rich_Format(u"%s1, %s2 12", {name(u"אב"), name(u"גד")}));
    LayOut(21, 20);
    EXPECT_EQ(Places(0), (Texts{".@0", "ab@1", "12@4", "דה@7", "אבג@15"}));
    EXPECT_EQ(Places(1), Texts{"אבג@18"});
    EXPECT_EQ(Places(2), Texts{"אבג@9"});
    EXPECT_EQ(Places(3), (Texts{"אב@0", ", @2", "גד@4", " 12@6"}));
}

TEST_F(Layout, HeadingsKeepWithTheirTextAndBreaksBeginAPage) {
    Add(u"a\nb");
    // One line is left in the first column, enough for the heading but not for "c" as well, so
    // both move to the top of the second.
    Add(u"Heading", {.keep_with_next = true});
    Add(u"c");
    Add(u"d", {.page_break_before = true});
    LayOut(30, 3, 3);
    ASSERT_EQ(layout.page_count(), 2);
    const std::vector<PageLine> lines = layout.LinesOf(0);
    ASSERT_EQ(lines.size(), 4);
    EXPECT_EQ(lines[2].top, 0);
    EXPECT_GT(lines[2].column_left, 0);
    EXPECT_EQ(Lines(1), Texts{"d"});
    // The line end in "a\nb" makes two paragraphs, so "d" is number 4. It opens a new page
    // although the third column is still free.
    EXPECT_EQ(layout.PageOf({4, 0}), 1);
}

TEST_F(Layout, AParagraphThatBeginsAPageGoesOnInTheNextColumn) {
    Add(u"a");
    // The break belongs to the first line of the paragraph. After four lines the other two go to
    // the second column of the same page; applying the break again there would make a third page.
    Add(u"1 2 3 4 5 6", {.page_break_before = true});
    LayOut(3, 4, 2);
    EXPECT_EQ(layout.page_count(), 2);
    EXPECT_EQ(Lines(1), (Texts{"1", "2", "3", "4", "5", "6"}));
}

// A page number, then each line as "left,top height", and the texts in it as "text@x+width".
TEST_F(Layout, EverythingHasItsPlaceOnThePages) {
    Add(u"A family of millers", {.align = ParaAlign::Center, .space_before = 100, .space_after = 300});
    Add(u"1.\tAnna Berg was born at the mill and lived there for all her life.\u2028She had:",
        {.align = ParaAlign::Justified, .left_indent = 800, .right_indent = 400, .first_indent = -800});
    Add(u"2.\tx\t1850\t1\t-",
        {.left_indent = 800, .tabs = {{1400}, {3000, TabAlign::Center, true}, {4000, TabAlign::Right}}});
    // "%s1s" is a place to fill followed by a plain s, so "Sons" changes its format within the
    // word.
    Add(Rich_Format(u"her %s1s%s2 and אבג (דה) 12",
                    {RichPiece(u"Son", RichSmallCaps), RichPiece(u"12", RichRaised)}),
        {.align = ParaAlign::Right, .line_spacing = 150});
    out.AddObject({1, 700, 900});
    Add(u"", {.space_before = 200});
    Add(u"Heading", {.space_after = 50, .keep_with_next = true});
    // Still the heading's paragraph. The next Add goes back to the default format, so the large
    // font ends with it.
    out.SetFont({.half_points = 36});
    out.Add(u" in large letters");
    for (int i = 0; i < 3; ++i) Add(u"Their house still stands near the river.", {.space_before = 100});
    layout.LayOut({10400, 3600, 2, 700});
    std::string all;
    for (std::size_t page = 0; page < layout.page_count(); ++page) {
        all += "page " + std::to_string(page + 1) + "\n";
        for (const PageLine& line : layout.LinesOf(page)) {
            all += "  " + std::to_string(line.column_left) + "," + std::to_string(line.top) + " " +
                   std::to_string(line.height) + " ";
            // Signs after a text tell more about it: ^ for small capitals, ... for a tab filled
            // with dots, < for text read from the right.
            for (const Fragment& f : Rich_PlaceLine(layout.metrics(), doc.paragraphs[line.paragraph], line))
                all += " " + TextOf(line.paragraph, f.begin, f.end) + (f.small_capitals ? "^" : "") +
                       (f.dots ? "..." : "") + (f.right_to_left ? "<" : "") + "@" + std::to_string(f.x) +
                       "+" + std::to_string(f.width);
            all += "\n";
        }
    }
    ExpectAsKept("rich_pages", all);
}

TEST_F(Layout, NoLineOfAParagraphStandsAlone) {
    Add(u"a\nb");
    // Four lines at this width. With room for one of them none stays on the first page; with room
    // for three only two stay, because "four" would be alone on the next.
    Add(u"one two three four");
    const std::pair<int, Texts> first_pages[] = {
        {3, {"a", "b"}}, {4, {"a", "b", "one", "two"}}, {5, {"a", "b", "one", "two"}}};
    for (const auto& [lines, texts] : first_pages) {
        LayOut(5, lines);
        EXPECT_EQ(Lines(0), texts) << lines;
    }
    doc.paragraphs.pop_back();
    // Three lines cannot be divided without leaving one alone, so they move together. On pages of
    // one line the rule has to give way: 2 + 3 lines make 5 pages.
    Add(u"one two three");
    LayOut(5, 4);
    EXPECT_EQ(Lines(0), (Texts{"a", "b"}));
    LayOut(5, 1);
    EXPECT_EQ(layout.page_count(), 5);
}

TEST_F(Layout, WhatIsLargerThanThePageStillEnds) {
    // Nothing fits on a page of no size, and the wish to stay with the next paragraph cannot be
    // met. A line still takes at least one letter, so "a", "b" and the object get a page each.
    Add(u"ab", {.left_indent = 99999, .keep_with_next = true});
    out.AddObject({0, 99999, 99999});
    LayOut(0, 0);
    EXPECT_EQ(layout.page_count(), 3);
}

TEST_F(Layout, AHugeParagraphIsMeasuredAboutOnceAndAPageCostsAPage) {
    std::u16string text;
    for (int i = 0; i < 40000; ++i) text += u"word ";
    Add(text);
    LayOut(80, 50);
    // The text has 200,000 characters, so fewer than 300,000 may be measured. Measuring the rest
    // of the paragraph again for each line would go far beyond that.
    EXPECT_LT(measurer.measured, text.size() * 3 / 2);
    // Counts from zero again, to show that reading the last page measures about one page, under
    // 6,000 characters, and not the pages before it.
    measurer.measured = 0;
    layout.LinesOf(layout.page_count() - 1);
    EXPECT_LT(measurer.measured, 80 * 50 * 3 / 2);
}

TEST_F(Layout, EveryPositionComesBackFromItsPoint) {
    Add(Rich_Format(u"a\tb %s1 and more words\n\nend", {RichPiece(u"Small Caps", RichSmallCaps)}),
        {.align = ParaAlign::Right});
    out.AddObject({3, 500, 700});
    LayOut(25, 3, 2);
    for (std::size_t paragraph = 0; paragraph < doc.paragraphs.size(); ++paragraph) {
        // Goes one past the last character, since the caret can stand at the end, and an empty
        // paragraph has no other place.
        for (std::size_t offset = 0; offset <= doc.paragraphs[paragraph].text.size(); ++offset) {
            const CaretPlace place = Rich_CaretAt(layout, {paragraph, offset});
            // One unit below the top lies inside the line, and not on the edge it shares with the
            // line above.
            EXPECT_EQ(Rich_PositionAt(layout, place.page, place.x, place.top + 1),
                      (RichPosition{paragraph, offset}))
                << paragraph << ":" << offset;
        }
    }
}

TEST(RaisedText, IsSmallerAndStandsAboveTheLine) {
    const CharFormat normal{.half_points = 24}, raised{.half_points = 24, .script = RichScript::Raised},
        lowered{.half_points = 24, .script = RichScript::Lowered};
    EXPECT_EQ(Rich_Rise(normal), 0);
    EXPECT_GT(Rich_Rise(raised), normal.size() / 4);
    EXPECT_LT(Rich_Rise(lowered), 0);
    // Font heights are negative, so the sign is turned before sizes are compared.
    for (const CharFormat& small : {raised, lowered})
        EXPECT_LT(-Rich_Font(small).height, -Rich_Font(normal).height * 3 / 4);
}

TEST(SmallCapitals, FollowTheRulesOfTheirScript) {
    // The capitals can be longer than the letters, as with ß, so offsets in one text do not fit
    // the other.
    const struct {
        const char16_t *letters, *capitals;
    } cases[] = {{u"ιώργος", u"ΙΩΡΓΟΣ"},  // no accents over capitals
                 {u"αΐδου", u"ΑΪΔΟΥ"},    // but two dots, which change the sound
                 {u"eiß", u"EISS"},
                 {u"osé Peña", u"OSÉ PEÑA"}};
    for (const auto& c : cases) EXPECT_EQ(Rich_SmallCapitals(c.letters), c.capitals);
}

TEST(SmallCapitals, AreALittleSmallerThanTheLettersThatWereCapitals) {
    const CharFormat format{.half_points = 24, .small_caps = true};
    EXPECT_FALSE(Rich_IsSmallCapital(format, u'S'));
    EXPECT_TRUE(Rich_IsSmallCapital(format, u'm'));
    // Sizes in half points. The step is no fixed share: 24 goes down to 20, but 17 only to 16. The
    // heights may differ by 1 through rounding.
    for (const auto& [normal, small] : {std::pair(24, 20), {17, 16}, {10, 8}}) {
        const CharFormat of_size{.half_points = normal, .small_caps = true};
        EXPECT_NEAR(Rich_Font(of_size, true).height, Rich_Font({.half_points = small}).height, 1) << normal;
    }
}

TEST_F(Layout, RandomEditsLayOutAsAfreshAndCanBeTakenBack) {
    // A fixed seed gives the same edits in every run, so a failing step can be repeated.
    std::mt19937 random(15);
    for (std::uint32_t i = 0; i < 60; ++i)
        Add(Rich_Format(u"some %s1 of a paragraph",
                        {Rich_Link(RichPiece(u"words", i % 2), LinkTarget::Entry, i)}),
            {.page_break_before = i % 17 == 0, .keep_with_next = i % 3 == 0});
    LayOut(24, 4, 2);
    for (int step = 0; step < 300; ++step) {
        const std::size_t first = random() % doc.paragraphs.size();
        const auto somewhere = [&] {
            // Both ends fall in one paragraph or its neighbour, so an edit crosses at most one
            // paragraph end. The limit matters when first is the last paragraph.
            const std::size_t paragraph =
                std::min<std::size_t>(first + random() % 2, doc.paragraphs.size() - 1);
            return RichPosition{paragraph, random() % (doc.paragraphs[paragraph].text.size() + 1)};
        };
        const auto [begin, end] = std::minmax({somewhere(), somewhere()});
        // Both copies must be made before the text is replaced; the piece cut out is what the undo
        // puts back.
        const RichTextDoc before = doc, cut = Rich_Copy(doc, {begin, end});
        const char16_t* typed[] = {u"", u"x", u"new\nlines that run on\n", u"a much longer text than before"};
        const RichRange made = Rich_ReplaceText(doc, {begin, end}, typed[random() % 4]);
        // The returned range covers the new text, so its paragraphs are the ones to lay out again.
        // The pages must then agree with a layout made from nothing.
        layout.LayOutAgain(made.begin.paragraph, made.end.paragraph);

        RichLayout fresh(doc, measurer);
        fresh.LayOut(layout.shape());
        ASSERT_EQ(layout.page_count(), fresh.page_count()) << step;
        for (std::size_t i = 0; i < doc.paragraphs.size(); ++i)
            ASSERT_EQ(layout.PageOf({i, 0}), fresh.PageOf({i, 0}));

        RichTextDoc undone = doc;
        Rich_Replace(undone, made, cut);
        ASSERT_EQ(undone.paragraphs, before.paragraphs) << step;
    }
}

TEST_F(Layout, APastedPieceKeepsItsFormats) {
    RichTextDoc other;
    RichBuilder pasted(other);
    pasted.BeginParagraph({}, {.face = u"Courier New"});
    pasted.Add(u"new ");
    Add(u"one two");
    Rich_Replace(doc, {{0, 4}, {0, 4}}, other);
    std::u16string runs;
    // A run stores where it ends and begins where the one before it ended. Its format is looked up
    // in this document's own table, so a number carried over unchanged from the other document
    // would show the wrong font.
    for (std::size_t begin = 0; const RichRun& run : doc.paragraphs[0].runs) {
        runs += doc.paragraphs[0].text.substr(begin, run.end - begin) + u'|' +
                doc.char_formats[run.format].face + u'|';
        begin = run.end;
    }
    EXPECT_EQ(runs, u"one |" + CharFormat().face + u"|new |Courier New|two|" + CharFormat().face + u"|");
}

TEST_F(Layout, FormatsChangeWithinTheRangeOnly) {
    Add(u"one two\nthree");
    Rich_ChangeCharacters(doc, {{0, 4}, {1, 2}}, [](CharFormat& format) { format.bold = true; });
    // The range is empty, yet a paragraph format applies to the whole paragraph the position is
    // in.
    Rich_ChangeParagraphs(doc, {{1, 1}, {1, 1}}, [](ParaFormat& format) { format.align = ParaAlign::Right; });
    LayOut(10, 5);
    EXPECT_EQ(Places(0), (Texts{"one @0", "two@4"}));
    EXPECT_EQ(Places(1), (Texts{"th@5", "ree@7"}));
    // Typing takes the format of the character before the caret: at 2 that is the bold h, at 3 the
    // plain r.
    EXPECT_TRUE(Rich_TypingFormat(doc, {1, 2}).bold);
    EXPECT_FALSE(Rich_TypingFormat(doc, {1, 3}).bold);
}

}  // namespace
