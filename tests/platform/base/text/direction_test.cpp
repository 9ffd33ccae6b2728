/*
 * Checks the order in which text that mixes left-to-right and right-to-left letters appears on a
 * line. The tests build paragraphs, Seen turns the runs computed for them into what a reader meets
 * from left to right, and that is compared with plain text or with another call of Seen. Direction
 * marks are dropped at the end, so only the visible order counts.
 */
#include "platform/base/text/direction.h"

#include <gtest/gtest.h>

#include "platform/base/resources/texts.h"

namespace {

// What stands there from left to right.
std::string Seen(std::u16string_view paragraph, std::size_t begin = 0, std::size_t length = -1) {
    // The default -1 becomes the largest std::size_t, which the minimum cuts down to what is left
    // after begin.
    const std::size_t end = begin + std::min(length, paragraph.size() - begin);
    std::u16string seen;
    // The base direction comes from the whole paragraph even when only a part is wanted.
    for (const DirectionRun& run : Text_DirectionRuns(paragraph, begin, end, Text_RunsFromRight(paragraph))) {
        std::u16string part(paragraph.substr(run.begin, run.end - run.begin));
        if (run.from_right) part.assign(part.rbegin(), part.rend());
        seen += part;
    }
    std::erase_if(seen, Text_IsDirectionMark);
    return ToUtf8(seen);
}

}  // namespace

TEST(Direction, ANameIsAPieceOfItsSentence) {
    const std::u16string name = u"אב גד", piece = Text_AsPiece(name);
    EXPECT_EQ(Text_AsPiece(u"Zoë Лев 7"), u"Zoë Лев 7");
    EXPECT_EQ(Text_WithoutPieces(piece), name);
    EXPECT_EQ(Seen(name + u" 1990 -"), "- 1990 דג בא") << "the user's own text";
    // As a piece the name no longer turns the sentence around, so the number and the dash stay to
    // its right.
    EXPECT_EQ(Seen(piece + u" 1990 -"), "דג בא 1990 -");
    EXPECT_EQ(Seen(Text_Sentence(u"%s is %d.", {name, 90})), "דג בא is 90.");
    EXPECT_EQ(Seen(u"12 " + piece + u", " + piece + u" & Ann"), "12 דג בא, דג בא & Ann");
    EXPECT_EQ(Seen(Text_AsPiece(u"אב גד and הו") + u" 1904"), "דג בא and וה 1904") << "a couple";
    EXPECT_EQ(Seen(Text_AsPiece(u"אב גד and Emma B.") + u" 1904"), "דג בא and Emma B. 1904");
    EXPECT_EQ(Seen(Text_AsPiece(u"אב Ross and Sons גד")), "דג Ross and Sons בא");
}

TEST(Direction, ALineDrawnByItselfRunsAsInItsParagraph) {
    for (const std::u16string& paragraph :
         {u"In 1904 she and שרה לוי, of house 5, met محمد (1880) again. In 1905 she" + std::u16string(),
          u"בשנת 1904 היא ו-Sarah Levy, 5 High St., פגשו את John (1880) שוב. שוב 1905" + std::u16string(),
          Text_AsPiece(u"שרה לוי") + u", " + Text_AsPiece(u"محمد 5") + u" & Ann, 1904 - 1905"}) {
        const std::u16string text = u"Another\r\n" + paragraph + u"\r\nשלום";
        // "Another" and its line break take 9 characters, hence begin + 9. The view points into
        // text itself and is no copy.
        for (const std::size_t length : {3, 11, 20})
            for (std::size_t begin = 0; begin + length <= paragraph.size(); ++begin)
                EXPECT_EQ(Seen(Text_LineOf(text, std::u16string_view(text).substr(begin + 9, length))),
                          Seen(paragraph, begin, length));
    }
}
