/*
 * Tests the copying of one individual into another file, and the index that numbers marked people.
 * The constructor gives one person fields of many kinds and two citations; the copying tests then
 * call Ind_CopyToFile with different options and read the result through Copied. The last test
 * needs no copy and looks only at the source file's marks.
 */
#include "model/copy/copy_record.h"

#include "model/facts/facts.h"
#include "model/facts/first_facts.h"
#include "model/fields/field_text.h"
#include "model/model_test.h"
#include "model/people/side_record.h"
#include "model/sources/sources.h"
#include "storage/indexes/name_index.h"
#include "storage/records/line.h"

namespace {

struct CopyIndividualTest : ModelTest {
    CopyIndividualTest() : target(Db_Create(target_path)) {
        const RecordRef person = IndRef(n);
        const auto set = [&](FIELDCODE code, std::u16string text, int occurrence = 0) {
            EXPECT_TRUE(Rec_SetFieldText(*file, person, code, occurrence, text, nullptr)) << code;
        };
        set(IND_NAME, u"Anna María Kristín \\Guðmundsdóttir\\");
        set(IND_AKA, u"Annie Thorlacius");
        set(IND_TITLE, u"Frú");
        set(IND_DATE_0, u"between 1 May 1850 and 3 May 1850");
        set(IND_LINE_0, std::u16string(100, u'x'));
        set(IND_DATE_0, u"1851", 1);
        set(IND_CITY, u"Reykjavík");
        set(IND_MEDICAL, u"none");
        set(IND_REF_NUM, u"A-7");
        set(burial, u"5 Jun 1910");
        set(own_fact, u"1899");
        // The two citations differ in 17 and 18, which tells later which one came along with which
        // field.
        Cite_Add(*file, person, IND_DATE_0, {source, u"", u"17", u"", false});
        Cite_Add(*file, person, own_fact, {source, u"", u"18", u"", false});
    }
    ~CopyIndividualTest() override {
        Db_Close(target);
        File_Delete(target_path);
    }
    // The code must be one the target knows. For a labelled fact the caller looks it up there
    // first, as own_fact is the source file's code.
    std::u16string Copied(FIELDCODE code, int occurrence = 0) const {
        return Rec_GetFieldText(*target, IndRef(to), code, occurrence);
    }

    // The order of these members matters: Db_Create needs the path, the record to copy into needs
    // the open target, and the constructor's body uses all the numbers and codes below.
    const std::string target_path = File_TempFile("copy.vkw");
    std::unique_ptr<FamilyFile> target;
    const RecordNo n = Rec_NewInd(*file, SexFemale), to = Ind_NewBlock(*target, 1);
    const RecordNo source = Cite_NewSourceWithFields(*file, {.title = u"Parish book"});
    const FIELDCODE burial = Field_IndFactByName(*file, u"Burial"),
                    own_fact = Field_IndFactByName(*file, u"Ski race");
};

TEST_F(CopyIndividualTest, TakesEverythingAlong) {
    // The target has labels and sources of its own, so numbers differ.
    Field_IndFactByName(*target, u"Regatta");
    for (int i = 0; i < 3; ++i) Cite_NewSource(*target);
    const RecordNo book = Cite_NewSourceWithFields(*target, {.title = u"Parish book"});
    // Tells the copy which source of the target stands for which source of the file, so the
    // citations must come out naming book.
    const SourceMap sources{{source, book}};
    Ind_CopyToFile(*file, n, *target, to, {.sources = &sources});
    for (const FIELDCODE code : {IND_NAME, IND_AKA, IND_TITLE, IND_SEX, IND_DATE_0, IND_LINE_0, IND_CITY,
                                 IND_MEDICAL, IND_REF_NUM}) {
        EXPECT_EQ(Copied(code), Rec_GetFieldText(*file, IndRef(n), code)) << code;
    }
    EXPECT_EQ(Copied(IND_DATE_0, 1), u"1851");
    // The text was entered as 5 Jun 1910 but is kept as a date, so it reads back in the form the
    // target writes dates in.
    EXPECT_EQ(Copied(Field_IndFactByLabel(*target, u"Burial", FactDate)), u"June 5, 1910");
    const FIELDCODE race = Field_IndFactByLabel(*target, u"Ski race", FactDate);
    EXPECT_NE(race, own_fact);
    EXPECT_EQ(Copied(race), u"1899");
    EXPECT_EQ(Cite_Read(*target, IndRef(to), race), (std::vector<Citation>{{book, u"", u"18", u"", false}}));
    // One use is the citation at IND_DATE_0, the other the one at the race.
    EXPECT_EQ(Source_GetUseCount(*target, book), 2u);
    EXPECT_EQ(NameNdx_GetCount(*target), 2u);
    // Deleting the copy has to give back what copying took: side records, both name entries and
    // both uses of the book.
    const RecordNo records = Aux_GetInUse(*target);
    Ind_Delete(*target, to);
    EXPECT_LT(Aux_GetInUse(*target), records);
    EXPECT_EQ(NameNdx_GetCount(*target), 0u);
    EXPECT_EQ(Source_GetUseCount(*target, book), 0u);
}

TEST_F(CopyIndividualTest, OlderFormatsGetWhatTheyHold) {
    // Only IND_DATE_4 is filled, from own_fact; another place asked for gets an empty OldFact.
    const auto facts = [&](FIELDCODE code) { return code == IND_DATE_4 ? OldFact{own_fact, 0} : OldFact{}; };
    Ind_CopyToFile(*file, n, *target, to, {.version = 28, .old_facts = facts});
    // The 100 characters that were set are cut to 81 for format 28.
    EXPECT_EQ(Copied(IND_LINE_0).size(), 81u);
    EXPECT_EQ(Copied(IND_DATE_4), u"1899");
    EXPECT_FALSE(Fact_HasFieldRefs(*target, IndRef(to)));
    EXPECT_EQ(Side_GetNumber(*target, IndRef(to), IND_GROUP_H), 0u) << "the old format has no ranges";
    // No source map is given here. The citation is looked for as text, in a line that must contain
    // the book's title.
    const RecordNo list = First_GetCites(*target, IndRef(to), IND_SOURCE_0);
    EXPECT_NE(Line_ReadPart(*target, list, IND_SOURCE_0).find(u"Parish book"), std::u16string::npos);
}

TEST_F(CopyIndividualTest, CopiesAreNumberedByTheMarks) {
    for (int i = 0; i < 40; ++i) Ind_New(*file);
    for (const RecordNo marked : {3, 7, 40}) Ind_SetFlag(*file, marked, IND_TEMP_1, true);
    // Person 7 is deleted while marked and must not count. That leaves 3 and 40, so up to 2 there
    // are none, up to 40 there are two, the second is 40, and a third gives 0.
    Ind_Delete(*file, 7);
    const MarkIndex index(*file);
    EXPECT_EQ(index.UpTo(2), 0u);
    EXPECT_EQ(index.UpTo(40), 2u);
    EXPECT_EQ(index.Nth(2), 40u);
    EXPECT_EQ(index.Nth(3), 0u);
    // An index made without a file has no marks to count by and gives the number itself back, 7
    // for 7.
    EXPECT_EQ(MarkIndex().UpTo(7), 7u);
}

}  // namespace
