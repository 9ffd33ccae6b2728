/*
 * Tests the editor of one field's citations without a window around it. A test opens a
 * CitationEdit on a person and a field code, changes what it shows, then reads the file back
 * through the Cite_ and Fact_ calls. Store writes the citation in hand and reports an outcome;
 * Finish ends the edit and tells whether anything was changed.
 */
#include "editors/sources/citation_edit.h"

#include "model/facts/facts.h"
#include "model/fields/fields.h"
#include "model/model_test.h"

namespace {

struct CitationEditTest : ModelTest {
    const RecordRef john = IndRef(Rec_NewInd(*file, SexMale));
};

TEST_F(CitationEditTest, OnlyATypedFootnoteIsStored) {
    CitationEdit edit(*file, {john, IND_DATE_0});
    edit.TakeSourceByTitle(u"Register");
    // Giving back the footnote unchanged does not make it the user's own: the page set next still
    // turns up in it, and an empty footnote is stored.
    edit.SetFootnote(edit.Footnote());
    edit.SetPage(u"7");
    EXPECT_NE(edit.Footnote().find(u'7'), std::u16string::npos);
    ASSERT_EQ(edit.Store(), CitationEdit::Stored);
    EXPECT_EQ(Cite_Read(*file, john, IND_DATE_0).at(0).footnote, u"");

    edit.SetFootnote(u"register, 7.");  // other capitals are a change
    edit.SetPage(u"8");
    edit.Store();
    EXPECT_EQ(Cite_Read(*file, john, IND_DATE_0).at(0).footnote, u"register, 7.");
}

TEST_F(CitationEditTest, BrowsingWritesNothingAndKeepsTheLastStep) {
    Undo_BeginAction(*file, 2);
    for (const auto* text : {u" one ", u"two\n"}) Cite_Add(*file, john, IND_DATE_0, {.text = text});
    CitationEdit edit(*file, {john, IND_DATE_0});
    // Position 3 is one past the two citations. Storing there with nothing typed still gives
    // Stored and must open no undo action, so action 2 stays the latest.
    for (const int position : {2, 3, 1}) {
        EXPECT_EQ(edit.Store(), CitationEdit::Stored);
        edit.Show(position);
    }
    EXPECT_FALSE(edit.Finish());
    EXPECT_EQ(Undo_GetAction(*file), 2);
    edit.SetText(u"\r\n");
    EXPECT_EQ(edit.Store(), CitationEdit::Emptied);
}

TEST_F(CitationEditTest, OfTwoSourcesWithOneTitleTheCitedOneIsRenamed) {
    const RecordNo first = Cite_NewSourceWithFields(*file, {.title = u"Letters"}),
                   second = Cite_NewSource(*file);
    // Both now bear one title, so a rename that looked the source up by title could hit the first.
    Cite_WriteSource(*file, second, {.title = u"Letters"});
    Cite_Add(*file, john, IND_DATE_0, {.source = second});
    CitationEdit edit(*file, {john, IND_DATE_0});
    EXPECT_TRUE(edit.RenameSource(u"Diary"));
    EXPECT_FALSE(edit.RenameSource(u"Letters"));
    EXPECT_EQ(Cite_GetSourceTitle(*file, first), u"Letters");
    EXPECT_EQ(Cite_GetSourceTitle(*file, second), u"Diary");
}

TEST_F(CitationEditTest, AnOccurrenceGoesWithItsOnlyCitationAndItsNeighbourStays) {
    const DateValue year = DateSet(1850, 0, 0, DatePlain);
    for (const FIELDCODE code :
         {FIELDCODE{IND_DATE_0}, FIELDCODE{IND_DATE_3}, Field_IndFactByName(*file, u"Hobby")}) {
        Cite_Add(*file, john, code, {.text = u"Bible"});
        // Only occurrence 0 has the citation. Once that is deleted, the dated occurrence 1 moves
        // down to 0.
        Fact_SetDate(*file, john, code, 1, year);
        CitationEdit edit(*file, {john, code});
        edit.Delete();
        EXPECT_TRUE(edit.Finish());
        EXPECT_EQ(Fact_Count(*file, john, code), 1) << code;
        EXPECT_EQ(Fact_GetDate(*file, john, code, 0), year) << code;
    }
}

TEST_F(CitationEditTest, WhatNoFootnoteCanHoldIsRefused) {
    CitationEdit edit(*file, {john, IND_DATE_0});
    edit.TakeSourceByTitle(u"Register");
    edit.SetPage(u"7");
    ASSERT_EQ(edit.Store(), CitationEdit::Stored);
    edit.SetText(std::u16string(70000, u'x'));
    EXPECT_EQ(edit.Store(), CitationEdit::TooLong);
    EXPECT_EQ(Cite_Read(*file, john, IND_DATE_0).at(0).text, u"");
}

}  // namespace
