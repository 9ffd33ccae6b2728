/*
 * Checks what remains of living people, and of facts marked private, once LivingStripper has gone
 * over a family file. Family links the people the fixture has made, a test fills in facts, and the
 * stripper then changes the file itself, so the checks read the file back. Individual is given one
 * person but also reaches the marriage and the partner, while Marked is given nobody and finds its
 * facts itself. The dumps are compared whole, so a field that stays unexpectedly shows up as a
 * difference.
 */
#include "model/people/strip_living.h"

#include "model/every_field.h"
#include "model/facts/fact_labels.h"
#include "model/fields/field_text.h"
#include "model/model_test.h"
#include "model/people/attachment_list.h"
#include "storage/objects/attachment.h"

namespace {

// The people at the end are created while the fixture is constructed, so ModelTest must have the
// file open by then, not first in SetUp.
struct StripLivingTest : ModelTest {
    // A partner given as 0 is left out. The ties are for child alone, who is linked to the new
    // marriage once per tie.
    RecordNo Family(RecordNo husband, RecordNo wife, std::initializer_list<ParentLink> children_ties = {}) {
        const RecordNo marriage = Rec_NewMrg(*file);
        if (husband) Rec_AddMarriage(*file, husband, marriage, true);
        if (wife) Rec_AddMarriage(*file, wife, marriage, false);
        // The marriage number in a tie is ignored, since the caller cannot know the new one yet;
        // hence the 0 in the ties passed below.
        for (ParentLink link : children_ties)
            Rec_AddChild(*file, child, {marriage, link.father, link.mother});
        return marriage;
    }
    std::string Ties(RecordNo n) const {
        std::string ties;
        for (const ParentLink& link : Rec_GetParentLinks(*file, n))
            ties += std::to_string(link.marriage) +
                    ToUtf8(FldValue_Text(ValueTable::Parentage, link.father.parentage)) + " ";
        return ties;
    }
    const RecordNo child = Rec_NewInd(*file, SexFemale), father = Rec_NewInd(*file, SexMale),
                   foster = Rec_NewInd(*file, SexMale), husband = Rec_NewInd(*file, SexMale);
};

TEST_F(StripLivingTest, OnlyWhoTheyAreIsLeft) {
    const RecordNo born_in = Family(father, 0, {{0, {ParentageAdopted, true}, {}}}),
                   grew_up_in = Family(foster, 0, {{0, {ParentageFoster}, {}}}),
                   marriage = Family(husband, child);
    Ind_SetFactLine(*file, husband, IND_CITY, u"Bergen");
    // With these two records filled first, what the dumps lack was stripped and not merely empty
    // from the start.
    for (const RecordRef record : {IndRef(child), MrgRef(marriage)}) FillEveryField(*file, record);
    const RecordNo picture = Attch_Create(*file, child);
    Attch_SetIndOwner(*file, picture, child);
    Rec_SetAttch(*file, IndRef(child), AttchFixedPositions + 1, picture);
    const LivingStripper stripper(*file);
    stripper.Individual(child);
    stripper.Finish();
    // Compared with the husband's dump below, she has in addition just her name and a date that
    // reads Private.
    EXPECT_EQ(EveryField(*file, IndRef(child)), R"(
IND_DATE_0 | Private
IND_HEIGHT_DIV | 0
IND_HEIGHT_MOD | 0
IND_IN_BOOKS | yes
IND_IN_CALENDAR | yes
IND_NAME | Ann A1
IND_PREF_MRG | 1
IND_SEX | F
IND_WEIGHT_DIV | 0
IND_WEIGHT_MOD | 0
)");
    EXPECT_EQ(EveryField(*file, MrgRef(marriage)), R"(
MRG_DATE_0 | Private
MRG_KIND | Private
MRG_STATUS | Private
)");
    EXPECT_EQ(EveryField(*file, IndRef(husband)), R"(
IND_HEIGHT_DIV | 0
IND_HEIGHT_MOD | 0
IND_IN_BOOKS | yes
IND_IN_CALENDAR | yes
IND_PREF_MRG | 1
IND_SEX | M
IND_WEIGHT_DIV | 0
IND_WEIGHT_MOD | 0
)");
    // A single entry also proves that the foster tie is gone. The adoption is no longer told.
    EXPECT_EQ(Ties(child), std::to_string(born_in) + "Natural (assumed) ");
    EXPECT_FALSE(Mrg_IsMrg(*file, grew_up_in)) << "nobody else was in it";
    EXPECT_EQ(Rec_GetScrapbookCount(*file, IndRef(child)), 0);
    EXPECT_TRUE(Cite_ListSources(*file).empty());
}

TEST_F(StripLivingTest, APartnersHomeGoes) {
    const RecordNo marriage = Family(husband, child);
    Mrg_SetFactDate(*file, marriage, MRG_DATE_0, DateSet(1980, 0, 0, DatePlain));
    const FIELDCODE home = Fact_FieldCode(FactLabel_FindOrAdd(*file, false, u"Residence"), FactDate);
    // The marriage is of 1980, so the home of 1950 stays, while that of 1990 and the one without a
    // year (0) go.
    for (const auto& [i, year] : {std::pair{0, 1950}, {1, 0}, {2, 1990}}) {
        Ind_SetFactLine(*file, husband, home + FactText, u"Home " + ToUtf16(std::to_string(year)), i);
        Ind_SetFactDate(*file, husband, home, DateSet(year, 0, 0, DatePlain), i);
    }
    // The word Address alone does not condemn a line: of these six, Residence with its Phone line
    // and Census go, while Burial and the last sentence stay.
    Note_Set(*file, IndRef(husband),
             u"He fished.\r\nResidence 1990: Address 12 Elm Street\r\nPhone: 555 1234\r\n"
             u"Census 1991: Address 12 Elm Street\r\nBurial: Address 3 Hill Road\r\nHis address: the sea.");
    std::vector<FIELDCODE> others;
    for (const char16_t* fact : {u"Address", u"Census", u"Property"}) {
        others.push_back(Fact_FieldCode(FactLabel_FindOrAdd(*file, false, fact), FactText));
        Ind_SetFactLine(*file, husband, others.back(), u"12 Elm Street");
    }
    LivingStripper(*file).Individual(child);
    ASSERT_EQ(Fact_Count(*file, IndRef(husband), home), 1);
    EXPECT_EQ(Rec_GetFieldText(*file, IndRef(husband), home + FactText), u"Home 1950");
    for (const FIELDCODE other : others)
        EXPECT_EQ(Rec_GetFieldText(*file, IndRef(husband), other), u"") << other;
    EXPECT_EQ(Note_Get(*file, IndRef(husband)),
              u"He fished.\r\nBurial: Address 3 Hill Road\r\nHis address: the sea.");
}

TEST_F(StripLivingTest, WhatIsMarkedPrivateGoes) {
    const DateValue is_private = DateFromString(nullptr, u"Private").date;
    const RecordNo by_status = Family(father, 0), by_date = Family(foster, 0), open = Family(husband, 0);
    for (const RecordNo marriage : {by_status, by_date, open})
        Mrg_SetFactLine(*file, marriage, MRG_LINE_0, u"Oslo");
    Mrg_SetStatus(*file, by_status, 8);
    // The date goes to index 1, a second fact of its kind, yet the place set without an index must
    // go too.
    Mrg_SetFactDate(*file, by_date, MRG_DATE_0, is_private, 1);
    for (const FIELDCODE fact : {IND_LINE_0, IND_LINE_2, IND_LINE_3})
        Ind_SetFactLine(*file, husband, fact, u"Oslo");
    Ind_SetFactDate(*file, husband, IND_DATE_2, is_private, 1);
    LivingStripper(*file).Marked();
    std::u16string places;
    for (const RecordNo marriage : {by_status, by_date, open})
        places += Rec_GetFieldText(*file, MrgRef(marriage), MRG_LINE_0) + u';';
    for (const FIELDCODE fact : {IND_LINE_0, IND_LINE_2, IND_LINE_3})
        places += Rec_GetFieldText(*file, IndRef(husband), fact) + u';';
    // In the order read: by_status and by_date are empty, open is kept; then the husband's LINE_0
    // is kept, LINE_2 is empty and LINE_3 is kept.
    EXPECT_EQ(ToUtf8(places), ";;Oslo;Oslo;;Oslo;");
}

}  // namespace
