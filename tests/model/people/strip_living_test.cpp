#include "model/people/strip_living.h"

#include "model/every_field.h"
#include "model/model_test.h"
#include "model/people/attachment_list.h"
#include "storage/objects/attachment.h"

namespace {

struct StripLivingTest : ModelTest {
    RecordNo Family(RecordNo husband, RecordNo wife, std::initializer_list<ParentLink> children_ties = {}) {
        const RecordNo marriage = Rec_NewMrg(*file);
        if (husband) Rec_AddMarriage(*file, husband, marriage, true);
        if (wife) Rec_AddMarriage(*file, wife, marriage, false);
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
    for (const RecordRef record : {IndRef(child), MrgRef(marriage)}) FillEveryField(*file, record);
    const RecordNo picture = Attch_Create(*file, child);
    Attch_SetIndOwner(*file, picture, child);
    Rec_SetAttch(*file, IndRef(child), AttchFixedPositions + 1, picture);
    const LivingStripper stripper(*file);
    stripper.Individual(child);
    stripper.Finish();
    EXPECT_EQ(EveryField(*file, IndRef(child)), R"(
Birth | Private
Feet | 0
In books | yes
In calendars | yes
Inches | 0
Name | Ann A1
Ounces | 0
Pounds | 0
Preferred marriage | 1
Sex | F
)");
    EXPECT_EQ(EveryField(*file, MrgRef(marriage)), R"(
Beginning status | Private
Ending status | Private
Marriage | Private
Private Beginning | Private
)");
    EXPECT_EQ(EveryField(*file, IndRef(husband)), R"(
Feet | 0
In books | yes
In calendars | yes
Inches | 0
Ounces | 0
Pounds | 0
Preferred marriage | 1
Sex | M
)");
    EXPECT_EQ(Ties(child), std::to_string(born_in) + "Natural (assumed) ");
    EXPECT_FALSE(Mrg_IsMrg(*file, grew_up_in)) << "nobody else was in it";
    EXPECT_EQ(Rec_GetScrapbookCount(*file, IndRef(child)), 0);
    EXPECT_TRUE(Cite_ListSources(*file).empty());
}

}  // namespace
