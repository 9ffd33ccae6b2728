#include "model/names/item_text.h"

#include "model/kin/kin_words.h"
#include "model/model_test.h"
#include "model/people/marriage.h"

namespace {

struct ItemTextTest : ModelTest {
    RecordNo Person(Sex sex, std::u16string_view name) {
        const RecordNo n = Rec_NewInd(*file, sex);
        Ind_SetName(*file, n, IND_NAME, Name_SetText(name));
        return n;
    }
    ItemTextTest() {
        Rec_AddMarriage(*file, john, marriage, true);
        Rec_AddMarriage(*file, mary, marriage, false);
        Mrg_SetKind(*file, marriage, MarriageMarried);
        Rec_AddChild(*file, tim, {marriage});
        Ind_SetFactLine(*file, john, IND_CITY, u"Bergen");
    }
    std::string Household(const ItemFormatPart& part, RecordNo whose) {
        ItemFormat format = ItemFmt_Default();
        format.household = part;
        return ToUtf8(ItemText_Name(*file, whose, marriage, GroupEveryone, format, NameOfFamily));
    }

    const RecordNo john = Person(SexMale, u"John Paul Ross"), mary = Person(SexFemale, u"Mary Jones"),
                   tim = Person(SexMale, u"Tim Ross"), marriage = Rec_NewMrg(*file);
};

TEST_F(ItemTextTest, AHouseholdIsWordedAsChosen) {
    const std::pair<ItemFormatPart, std::string> cases[] = {
        {ItemFmt_Default().household, "The John P. Ross Family"},
        {{.style = 7, .married_name = true, .plural = true, .prefix_kind = 2}, "The Rosses"},
        {{.style = 3, .married_name = true, .prefix_kind = 3, .caption_kind = 4},
         "Mr. and Mrs. John Ross and Son"},
        {{.style = 3, .married_name = true, .joint = true}, "John and Mary Ross"},
        {{.style = 3, .married_name = true, .wife_first = true, .joint = true}, "Mary and John Ross"},
        {{.style = 3, .joint = true, .prefix_kind = 4}, "Mr. John Ross and Ms. Mary Jones"},
        {{.style = 31, .married_name = true, .joint = true, .with_children = true},
         "John, Mary and Tim Ross"},
    };
    for (const auto& [part, text] : cases) EXPECT_EQ(Household(part, john), text);
}

TEST_F(ItemTextTest, WhoLivesElsewhereIsLeftOut) {
    Ind_SetFactLine(*file, mary, IND_CITY, u"Oslo");  // the child lives with her
    const ItemFormatPart surname{.style = 7, .married_name = true, .plural = true, .prefix_kind = 2};
    EXPECT_EQ(Household(surname, john), "John Ross");
    EXPECT_EQ(Household({.style = 31, .married_name = true, .with_children = true}, mary),
              "Mary and Tim Ross");
}

TEST_F(ItemTextTest, OnePersonHasTitleAndAlternateNameButNoPrefixWithoutAName) {
    ItemFormat format = ItemFmt_Default();
    const auto text = [&](RecordNo n) {
        return ToUtf8(ItemText_Name(*file, n, 0, GroupEveryone, format, NameOfIndividual));
    };
    Ind_SetName(*file, john, IND_AKA, Name_SetText(u"Jack"));
    format.use_aka = true;
    format.aka_mode = 1;
    EXPECT_EQ(text(john), "Mr. John P. \"Jack\" Ross");
    format.aka_mode = 0;
    format.individual = {
        .style = 3, .married_name = true, .prefix_kind = ItemOwnText, .prefix_text = u"Dear"};
    EXPECT_EQ(text(john), "Dear Jack");
    EXPECT_EQ(text(mary), "Dear Mary Ross");
    EXPECT_EQ(text(Person(SexMale, u"")), "");
}

TEST(RomanNumeral, ReachesToThreeThousand) {
    for (const auto& [n, text] :
         {std::pair{0u, u""}, {4u, u"IV"}, {1999u, u"MCMXCIX"}, {3000u, u"MMM"}, {3001u, u""}})
        EXPECT_EQ(RelText_RomanNumeral(n), text);
}

}  // namespace
