// One source in the manner of each kind of medium.

#include "model/sources/footnote.h"

#include <gtest/gtest.h>

#include "platform/base/resources/texts.h"
#include "texts/model.h"
#include "texts/shared.h"

namespace {

// Takes one citation through its states in turn: text hidden, text shown, then a footnote of its
// own. The changes build on each other, so the order of the checks matters.
TEST(Footnotes, FollowTheMedium) {
    // The asterisks belong to the title and must come through as they are. The media differ in
    // whether the title is quoted, whether the publication stands in parentheses, and what comes
    // before the page.
    const struct {
        int medium;  // text
        const char *whole, *with_text, *title_only;
    } table[] = {
        {Text::UsualMedium, "Ann Berg, Our *Town* (Oslo, 1900), 12.",
         "Ann Berg, Our *Town* (Oslo, 1900), 12, Born here?", "Our *Town*"},
        {Text::Other, "Ann Berg, Our *Town*, Oslo, 1900, 12.",
         "Ann Berg, Our *Town*, Oslo, 1900, 12, Born here?", "Our *Town*"},
        {Text::ManuscriptMedium, "Ann Berg, \"Our *Town*,\" Oslo, 1900, 12.",
         "Ann Berg, \"Our *Town*,\" Oslo, 1900, 12, Born here?", "\"Our *Town*\""},
        {Text::MagazineArticleMedium, "Ann Berg, \"Our *Town*,\" Oslo, 1900: 12.",
         "Ann Berg, \"Our *Town*,\" Oslo, 1900: 12, Born here?", "\"Our *Town*\""},
        {Text::LetterMedium, "Ann Berg, Our *Town* (Oslo, 1900), \"letter,\" 12.",
         "Ann Berg, Our *Town* (Oslo, 1900), \"letter,\" 12, Born here?", "Our *Town*"},
    };
    for (const auto& row : table) {
        const MasterSource source{.title = u"Our *Town*",
                                  .author = u"Ann Berg",
                                  .publication = u"Oslo, 1900",
                                  .medium = String_Load(static_cast<std::uint32_t>(row.medium))};
        // The text is set but not shown, so the first two forms must leave it out.
        Citation citation{.text = u"Born here?", .page = u"12"};
        EXPECT_EQ(ToUtf8(SrcFmt_BuildCitation(source, citation, FootnotePlain)), row.whole);
        EXPECT_EQ(ToUtf8(SrcFmt_BuildCitation(source, citation, FootnoteTitleOnly)), row.title_only);
        citation.shows_text = true;
        // The text ends with a question mark, so no full stop is added after it.
        EXPECT_EQ(ToUtf8(SrcFmt_BuildCitation(source, citation, FootnotePlain)), row.with_text);
        // A footnote of its own replaces everything, even with shows_text on, and is given no full
        // stop.
        citation.footnote = u"See there";
        EXPECT_EQ(ToUtf8(SrcFmt_BuildCitation(source, citation, FootnotePlain)), "See there");
    }
    // The full stop goes inside the closing quotation mark.
    EXPECT_EQ(SrcFmt_BuildCitation(MasterSource{}, {.text = u"Told by \"Aunt Ida\""}, FootnotePlain),
              u"Told by \"Aunt Ida.\"")
        << "nothing else is known, so the text shows";
    // A page is enough to be known, so the text stays hidden unless shows_text is set.
    EXPECT_EQ(SrcFmt_BuildCitation(MasterSource{}, {.text = u"Told by Ida", .page = u"12"}, FootnotePlain),
              u"12.");
}

// With the title's emphasis, as reports print it.
TEST(Footnotes, EveryMediumHasItsManner) {
    std::u16string all;
    // Relies on the names of the media being consecutive texts, in the order of the list below. A
    // medium added within that range needs a row of its own there.
    for (std::uint32_t medium = Text::FirstMedium; medium <= 4608; ++medium) {
        MasterSource source{.title = u"Town", .author = u"Berg", .publication = u"Oslo"};
        source.medium = String_Load(medium);
        // Each row has the form with a page and the one without, since the ending differs. The
        // angle brackets stand for the switching on and off of emphasis, and so show which part
        // gets it: the title for a book, the publication for a magazine article, nothing for a
        // manuscript.
        all += u'\n' + source.medium + u": " +
               SrcFmt_BuildCitation(source, {.page = u"12"}, FootnoteEmphasis, {u"<", u">"}) + u" | " +
               SrcFmt_BuildCitation(source, {}, FootnoteEmphasis, {u"<", u">"});
    }
    // Some media also name their kind in quotation marks, in words that can differ from the
    // medium's name: Electronic gives "electronic source".
    EXPECT_EQ(ToUtf8(all), R"(
Vital Record: Berg, Town, Oslo, 12. | Berg, Town, Oslo.
Book: Berg, <Town> (Oslo), 12. | Berg, <Town> (Oslo).
Video: Berg, <Town> (Oslo), 12. | Berg, <Town> (Oslo).
Census: Berg, <Town> (Oslo), 12. | Berg, <Town> (Oslo).
Church Record: Berg, <Town> (Oslo), "church record," 12. | Berg, <Town> (Oslo), "church record."
Electronic: Berg, <Town> (Oslo), "electronic source," 12. | Berg, <Town> (Oslo), "electronic source."
Family Bible: Berg, Town, Oslo, 12. | Berg, Town, Oslo.
Government Record: Berg, <Town> (Oslo), 12. | Berg, <Town> (Oslo).
Map: Berg, <Town> (Oslo), 12. | Berg, <Town> (Oslo).
Magazine Article: Berg, "Town," <Oslo>: 12. | Berg, "Town," <Oslo>.
Manuscript: Berg, "Town," Oslo, 12. | Berg, "Town," Oslo.
Interview: Berg, <Town> (Oslo), "interview," 12. | Berg, <Town> (Oslo), "interview."
Newspaper Article: Berg, "Town," Oslo, 12. | Berg, "Town," Oslo.
Letter: Berg, <Town> (Oslo), "letter," 12. | Berg, <Town> (Oslo), "letter"
Official Document: Berg, Town, Oslo, 12. | Berg, Town, Oslo.
Photograph: Berg, Town, Oslo, 12. | Berg, Town, Oslo.
Tombstone: Berg, Town, Oslo, 12. | Berg, Town, Oslo.
Other: Berg, Town, Oslo, 12. | Berg, Town, Oslo.
Microfilm: Berg, <Town> (Oslo), 12. | Berg, <Town> (Oslo).
Article in a Book: Berg, <Town> (Oslo), 12. | Berg, <Town> (Oslo).
Film: Berg, <Town> (Oslo), 12. | Berg, <Town> (Oslo).
Website: Berg, <Town> (Oslo), 12. | Berg, <Town> (Oslo).)");
}

TEST(Footnotes, TellWhenTheyAreCut) {
    const MasterSource source{.title = u"Census"};
    // The 9 characters left free are "Census, " with 8 and the final full stop with 1, so the
    // footnote has exactly the greatest length.
    Citation citation{.text = std::u16string(FootnoteMaxLength - 9, u'x'), .shows_text = true};
    EXPECT_TRUE(SrcFmt_Fits(source, citation));
    citation.text += u"x";
    EXPECT_FALSE(SrcFmt_Fits(source, citation));
    // One character too many is cut off, and the result is exactly as long as allowed. SrcFmt_Fits
    // is how a caller learns of it beforehand.
    EXPECT_EQ(SrcFmt_BuildCitation(source, citation, FootnotePlain).size(), FootnoteMaxLength);
}

}  // namespace
