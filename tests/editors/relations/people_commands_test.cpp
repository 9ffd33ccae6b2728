/*
 * Runs the commands that attach, detach, insert, move, sort, delete and merge people on the
 * records of a test file, with scripted answers in place of dialogs. A test builds families, fills
 * ask with the choices and answers to come, calls a command, and then checks its result, the
 * records and the texts that ask has collected. The commands also write into the ShownFamily they
 * are given, so what the page shows next is read from there afterwards. Counters and texts in ask
 * add up over all calls within one test unless it clears them.
 */
#include "editors/relations/people_commands_test.h"

#include "editors/relations/duplicates.h"
#include "model/fields/field_text.h"
#include "model/people/attachment_list.h"
#include "storage/books/book_objects.h"
#include "storage/books/books.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_store.h"
#include "storage/styles/style.h"
#include "texts/editors.h"

namespace {

// A rejected candidate doesn't end the command. It asks for the next one until the queue in ask is
// empty, gets 0 and gives up with false.
TEST_F(PeopleCommandsTest, NobodyBecomesHisOwnAncestorOrAChildTwice) {
    const RecordNo grandfather = Person(u"Old Smith");
    Family(grandfather, 0, {john});
    ShownFamily family = Family(john, mary, {ann});
    // The husband, the wife, the husband's father and the child who is there already. An ancestor
    // as a child would close a circle, and Ann would stand in the family twice.
    ask.choices = {john, mary, grandfather, ann};
    EXPECT_FALSE(Rel_AttachChild(*file, family, ask));
    EXPECT_EQ(ask.rejected, 4);

    const RecordNo grandchild = Person(u"Young Gray", SexFemale);
    Family(0, ann, {grandchild});
    // The search for descendants has to go two generations down: Ann is John's daughter, and Young
    // Gray is hers. The count goes on from 4, so three more rejections make 7.
    ShownFamily open = Family(john, 0, {ann}, {});
    ask.choices = {john, ann, grandchild};
    EXPECT_FALSE(Rel_AttachSpouse(*file, open, ask));
    EXPECT_EQ(ask.rejected, 7);
}

// A sibling who comes along keeps his own tie to the parent whom both families share. Each turn
// takes new children, because John and Mary serve for the father's side and the mother's side
// alike.
TEST_F(PeopleCommandsTest, SiblingsKeepTheTiesThatTheyHaveToAParent) {
    const ParentSide adopted{ParentageAdopted, true};
    for (const auto side : {&ParentLink::father, &ParentLink::mother}) {
        const bool is_father = side == &ParentLink::father;
        const RecordNo parent = is_father ? john : mary, spouse = is_father ? mary : john;
        const RecordNo first_child = Person(u"Eve Hill", SexFemale), second_child = Person(u"Ulf Hill");
        const ShownFamily first = Family(is_father ? john : 0, is_father ? 0 : mary, {first_child});
        ParentLink link{first.marriage};
        link.*side = adopted;
        // Added directly, because Family can set only the tie to the father, and the same one for
        // all the children it is given.
        Rec_AddChild(*file, second_child, link);
        ShownFamily second = Family(john, mary, {});
        ask.choices = {first_child};
        // The user answers natural on both sides for the chosen child. If that answer were used
        // for the sibling too, his adopted tie would be lost.
        ask.relationship = ParentLink{};
        ASSERT_TRUE(Rel_AttachChild(*file, second, ask));
        EXPECT_EQ(Rec_GetChildren(*file, second.marriage), (People{first_child, second_child}));
        // The old family still holds its children, as it has a parent of its own, so the tie is
        // read in both.
        EXPECT_EQ(Link(second_child, first).*side, adopted) << parent;
        EXPECT_EQ(Link(second_child, second).*side, adopted) << parent;
        EXPECT_EQ((is_father ? Rec_GetMother : Rec_GetFather)(*file, second_child, true), spouse);
    }
}

TEST_F(PeopleCommandsTest, SiblingsWithoutParentsLeaveNoFamilyBehind) {
    const ShownFamily siblings = Family(0, 0, {ann, bob});
    // John has no marriage yet. The command has to make one, so family.marriage is of use only
    // after the call.
    ShownFamily family = Family_OfPerson(*file, john);
    ask.choices = {bob};
    ASSERT_TRUE(Rel_AttachChild(*file, family, ask));
    EXPECT_EQ(Rec_GetChildren(*file, family.marriage), (People{ann, bob}));
    // The old record said no more than that Ann and Bob are siblings. John's family says that now,
    // so it is removed.
    EXPECT_FALSE(Mrg_IsMrg(*file, siblings.marriage));
}

TEST_F(PeopleCommandsTest, AWeddingOfUnknownParentsStays) {
    const ShownFamily siblings = Family(0, 0, {ann, bob});
    // The date is the only difference from the test before. The old record now holds a fact that
    // would be lost with it, so it stays with both children.
    Mrg_SetFactDate(*file, siblings.marriage, MRG_DATE_0, DateSet(1850, 0, 0, DatePlain));
    ShownFamily family = Family_OfPerson(*file, john);
    ask.choices = {bob};
    ASSERT_TRUE(Rel_AttachChild(*file, family, ask));
    EXPECT_EQ(Rec_GetChildren(*file, siblings.marriage), (People{ann, bob}));
}

TEST_F(PeopleCommandsTest, ASpouseStaysTheNaturalFatherOfHisOwnChildOnly) {
    const ShownFamily own = Family(john, 0, {ann});
    Family(Person(u"Other Gray"), 0, {bob});
    // Before John comes, Ann's tie to the empty father's place is step, and Bob's below is natural
    // by default. Each is the opposite of what it has to be afterwards.
    ShownFamily hers = Family(0, mary, {ann}, {ParentageStep});
    Rec_AddChild(*file, bob, {hers.marriage, {}, {}});
    ask.choices = {john};
    ASSERT_TRUE(Rel_AttachSpouse(*file, hers, ask));
    EXPECT_EQ(hers.husband, john);
    EXPECT_EQ(Link(ann, own).father.parentage, ParentageNatural);
    // John is Ann's natural father in his own family, so her step tie is corrected here. Bob has
    // another father by birth, so to him John can only be a stepfather.
    EXPECT_EQ(Link(ann, hers).father.parentage, ParentageNatural);
    EXPECT_EQ(Link(bob, hers).father.parentage, ParentageStep);
}

// The place of a father by birth who leaves is free for another only where the child has no other family.
TEST_F(PeopleCommandsTest, WhoeverLeavesLoosensOnlyTiesByBirth) {
    // Ann is a natural child with a second family, Bob an adopted one with a second family, and Cy
    // a natural one with no other.
    const RecordNo cy = Person(u"Cy Smith");
    ShownFamily family = Family(john, mary, {ann, cy});
    Rec_AddChild(*file, bob, {family.marriage, {ParentageAdopted}, {}});
    Family(Person(u"Carl Gray"), 0, {ann, bob}, {ParentageFoster});
    ASSERT_TRUE(Rel_DetachSpouse(*file, family, john, ask));
    const auto ties = [&](RecordNo child) {
        const ParentLink link = Link(child, family);
        return std::pair<int, int>(link.father.parentage, link.mother.parentage);
    };
    // Only Ann's tie to the father's place changes. Carl is no more than her foster father, so it
    // is enough that another family exists, whatever her tie to it is.
    EXPECT_EQ(ties(ann), (std::pair<int, int>(ParentageStep, ParentageNatural)));
    EXPECT_EQ(ties(bob), (std::pair<int, int>(ParentageAdopted, ParentageNatural)));
    EXPECT_EQ(ties(cy), (std::pair<int, int>(ParentageNatural, ParentageNatural)));
    EXPECT_EQ(family.wife, mary);
}

// A family has 99 children, and a person 99 marriages, at the most.
TEST_F(PeopleCommandsTest, TooManyRelativesAreRefusedOneWayOrAnother) {
    // Each family has 60 children, and 120 together would pass 99. So only the chosen one is
    // added, 60 + 1 = 61, the user is told once, and the question about the siblings isn't put.
    People many, others;
    for (int i = 0; i < 60; ++i) {
        many.push_back(Rec_NewInd(*file, SexMale));
        others.push_back(Rec_NewInd(*file, SexMale));
    }
    Family(0, 0, many);
    ShownFamily family = Family(john, mary, others);
    ask.choices = {many[0]};
    ASSERT_TRUE(Rel_AttachChild(*file, family, ask));
    EXPECT_EQ(Rec_GetChildCount(*file, family.marriage), 61) << "he comes alone";
    EXPECT_EQ(ask.told.size(), 1u);
    EXPECT_EQ(ask.about_siblings, u"");

    const RecordNo max = Person(u"Max Wood");
    for (int i = 0; i < 99; ++i) Family(max, 0, {Rec_NewInd(*file, SexMale)});
    // Max is at his limit in both directions. When he is on the page, the command stops before it
    // calls Choose, so Ann stays in the queue; as a candidate for Eve he is chosen first and then
    // rejected.
    ShownFamily his = Family_OfPerson(*file, max), hers = Family(0, Person(u"Eve Dahl", SexFemale), {bob});
    ask.choices = {ann};
    EXPECT_FALSE(Rel_AttachSpouse(*file, his, ask));
    EXPECT_EQ(ask.told.size(), 2u);
    EXPECT_EQ(ask.choices.size(), 1u) << "nobody was asked for";
    ask.choices = {max};
    EXPECT_FALSE(Rel_AttachSpouse(*file, hers, ask));
    EXPECT_EQ(ask.rejected, 1);
}

// Typed above a child who has parents by birth, the next ones are others.
TEST_F(PeopleCommandsTest, WhoIsLeftAloneKeepsThePlaceOfHisParentsByBirth) {
    // Ann gets both parents by birth and Bob only a mother. Cy, who is made in the table below,
    // has none.
    Family(Person(u"Carl Gray"), mary, {ann});
    Family(0, mary, {bob});
    const struct {
        RecordNo child;
        int father, mother;
    } cases[] = {{ann, ParentageStep, ParentageStep},
                 {bob, ParentageNatural, ParentageStep},
                 {Person(u"Cy Smith"), ParentageNatural, ParentageNatural}};
    for (const auto& each : cases) {
        // Adopted is the tie to the father who is about to leave. It must not turn up among the
        // ties that wait for the next parents.
        ShownFamily family = Family(john, 0, {each.child}, {ParentageAdopted});
        ASSERT_TRUE(Rel_DetachSpouse(*file, family, john, ask));
        // Without John only the child is left, and to_father and to_mother say what the next
        // parents will be to him. Bob has Mary, so another mother is a step one, while the place
        // of his father by birth is still open.
        EXPECT_EQ(family.lone_child, each.child);
        EXPECT_EQ(family.to_father.parentage, each.father);
        EXPECT_EQ(family.to_mother.parentage, each.mother);
    }
}

TEST_F(PeopleCommandsTest, AFamilyOfOneIsDissolvedAndItsLastMemberShown) {
    // Ann is to go alone. With the default answer Bob would leave with her.
    ask.siblings = false;
    ShownFamily children = Family(0, 0, {ann, bob});
    ASSERT_TRUE(Rel_DetachChild(*file, children, ann, ask));
    // Comparing the whole struct also shows that neither a marriage nor a special tie is left in
    // it.
    EXPECT_EQ(children, ShownFamily{.lone_child = bob});

    ShownFamily couple = Family(john, mary, {});
    const RecordNo marriage = couple.marriage;
    // The place gives the record something to lose, and the question has to end with that warning.
    Mrg_SetFactLine(*file, marriage, MRG_LINE_0, u"York");
    ASSERT_TRUE(Rel_DetachSpouse(*file, couple, john, ask));
    EXPECT_TRUE(ask.asked.back().ends_with(String_Load(Text::DetachingLosesData)))
        << "the place is lost with it";
    EXPECT_EQ(couple, ShownFamily{.wife = mary});
    EXPECT_FALSE(Mrg_IsMrg(*file, marriage));
}

TEST_F(PeopleCommandsTest, AnotherSpouseGetsTheChildrenAsAStepParent) {
    const ShownFamily family = Family(john, mary, {ann, bob}, {ParentageAdopted});
    for (const RecordNo person : {john, mary}) {
        // The last argument decides whether the children come along. Without them the new family
        // holds just the person.
        const RecordNo alone = Family_ForNewSpouse(*file, family, person, false);
        EXPECT_TRUE(Rec_GetChildren(*file, alone).empty());
        const RecordNo marriage = Family_ForNewSpouse(*file, family, person, true);
        EXPECT_EQ(Rec_GetChildren(*file, marriage), (People{ann, bob}));
        EXPECT_EQ(Rec_GetHusband(*file, marriage), person == john ? john : 0);
        EXPECT_EQ(Rec_GetWife(*file, marriage), person == mary ? mary : 0);
        // Link reads only the marriage of a family, so a ShownFamily with nothing else in it will
        // do.
        const ParentLink link = Link(bob, {.marriage = marriage});
        // Whoever gets the new spouse keeps the old tie, adopted for John and natural for Mary.
        // The empty place beside them is given a step tie.
        EXPECT_EQ(link.father.parentage, person == john ? ParentageAdopted : ParentageStep);
        EXPECT_EQ(link.mother.parentage, person == john ? ParentageStep : ParentageNatural);
    }
}

// Other parents, of whom one may be the father or mother that the children have.
TEST_F(PeopleCommandsTest, NewParentsAreThoseOfTheChildOrOfAllChildren) {
    ShownFamily family = Family(john, mary, {ann, bob});
    const ParentSide adopted{ParentageAdopted}, step{ParentageStep};
    // In the last row adopted is passed for the mother, and natural is expected all the same. Mary
    // is kept from the old family, so Ann's tie to her there counts and not the one passed in.
    const struct {
        NewParents parents;
        bool with_siblings;
        People children;
        RecordNo husband, wife;
        int father, mother;  // what they are to Ann
    } cases[] = {
        {{adopted, adopted}, false, {}, 0, 0, 0, 0},
        {{adopted, adopted}, true, {ann, bob}, 0, 0, ParentageAdopted, ParentageAdopted},
        {{{}, step, family.marriage, true, false}, false, {ann}, john, 0, ParentageNatural, ParentageStep},
        {{step, adopted, family.marriage, false, true},
         true,
         {ann, bob},
         0,
         mary,
         ParentageStep,
         ParentageNatural},
    };
    for (const auto& each : cases) {
        // The rows share one file without a rollback, so Ann gathers sets of parents. The checks
        // therefore look only at the marriage that is returned.
        const RecordNo marriage = Family_ForNewParents(*file, family, ann, each.parents, each.with_siblings);
        EXPECT_EQ(marriage != 0, !each.children.empty());
        // A single child without any known parent needs no record. The result is 0, and the tie is
        // found in the shown family, where it waits for a father.
        if (!marriage) {
            EXPECT_EQ(family.to_father, adopted);
            continue;
        }
        EXPECT_EQ(Rec_GetChildren(*file, marriage), each.children);
        EXPECT_EQ(Rec_GetHusband(*file, marriage), each.husband);
        EXPECT_EQ(Rec_GetWife(*file, marriage), each.wife);
        // Whatever is said of Ann, her brother's mother by birth stays so.
        if (each.with_siblings && each.wife) {
            EXPECT_EQ(Link(bob, {.marriage = marriage}).mother.parentage, ParentageNatural);
        }
        const ParentLink link = Link(ann, {.marriage = marriage});
        EXPECT_EQ(link.father.parentage, each.father);
        EXPECT_EQ(link.mother.parentage, each.mother);
    }
}

TEST_F(PeopleCommandsTest, BesideAnotherMotherEachKeepsHisTieToTheFather) {
    const ParentSide adopted{ParentageAdopted, true};
    // Ann is John's natural child and Bob his adopted one. The call below passes a natural tie to
    // the father, which is right for Ann only.
    ShownFamily family = Family(john, mary, {ann});
    Rec_AddChild(*file, bob, {family.marriage, adopted, {}});
    const RecordNo marriage =
        Family_ForNewParents(*file, family, ann, {{}, {ParentageStep}, family.marriage, true, false}, true);
    // The old family is read as well, since making the new one must leave it as it was. Whole
    // sides are compared, not the parentage alone.
    for (const RecordNo of : {family.marriage, marriage}) {
        EXPECT_EQ(Link(ann, {.marriage = of}).father, ParentSide{});
        EXPECT_EQ(Link(bob, {.marriage = of}).father, adopted);
    }
}

TEST_F(PeopleCommandsTest, DetachedSiblingsStayTogether) {
    ShownFamily family = Family(john, 0, {ann, bob});
    // By default the siblings go too, so John is left with nobody and loses the marriage. The page
    // follows the children, who are now a family without parents.
    ASSERT_TRUE(Rel_DetachChild(*file, family, bob, ask));
    EXPECT_EQ(family.husband, 0u);
    EXPECT_EQ(Rec_GetChildren(*file, family.marriage), (People{ann, bob}));
    EXPECT_EQ(Rec_GetMarriageCount(*file, john), 0);
}

TEST_F(PeopleCommandsTest, DeletingTheOnlyPersonLeadsToHisParents) {
    const ShownFamily parents = Family(john, mary, {bob});
    // Bob has no family of his own. Once he is gone nobody is left on this page, so it turns to
    // the family in which he was a child.
    ShownFamily family = Family_OfPerson(*file, bob);
    ASSERT_TRUE(Rel_DeleteFocused(*file, family, bob, ask));
    EXPECT_EQ(family, parents);
    EXPECT_FALSE(Ind_IsInUse(*file, bob));
}

TEST_F(PeopleCommandsTest, DeletingNamesTheTextsThatWouldLackAPicture) {
    ShownFamily family = Family(john, mary, {ann, bob});
    const RecordNo picture = Attch_Create(*file, ann);
    Attch_SetType(*file, picture, AttchOle);
    Attch_SetObj(*file, picture, ObjStore_NewFileId(*file, ObjKind::Storage));
    // The picture is linked from both ends: it names Ann as its owner, and she has it at one of
    // her positions.
    Attch_SetIndOwner(*file, picture, ann);
    Rec_SetAttch(*file, IndRef(ann), AttchFixedPositions + 1, picture);
    const BookItem text = Book_InsertItem(*file, Book_New(*file, u"Us"), BookTextItem);
    Book_SetItemTitle(*file, text, u"Our Childhood");
    Book_SetItemStyle(*file, text, Style_CopyToFile(*file, Style_GetPermanent(*file, PermTimeline), *file));
    // This list ties the text to the picture and so to Ann. The question about her must name the
    // text, and the one about Bob must not.
    Book_WriteObjectList(*file, text, {{picture, Attch_GetObj(*file, picture)}});
    // Saying No leaves both people in place, so one family serves for two questions: asked[0] is
    // about Ann and asked[1] about Bob.
    ask.yes = false;
    for (const RecordNo person : {ann, bob}) EXPECT_FALSE(Rel_DeleteFocused(*file, family, person, ask));
    EXPECT_NE(ask.asked[0].find(u"Our Childhood"), std::u16string::npos);
    EXPECT_EQ(ask.asked[1].find(u"Our Childhood"), std::u16string::npos);
    damaged = true;  // the picture has no content
}

TEST_F(PeopleCommandsTest, AChildMovesBeforeTheOneThatIsClicked) {
    const People all{ann, bob, Person(u"Cy Smith"), Person(u"Di Smith")};
    const ShownFamily family = Family(john, mary, all);
    // Positions count from 1. Moving 1 to 4 puts the first child before the fourth, which gives 2,
    // 3, 1, 4. With four children, 5 is one past the last and means the end.
    const struct {
        int from, to;
        People order;
    } cases[] = {{1, 4, {all[1], all[2], all[0], all[3]}},
                 {4, 2, {all[0], all[3], all[1], all[2]}},
                 {2, 5, {all[0], all[2], all[3], all[1]}}};
    for (const auto& each : cases) {
        ChildMove move;
        // The first call only notes the child in move and returns false, as nothing has changed
        // yet. The second one gets the same move and does the work.
        EXPECT_FALSE(Rel_MoveChild(*file, family, each.from, move, ask));
        EXPECT_TRUE(Rel_MoveChild(*file, family, each.to, move, ask));
        EXPECT_EQ(Rec_GetChildren(*file, family.marriage), each.order);
        // Each row is written for the original order, so the move is taken back.
        Cache_Rollback(*file);
    }

    // One that has left between the two steps doesn't come back.
    ChildMove move;
    // The first step notes Ann, and she is deleted before the second. That step must see that she
    // is gone, tell the user and clear move.
    Rel_MoveChild(*file, family, 1, move, ask);
    Rec_DeleteWithLinks(*file, ann);
    EXPECT_FALSE(Rel_MoveChild(*file, family, 3, move, ask));
    EXPECT_EQ(ask.told, std::vector{String_Load(Text::MoveIsOff)});
    EXPECT_EQ(move.child, 0u);
}

TEST_F(PeopleCommandsTest, ChildrenSortByBirthThenNameWithTheUndatedFirst) {
    const RecordNo zoe = Person(u"Zoe Smith", SexFemale, 1880), eve = Person(u"Eve Smith", SexFemale, 1880),
                   max = Person(u"Max Smith", SexMale, 1870);
    Ind_SetFactDate(*file, ann, IND_DATE_0, DateSet(1870, 0, 0, DateAfter));
    Ind_SetFactDate(*file, max, IND_DATE_0, DateSet(1870, 6, 5, DatePlain));
    // Each rule has somebody to move here. Bob has no date and comes first, Max's day in June 1870
    // goes before Ann's "after 1870", and Eve passes Zoe by name, as both have 1880.
    const ShownFamily family = Family(john, mary, {ann, zoe, eve, bob, max});
    ASSERT_TRUE(Rel_SortChildren(*file, family, ask));
    EXPECT_EQ(Rec_GetChildren(*file, family.marriage), (People{bob, max, ann, eve, zoe}));
}

TEST_F(PeopleCommandsTest, NinetyNineChildrenAreTheMost) {
    ShownFamily family = Family(john, mary, {ann});
    // Ann is the first child, so 98 more fill the family. Each new one takes place 1 and pushes
    // her down, which leaves her at 99.
    for (int i = 1; i < 99; ++i) ASSERT_TRUE(Rel_InsertChild(*file, family, 1, ask)) << i;
    EXPECT_FALSE(Rel_InsertChild(*file, family, 1, ask));
    EXPECT_EQ(ask.told.size(), 1u);
    // The limit holds for somebody who exists already, too.
    ask.choices = {bob};
    EXPECT_FALSE(Rel_AttachChild(*file, family, ask));
    EXPECT_EQ(Rec_FindChild(*file, family.marriage, ann), 99);
}

TEST_F(PeopleCommandsTest, InsertingBesideALoneChildLeavesNaturalTiesForTheNext) {
    // There is no marriage yet, only a child and the tie that waits for a father. Inserting makes
    // the record and moves adopted into Ann's link. The waiting tie is then reset, or it would be
    // left for whoever comes next.
    ShownFamily family{.lone_child = ann, .to_father = {ParentageAdopted}};
    ASSERT_TRUE(Rel_InsertChild(*file, family, 1, ask));
    EXPECT_EQ(Rec_FindChild(*file, family.marriage, ann), 2);
    EXPECT_EQ(Link(ann, family).father.parentage, ParentageAdopted);
    EXPECT_EQ(family.to_father, ParentSide{});
}

// The user says No to everything, and reads what it was about.
TEST_F(PeopleCommandsTest, EachQuestionNamesThoseWhomItIsAbout) {
    // The dates decide which warnings appear. John lives from 1850 to 1900, so Zoe, born in 1950,
    // comes too late for him, and Tim, born in 1800, is too old to be his child.
    const RecordNo zoe = Person(u"Zoe Hill", SexFemale, 1950), tim = Person(u"Tim Wood", SexMale, 1800),
                   eve = Person(u"Eve Dahl", SexFemale), max = Person(u"Max Dahl");
    Ind_SetFactDate(*file, john, IND_DATE_0, DateSet(1850, 0, 0, DatePlain));
    Ind_SetFactDate(*file, john, IND_DATE_1, DateSet(1900, 0, 0, DatePlain));
    ShownFamily family = Family(john, mary, {ann, bob}), couple = Family(max, eve, {}),
                single = Family_OfPerson(*file, john), nobody;
    Mrg_SetFactLine(*file, couple.marriage, MRG_LINE_0, u"York");
    // With the couple above, these two lines give Max and Eve a second marriage and Tim two sets
    // of parents, for which deleting has texts of its own.
    Family(max, 0, {tim});
    Family(0, eve, {tim});
    ask.yes = ask.siblings = false;
    // Shared by the rows below. The prompt for the second click comes through Confirm, so the
    // answer No has to leave no child noted.
    ChildMove move;
    // Only one candidate is queued. If he is rejected, the empty queue ends the command.
    const auto attach_child = [&](RecordNo child) {
        ask.choices = {child}, Rel_AttachChild(*file, family, ask);
    };
    const auto attach_spouse = [&](RecordNo spouse) {
        ask.choices = {spouse}, Rel_AttachSpouse(*file, single, ask);
    };
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { Rel_DetachChild(*file, family, bob, ask); },
         "Do you want to detach Bob Smith from this family?"},
        {[&] { Rel_DetachChild(*file, family, john, ask); },
         "Please click the name of the child whom you want to det"},
        {[&] { Rel_DetachSpouse(*file, family, mary, ask); },
         "Do you want to detach Mary Jones from this family? Ann Smith and"},
        {[&] { Rel_DetachSpouse(*file, couple, eve, ask); }, "Do you want to detach Eve Dahl from Max Dahl?"},
        {[&] { Rel_DetachSpouse(*file, family, ann, ask); }, "Please click the name of the husband or wife"},
        {[&] { Rel_DetachSpouse(*file, single, john, ask); }, "This person is in no family"},
        {[&] { Rel_DeleteFocused(*file, family, ann, ask); }, "Do you want to delete Ann Smith, with all"},
        {[&] { Rel_DeleteFocused(*file, couple, max, ask); }, "Max Dahl has more than one marriage"},
        {[&] { Rel_DeleteFocused(*file, family, tim, ask); }, "Tim Wood has more than one set of parents"},
        {[&] { Rel_DeleteFocused(*file, family, 0, ask); },
         "Please click the name of the person whom you want to delete"},
        {[&] { attach_spouse(zoe); }, "Of Zoe Hill and John Smith, one died before the other was born"},
        {[&] { attach_spouse(eve); }, "Do you want to attach Eve Dahl as the spouse of John Smith"},
        {[&] { Rel_AttachSpouse(*file, family, ask); }, "This family has both partners already"},
        {[&] { Rel_AttachSpouse(*file, nobody, ask); }, "Nobody is on the page yet"},
        {[&] { Rel_AttachChild(*file, nobody, ask); }, "Nobody is on the page yet"},
        {[&] { attach_child(tim); }, "Tim Wood was born before John Smith"},
        {[&] { attach_child(zoe); }, "Do you want to attach Zoe Hill as a child of this family"},
        {[&] { Rel_InsertChild(*file, family, 0, ask); },
         "Please click the child that the new one should come before"},
        {[&] { Rel_MoveChild(*file, family, 0, move, ask); },
         "Please click the name of the child whom you want to move"},
        {[&] { Rel_MoveChild(*file, family, 2, move, ask); },
         "Click the child that Bob Smith should come before"},
        {[&] { Rel_SortChildren(*file, family, ask); }, "The children will be sorted by their birth dates"},
        {[&] { Rel_MergeSpecific(*file, family, 0, ask, {}); },
         "Please click the name of the person whom you want to merge"},
    };
    const People before = Rec_GetChildren(*file, family.marriage);
    for (const auto& [command, text] : cases) {
        ask.asked.clear();
        ask.told.clear();
        command();
        // A command may either ask or tell. Both kinds go into one list, so that exactly one text
        // per command can be demanded.
        ask.asked.insert(ask.asked.end(), ask.told.begin(), ask.told.end());
        ASSERT_EQ(ask.asked.size(), 1u) << text;
        EXPECT_TRUE(ToUtf8(ask.asked[0]).starts_with(text)) << ToUtf8(ask.asked[0]) << "\n" << text;
    }
    EXPECT_EQ(Rec_GetChildren(*file, family.marriage), before);
    EXPECT_EQ(move.child, 0u) << "nobody is being moved";
    // Choosing 0 is the same as cancelling, but the title has been noted by then.
    attach_child(0);
    EXPECT_EQ(ask.title, u"Choose a Child of John Smith and Mary Jones");
    attach_spouse(0);
    EXPECT_EQ(ask.title, u"Choose the Spouse of John Smith");
    Rel_DetachChild(*file, family, bob, ask);
    EXPECT_EQ(ask.about_siblings, u"Do you want to detach the brothers and sisters of Bob Smith, too?");
}

// Two of the same name would else read alike.
TEST_F(PeopleCommandsTest, WhoeverIsMergedIsToldByARelative) {
    const RecordNo tim = Person(u"Tim Wood"), tom = Person(u"Tom Wood"), ted = Person(u"Ted Wood"),
                   max = Person(u"Max Wood");
    // Tim has a spouse, Tom a parent and Ted a child, so each is told by another kind of relative.
    // Max has none, and his name stands alone.
    Family(tim, mary, {});
    Family(john, 0, {tom});
    Family(ted, 0, {bob});
    ask.yes = false;
    const std::pair<RecordNo, const char*> cases[] = {{tim, "Tim Wood, spouse of Mary Jones\n"},
                                                      {tom, "Tom Wood, child of John Smith\n"},
                                                      {ted, "Ted Wood, parent of Bob Smith\n"},
                                                      {max, "Max Wood\n"}};
    constexpr int last_step = 37;
    // Opens an action with one change in it. If the command began an action of its own before the
    // user agrees, another number would be found at the end.
    Undo_BeginAction(*file, last_step);
    Ind_SetRefNum(*file, ann, u"7");
    for (const auto& [person, text] : cases) {
        ask.choices = {person};
        Rel_MergeSpecific(*file, {}, ann, ask, [](RecordNo, RecordNo, int) { FAIL(); });
        EXPECT_NE(ToUtf8(ask.asked.back()).find(text), std::string::npos) << ToUtf8(ask.asked.back());
    }
    EXPECT_EQ(Undo_GetAction(*file), last_step) << "who says No can still undo what he did before";
}

TEST_F(PeopleCommandsTest, ADuplicateIsOfferedUntilTheUserSaysNoOrSkipsIt) {
    const RecordNo old = Person(u"Tom Gray", SexMale, 1850), typed = Person(u"Tom Gray", SexMale, 1850);
    Family(john, mary, {old});
    // The first callback leaves both records alone, as when the user skips the pair. The second
    // deletes the first record that it is given, as a merge would.
    const MergePair skips = [](RecordNo, RecordNo, int) {};
    const MergePair merges = [&](RecordNo first, RecordNo, int) { Rec_DeleteWithLinks(*file, first); };
    EXPECT_EQ(Rel_CheckDuplicates(*file, {}, typed, ask, skips), 0u);
    // A pair that was skipped isn't offered again. The merging callback isn't reached, both
    // records live on, and two calls have asked only one question.
    EXPECT_EQ(Rel_CheckDuplicates(*file, {}, typed, ask, merges), 0u);
    EXPECT_EQ(ask.asked.size(), 1u);
    EXPECT_EQ(ask.told.size(), 1u) << "that there is another one";
    EXPECT_NE(ask.asked[0].find(u"Tom Gray, child of John Smith\n"), std::u16string::npos);

    ask.choices = {typed};
    // Choosing the person by hand works in spite of the skip. The typed record is deleted, and the
    // one that the command was called for is returned.
    EXPECT_EQ(Rel_MergeSpecific(*file, {}, old, ask, merges), old);
    EXPECT_FALSE(Ind_IsInUse(*file, typed));
}

TEST_F(PeopleCommandsTest, ParentAndChildAreNotMergedAndStayMarkedAsDifferent) {
    const ShownFamily family = Family(john, mary, {bob});
    for (const RecordNo n : {john, bob}) Ind_SetFlag(*file, n, IND_DONT_MAKE_SAME, true);
    // Bob is John's child and Mary his wife. Both are rejected, the queue runs out, and 0 is
    // returned without any merging.
    ask.choices = {bob, mary};
    EXPECT_EQ(Rel_MergeSpecific(*file, family, john, ask, [](RecordNo, RecordNo, int) { FAIL(); }), 0u);
    EXPECT_EQ(ask.rejected, 2);
    EXPECT_TRUE(Ind_GetFlag(*file, bob, IND_DONT_MAKE_SAME));
}

}  // namespace
