// What the user leaves out stays out, what he puts elsewhere arrives there, everything else comes as always.

#include "exchange/gedcom/import/import_items.h"
#include "exchange/items/old_format_items.h"
#include "model/copy/copy_people.h"
#include "model/facts/facts.h"
#include "model/fields/field_lists.h"
#include "model/fields/field_text.h"
#include "model/model_test.h"
#include "model/sources/notes.h"
#include "storage/file/old_formats.h"

namespace {

TEST_F(ModelTest, GedcomItemsGoWhereTheUserWants) {
    // Four facts survive the choices below: the name, OCCU, EDUC and EVEN. REFN arrives as the
    // reference number, not as a fact.
    const GedContent content = Ged_OpenContent(
        "0 HEAD\n1 CHAR UTF-8\n0 @I1@ INDI\n1 NAME Ann /Wood/\n1 REFN 7\n1 TITL Dr.\n1 PHON 555\n"
        "1 ADOP\n2 DATE 1851\n1 OCCU baker\n1 RELI none\n1 EDUC school\n1 EVEN seen\n2 TYPE Comet\n0 TRLR\n");
    GedImporter import(*file, content);
    import.Scan();
    // The items are built on an importer that has already scanned, and the choices take effect
    // because Finish() goes into the options before Run().
    GedItems items(*file, import, GedOrigin::File);
    const auto find = [&](GedTag tag) {
        for (std::size_t i = 0; i < items.All().size(); ++i)
            if (items.All()[i].source == tag) return i;
        // A missing tag fails the test without ending it. The 0 returned next only gives later
        // calls an index, so messages after this one may concern the wrong item.
        ADD_FAILURE() << "no item for tag " << tag;
        return std::size_t{0};
    };
    EXPECT_TRUE(items.IsFixed(find(GedNAME)));
    items.SetTarget(find(GedPHON), FIELDCODE_NONE);
    items.SetTarget(find(GedADOP), FIELDCODE_NONE);
    items.SetTarget(find(GedTITL), FIELDCODE_NONE);
    const std::size_t work = find(GedOCCU);
    const FIELDCODE trade = items.FactNamed(work, u"Trade");
    items.SetTarget(work, trade);
    const std::size_t religion = find(Ged_TagByAnyText("RELI"));
    // A target serves one item at a time: with the occupation on Trade, RELI must not be offered
    // it.
    for (const FIELDCODE target : items.FreeTargets(religion)) EXPECT_NE(target, trade);
    items.SetTarget(religion, FIELDCODE_NONE);

    GedImportOptions options;
    options.facts = items.Finish();
    import.Run(options);
    const RecordRef ann = IndRef(1);
    EXPECT_EQ(Ind_GetRefNum(*file, 1), u"7");
    EXPECT_EQ(Ind_GetTitle(*file, 1), u"");
    EXPECT_EQ(Rec_GetFieldText(*file, ann, IND_PHONE), u"");
    EXPECT_EQ(Rec_GetFieldText(*file, ann, Field_FactPart(trade, FactText)), u"baker");
    // Facts are found by label and counted through their date field, even where, as with EDUC, the
    // file gives no date.
    const auto count = [&](const char16_t* name) {
        return Fact_Count(*file, ann, Field_IndFactByLabel(*file, name, FactDate));
    };
    EXPECT_EQ(count(u"Education"), 1);
    EXPECT_EQ(count(u"Comet"), 1);
    // Name, Trade, Education and Comet make four; an ADOP or RELI that came through as a fact
    // would raise the number.
    EXPECT_EQ(Field_ListFacts(*file, ann).size(), 4u);  // with the name
}

TEST_F(ModelTest, GedcomItemsThatWereNotOfferedStillCome) {
    const GedContent content = Ged_OpenContent(
        "0 HEAD\n0 @I1@ INDI\n1 TEXT said\n1 BIRT\n2 NOTE At night\n1 CENS\n2 DATE 1880\n"
        "0 @F1@ FAM\n1 WIFE @I1@\n1 RESI\n2 DATE 1890\n1 CENS\n2 DATE 1900\n0 TRLR\n");
    GedImporter import(*file, content);
    import.Scan();
    GedImportOptions options;
    // No target is changed between building the items and Finish(), so what arrives below follows
    // from the defaults.
    options.facts = GedItems(*file, import, GedOrigin::File).Finish();
    import.Run(options);
    EXPECT_EQ(Note_Get(*file, IndRef(1)), u"Birth: At night");
    EXPECT_EQ(Rec_GetFieldText(*file, IndRef(1), Field_IndFactByLabel(*file, u"Text", FactText)), u"said");
    // These may be a person's or a family's.
    const RecordRef family = MrgRef(Rec_GetMarriage(*file, 1, 1));
    // CENS stands under the person with 1880 and under the family with 1900, so a mix-up of the
    // two records would show in the dates.
    EXPECT_EQ(Rec_GetFieldText(*file, IndRef(1), Field_IndFactByLabel(*file, u"Census", FactDate)), u"1880");
    EXPECT_EQ(Rec_GetFieldText(*file, family, Field_MrgFactByLabel(*file, u"Residence", FactDate)), u"1890");
    EXPECT_EQ(Rec_GetFieldText(*file, family, Field_MrgFactByLabel(*file, u"Census", FactDate)), u"1900");
}

TEST_F(ModelTest, ItemsOfAnOldFormatReachTheCopy) {
    const RecordNo ann = Rec_NewInd(*file, SexFemale);
    const FIELDCODE voyage = Field_IndFactByName(*file, u"Voyage");
    // One name gives two separate facts, for persons and for couples; NameOf() adds "(marriage)"
    // to the second to tell them apart.
    const FIELDCODE of_couples = Field_MrgFactByName(*file, u"Voyage");
    Ind_SetFactLine(*file, ann, voyage, u"Pacific");
    Ind_SetFactLine(*file, ann, IND_DATE_3, u"Churchyard");
    OldFormatItems items(*file);
    const auto find = [&](FIELDCODE fact) {
        // A fact that isn't listed gives the size of the list, which is no valid index.
        return static_cast<std::size_t>(std::ranges::find(items.All(), fact, &ItemMap::Item::source) -
                                        items.All().begin());
    };
    EXPECT_EQ(items.NameOf(find(voyage)), u"Voyage");
    EXPECT_EQ(items.NameOf(find(of_couples)), u"Voyage (marriage)");
    std::u16string places;
    for (std::size_t item = 0; item < items.All().size(); ++item)
        if (const FIELDCODE target = items.All()[item].target)
            places += u'\n' + items.NameOf(item) + u": " + items.TargetName(item, target);
    // Items without a target were skipped above, so neither Voyage shows up. Persons use up Fact 1
    // to Fact 13, and couples are counted from Fact 1 again.
    EXPECT_EQ(ToUtf8(places), R"(
Burial: Fact 2
Christening: Fact 1
Education: Fact 7
Emigration: Fact 10
Immigration: Fact 11
LDS Baptism: Fact 3
LDS Endowment: Fact 4
LDS Sealing to Parents: Fact 5
Military Service: Fact 9
Naturalization: Fact 12
Occupation: Fact 6
Religion: Fact 8
Residence: Fact 13
LDS Sealing to Spouse: Fact 1)");
    // With the thirteen targets taken, nothing is left for Voyage; giving up IND_DATE_5 frees
    // exactly that one.
    EXPECT_TRUE(items.FreeTargets(find(voyage)).empty());
    items.SetTarget(find(IND_DATE_5), FIELDCODE_NONE);
    ASSERT_EQ(items.FreeTargets(find(voyage)), std::vector<FIELDCODE>{IND_DATE_5});
    items.SetTarget(find(voyage), IND_DATE_5);
    items.Store(*file);
    // A second object built from the file proves that Store() wrote the choice there. The index
    // comes from the first object, so both must list their items in the same order.
    EXPECT_EQ(OldFormatItems(*file).All()[find(voyage)].target, IND_DATE_5);

    Ind_SetFlag(*file, ann, IND_TEMP_1, true);
    const std::string copy_path = File_TempFile("old.vkw");
    auto copy = Db_CreateVersion(copy_path, true, 29);
    Db_CopyMarked(*file, *copy, {.version = 29});
    Db_CloseAsVersion(copy, 29);
    copy = Db_Open(copy_path);
    EXPECT_EQ(Rec_GetFieldText(*copy, IndRef(ann), IND_LINE_3), u"Churchyard");
    EXPECT_EQ(Rec_GetFieldText(*copy, IndRef(ann), IND_LINE_5), u"Pacific");
    Db_Close(copy);
    File_Delete(copy_path);
}

}  // namespace
