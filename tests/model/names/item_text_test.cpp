/*
 * Checks the words that ItemText_Name puts together for a household or for one person, and the
 * range of the Roman numerals. The fixture writes a married couple and their son into a family
 * file; a test then changes sexes, names, homes or children there and asks for the wording again.
 * What is expected therefore depends on the steps before it within the same test, but not on other
 * tests, since each one gets a fixture of its own. Most formats start from ItemFmt_Default, with
 * just the part under test replaced.
 */
#include "model/names/item_text.h"

#include "model/kin/kin_words.h"
#include "model/model_test.h"
#include "model/people/marriage.h"

namespace {

// ModelTest has run Model_Startup and made the file before any member of this struct is
// initialized. That is why the members below can already create records in the file through
// Person.
struct ItemTextTest : ModelTest {
    RecordNo Person(Sex sex, std::u16string_view name) {
        const RecordNo n = Rec_NewInd(*file, sex);
        Ind_SetName(*file, n, IND_NAME, Name_SetText(name));
        return n;
    }
    // The body runs after the members declared further down are initialized, so the three people
    // and the empty marriage record exist by now. The last argument of Rec_AddMarriage is true for
    // the husband and false for the wife. Only John gets a city: Mary and Tim have none, and the
    // tests below still word them as living with him.
    ItemTextTest() {
        Rec_AddMarriage(*file, john, marriage, true);
        Rec_AddMarriage(*file, mary, marriage, false);
        Mrg_SetKind(*file, marriage, MarriageMarried);
        Rec_AddChild(*file, tim, {marriage});
        Ind_SetFactLine(*file, john, IND_CITY, u"Bergen");
    }
    // Replaces only the household part of the default format, so a case doesn't depend on the
    // other settings. The marriage is the same for every call; whose picks the person from whose
    // side the household is seen, which matters once the couple live apart.
    std::string Household(const ItemFormatPart& part, RecordNo whose) {
        ItemFormat format = ItemFmt_Default();
        format.household = part;
        return ToUtf8(ItemText_Name(*file, whose, marriage, GroupEveryone, format, NameOfFamily));
    }

    // Members are initialized in the order they are declared, and the constructor needs all four
    // records to link them.
    const RecordNo john = Person(SexMale, u"John Paul Ross"), mary = Person(SexFemale, u"Mary Jones"),
                   tim = Person(SexMale, u"Tim Ross"), marriage = Rec_NewMrg(*file);
};

TEST_F(ItemTextTest, AHouseholdIsWordedAsChosen) {
    // Each case is a part of the format with the words it must give. With married_name Mary goes
    // by Ross and is Mrs.; without it she stays Mary Jones and becomes Ms., as in the sixth case.
    // Fields left out of a case keep the defaults of ItemFormatPart, not those of ItemFmt_Default.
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

    ItemFormat format = ItemFmt_Default();
    // Capitals touch the surname alone, with its plural ending: "The Rosses" becomes "The ROSSES",
    // while "The", "Family" and the given names stay as they were.
    format.capitals = true;
    std::string capitals;
    for (const auto& [part, text] : cases) {
        format.household = part;
        capitals += ToUtf8(ItemText_Name(*file, john, marriage, GroupEveryone, format, NameOfFamily)) + "; ";
    }
    EXPECT_EQ(capitals,
              "The John P. ROSS Family; The ROSSES; Mr. and Mrs. John ROSS and Son; John and Mary ROSS; "
              "Mary and John ROSS; Mr. John ROSS and Ms. Mary JONES; John, Mary and Tim ROSS; ");
}

TEST_F(ItemTextTest, TheChildrenAreNamedAsTheyAre) {
    const ItemFormatPart caption{.style = 3, .married_name = true, .joint = true, .caption_kind = 4},
        names{.style = 31, .married_name = true, .with_children = true};
    // The caption goes by the sex of an only child, so the Son of the test above turns into a
    // Daughter.
    Ind_SetSex(*file, tim, SexFemale);
    EXPECT_EQ(Household(caption, john), "John and Mary Ross and Daughter");
    // With Tim this makes eleven children, one more than a label takes. From two children on, the
    // caption says Children whatever their sex.
    for (const char16_t* name : {u"Ann", u"Bo", u"Cy", u"Di", u"Ed", u"Fay", u"Gus", u"Hal", u"Ike", u"Jo"})
        Rec_AddChild(*file, Person(SexMale, std::u16string(name) + u" Ross"), {marriage});
    EXPECT_EQ(Household(caption, john), "John and Mary Ross and Children");
    EXPECT_EQ(Household(names, john), "John, Mary, Tim, Ann, Bo, Cy, Di, Ed, Fay, Gus, Hal and Ike Ross")
        << "ten children, more don't fit on a label";
    // Both parents now have a surname only. They drop out of the list, yet Jo is still missing at
    // its end: the limit counts the children, not all the names.
    for (const RecordNo parent : {john, mary})
        Ind_SetName(*file, parent, IND_NAME, Name_SetText(u"\\Ross\\"));
    EXPECT_EQ(Household(names, john), "Tim, Ann, Bo, Cy, Di, Ed, Fay, Gus, Hal and Ike Ross");
}

// What the choices of the dialog for labels make of a family, a couple whose husband has no name, partners,
// and somebody alone.
TEST_F(ItemTextTest, EveryChoiceForEveryHousehold) {
    const RecordNo unnamed = Person(SexMale, u""), ann = Person(SexFemale, u"Ann Lee"),
                   max = Person(SexMale, u"Max Hill"), ida = Person(SexFemale, u"Ida Voss"),
                   couple = Rec_NewMrg(*file), partners = Rec_NewMrg(*file);
    // Both of a pair get the same city below, so that neither is left out as living elsewhere. The
    // kind of the marriage decides between Mrs. for Ann and Ms. for Ida.
    Rec_AddMarriage(*file, unnamed, couple, true);
    Rec_AddMarriage(*file, ann, couple, false);
    Mrg_SetKind(*file, couple, MarriageMarried);
    Rec_AddMarriage(*file, max, partners, true);
    Rec_AddMarriage(*file, ida, partners, false);
    Mrg_SetKind(*file, partners, MarriagePartners);
    for (const RecordNo n : {unnamed, ann, max, ida}) Ind_SetFactLine(*file, n, IND_CITY, u"Oslo");
    const std::pair<const char*, ItemFormatPart> choices[] = {
        {"one name", {.style = 3, .married_name = true}},
        {"her name", {.style = 3, .married_name = true, .wife_first = true}},
        {"surname", {.style = 7, .married_name = true, .plural = true}},
        {"joint", {.style = 3, .married_name = true, .joint = true}},
        {"her joint name", {.style = 3, .married_name = true, .wife_first = true, .joint = true}},
        {"own names", {.style = 3, .joint = true}},
        {"with children", {.style = 3, .married_name = true, .joint = true, .with_children = true}},
    };
    std::u16string all;
    // Seven choices with five kinds each make 35 lines, and each line words four households. They
    // are gathered in one string and compared at once.
    for (const auto& [name, choice] : choices)
        for (int kind = 0; kind < 5; ++kind) {
            ItemFormat format = ItemFmt_Default();
            format.household = choice;
            // Prefix and caption go through the kinds together. The two texts set below are there
            // for every kind but show up only for kind 1, as in "To John Ross at home".
            format.household.prefix_kind = format.household.caption_kind = kind;
            format.household.prefix_text = u"To";
            format.household.caption_text = u"at home";
            all += u'\n' + ToUtf16(name) + u":";
            // Ida is asked about twice: as a partner through Max, and alone with 0 for the family.
            // The first entry has to spell out std::pair, because the type of the list is deduced
            // from it and the braces after it are converted to that type.
            for (const auto& [whose, family] :
                 {std::pair(john, marriage), {ann, couple}, {max, partners}, {ida, RecordNo{0}}})
                all += u" " + ItemText_Name(*file, whose, family, GroupEveryone, format, NameOfFamily) + u";";
        }
    // The first line is empty because a line break is put before every line. Each choice has five
    // lines, for kinds 0 to 4. Ann's husband has no name, so she stands for the couple. Captions
    // for a family with children, "and Family" and "and Son", are left off for the childless
    // couples, and Ida alone never becomes "The Ida Voss Family".
    EXPECT_EQ(ToUtf8(all), R"(
one name: John Ross; Ann Lee; Max Hill; Ida Voss;
one name: To John Ross at home; To Ann Lee at home; To Max Hill at home; To Ida Voss at home;
one name: The John Ross Family; The Ann Lee Family; The Max Hill Family; Ida Voss;
one name: Mr. and Mrs. John Ross and Family; Mr. and Mrs. Ann Lee; Mr. and Ms. Max Hill; Ms. Ida Voss;
one name: Mr. and Mrs. John Ross and Son; Mr. and Mrs. Ann Lee; Mr. and Ms. Max Hill; Ms. Ida Voss;
her name: Mary Ross; Ann Lee; Ida Voss; Ida Voss;
her name: To Mary Ross at home; To Ann Lee at home; To Ida Voss at home; To Ida Voss at home;
her name: The Mary Ross Family; The Ann Lee Family; The Ida Voss Family; Ida Voss;
her name: Mrs. and Mr. Mary Ross and Family; Mrs. and Mr. Ann Lee; Ms. and Mr. Ida Voss; Ms. Ida Voss;
her name: Mrs. and Mr. Mary Ross and Son; Mrs. and Mr. Ann Lee; Ms. and Mr. Ida Voss; Ms. Ida Voss;
surname: Rosses; Lees; Hills and Vosses; Ida Voss;
surname: To Rosses at home; To Lees at home; To Hills and To Vosses at home; To Ida Voss at home;
surname: The Rosses Family; The Lees Family; The Hills and Vosses Family; Ida Voss;
surname: Mr. and Mrs. Rosses and Family; Mr. and Mrs. Lees; Mr. Hills and Ms. Vosses; Ms. Ida Voss;
surname: Mr. and Mrs. Rosses and Son; Mr. and Mrs. Lees; Mr. Hills and Ms. Vosses; Ms. Ida Voss;
joint: John and Mary Ross; Ann Lee; Max Hill and Ida Voss; Ida Voss;
joint: To John and Mary Ross at home; To Ann Lee at home; To Max Hill and Ida Voss at home; To Ida Voss at home;
joint: The John and Mary Ross Family; The Ann Lee Family; The Max Hill and Ida Voss Family; Ida Voss;
joint: Mr. and Mrs. John and Mary Ross and Family; Mr. and Mrs. Ann Lee; Mr. Max Hill and Ms. Ida Voss; Ms. Ida Voss;
joint: Mr. John and Mrs. Mary Ross and Son; Mrs. Ann Lee; Mr. Max Hill and Ms. Ida Voss; Ms. Ida Voss;
her joint name: Mary and John Ross; Ann Lee; Ida Voss and Max Hill; Ida Voss;
her joint name: To Mary and John Ross at home; To Ann Lee at home; To Ida Voss and Max Hill at home; To Ida Voss at home;
her joint name: The Mary and John Ross Family; The Ann Lee Family; The Ida Voss and Max Hill Family; Ida Voss;
her joint name: Mrs. and Mr. Mary and John Ross and Family; Mrs. and Mr. Ann Lee; Ms. Ida Voss and Mr. Max Hill; Ms. Ida Voss;
her joint name: Mrs. Mary and Mr. John Ross and Son; Mrs. Ann Lee; Ms. Ida Voss and Mr. Max Hill; Ms. Ida Voss;
own names: John Ross and Mary Jones; Ann Lee; Max Hill and Ida Voss; Ida Voss;
own names: To John Ross and Mary Jones at home; To Ann Lee at home; To Max Hill and Ida Voss at home; To Ida Voss at home;
own names: The John Ross and Mary Jones Family; The Ann Lee Family; The Max Hill and Ida Voss Family; Ida Voss;
own names: Mr. John Ross and Ms. Mary Jones and Family; Ms. Ann Lee; Mr. Max Hill and Ms. Ida Voss; Ms. Ida Voss;
own names: Mr. John Ross and Ms. Mary Jones and Son; Ms. Ann Lee; Mr. Max Hill and Ms. Ida Voss; Ms. Ida Voss;
with children: John, Mary and Tim Ross; Ann Lee; Max Hill and Ida Voss; Ida Voss;
with children: To John, Mary and Tim Ross at home; To Ann Lee at home; To Max Hill and Ida Voss at home; To Ida Voss at home;
with children: The John, Mary and Tim Ross Family; The Ann Lee Family; The Max Hill and Ida Voss Family; Ida Voss;
with children: John, Mary and Tim Ross and Family; Mr. and Mrs. Ann Lee; Mr. Max Hill and Ms. Ida Voss; Ms. Ida Voss;
with children: Mr. John, Mrs. Mary and Tim Ross and Son; Mrs. Ann Lee; Mr. Max Hill and Ms. Ida Voss; Ms. Ida Voss;)");
}

TEST_F(ItemTextTest, WhoLivesElsewhereIsLeftOut) {
    // John's city is Bergen, so the couple now have different homes, and Tim, who has no city,
    // goes with his mother.
    Ind_SetFactLine(*file, mary, IND_CITY, u"Oslo");  // the child lives with her
    const ItemFormatPart surname{.style = 7, .married_name = true, .plural = true, .prefix_kind = 2};
    // One person left over isn't a family: the plural surname and "The" give way to his plain
    // name.
    EXPECT_EQ(Household(surname, john), "John Ross");
    // Mary still bears the name Ross, though her husband is no longer listed.
    EXPECT_EQ(Household({.style = 31, .married_name = true, .with_children = true}, mary),
              "Mary and Tim Ross");
}

TEST_F(ItemTextTest, OnePersonHasTitleAndAlternateNameButNoPrefixWithoutAName) {
    ItemFormat format = ItemFmt_Default();
    // Takes format by reference, so the changes below count for the calls after them. The family
    // is 0 here, yet Mary's married name is still found.
    const auto text = [&](RecordNo n) {
        return ToUtf8(ItemText_Name(*file, n, 0, GroupEveryone, format, NameOfIndividual));
    };
    Ind_SetName(*file, john, IND_AKA, Name_SetText(u"Jack"));
    format.use_aka = true;
    // Mode 1 puts the alternate name in quotes before the surname. Mode 0, further down, puts it
    // in place of the whole name, surname included, which gives "Dear Jack".
    format.aka_mode = 1;
    EXPECT_EQ(text(john), "Mr. John P. \"Jack\" Ross");
    format.aka_mode = 0;
    format.individual = {
        .style = 3, .married_name = true, .prefix_kind = ItemOwnText, .prefix_text = u"Dear"};
    EXPECT_EQ(text(john), "Dear Jack");
    // Mary has no alternate name, so use_aka changes nothing for her.
    EXPECT_EQ(text(mary), "Dear Mary Ross");
    // Without a name the result is empty, so no label says just "Dear".
    EXPECT_EQ(text(Person(SexMale, u"")), "");
}

// Zero and numbers above 3000 give an empty text. The others are built digit by digit: 1999 is M,
// CM, XC and IX, and 2444 is MM, CD, XL and IV.
TEST(RomanNumeral, ReachesToThreeThousand) {
    for (const auto& [n, text] : {std::pair{0u, u""},
                                  {4u, u"IV"},
                                  {1666u, u"MDCLXVI"},
                                  {1999u, u"MCMXCIX"},
                                  {2444u, u"MMCDXLIV"},
                                  {3000u, u"MMM"},
                                  {3001u, u""}})
        EXPECT_EQ(RelText_RomanNumeral(n), text);
}

}  // namespace
