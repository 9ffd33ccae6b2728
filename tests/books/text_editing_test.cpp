// Writing in a text: the caret, undo, pictures.

#include "books/text/text_editing.h"

#include <gtest/gtest.h>

#include <random>

#include "books/text/text_pictures.h"
#include "platform/base/resources/texts.h"
#include "richtext/builder.h"
#include "richtext/even_measurer.h"
#include "richtext/rtf/rtf_writer.h"

namespace {

// Lines of ten letters, three to a page.
struct TextEditingTest : testing::Test {
    // The caret needs a paragraph to stand in, and the layout must have the page's shape before
    // the first edit asks it for lines.
    TextEditingTest() {
        RichBuilder(text.doc).BeginParagraph({}, {});
        layout.LayOut(shape);
    }
    // Goes key by key, as a person would, so that undo has to join them into words. Characters of
    // two UTF-16 units cannot come this way, as they would be torn apart.
    void Type(std::u16string_view keys) {
        for (const char16_t key : keys) editing.Type({&key, 1});
    }
    // Works on a copy, so looking does not disturb the text, its layout or its undo steps.
    std::string Shown() const {  // with a | for the caret
        RichTextDoc doc = text.doc;
        doc.paragraphs[editing.caret().paragraph].text.insert(editing.caret().offset, u"|");
        return ToUtf8(BookText_Flat(doc));
    }
    static BookText Picture() { return {BookText_OfPicture({0, 600, 600}, {}), {{.attachment = 7}}}; }

    // Ten letters in 2000 make 200 a letter, and three lines in 1200 make 400 a line.
    const PageShape shape{2000, 1200};
    // The order of these members matters: the layout is built from the text and the measurer, and
    // the editing from the text and the layout.
    BookText text;
    EvenMeasurer measurer;
    RichLayout layout{text.doc, measurer};
    TextEditing editing{text, layout};
};

// The text wraps into "first line", "x", "third one ", "abcdefghij" and "klm", with the page break
// after the third. The end of a full line is column 9, before the j, as the place behind it
// already belongs to the next line. Going up from there, the caret stops at column 1 in "x" but is
// back at 9 in the line above.
TEST_F(TextEditingTest, TheCaretKeepsItsColumnAcrossLinesAndPages) {
    Type(u"first line\rx\rthird one abcdefghijklm");
    const std::pair<CaretMove, const char*> steps[] = {
        {CaretMove::Up, "third one abc|defghijklm"},
        {CaretMove::LineEnd, "abcdefghi|jklm"},
        {CaretMove::Up, "third one| abc"},
        {CaretMove::Up, "\nx|\n"},
        {CaretMove::Up, "first lin|e"},
        {CaretMove::WordLeft, "first |line"},
        {CaretMove::WordRight, "first line|\n"},
        {CaretMove::WordRight, "\n|x"},
    };
    for (const auto& [move, around] : steps) {
        editing.Move(move, false);
        EXPECT_NE(Shown().find(around), std::string::npos) << Shown();
    }
}

TEST_F(TextEditingTest, ALetterGoesWithItsAccentAndUndoGoesWordByWord) {
    Type(u"one two\u0301 x\u0302");  // only the first is a letter of its own
    // Passed whole, as it is a pair of surrogates.
    editing.Type(u"😀");
    // The first Erase takes the whole emoji, the second the x together with its accent.
    editing.Erase(CaretMove::Left);
    editing.Erase(CaretMove::Left);
    EXPECT_EQ(Shown(), "one twó |");
    // The two erasures come back in a single step. After that one word goes at a time, and the
    // emoji goes with the x it was typed behind.
    for (const char* expected : {"one twó x\u0302😀|", "one twó |", "one |", "|"}) {
        editing.Undo();
        EXPECT_EQ(Shown(), expected);
    }
    editing.Redo();
    EXPECT_EQ(Shown(), "one |");
}

// The a keeps its plain format, the b gets the bold one, and the c shows that it lasts across a
// new paragraph.
TEST_F(TextEditingTest, AFormatWithoutASelectionIsForWhatIsTypedNext) {
    Type(u"a");
    editing.ChangeCharacters([](CharFormat& format) { format.bold = true; });
    Type(u"b\rc");
    EXPECT_FALSE(Rich_TypingFormat(text.doc, {0, 1}).bold);
    EXPECT_TRUE(Rich_TypingFormat(text.doc, {0, 2}).bold);
    EXPECT_TRUE(Rich_TypingFormat(text.doc, {1, 1}).bold);
}

// The word goes between the two blanks. Its own paragraph is aligned to the left, yet it must
// neither split the centered one nor change its alignment.
TEST_F(TextEditingTest, APastedWordIsAlignedLikeTheParagraphAroundIt) {
    BookText left;
    RichBuilder(left.doc).BeginParagraph({}, {});
    RichBuilder(left.doc).Add(u"big");
    Type(u"a  world");
    editing.ChangeParagraphs([](ParaFormat& format) { format.align = ParaAlign::Center; });
    editing.MoveTo({0, 2}, false);
    editing.Insert(left);
    editing.MoveTo({0, 1}, false);
    editing.Insert(u" very");
    EXPECT_EQ(Shown(), "a very| big world");
    ASSERT_EQ(text.doc.paragraphs.size(), 1u);
    EXPECT_EQ(editing.para_format().align, ParaAlign::Center);
}

// Nothing is saved in this test, so the limit has to be counted from the text itself. Erasing one
// picture makes room for exactly one more.
TEST_F(TextEditingTest, UnsavedPicturesCountTowardsTheHundred) {
    for (std::size_t i = 0; i < BookMaxObjects; ++i) ASSERT_TRUE(editing.Insert(Picture()));
    EXPECT_FALSE(editing.Insert(Picture()));
    editing.Erase(CaretMove::Left);
    EXPECT_TRUE(editing.Insert(Picture()));
    EXPECT_EQ(BookText_Copy(text, Rich_WholeRange(text.doc)).pictures.size(), BookMaxObjects);
}

TEST_F(TextEditingTest, WhatIsTypedAfterAPictureWasChosenLeavesItThere) {
    editing.Insert(Picture());
    // Moving left with the selection extended chooses the picture just inserted.
    editing.Move(CaretMove::Left, true);
    Type(u"a");
    editing.Select({{}, {0, 1}});
    editing.Insert(Picture());
    // Neither the typed letter nor the second picture has replaced the first, although it was
    // selected. Only Erase, below, takes a selected picture away.
    EXPECT_EQ(BookText_FindPictures(text.doc).size(), 2u);
    editing.Select({{}, {0, 1}});
    editing.Erase(CaretMove::Right);
    EXPECT_EQ(BookText_FindPictures(text.doc).size(), 1u);
}

TEST_F(TextEditingTest, WhateverIsDoneThePagesFollowAndUndoLeadsBack) {
    // A fixed seed gives the same 1500 steps in each run, so a failure at some step can be
    // repeated.
    std::mt19937 random(7);
    for (int step = 0; step < 1500; ++step) {
        const auto move = static_cast<CaretMove>(random() % 10);
        switch (random() % 12) {
            case 0: editing.Erase(static_cast<CaretMove>(random() % 4)); break;
            case 1: editing.Insert(u"pasted\nlines here"); break;
            case 2:
                editing.Insert(random() % 2 ? Picture() : BookText_Copy(text, editing.selection()));
                break;
            case 3:
                editing.ChangeCharacters([&](CharFormat& f) { f.half_points = 20 + step % 3 * 8; });
                break;
            case 4: editing.ChangeParagraphs([&](ParaFormat& f) { f.left_indent = step % 2 * 400; }); break;
            case 5: random() % 2 ? editing.Undo() : editing.Redo(); break;
            case 6:
            case 7: editing.Move(move, random() % 4 == 0); break;
            // Four of the twelve numbers end here, so typing is the commonest step. The string has
            // six characters, and one of them is taken, which may also be a new paragraph, a tab
            // or a line separator.
            default: editing.Type(std::u16string_view(u"ab \r\t\u2028").substr(random() % 6, 1)); break;
        }
        // The layout under test is only brought up to date after each edit, while this one is made
        // from nothing. They must agree on the number of pages and on the caret's page.
        RichLayout fresh(text.doc, measurer);
        fresh.LayOut(shape);
        ASSERT_EQ(layout.page_count(), fresh.page_count()) << step;
        ASSERT_EQ(layout.PageOf(editing.caret()), fresh.PageOf(editing.caret())) << step;
    }
    // RTF is compared rather than the plain text, so that lost formats are noticed too.
    const std::string at_last = Rtf_Text(text.doc);
    // The undone steps are counted because the random run may have ended after an undo. Redoing
    // until nothing is left would then go beyond the text kept in at_last.
    int steps = 0;
    for (; editing.CanUndo(); ++steps) editing.Undo();
    EXPECT_EQ(Shown(), "|");
    while (steps--) editing.Redo();
    EXPECT_EQ(Rtf_Text(text.doc), at_last);
}

TEST(TextPictures, FitIntoThePage) {
    constexpr int inch = 2400;
    const Size page{13 * inch / 2, 9 * inch};
    // A picture of 5 by 8 inches becomes 3.75 wide and so 6 high, which keeps its proportions. The
    // small one below stays as it is.
    EXPECT_EQ(BookObj_NewWidth({5 * inch, 8 * inch}, page), inch * 15 / 4);
    EXPECT_EQ(BookObj_NewWidth({inch, inch}, page), inch);
    // Here the width is the limit: 15600 - 480 = 15120, and half of that as height fits easily.
    EXPECT_EQ(BookObj_MaxWidth({2 * inch, inch}, page), page.cx - 480);
    // Here the height is the limit: 21600 - 480 = 21120 high, so 10560 wide.
    EXPECT_EQ(BookObj_MaxWidth({inch, 2 * inch}, page), (page.cy - 480) / 2);
}

}  // namespace
