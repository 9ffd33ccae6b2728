/*
 * Gathers relatives over a file of made-up families and edits a chosen group of people. Each test
 * enters persons first and then joins them by record number, with 0 for a missing spouse. The last
 * one also stores a group and reopens the file.
 */
#include "search/include/people_choice.h"

#include "search/search_test.h"

namespace {

using Choosing = SearchTest;

// In every generation a brother and a sister marry: 2 to the 200th lines lead from top to bottom.
TEST_F(Choosing, WalksMeetEverybodyOnce) {
    People couple{Person(u"Adam"), Person(u"Eve", SexFemale)};
    for (int generation = 0; generation < 200; ++generation) {
        const People children{Person(u"Son"), Person(u"Daughter", SexFemale)};
        Family(couple[0], couple[1], children);
        couple = children;
    }
    // Two founders and 200 pairs of children make 402. Without spouses only Eve drops out, since
    // every later wife is a daughter too. The last son's 401 include himself but not his sister.
    EXPECT_EQ(People_Descendants(*file, 1, true).size(), 402u);
    EXPECT_EQ(People_Descendants(*file, 1, false).size(), 401u);
    EXPECT_EQ(People_Ancestors(*file, couple[0]).size(), 401u);
}

TEST_F(Choosing, ASpouseWhoIsADescendantBringsHerOtherChildren) {
    const RecordNo root = Person(u"Root"), son = Person(u"Son"), daughter = Person(u"Daughter", SexFemale),
                   grandchild = Person(u"Grandchild");
    Family(root, 0, {son, daughter});
    Family(son, daughter);
    Family(0, daughter, {grandchild});
    EXPECT_EQ(People_Descendants(*file, root, true), (People{root, son, daughter, grandchild}));
}

TEST_F(Choosing, RowsAreSortedAndTheGroupKeepsTheOrderOfAdding) {
    const RecordNo c = Person(u"Al Cole"), a = Person(u"Al Adams"), b = Person(u"Al Berg");
    Ind_SetName(*file, a, IND_AKA, Name_SetText(u"Zed"));
    PeopleChoice choice(*file, People{c}, GroupOrder::NameUp);
    // Only newcomers are reported, sorted by name; c was in from the start.
    EXPECT_EQ(choice.Add(People_Everybody(*file)), (People{a, b}));
    EXPECT_EQ(choice.Add(People{0}), People{});
    EXPECT_EQ(choice.Remove(People{b, b, 0}), People{b});
    // Rows go by name, and a row past the end gives 0.
    EXPECT_EQ((People{choice.At(0), choice.At(1), choice.At(2)}), (People{a, c, 0}));
    Group_SetMembers(*file, GroupCommon, choice.Members());
    Reopen();
    Group_SetOrder(*file, GroupCommon, GroupOrder::NameUp);  // as a chart has left it
    // Cole was chosen before Adams, so he stays first although the group's order says otherwise.
    EXPECT_EQ(Group_ListMembers(*file, GroupCommon), (People{c, a}));
    Group_SetMembers(*file, GroupCommon, People{b});
    EXPECT_EQ(Group_ListMembers(*file, GroupCommon), People{b}) << "in place of the others";
}

}  // namespace
