/*
 * Checks that tags, their texts and the names of facts agree, that a tag's meaning follows from
 * the record it stands in, and that counted tags yield just the items worth importing.
 */
#include <gtest/gtest.h>

#include <set>

#include "exchange/gedcom/tags.h"
#include "platform/base/resources/texts.h"

TEST(GedTags, TextsTellTagsApart) {
    EXPECT_EQ(Ged_TagByAnyText("INDI"), GedINDI);
    EXPECT_EQ(Ged_TagByAnyText("INDIVIDUAL"), GedINDI);
    EXPECT_EQ(Ged_TagByAnyText("indi"), GedUnknown);
    EXPECT_EQ(Ged_TagByAnyText("REFN"), GedREFN);
    EXPECT_EQ(Ged_TagByAnyText("_FA1"), GedFact1);
    EXPECT_EQ(Ged_TagByAnyText("OBJE"), GedUnknown);
    std::set<std::string_view> texts;
    // insert() reports false for a text already seen, so two tags sharing one fail here; tags
    // without a text are passed over.
    for (GedTag tag = 1; tag < GedIndRefNum; ++tag)
        EXPECT_TRUE(Ged_TagText(tag).empty() || texts.insert(Ged_TagText(tag)).second) << Ged_TagText(tag);
}

TEST(GedTags, MeaningDependsOnTheRecord) {
    EXPECT_EQ(Ged_MapIndTag(GedNOTE), GedIndNote);
    EXPECT_EQ(Ged_MapMrgTag(GedREFN), GedMrgRefNum);
    EXPECT_EQ(Ged_MapIndTag(GedMARR), GedUnknown);
    EXPECT_EQ(Ged_MapMrgTag(GedMARR), GedMARR);
    EXPECT_EQ(Ged_TagByText(u"Birth", false), GedBIRT);
    EXPECT_TRUE(Ged_IsEventTag(GedCORP));
}

TEST(GedTags, PresentTagsHoldSomethingToImport) {
    GedTagCounts counts;
    counts.Count(GedHEAD);
    // A NOTE counted inside INDI becomes GedIndNote, while MARR has no meaning there and drops
    // out, as HEAD does.
    counts.CountInContext(GedNOTE, GedINDI);
    counts.CountInContext(GedMARR, GedINDI);
    EXPECT_EQ(counts.Items(), std::vector<GedTag>{GedIndNote});
}

// Facts are found by their labels: another wording would make each of them twice.
TEST(GedTags, NewFilesCallFactsAsTheTagsDo) {
    for (GedTag tag = 1; tag < GedTagEnd; ++tag) {
        // The label's number is 92500 plus the tag, so renumbering the tags separates them from
        // their labels.
        const std::u16string label = String_Load(static_cast<std::uint32_t>(92500 + tag));
        EXPECT_TRUE(label.empty() || label == Ged_TagFactName(tag)) << tag;
    }
}
