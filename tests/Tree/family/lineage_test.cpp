/*
 * Builds lineages from small families and checks who gets a box, how often, and what the box says
 * about him. The tests add people and families to a file, make a Lineage from it with a root and a
 * scope, and then walk the tree from root() or count its flat list of nodes with Shown. A scope
 * counts the root's own generation as the first, so .ancestors = 2 reaches the parents.
 */
#include "Tree/family/lineage.h"

#include "Tree/chart_test.h"
#include "storage/styles/style.h"

namespace {

struct LineageTest : ChartTest {
    static std::multiset<RecordNo> Shown(const Lineage& lineage) {
        std::multiset<RecordNo> people;
        for (const TreeNode& node : lineage.nodes) people.insert(node.who.individual);
        return people;
    }
};

TEST_F(LineageTest, RepeatedPeopleCarryANumberAndBringTheirRelativesOnlyWithDuplicates) {
    const Cousins c = MarriedCousins();
    const RecordNo oldest = Person();
    Family(oldest, 0, {c.grandfather});

    const Lineage with(*file, c.child, {.ancestors = 9});
    EXPECT_EQ(Shown(with).count(oldest), 2);
    EXPECT_EQ(with.generations(), 5);
    const TreeNode& root = with.root();
    // The numbers go to repeated people, not to their boxes: both boxes of the grandfather carry
    // 1, and his wife, met after him, gets 2. Whoever has a single box keeps 0.
    EXPECT_EQ(root.father->father->father->who.repeat, 1);
    EXPECT_EQ(root.mother->father->father->who.repeat, 1);
    EXPECT_EQ(root.mother->father->mother->who.repeat, 2);
    EXPECT_EQ(root.mother->who.repeat, 0);
    // Here one line is followed to its top before the next: the grandfather is 1, his father 2,
    // and so the grandmother becomes 3.
    const Lineage in_depth(*file, c.child, {.ancestors = 9, .in_depth = true});
    EXPECT_EQ(in_depth.root().mother->father->mother->who.repeat, 3);

    const Lineage without(*file, c.child, {.ancestors = 9, .duplicates = false});
    // Even without duplicates the grandfather stands above both of his sons, but his father is
    // above him only once.
    EXPECT_EQ(Shown(without).count(c.grandfather), 2);
    EXPECT_EQ(Shown(without).count(oldest), 1);
    EXPECT_EQ(Shown(Lineage(*file, oldest, {.descendants = 9})).count(c.child), 2);
    EXPECT_EQ(Shown(Lineage(*file, oldest, {.descendants = 9, .duplicates = false})).count(c.child), 1);
}

TEST_F(LineageTest, ParentsWhoAreLeftOutOrNotNatural) {
    const RecordNo child = Person(), father = Person(), mother = Person(SexFemale);
    // The adoption belongs to the link with the father, and its true keeps him out of the chart.
    // The link with the mother has the defaults.
    Rec_AddChild(*file, child, {Family(father, mother), {ParentageAdopted, true}, {}});

    const Lineage up(*file, child, {.ancestors = 2});
    EXPECT_EQ(Shown(up), (std::multiset{child, mother}));
    EXPECT_FALSE(up.root().who.natural);
    EXPECT_TRUE(up.root().mother->who.natural);
    EXPECT_EQ(Shown(Lineage(*file, father, {.descendants = 2})), (std::multiset{father, mother}));
}

TEST_F(LineageTest, MissingAncestors) {
    const RecordNo child = Person();
    Family(Person(), 0, {child});
    // Three full generations make 1 + 2 + 4 = 7 boxes, so the unknown mother gets parents too.
    // With TakeRoom only the generation that has somebody in it is filled up: child, father and an
    // unseen mother.
    EXPECT_EQ(Lineage(*file, child, {.ancestors = 3, .missing = MissingAncestors::Shown}).nodes.size(), 7);
    const Lineage perfect(*file, child, {.ancestors = 3, .missing = MissingAncestors::TakeRoom});
    EXPECT_EQ(perfect.nodes.size(), 3);
    EXPECT_EQ(perfect.root().mother->kind, BoxKind::Unseen);
}

TEST_F(LineageTest, ADirectLineGoesAllTheWayAndEndsWithItsRoot) {
    const RecordNo root = Person(), wife = Person(SexFemale), son = Person(), brother = Person(),
                   end = Person();
    Family(root, wife, {brother, son});
    Family(root, Person(SexFemale), {Person()});
    Family(brother, Person(SexFemale), {Person()});
    Family(son, 0, {end});
    Family(end, Person(SexFemale), {Person()});
    const RecordNo style = Style_GetPermanent(*file, PermHourglass);
    for (const auto& [key, value] :
         {std::pair(Opt::LineRoot, root), {Opt::LineEnd, end}, {Opt::AllDescendants, 0}})
        Style_SetValue(*file, style, key, value);
    const auto shown = [&](RecordNo of) {
        return Shown(Lineage(*file, of, {.descendants = 2, .line = DirectLine_Read(*file, style, of)}));
    };

    file->marks.Set(brother, true);
    // Two generations are asked for, but the line goes on to end in the third. The second family
    // of root and the family of end stay out.
    EXPECT_EQ(shown(root), (std::multiset{root, wife, son, end}));
    EXPECT_EQ(Cache_GetMarkCount(*file), 1);
    Style_SetValue(*file, style, Opt::LineSiblings, 1);
    EXPECT_EQ(shown(root), (std::multiset{root, wife, brother, son, end}));

    // As brother isn't the root of the line, he gets an ordinary chart with wife and child, and
    // AllDescendants turns from 0 to 1. That is why root is asked about first.
    EXPECT_EQ(shown(brother).size(), 3);
    EXPECT_EQ(Style_GetValue(*file, style, Opt::AllDescendants), 1);
}

TEST_F(LineageTest, WhoIsHisOwnAncestorIsMetOnceMore) {
    damaged = true;
    const RecordNo he = Person(), she = Person(SexFemale), son = Person(), his_wife = Person(SexFemale);
    Family(he, she, {son});
    Family(son, his_wife, {he});
    // Upwards these are he, his parents son and his_wife, and above son once more he and she. His
    // second box ends the line, although relatives are repeated by default.
    EXPECT_EQ(Lineage(*file, he, {.ancestors = 99, .descendants = 0}).nodes.size(), 5);
    EXPECT_EQ(Lineage(*file, he, {.descendants = 99}).nodes.size(), 5);
}

// Brother and sister married in each generation: every one has twice as many boxes.
TEST_F(LineageTest, TheGuardAsksOnceAndStopsAtLast) {
    const auto [first, last] = MarriedSiblings(20);
    for (const auto& [root, scope] : {std::pair{last, LineageScope{.ancestors = 99}},
                                      std::pair{first, LineageScope{.descendants = 99}}}) {
        for (const MessageAnswer answer : {AnswerCancel, AnswerOk}) {
            int messages = 0;
            Message_SetWindow([&](auto&&...) { return ++messages, answer; });
            const Lineage lineage(*file, root, scope);
            EXPECT_TRUE(lineage.stopped);
            // Cancel at the first question ends the work near 10,000 boxes. OK lets it go on to
            // about 100,000, where a second message comes and it stops in spite of another OK.
            EXPECT_EQ(messages, answer == AnswerOk ? 2 : 1);
            EXPECT_NEAR(lineage.nodes.size(), answer == AnswerOk ? 100000 : 10000, 50);
        }
    }
}

}  // namespace
