// What the user leaves out stays out, what he puts elsewhere arrives there, everything else comes as always.

#include "exchange/gedcom/import_items.h"
#include "model/facts.h"
#include "model/field_lists.h"
#include "model/field_text.h"
#include "model/model_test.h"
#include "model/notes.h"

namespace {

// The choices are made between the scan and the run: the items are built from what was scanned,
// their targets are changed, and Finish turns them into the map that the import follows.
TEST_F(ModelTest, GedcomItemsGoWhereTheUserWants) {
    const GedContent content = Ged_OpenContent(
        "0 HEAD\n1 CHAR UTF-8\n0 @I1@ INDI\n1 NAME Ann /Wood/\n1 REFN 7\n1 TITL Dr.\n1 PHON 555\n"
        "1 OCCU baker\n1 RELI none\n1 EDUC school\n1 EVEN seen\n2 TYPE Comet\n0 TRLR\n");
    GedImporter import(*file, content);
    import.Scan();
    GedItems items(*file, import);
    // Gives the index of the first item with the tag. After a failure it returns 0, so the test
    // goes on with the first item.
    const auto find = [&](GedTag tag) {
        for (std::size_t i = 0; i < items.All().size(); ++i)
            if (items.All()[i].tag == tag) return i;
        ADD_FAILURE() << "no item for tag " << tag;
        return std::size_t{0};
    };
    EXPECT_TRUE(items.IsFixed(find(GedNAME)));
    items.SetTarget(find(GedPHON), FIELDCODE_NONE);
    items.SetTarget(find(GedTITL), FIELDCODE_NONE);
    const std::size_t work = find(GedOCCU);
    // The occupation gets a fact with a label chosen by the user. Once it is the target of this
    // item, it must no longer be offered to the religion.
    const FIELDCODE trade = items.FactNamed(work, u"Trade");
    items.SetTarget(work, trade);
    const std::size_t religion = find(Ged_TagByAnyText("RELI"));
    for (const FIELDCODE target : items.FreeTargets(religion)) EXPECT_NE(target, trade);
    items.SetTarget(religion, FIELDCODE_NONE);

    const GedFactMap map = items.Finish();
    GedImportOptions options;
    // The options hold only a pointer, so the map has to live until the import has run.
    options.facts = &map;
    import.Run(options);
    const RecordRef ann = IndRef(1);
    EXPECT_EQ(Ind_GetRefNum(*file, 1), u"7");
    EXPECT_EQ(Ind_GetTitle(*file, 1), u"");
    EXPECT_EQ(Rec_GetFieldText(*file, ann, IND_PHONE), u"");
    EXPECT_EQ(Rec_GetFieldText(*file, ann, Field_FactPart(trade, FactText)), u"baker");
    const auto count = [&](const char16_t* name) {
        return Fact_Count(*file, ann, Field_IndFactByLabel(*file, name, FactDate));
    };
    EXPECT_EQ(count(u"Education"), 1);
    EXPECT_EQ(count(u"Comet"), 1);
    // Trade, Education and Comet are the other three. Religion was left out, and title, phone and
    // reference number are fields, not facts.
    EXPECT_EQ(Field_ListFacts(*file, ann).size(), 4u);  // with the name
}

}  // namespace
