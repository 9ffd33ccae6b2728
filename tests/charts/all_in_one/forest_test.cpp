/*
 * Builds families in a test file, turns them into a forest and lays that out as a chart. The
 * forest decides who gets a box and how often, the layout where the boxes and lines go. Most tests
 * therefore look at the people in the forest first and at places in the chart afterwards. Random
 * families are checked against general rules, such as that no bars touch, while small hand-made
 * ones pin down exact distances and the effect of single options.
 */
#include "Tree/chart_test.h"
#include "charts/all_in_one/forest_build.h"
#include "charts/all_in_one/forest_layout.h"

namespace {

struct ForestTest : ChartTest {
    // Somebody with two boxes is counted twice here, which a plain set would hide. Boxes without a
    // person are left out.
    static std::multiset<RecordNo> Shown(const Forest& forest) {
        std::multiset<RecordNo> people;
        for (const ForestBox& box : forest.boxes)
            if (box.who.individual) people.insert(box.who.individual);
        return people;
    }
    // Gives the first box of that person. The person must be in the chart, since the search result
    // is used unchecked.
    static Place PlaceOf(const ForestChart& chart, RecordNo person) {
        return std::ranges::find(chart.sheet.boxes, person,
                                 [](const ChartBox& box) { return box.who.individual; })
            ->place;
    }
    // One bar joins the children of one couple: where two touch, nobody could tell whose children they are.
    static bool BarsTouch(const ChartSheet& sheet) {
        // For each height, this maps the left end of a bar to its right end, so the bars are
        // sorted from left to right. Bars from 0 to 100 and from 100 to 200 already count as
        // touching.
        std::map<Length, std::map<Length, Length>> bars;
        for (const ChartLine& line : sheet.lines)
            if (line.y1 == line.y2) bars[line.y1][line.x1] = line.x2;
        return std::ranges::any_of(bars, [](const auto& level) {
            return std::ranges::adjacent_find(level.second, [](const auto& left, const auto& right) {
                       return right.first <= left.second;
                   }) != level.second.end();
        });
    }
    static bool CouplesStandTogether(const Forest& forest) {
        // Sorted by row and then by x, neighbours in this map are neighbours on the chart. A box
        // that belongs beside another must directly follow that one.
        std::map<std::pair<int, int>, int> order;
        for (int box = 0; box < std::ssize(forest.boxes); ++box)
            order[{forest.boxes[box].row, forest.boxes[box].x}] = box;
        return std::ranges::adjacent_find(order, [&](const auto& left, const auto& right) {
                   const int beside = forest.boxes[right.second].beside;
                   return beside != NoBox && beside != left.second;
               }) == order.end();
    }
    TestMeasurer measurer;
    // Boxes of one size make the expected distances simple sums, whoever stands in them.
    struct : TestMeasurer {
        Extent Box(const ChartPerson&) override { return {1000, 600}; }
    } equal;
};

TEST_F(ForestTest, RandomFamiliesAreWholeAndNoLineCrosses) {
    // The families grow from 10 to 400 people. The seed also picks the root, the order and the
    // direction of the boxes, so the runs mix these settings and a failure can be repeated by its
    // number.
    for (unsigned seed = 1; seed <= 40; ++seed) {
        SCOPED_TRACE(seed);
        const std::vector<RecordNo> people = RandomFamily(seed, 10 * seed);
        Forest forest = Forest_Build(*file, people[seed % people.size()],
                                     {.step_families = true, .family_order = seed % 2 == 0});
        const std::multiset<RecordNo> shown = Shown(forest);
        // Compared as sets, because everybody must be there but may have more than one box. The
        // loop below then checks that exactly those with several boxes are marked as repeated.
        EXPECT_EQ(std::set(shown.begin(), shown.end()), std::set(people.begin(), people.end()));
        for (const ForestBox& box : forest.boxes)
            EXPECT_EQ(box.who.repeat != 0, shown.count(box.who.individual) > 1);
        EXPECT_FALSE(Forest_FindPath(forest, {people.front(), people.back()}).empty());

        const ForestChart chart = Forest_Layout(forest, measurer, {.also_down = seed % 3 == 0});
        ASSERT_TRUE(IsTidy(chart.sheet));
        ASSERT_FALSE(BarsTouch(chart.sheet));
        ASSERT_TRUE(CouplesStandTogether(forest));
        // If adding a box to the area of the sheet does not enlarge that area, the box lies inside
        // it.
        for (const ChartBox& box : chart.sheet.boxes)
            ASSERT_EQ(Place_Union(box.place, {0, 0, chart.size.width, chart.size.height}),
                      (Place{0, 0, chart.size.width, chart.size.height}));
    }
}

TEST_F(ForestTest, MarriedCousinsCostOneSecondBox) {
    const Cousins c = MarriedCousins();
    Forest forest = Forest_Build(*file, c.child, {});
    EXPECT_EQ(Shown(forest).size(), 8);
    EXPECT_EQ(forest.generations, 4);

    const ForestChart chart = Forest_Layout(forest, measurer);
    const Place he = PlaceOf(chart, c.he), child = PlaceOf(chart, c.child);
    // The child hangs 480 below his father's box and is aligned with its left edge.
    EXPECT_EQ(child.y, he.bottom() + 480);
    EXPECT_EQ(child.x, he.x);
}

TEST_F(ForestTest, TheOptionsDecideWhoIsShownAndWhere) {
    const RecordNo root = Person(), elder = Person(), father = Person(), mother = Person(SexFemale),
                   uncle = Person(), grandfather = Person();
    const RecordNo stepfather = Person(), stranger = Person(), his_wife = Person(SexFemale),
                   solitary = Person();
    Family(father, mother, {elder, root});
    Family(grandfather, 0, {father, uncle});
    Family(stepfather, mother);
    Family(stranger, his_wife);
    // These five are shown with every scope below. The uncle is among them even where the
    // grandfather who links him to the father is cut off.
    const std::multiset near{root, elder, father, mother, uncle};
    const auto with = [&](std::initializer_list<RecordNo> more) {
        std::multiset all = near;
        all.insert(more);
        return all;
    };
    EXPECT_EQ(Shown(Forest_Build(*file, root, {.ancestors = 2})), near);
    EXPECT_EQ(Shown(Forest_Build(*file, root, {})), with({grandfather}));
    // The mother comes a second time, as she needs another box beside the stepfather.
    EXPECT_EQ(Shown(Forest_Build(*file, root, {.step_families = true})),
              with({grandfather, mother, stepfather}));
    // The stepfather's family appears here without step_families being asked for, as a tree of its
    // own. The solitary person is still missing, since that takes a separate option.
    EXPECT_EQ(Shown(Forest_Build(*file, root, {.unrelated = true})),
              with({grandfather, mother, stepfather, stranger, his_wife}));

    Forest all = Forest_Build(*file, root, {.family_order = true, .unrelated = true, .solitary = true});
    const ForestChart chart = Forest_Layout(all, measurer);
    // In the family's order the elder child stands on the left, as entered. At the end of the
    // test, without that option, the root goes first.
    EXPECT_LT(PlaceOf(chart, elder).x, PlaceOf(chart, root).x);
    // People without a family come last, in a row below the other trees.
    EXPECT_EQ(PlaceOf(chart, solitary).y, PlaceOf(chart, stranger).bottom() + 480);
    EXPECT_EQ(chart.sheet.boxes.front().who.individual, root);
    EXPECT_EQ(chart.sheet.boxes.back().who.individual, solitary);
    EXPECT_TRUE(Forest_FindPath(all, {root, stranger}).empty());
    EXPECT_EQ(Forest_FindPath(all, {mother, stepfather}).size(), 2);  // she is in the root's tree, too
    Forest by_default = Forest_Build(*file, root, {});
    const ForestChart root_first = Forest_Layout(by_default, measurer);
    EXPECT_GT(PlaceOf(root_first, elder).x, PlaceOf(root_first, root).x);
}

TEST_F(ForestTest, AFosterChildOfUnknownParentsIsShownWithTheFosterParentsAlone) {
    const RecordNo root = Person(), child = Person(), foster_father = Person();
    Family(0, 0, {child});
    Family(foster_father, 0, {child});
    // The family without parents must not give the child a second box, which the multiset would
    // show.
    EXPECT_EQ(Shown(Forest_Build(*file, root, {.unrelated = true})),
              (std::multiset{root, child, foster_father}));
}

// As a slip of the pen may have it: a couple, married twice, whose child is also their father.
TEST_F(ForestTest, WhoeverIsHisOwnAncestorEndsTheTree) {
    const RecordNo he = Person(), she = Person(SexFemale), child = Person();
    Family(he, she, {child});
    Family(he, she);
    // This closes the circle: the child is now the father of both his parents. Building has to
    // stop at people already met, whoever of the three is the root.
    Family(child, 0, {he, she});
    for (const RecordNo root : {he, she, child}) {
        Forest forest = Forest_Build(*file, root, {.step_families = true});
        const std::multiset<RecordNo> shown = Shown(forest);
        // How often each one is repeated is left open. What counts is that all three are there and
        // nobody else.
        EXPECT_EQ(std::set(shown.begin(), shown.end()), (std::set{he, she, child}));
        EXPECT_TRUE(IsTidy(Forest_Layout(forest, measurer, {.path = {he, child}}).sheet));
    }
}

// The wife's father has a row of his own, until he rises beside his son-in-law's parents.
TEST_F(ForestTest, BoxesRiseWhereThereIsRoom) {
    for (const bool has_mother : {false, true}) {
        const RecordNo he = Person(), she = Person(SexFemale), his = Person(), hers = Person();
        Family(his, has_mother ? Person(SexFemale) : 0, {he});
        Family(hers, 0, {she});
        Family(he, she);
        Forest forest = Forest_Build(*file, he, {});
        const ForestChart chart = Forest_Layout(forest, equal);
        // His mother takes the place that her father would need, so he keeps his own row, one box
        // of 600 and one gap of 480 further down. Without her both fathers are level.
        EXPECT_EQ(PlaceOf(chart, hers).y - PlaceOf(chart, his).y, has_mother ? 600 + 480 : 0);
        EXPECT_EQ(PlaceOf(chart, hers).x, PlaceOf(chart, she).x);
    }
}

// The foster father would have room far above.
TEST_F(ForestTest, ASecondBoxStaysBesideTheFirst) {
    std::vector<RecordNo> line = {Person()};
    for (int i = 0; i < 6; ++i) {
        // Each person becomes the father of the next one, so the last stands seven generations
        // deep, with a father and a foster father.
        line.push_back(Person());
        Family(line[i], 0, {line[i + 1]});
    }
    const RecordNo fostered = line.back(), foster_father = Person();
    Family(foster_father, 0, {fostered});
    Forest forest = Forest_Build(*file, line.front(), {.step_families = true});
    const ForestChart chart = Forest_Layout(forest, equal);
    std::set<Length> rows;
    for (const ChartBox& box : chart.sheet.boxes)
        if (box.who.individual == fostered) rows.insert(box.place.y);
    EXPECT_EQ(Shown(forest).count(fostered), 2u);
    EXPECT_EQ(rows.size(), 1u);
}

// When her family rises, her brother's father-in-law stays below: beside them he would look like one of them.
TEST_F(ForestTest, NobodyRisesAmongTheChildrenOfOthers) {
    const RecordNo he = Person(), she = Person(SexFemale), his = Person(), hers = Person(),
                   brother = Person(), youngest = Person(), wife = Person(SexFemale), stranger = Person();
    Family(he, she);
    Family(his, 0, {he});
    Family(hers, 0, {she, brother, youngest});
    Family(brother, wife);
    Family(stranger, 0, {wife});
    Forest forest = Forest_Build(*file, he, {.family_order = true});
    const ForestChart chart = Forest_Layout(forest, equal);
    // A greater y is further down. The youngest marks the row of her brothers and sisters, which
    // the stranger must not reach.
    EXPECT_GT(PlaceOf(chart, stranger).y, PlaceOf(chart, youngest).y);
}

// Each one's sister married the next: as deep as a walk can get.
TEST_F(ForestTest, ALongChainOfFamiliesIsWhole) {
    const RecordNo first = Person();
    RecordNo he = first;
    for (int i = 0; i < 150; ++i) {
        const RecordNo she = Person(SexFemale), brother = Person();
        Family(he, she);
        // The assignment inside the list enters the brother as a child and also makes him the
        // husband of the next round. The parents are unknown, so they add no boxes.
        Family(0, 0, {she, he = brother});
    }
    Forest forest = Forest_Build(*file, first, {});
    // The first man and 150 pairs of sister and brother make 301, so everybody has exactly one
    // box.
    EXPECT_EQ(Forest_Layout(forest, measurer, {.path = {first, he}}).sheet.boxes.size(), 301);
}

}  // namespace
