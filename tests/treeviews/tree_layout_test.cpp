// The arithmetic of both trees, without a window.

#include "Tree/chart_test.h"
#include "Tree/layout/tree_sheets.h"
#include "treeviews/ancestor/pedigree.h"
#include "treeviews/ancestor/pedigree_book.h"
#include "treeviews/descendant/progeny.h"
#include "treeviews/descendant/progeny_lines.h"
#include "treeviews/tree/tree_moves.h"

namespace {

// Places are given as x, y, width and height, so this room ends at 17000 on the right and at 15500
// below.
const Place kRoom{1000, 1500, 16000, 14000};
// The last pair is the size of a continuation box, 1700 wide and 600 high.
const SinglePages kPage{kRoom, 900, true, {1700, 600}};
// Each shorter wording takes 700 off the width: 2600, 1900 and 1200 for wordings 0, 1 and 2. The
// generation makes no difference, so a test can tell from the width alone which wording was taken.
Extent LabelSize(int, int wording) { return {2600 - 700 * wording, 500}; }
void DescendantLines(ChartSheet& sheet, const TreeNode& node) { DescLay_AddLines(sheet, node, 24); }

// Builds trees from the records of a test file and gives their boxes sizes, but no places. A test
// chooses the layout itself, then turns the tree into sheets and examines their boxes and lines.
struct TreeLayoutTest : ChartTest {
    // Must run again after nodes were added, since those have no measured size yet, and before
    // LaidTree_MakeAlike, whose common sizes it would overwrite. It also makes the whole tree one
    // page that starts at the root.
    static LaidTree Measured(LaidTree tree) {
        for (TreeNode& node : tree.lineage->nodes) node.size = TestMeasurer().Box(node.who);
        tree.pages = {{&tree.lineage->root()}};
        return tree;
    }
    LaidTree Ancestors(RecordNo root, const PedigreeScope& scope = {99}) {
        LaidTree tree;
        EXPECT_TRUE(AncLayout_BuildSlots(*file, root, scope, *tree.lineage));
        return Measured(std::move(tree));
    }
    LaidTree Descendants(RecordNo root, int generations = 99, bool duplicates = true) {
        LaidTree tree;
        EXPECT_TRUE(DescLay_Build(*file, root, {generations, duplicates, {}}, *tree.lineage));
        return Measured(std::move(tree));
    }
    // With gaps anywhere.
    RecordNo RandomAncestors(std::mt19937& random, int generations, Sex sex = SexMale) {
        // Each parent exists with a chance of four in five until the generations run out, and 0
        // stands for one who is missing. A family is only made if at least one parent exists. The
        // father's whole branch is drawn from the random numbers before the mother's.
        const RecordNo person = Person(sex);
        const auto parent = [&](Sex of) {
            return generations > 1 && random() % 5 ? RandomAncestors(random, generations - 1, of) : 0;
        };
        if (const RecordNo father = parent(SexMale), mother = parent(SexFemale); father || mother)
            Family(father, mother, {person});
        return person;
    }

    // Makes one sheet for each page, in the same order, so an index into the pages also fits the
    // sheets.
    static std::vector<ChartSheet> Sheets(const LaidTree& tree, const AddBoxLines& lines) {
        std::vector<TreeNode*> roots;
        for (const TreePage& page : tree.pages) roots.push_back(page.root);
        return Tree_MakeSheets(roots, {}, lines);
    }
    // A multiset, because the same person may have several boxes and comparisons must notice when
    // one is lost or added. Continuation boxes and placeholders don't count as people.
    static std::multiset<RecordNo> PeopleOf(const std::vector<ChartSheet>& sheets) {
        std::multiset<RecordNo> people;
        for (const ChartSheet& sheet : sheets)
            for (const ChartBox& box : sheet.boxes)
                if (box.kind == BoxKind::Person) people.insert(box.who.individual);
        return people;
    }
    // Each is tidy and within the room, and each continuation box has one that leads back to it.
    static void ExpectSoundPages(const std::vector<ChartSheet>& sheets) {
        for (const ChartSheet& sheet : sheets) {
            EXPECT_TRUE(IsTidy(sheet));
            for (const ChartBox& box : sheet.boxes) {
                // The union grows beyond the room as soon as a box sticks out on any side.
                EXPECT_EQ(Place_Union(kRoom, box.place), kRoom);
                if (!IsContinuation(box.kind)) continue;
                // Twins refer to each other by page and index. The at() calls make a wrong index
                // fail with an exception instead of reading past the end.
                const ChartBox& twin = sheets.at(box.twin_page).boxes.at(box.twin_box);
                // Addresses are compared, so following the link twice has to end at this very box
                // and not at another one for the same person.
                EXPECT_EQ(&sheets.at(twin.twin_page).boxes.at(twin.twin_box), &box);
            }
        }
    }
    // Along the lines, and from a box to one that it touches.
    static bool AllAreJoined(const ChartSheet& sheet) {
        std::vector<Place> open, reached{sheet.boxes.front().place};
        for (const ChartBox& box : sheet.boxes) open.push_back(box.place);
        // A line becomes a place without thickness, so it can be tested for contact in the same
        // way as a box.
        for (const ChartLine& line : sheet.lines)
            open.push_back({line.x1, line.y1, line.x2 - line.x1, line.y2 - line.y1});
        // Goes by index because the list grows during the loop, which would invalidate iterators.
        // The loop ends once the last place reached has brought in nothing new.
        for (std::size_t i = 0; i < reached.size(); ++i) {
            // Widened by 2 on each side, so that things which only meet at an edge, or miss each
            // other by a rounding, still overlap. It is a copy, since the insertion below may move
            // the elements of the list.
            const Place near{reached[i].x - 2, reached[i].y - 2, reached[i].width + 4, reached[i].height + 4};
            // Partition puts what isn't touched first and returns the rest, which is the touched
            // part at the end. That part is copied to the reached places before it is erased from
            // the open ones.
            const auto found =
                std::ranges::partition(open, [&](const Place& place) { return !Overlap(near, place); });
            reached.insert(reached.end(), found.begin(), found.end());
            open.erase(found.begin(), found.end());
        }
        return open.empty();
    }
};

TEST_F(TreeLayoutTest, AncestorsAreTidyInEveryConnectionAndSpacing) {
    std::mt19937 random(1);
    for (int family = 0; family < 25; ++family) {
        // From two generations to seven.
        const RecordNo root = RandomAncestors(random, 2 + family % 6);
        // One number encodes three choices: the remainder by 3 is the connection, the next digit
        // to base 3 the spacing, and from 9 on the boxes are alike. Variant 13 has connection 1,
        // spacing 1 and boxes alike.
        for (int variant = 0; variant < 18; ++variant) {
            SCOPED_TRACE(testing::Message() << "family " << family << ", variant " << variant);
            const int spacing = variant / 3 % 3;
            LaidTree tree = Ancestors(root);
            // Spacing 0 reserves room for missing ancestors with unseen boxes, 1 centres without
            // them, and 2 squishes. The added nodes are the reason why the tree is measured again.
            if (spacing == 0) AncLayout_FillUp(*tree.lineage, tree.lineage->ancestors, BoxKind::Unseen);
            tree = Measured(std::move(tree));
            if (variant >= 9) LaidTree_MakeAlike(*tree.lineage, true, true);
            AncLayout_Place(tree.lineage->root(), {.columns = {static_cast<Connection>(variant % 3)},
                                                   .centred = spacing != 2,
                                                   .squished = spacing == 2,
                                                   .own_heights = variant < 9});
            const ChartSheet sheet = Sheets(tree, AncLayout_AddLines).front();
            ASSERT_TRUE(IsTidy(sheet));
            ASSERT_TRUE(AllAreJoined(sheet));
        }
    }
}

TEST_F(TreeLayoutTest, ConnectionsAndSpacingsDifferAsTheirNamesSay) {
    const RecordNo root = Person(), father = Person(), mother = Person(SexFemale);
    Family(father, mother, {root});
    // The boxes come out as root, father, mother, so 0, 1 and 2 below stand for them in this
    // order.
    const auto placed = [&](Connection connection) {
        LaidTree tree = Ancestors(root);
        LaidTree_MakeAlike(*tree.lineage, true, true);
        AncLayout_Place(tree.lineage->root(), {{connection}});
        return Sheets(tree, AncLayout_AddLines).front().boxes;
    };
    auto boxes = placed(Connection::Detached);
    // Detached parents keep 240 clear above and below the root's box, overlapping ones touch it,
    // and in a fishtail the father starts at the root's right edge with his middle 120 above its
    // top.
    EXPECT_EQ(boxes[0].place.y - boxes[1].place.bottom(), 240);
    EXPECT_EQ(boxes[2].place.y - boxes[0].place.bottom(), 240);
    boxes = placed(Connection::Overlap);
    EXPECT_EQ(boxes[1].place.bottom(), boxes[0].place.y);
    EXPECT_EQ(boxes[2].place.y, boxes[0].place.bottom());
    boxes = placed(Connection::Fishtail);
    EXPECT_EQ(boxes[1].place.x, boxes[0].place.right());
    EXPECT_NEAR(boxes[1].place.middle(), boxes[0].place.y - 120, 1);

    std::mt19937 random(3);
    // The father gets ancestors only now, so that the checks above had just three boxes to deal
    // with. The gaps among these ancestors are what makes the three spacings differ in height.
    Family(RandomAncestors(random, 5), RandomAncestors(random, 5, SexFemale), {father});
    const auto height = [&](bool perfect, bool squished) {
        LaidTree tree = Ancestors(root);
        if (perfect) AncLayout_FillUp(*tree.lineage, tree.lineage->ancestors, BoxKind::Unseen);
        LaidTree_MakeAlike(*tree.lineage, true, true);
        return AncLayout_Place(tree.lineage->root(), {{}, !squished, squished}).bounds.height;
    };
    EXPECT_GT(height(true, false), height(false, false));
    EXPECT_GT(height(false, false), height(false, true));
}

TEST_F(TreeLayoutTest, LabelsWidenTheirColumnsBeforeTheyTakeShorterWords) {
    std::mt19937 random(3);
    LaidTree tree = Ancestors(RandomAncestors(random, 4));
    // With up to 6000 allowed, the columns grow until the longest wording fits. With 0 they can't
    // grow, and the labels fall back to the shortest one.
    for (const auto& [widest, wording] : {std::pair(6000, 0), {0, 2}}) {
        const auto labels =
            AncLayout_Place(tree.lineage->root(), {{.widest = widest, .label = LabelSize}}).labels;
        ASSERT_EQ(labels.size(), 3u);
        Length end = 0;
        for (const TreeLabel& label : labels) {
            EXPECT_EQ(label.wording, wording);
            // Offsets count from the left edge of the label's box. Each label must start no
            // earlier than the one before it ends, or they would run into each other.
            EXPECT_GE(label.box->place.x + label.offset, end);
            end = label.box->place.x + label.offset + label.width;
        }
    }
}

TEST_F(TreeLayoutTest, WithoutDuplicatesRelativesStandWhereTheyAreNearestToTheRoot) {
    // The root's great-grandchild in the first branch married a grandchild in the second.
    const RecordNo root = Person(), first = Person(), second = Person(), grandchild = Person(), he = Person(),
                   she = Person(SexFemale), child = Person();
    Family(root, 0, {first, second});
    Family(first, 0, {grandchild});
    Family(grandchild, 0, {he});
    Family(second, 0, {she});
    Family(he, she, {child});
    // The child is in the fourth generation through the second branch and in the fifth through the
    // first. Four generations therefore reach it one way only, while five reach it both ways and
    // still show it once, unless duplicates are wanted.
    EXPECT_EQ(PeopleOf(Sheets(Descendants(root, 4, false), {})).count(child), 1u);
    EXPECT_EQ(PeopleOf(Sheets(Descendants(root, 5, false), {})).count(child), 1u);
    EXPECT_EQ(PeopleOf(Sheets(Descendants(root, 5, true), {})).count(child), 2u);

    const RecordNo eldest = Person();
    Family(eldest, 0, {root});
    // Seen from the child, the root stands three generations up through the mother and four
    // through the father. His own father must hang from the nearer box, at -4 and not at -5, and
    // both boxes of the root are marked as repeated.
    const LaidTree tree = Ancestors(child, {99, false});
    EXPECT_EQ(PeopleOf(Sheets(tree, {})).count(eldest), 1u);
    for (const TreeNode& node : tree.lineage->nodes) {
        EXPECT_EQ(node.who.repeat, node.who.individual == root);
        EXPECT_TRUE(node.who.individual != eldest || node.generation == -4);
    }
}

TEST_F(TreeLayoutTest, ThePagesOfABookShowEverybodyWhomTheWholeChartShows) {
    std::mt19937 random(2);
    for (int family = 0; family < 6; ++family) {
        SCOPED_TRACE(family);
        LaidTree up = Ancestors(RandomAncestors(random, 10));
        // Taken before the book is laid out, because that changes the same tree.
        const auto ancestors = PeopleOf(Sheets(up, {}));
        const ColumnSettings columns{
            .connection = static_cast<Connection>(family % 3), .widest = 5000, .label = LabelSize};
        ASSERT_TRUE(AncLayout_LayoutBook(*file, up, {columns, false, true, true}, kPage));
        ExpectSoundPages(Sheets(up, AncLayout_AddLines));
        EXPECT_EQ(PeopleOf(Sheets(up, {})), ancestors);

        LaidTree down = Descendants(RandomFamily(family, 600).front());
        DescLay_Place(down, static_cast<ProgenyStyle>(family % 2), true, {});
        // The sheets of the undivided chart have to be kept here, since splitting replaces the
        // tree's pages.
        const std::vector<ChartSheet> whole = Sheets(down, DescendantLines);
        EXPECT_TRUE(IsTidy(whole.front()));
        ASSERT_TRUE(DescLay_SplitIntoPages(down, kPage, LabelSize));
        ExpectSoundPages(Sheets(down, DescendantLines));
        EXPECT_EQ(PeopleOf(Sheets(down, {})), PeopleOf(whole));
    }
}

TEST_F(TreeLayoutTest, WhoStandsTwiceOnAPageGoesOnOnOneOther) {
    const Cousins c = MarriedCousins();
    RecordNo eldest = c.grandfather;
    // Two rounds add a father and a grandfather above the common grandfather, which gives his
    // branch something to continue with on another page.
    for (int n = 0; n < 2; ++n) Family(Person(), 0, {eldest}), eldest = Rec_GetFather(*file, eldest, false);
    LaidTree tree = Ancestors(c.child);
    LaidTree_MakeAlike(*tree.lineage, true, true);
    // As wide as the first four generations and a continuation box.
    const Length width = tree.lineage->root().size.width;
    // The first four generations take 43/16 of a box width, less than three boxes, as their
    // columns overlap sideways. With 240 between and 1700 for the continuation box, the page ends
    // exactly at the grandfather's column.
    const SinglePages page{{0, 0, width * 43 / 16 + 240 + 1700, 14000}, 0, true, {1700, 600}};
    ASSERT_TRUE(AncLayout_LayoutBook(*file, tree, {{}, false, true, true}, page));
    ASSERT_EQ(tree.pages.size(), 2u);
    const std::vector<ChartSheet> sheets = Sheets(tree, AncLayout_AddLines);
    // He has two boxes on the first page, but only one of them leads on. His ancestors then appear
    // once, on the second page.
    EXPECT_EQ(std::ranges::count(sheets[0].boxes, BoxKind::ContinuedOn, &ChartBox::kind), 1);
    EXPECT_EQ(PeopleOf(sheets).count(c.grandfather), 2u);
    EXPECT_EQ(PeopleOf(sheets).count(eldest), 1u);
}

TEST_F(TreeLayoutTest, DescendantsStandBelowTheirParents) {
    const RecordNo root = Person(), wife = Person(SexFemale);
    const std::vector<RecordNo> children = People(3);
    Family(root, wife, children);
    // The boxes are returned as root, wife and then the three children, which the indices below
    // rely on.
    const auto placed = [&](ProgenyStyle style, bool own_sizes) {
        LaidTree tree = Descendants(root);
        LaidTree_MakeAlike(*tree.lineage, true, true);
        DescLay_Place(tree, style, own_sizes, {});
        return Sheets(tree, DescendantLines).front().boxes;
    };
    auto boxes = placed(ProgenyStyle::Rows, true);
    const Extent size{boxes[0].place.width, boxes[0].place.height};
    EXPECT_EQ(boxes[1].place.x - boxes[0].place.right(), 240);
    // Equal sums of left and right edges mean equal centres: the children as a group are centred
    // below the couple. Sums double the rounding of a centre, hence the 2.
    EXPECT_NEAR(boxes[0].place.x + boxes[1].place.right(), boxes[2].place.x + boxes[4].place.right(), 2);
    EXPECT_EQ(boxes[2].place.y, size.height + 480);

    // Boxes of one size stand closer in their column.
    for (const auto& [own_sizes, step] : {std::pair(true, size.height + 480), {false, size.height + 120}}) {
        boxes = placed(ProgenyStyle::Columns, own_sizes);
        // Child n is at n steps from the top, so the step includes a box and the gap after it: 480
        // with sizes of their own, 120 if all are alike.
        for (int n = 1; n <= 3; ++n) {
            EXPECT_EQ(boxes[1 + n].place.x, boxes[1].place.x + 480);
            EXPECT_EQ(boxes[1 + n].place.y, n * step);
        }
    }
}

TEST_F(TreeLayoutTest, LinesReachBoxesWhereverTheyAreMoved) {
    std::mt19937 random(4);
    const RecordNo ancestor = RandomFamily(1, 60).front(), descendant = RandomAncestors(random, 4);
    for (int round = 0; round < 90; ++round) {
        // Rounds take turns: 0 is the tree of ancestors, 1 and 2 are the two styles of
        // descendants.
        const bool up = round % 3 == 0;
        LaidTree tree = up ? Ancestors(descendant) : Descendants(ancestor);
        if (up)
            AncLayout_Place(tree.lineage->root(), {});
        else
            DescLay_Place(tree, static_cast<ProgenyStyle>(round % 3 - 1), true, {});
        auto& nodes = tree.lineage->nodes;
        for (const TreeNode& node : nodes)
            EXPECT_GE(node.place.height, node.size.height) << "its text is cut";
        // Somewhere from -6000 to 5999, so boxes go to all sides and may land on or beyond others.
        // Hence only the joins are checked below and not tidiness.
        const auto way = [&] { return static_cast<int>(random() % 12000) - 6000; };
        // The second of the three moves takes the whole branch along, the others just the one box.
        for (int move = 0; move < 3; ++move)
            TreeMoves_Shift(nodes[random() % nodes.size()], {way(), way()}, move % 2);
        EXPECT_TRUE(AllAreJoined(Sheets(tree, up ? AncLayout_AddLines : DescendantLines).front())) << round;
    }
}

TEST_F(TreeLayoutTest, AMoveHoldsForItsOwnBoxUntilThePersonHasMoreOrFewer) {
    const Cousins c = MarriedCousins();
    const RecordNo eldest = Person();
    Family(eldest, 0, {c.grandfather});
    LaidTree tree = Ancestors(c.child);
    TreeNode &root = tree.lineage->root(), &second = *root.mother->father->father;
    // The tree is never placed, so all boxes start at 0 and their later places are the sums of
    // their moves.
    const std::vector<MovedBox> moves = {TreeMoves_Describe(*tree.lineage, *root.mother, {1, 0}, false),
                                         TreeMoves_Describe(*tree.lineage, second, {0, 20}, true),
                                         TreeMoves_Describe(*tree.lineage, *second.father, {0, 300}, false)};
    EXPECT_EQ(TreeMoves_Apply(*tree.lineage, moves), moves);
    EXPECT_EQ(root.mother->place.x, 1);
    EXPECT_EQ(second.place.x, 0);
    // Its own 300 and the 20 that came with the branch below it. The mother's move took no branch
    // along, so the grandfather's box above her keeps its x of 0.
    EXPECT_EQ(second.father->place.y, 320);
    // The same man's box on the father's side stays put, as a move belongs to one box and not to
    // the person.
    EXPECT_EQ(root.father->father->father->place.y, 0);

    // The grandfather has one box less, and his father hangs from him.
    std::vector<MovedBox> stale = moves;
    stale[1].occurrences = 3;
    EXPECT_EQ(TreeMoves_Apply(*Ancestors(c.child).lineage, stale), std::vector{moves[0]});
    // With two generations, the boxes that were moved aren't in the tree. Their moves are returned
    // all the same, unlike those of a changed number of boxes, so they aren't lost while the boxes
    // are hidden.
    EXPECT_EQ(TreeMoves_Apply(*Ancestors(c.he, {2}).lineage, moves), moves) << "the hidden may come back";
}

}  // namespace
