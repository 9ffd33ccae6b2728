#include "editors/relations/people_commands.h"

#include <deque>

#include "editors/relations/duplicates.h"
#include "model/fields/field_text.h"
#include "model/model_test.h"

namespace {

// Chooses the people that it is given, one after the other, and agrees to everything else.
struct Answers : RelationQuestions {
    std::deque<RecordNo> choices;
    bool yes = true, siblings = true;
    std::optional<ParentLink> relationship;
    std::vector<std::u16string> told, asked;
    int rejected = 0;

    bool Confirm(const std::u16string& text, Tone) override { return asked.push_back(text), yes; }
    bool WithSiblings(const std::u16string&, bool) override { return siblings; }
    RecordNo Choose(const PersonWanted&) override {
        if (choices.empty()) return 0;
        const RecordNo next = choices.front();
        return choices.pop_front(), next;
    }
    ParentLink SetRelationship(RecordNo, const ParentLink& link, bool) override {
        return relationship ? ParentLink{link.marriage, relationship->father, relationship->mother} : link;
    }
    void Tell(const std::u16string& text) override { told.push_back(text); }
    void Refuse(const std::u16string& text, std::string_view) override { Tell(text); }
    bool Reject(const std::u16string&, std::string_view) override { return ++rejected; }
    void Done(const std::u16string&) override {}
};

using People = std::vector<RecordNo>;

struct PeopleCommandsTest : ModelTest {
    RecordNo Person(std::u16string_view name, Sex sex = SexMale, int born = 0) {
        const RecordNo n = Rec_NewInd(*file, sex);
        Ind_SetName(*file, n, IND_NAME, Name_SetText(name));
        if (born) Ind_SetFactDate(*file, n, IND_DATE_0, DateSet(born, 0, 0, DatePlain));
        return n;
    }
    ShownFamily Family(RecordNo husband, RecordNo wife, const People& children, ParentSide to_father = {}) {
        const RecordNo marriage = Rec_NewMrg(*file);
        if (husband) Rec_AddMarriage(*file, husband, marriage, true);
        if (wife) Rec_AddMarriage(*file, wife, marriage, false);
        for (const RecordNo child : children) Rec_AddChild(*file, child, {marriage, to_father, {}});
        return Family_OfMarriage(*file, marriage);
    }
    ParentLink Link(RecordNo child, const ShownFamily& family) {
        return Rec_GetParentLink(*file, child, Rec_FindParents(*file, family.marriage, child));
    }

    Answers ask;
    const RecordNo john = Person(u"John Smith"), mary = Person(u"Mary Jones", SexFemale);
    const RecordNo ann = Person(u"Ann Smith", SexFemale), bob = Person(u"Bob Smith");
};

TEST_F(PeopleCommandsTest, NobodyBecomesHisOwnAncestorOrAChildTwice) {
    const RecordNo grandfather = Person(u"Old Smith");
    Family(grandfather, 0, {john});
    ShownFamily family = Family(john, mary, {ann});
    ask.choices = {john, mary, grandfather, ann};
    EXPECT_FALSE(Rel_AttachChild(*file, family, ask));
    EXPECT_EQ(ask.rejected, 4);

    const RecordNo grandchild = Person(u"Young Gray", SexFemale);
    Family(0, ann, {grandchild});
    ShownFamily open = Family(john, 0, {ann}, {});
    ask.choices = {john, ann, grandchild};
    EXPECT_FALSE(Rel_AttachSpouse(*file, open, ask));
    EXPECT_EQ(ask.rejected, 7);
}

TEST_F(PeopleCommandsTest, SiblingsKeepTheTiesThatTheyHaveToAParent) {
    const ShownFamily first = Family(john, 0, {ann});
    const ParentSide adopted{ParentageAdopted, true};
    Rec_AddChild(*file, bob, {first.marriage, adopted, {}});
    ShownFamily second = Family(john, mary, {});
    ask.choices = {ann};
    ask.relationship = ParentLink{};
    ASSERT_TRUE(Rel_AttachChild(*file, second, ask));
    EXPECT_EQ(Rec_GetChildren(*file, second.marriage), (People{ann, bob}));
    EXPECT_EQ(Link(bob, first).father, adopted);
    EXPECT_EQ(Link(bob, second).father, adopted);
    EXPECT_EQ(Rec_GetMother(*file, bob, true), mary);
}

TEST_F(PeopleCommandsTest, SiblingsWithoutParentsLeaveNoFamilyBehind) {
    const ShownFamily siblings = Family(0, 0, {ann, bob});
    ShownFamily family = Family_OfPerson(*file, john);
    ask.choices = {bob};
    ASSERT_TRUE(Rel_AttachChild(*file, family, ask));
    EXPECT_EQ(Rec_GetChildren(*file, family.marriage), (People{ann, bob}));
    EXPECT_FALSE(Mrg_IsMrg(*file, siblings.marriage));
}

TEST_F(PeopleCommandsTest, ASpouseStaysTheNaturalFatherOfHisOwnChildOnly) {
    const ShownFamily own = Family(john, 0, {ann});
    Family(Person(u"Other Gray"), 0, {bob});
    ShownFamily hers = Family(0, mary, {ann}, {ParentageStep});
    Rec_AddChild(*file, bob, {hers.marriage, {}, {}});
    ask.choices = {john};
    ASSERT_TRUE(Rel_AttachSpouse(*file, hers, ask));
    EXPECT_EQ(hers.husband, john);
    EXPECT_EQ(Link(ann, own).father.parentage, ParentageNatural);
    EXPECT_EQ(Link(ann, hers).father.parentage, ParentageNatural);
    EXPECT_EQ(Link(bob, hers).father.parentage, ParentageStep);
}

TEST_F(PeopleCommandsTest, AFamilyOfOneIsDissolvedAndItsLastMemberShown) {
    ask.siblings = false;
    ShownFamily children = Family(0, 0, {ann, bob});
    ASSERT_TRUE(Rel_DetachChild(*file, children, ann, ask));
    EXPECT_EQ(children, ShownFamily{.lone_child = bob});

    ShownFamily couple = Family(john, mary, {});
    const RecordNo marriage = couple.marriage;
    Mrg_SetFactLine(*file, marriage, MRG_LINE_0, u"York");
    ASSERT_TRUE(Rel_DetachSpouse(*file, couple, john, ask));
    EXPECT_TRUE(ask.asked.back().ends_with(String_Load(6185))) << "the place is lost with it";
    EXPECT_EQ(couple, ShownFamily{.wife = mary});
    EXPECT_FALSE(Mrg_IsMrg(*file, marriage));
}

TEST_F(PeopleCommandsTest, DetachedSiblingsStayTogether) {
    ShownFamily family = Family(john, 0, {ann, bob});
    ASSERT_TRUE(Rel_DetachChild(*file, family, bob, ask));
    EXPECT_EQ(family.husband, 0u);
    EXPECT_EQ(Rec_GetChildren(*file, family.marriage), (People{ann, bob}));
    EXPECT_EQ(Rec_GetMarriageCount(*file, john), 0);
}

TEST_F(PeopleCommandsTest, DeletingTheOnlyPersonLeadsToHisParents) {
    const ShownFamily parents = Family(john, mary, {bob});
    ShownFamily family = Family_OfPerson(*file, bob);
    ASSERT_TRUE(Rel_DeleteFocused(*file, family, bob, ask));
    EXPECT_EQ(family, parents);
    EXPECT_FALSE(Ind_IsInUse(*file, bob));
}

TEST_F(PeopleCommandsTest, AChildMovesBeforeTheOneThatIsClicked) {
    const People all{ann, bob, Person(u"Cy Smith"), Person(u"Di Smith")};
    const ShownFamily family = Family(john, mary, all);
    const struct {
        int from, to;
        People order;
    } cases[] = {{1, 4, {all[1], all[2], all[0], all[3]}},
                 {4, 2, {all[0], all[3], all[1], all[2]}},
                 {2, 5, {all[0], all[2], all[3], all[1]}}};
    for (const auto& each : cases) {
        ChildMove move;
        EXPECT_FALSE(Rel_MoveChild(*file, family, each.from, move, ask));
        EXPECT_TRUE(Rel_MoveChild(*file, family, each.to, move, ask));
        EXPECT_EQ(Rec_GetChildren(*file, family.marriage), each.order);
        Cache_Rollback(*file);
    }

    // One that has left between the two steps doesn't come back.
    ChildMove move;
    Rel_MoveChild(*file, family, 1, move, ask);
    Rec_DeleteWithLinks(*file, ann);
    EXPECT_FALSE(Rel_MoveChild(*file, family, 3, move, ask));
    EXPECT_EQ(ask.told, std::vector{String_Load(6038)});
    EXPECT_EQ(move.child, 0u);
}

TEST_F(PeopleCommandsTest, ChildrenSortByBirthThenNameWithTheUndatedFirst) {
    const RecordNo zoe = Person(u"Zoe Smith", SexFemale, 1880), eve = Person(u"Eve Smith", SexFemale, 1880),
                   max = Person(u"Max Smith", SexMale, 1870);
    const ShownFamily family = Family(john, mary, {zoe, eve, bob, max});
    ASSERT_TRUE(Rel_SortChildren(*file, family, ask));
    EXPECT_EQ(Rec_GetChildren(*file, family.marriage), (People{bob, max, eve, zoe}));
}

TEST_F(PeopleCommandsTest, InsertingBesideALoneChildLeavesNaturalTiesForTheNext) {
    ShownFamily family{.lone_child = ann, .to_father = {ParentageAdopted}};
    ASSERT_TRUE(Rel_InsertChild(*file, family, 1, ask));
    EXPECT_EQ(Rec_FindChild(*file, family.marriage, ann), 2);
    EXPECT_EQ(Link(ann, family).father.parentage, ParentageAdopted);
    EXPECT_EQ(family.to_father, ParentSide{});
}

TEST_F(PeopleCommandsTest, ADuplicateIsOfferedUntilTheUserSaysNoOrSkipsIt) {
    const RecordNo old = Person(u"Tom Gray", SexMale, 1850), typed = Person(u"Tom Gray", SexMale, 1850);
    const MergePair skips = [](RecordNo, RecordNo) {};
    const MergePair merges = [&](RecordNo first, RecordNo) { Rec_DeleteWithLinks(*file, first); };
    EXPECT_EQ(Rel_CheckDuplicates(*file, {}, typed, ask, skips), 0u);
    EXPECT_EQ(Rel_CheckDuplicates(*file, {}, typed, ask, merges), 0u);
    EXPECT_EQ(ask.asked.size(), 1u);
    EXPECT_EQ(ask.told.size(), 1u) << "that there is another one";

    ask.choices = {typed};
    EXPECT_EQ(Rel_MergeSpecific(*file, {}, old, ask, merges), old);
    EXPECT_FALSE(Ind_IsInUse(*file, typed));
}

TEST_F(PeopleCommandsTest, ParentAndChildAreNotMergedAndStayMarkedAsDifferent) {
    const ShownFamily family = Family(john, mary, {bob});
    for (const RecordNo n : {john, bob}) Ind_SetFlag(*file, n, IND_DONT_MAKE_SAME, true);
    ask.choices = {bob, mary};
    EXPECT_EQ(Rel_MergeSpecific(*file, family, john, ask, [](RecordNo, RecordNo) { FAIL(); }), 0u);
    EXPECT_EQ(ask.rejected, 2);
    EXPECT_TRUE(Ind_GetFlag(*file, bob, IND_DONT_MAKE_SAME));
}

}  // namespace
