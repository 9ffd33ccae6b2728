// The dialogs that choose among somebody's relatives: what each button leads to.

#include "driver/drive.h"
#include "editors/relations/people_commands_test.h"
#include "editors/relations/relatives_dialogs.h"
#include "viewkit/box_view.h"
#include "viewkit/viewkit_startup.h"

namespace {

struct RelationDialogsTest : PeopleCommandsTest {
    RelationDialogsTest() { Viewkit_Startup(); }

    Window Owner() const { return main.owner.main_window; }
    // A letter for each record, in that order.
    static std::string Letters(const People& all, const People& shown) {
        std::string letters;
        // The letter is the position in the full list: of three marriages the second is B. A
        // record that isn't in the list would show as the letter after the last, here D.
        for (const RecordNo each : shown)
            letters += static_cast<char>('A' + (std::ranges::find(all, each) - all.begin()));
        return letters;
    }

    MainWindow main;
};

TEST_F(RelationDialogsTest, SpousesAreChosenOrderedAndPreferred) {
    const People marriages{Family(john, mary, {}).marriage, Family(john, 0, {ann}).marriage,
                           Family(john, Person(u"Zoe Hill", SexFemale), {}).marriage};
    Mrg_SetFactDate(*file, marriages[0], MRG_DATE_0, DateSet(1870, 9, 12, DateAbout));
    // Makes this the state to which the rollback after each row returns.
    Cache_Commit(*file);
    // An empty chosen means that no marriage came back. The second click on Move Up or Move Down
    // finds the spouse at the end of the list and changes nothing. The order and the preferred
    // spouse are separate: C can be preferred while the order stays ABC, and A can be chosen at
    // the same time. Cancel drops both kinds of change.
    const struct {
        const char* steps;
        std::string chosen, order, preferred;
        bool creates = false;
    } cases[] = {
        {"expect #1006 = Mary Jones\nexpect Abt Sep 12, 1870\nexpect Spouses of John Smith\nkey Enter", "A",
         "ABC", "A"},
        {"key End\nkey Enter", "C", "ABC", "A"},
        {"double #1005 at 40,8", "A", "ABC", "A"},
        {"double #1005 at 40,45", "C", "ABC", "A"},
        {"expect \"unknown spouse 1\"\nkey Down\nclick OK", "B", "ABC", "A"},
        {"key Down\nclick Move Up\nclick Move Up\nclick OK", "B", "BAC", "A"},
        {"key Down\nclick Move Down\nclick Move Down\nclick OK", "B", "ACB", "A"},
        {"key End\nclick Make Preferred\nexpect #1006 = Zoe Hill\nkey Home\nclick OK", "A", "ABC", "C"},
        {"key End\nclick Make Preferred\nclick Move Up\nclick Cancel", "", "ABC", "A"},
        {"click Create a new spouse", "", "ABC", "A", true},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.steps);
        const SpouseChoice choice = Drive_Played(
            each.steps, [&] { return RelDlg_ChooseSpouse(*file, john, {.can_create = true}, Owner()); });
        EXPECT_EQ(choice.marriage ? Letters(marriages, {choice.marriage}) : "", each.chosen);
        EXPECT_EQ(choice.create, each.creates);
        EXPECT_EQ(Letters(marriages, Rec_GetMarriages(*file, john)), each.order);
        EXPECT_EQ(Letters(marriages, {Rec_GetPrefMarriage(*file, john)}), each.preferred);
        Cache_Rollback(*file);
    }
    // Read-only greys whatever would change the file, but choosing a spouse still works.
    Drive_Played("grey Move Up\ngrey Make Preferred\ngrey Create a new spouse\nkey End\nkey Enter", [&] {
        return RelDlg_ChooseSpouse(*file, john, {.can_create = true, .read_only = true}, Owner()).marriage;
    });
    // Mary has one marriage, so it is returned at once and no steps have to be played.
    EXPECT_EQ(RelDlg_ChooseSpouse(*file, mary, {}, Owner()).marriage, marriages[0]) << "there is no choice";
}

TEST_F(RelationDialogsTest, ParentsAreChosenAndPreferred) {
    const ParentSide adopted{ParentageAdopted}, foster{ParentageFoster};
    // A has both parents, B has neither of them entered, and C has a foster father alone.
    const People families{Family(john, mary, {ann}).marriage, Family(0, 0, {ann}, adopted).marriage,
                          Family(Person(u"Carl Gray"), 0, {ann}, foster).marriage};
    Cache_Commit(*file);
    // The 2 that is passed below marks the second set, so Enter alone picks B. Unlike spouses, the
    // preferred parents are simply the first set. Making C preferred swaps it with A, which gives
    // CBA and not CAB, and Esc takes that back.
    const struct {
        const char* steps;
        std::string chosen, order;
    } cases[] = {
        {"expect Parents of Ann Smith\nexpect \"Mary Jones (Natural) and John Smith (Natural)\"\n"
         "expect \"unknown parents 1\"\nexpect \"Carl Gray (Foster)\"\nexpect #1005 = John Smith\n"
         "expect #1006 = Mary Jones\nkey Enter",
         "B", "ABC"},
        {"key End\nkey Enter", "C", "ABC"},
        {"double #1004 at 40,8", "A", "ABC"},
        {"key End\nclick Make Preferred\nexpect #1005 = Carl Gray\nexpect #1006 = unknown\nkey Home\nclick "
         "OK",
         "A", "CBA"},
        {"key End\nclick Make Preferred\nkey Esc", "", "ABC"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.steps);
        const ParentsChoice choice =
            Drive_Played(each.steps, [&] { return RelDlg_OtherParents(*file, ann, 2, false, Owner()); });
        EXPECT_EQ(choice.marriage ? Letters(families, {choice.marriage}) : "", each.chosen);
        EXPECT_FALSE(choice.create);
        // The order is read from the child's own links, because that is where it is kept.
        People order;
        for (const ParentLink& link : Rec_GetParentLinks(*file, ann)) order.push_back(link.marriage);
        EXPECT_EQ(Letters(families, order), each.order);
        Cache_Rollback(*file);
    }
    // Creating is greyed in both turns, as the last argument is false. Make Preferred is checked
    // as grey only in the read-only turn.
    for (const bool read_only : {false, true})
        Drive_Played(
            "grey Create new parents\n" + std::string(read_only ? "grey Make Preferred\n" : "") + "key Esc",
            [&] { return RelDlg_OtherParents(*file, ann, 1, read_only, nullptr, false).marriage; });
}

// One parent stays with his tie, or both are new. By birth everybody has one father and one mother.
TEST_F(RelationDialogsTest, NewParentsGetTheTiesThatTheUserSees) {
    const ShownFamily family = Family(john, mary, {bob});
    // Ann's ties differ on the two sides and neither is natural, so a mix-up of father and mother
    // would show.
    Rec_AddChild(*file, ann, {family.marriage, {ParentageFoster, true}, {ParentageStep}});
    // The digits are the parentage of the father and then of the mother. By the rows below 1 is
    // natural, 3 is foster and 4 is step.
    const auto described = [](const NewParents& parents) {
        return std::to_string(parents.to_father.parentage) + std::to_string(parents.to_mother.parentage) +
               (parents.keep_father ? " keeps the father" : "") +
               (parents.keep_mother ? " keeps the mother" : "");
    };
    // #1032 keeps the mother, #1033 the father, and #1031 makes both new. Keeping one shows his
    // present tie and sets the other side to step, as in 41 for Bob. In the last row, Natural is
    // chosen for the father while the mother is kept. Going back to two new parents brings back
    // the Foster chosen before, hence 32.
    const struct {
        RecordNo child;
        const char *steps, *expected;
    } cases[] = {
        {bob, "expect not Natural\nclick OK", "22"},
        {bob, "click #1032\nexpect \"Relationship with Mary Jones is Natural\"\nclick OK",
         "41 keeps the mother"},
        {bob, "click #1033\nexpect \"Relationship with John Smith is Natural\"\nclick OK",
         "14 keeps the father"},
        {ann, "click #1033\nexpect \"Relationship with John Smith is Foster\"\nclick OK",
         "34 keeps the father"},
        {ann, "click #1032\nexpect \"Relationship with Mary Jones is Step\"\nclick OK",
         "44 keeps the mother"},
        {ann, "choose #1036 Natural\nchoose #1039 Foster\nclick OK", "13"},
        {ann, "choose #1036 Foster\nclick #1032\nchoose #1036 Natural\nclick #1031\nclick OK", "32"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.steps);
        NewParents parents;
        EXPECT_TRUE(Drive_Played(each.steps, [&] {
            return RelDlg_NewParents(*file, each.child, Link(each.child, family), parents, Owner());
        }));
        EXPECT_EQ(described(parents), each.expected);
        // The family to keep a parent from is named exactly when one is kept.
        EXPECT_EQ(parents.kept_from != 0, parents.keep_father || parents.keep_mother);
    }
}

TEST_F(RelationDialogsTest, ARelationshipIsSetForEachParentWhoIsThere) {
    Family(john, 0, {ann});
    // Ann is already John's natural child, so here Carl is her stepfather, while Mary is her
    // natural mother.
    const ShownFamily family = Family(Person(u"Carl Gray"), mary, {ann}, {ParentageStep});
    const ParentLink link = Link(ann, family);
    const auto set = [&](const char* steps, const ParentLink& from) {
        return Drive_Played(steps, [&] { return RelDlg_SetRelationship(Owner(), *file, ann, from, false); });
    };
    const ParentLink answer =
        set("expect What is Ann Smith to these parents\nexpect Relationship with Carl Gray\n"
            "choose #1066 Adopted\nchoose #1069 Foster\nclick OK",
            link);
    EXPECT_EQ(answer.father.parentage, ParentageAdopted);
    EXPECT_EQ(answer.mother.parentage, ParentageFoster);
    // Leaving with Esc gives back the link that was passed in, so the caller needs no separate
    // sign of cancelling.
    EXPECT_EQ(set("click #1066\nkey Esc\nkey Esc", link), link);
    // No father is entered here, so his list is grey and there is no tie to set on that side.
    const ShownFamily single = Family(0, mary, {bob});
    set("grey #1066\nexpect \"(nobody is entered)\"\nclick OK", {single.marriage, {}, {}});
}

}  // namespace
