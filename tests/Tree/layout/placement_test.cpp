/*
 * Checks where boxes are put side by side, with bare tree nodes instead of people from a file. The
 * tests join nodes by hand through father, mother, spouses and children, run Tree_PlaceAncestors
 * or Tree_PlaceDescendants on the root, and read the places that these write into the nodes.
 */
#include "Tree/layout/placement.h"

#include <gtest/gtest.h>

#include <deque>

namespace {

// Boxes without people.
struct PlacementTest : testing::Test {
    // A deque, because adding at its end leaves earlier nodes where they are. The tests hold
    // pointers and references to them while they add more.
    std::deque<TreeNode> nodes;

    TreeNode& Add(Length width, int generation) {
        return nodes.emplace_back(TreeNode{.generation = generation, .size = {width, 600}});
    }
    TreeNode* Spouse(TreeNode& node, Length width) {
        return node.spouses.emplace_back(&Add(width, node.generation));
    }
    void AddChildren(TreeNode& parent, int count, Length width) {
        for (; count > 0; --count) parent.children.push_back(&Add(width, parent.generation + 1));
    }
};

TEST_F(PlacementTest, ParentsStandByTheirWidths) {
    constexpr Length none = 0;
    const struct {
        Length own, father, mother;  // widths
        AncestorSpacing spacing;
        // When all three are 1000 wide, the father's box ends at -620 + 1000 = 380 and the
        // mother's begins at 620, so the gap of 240 lies evenly around the child's middle, 500. A
        // parent without the other keeps the same place.
        Length fathers_x, mothers_x;  // seen from the child's
    } cases[] = {
        {1000, 2000, none, AncestorSpacing::Squished, -1380, 0},
        {1000, 1000, none, AncestorSpacing::Squished, -620, 0},
        {1000, none, 1000, AncestorSpacing::Squished, 0, 620},
        {1000, 1000, 1000, AncestorSpacing::Squished, -620, 620},
        {1600, 1000, 2000, AncestorSpacing::Squished, -620, 920},   // half a gap from his middle, and hers
        {1600, 1000, 2000, AncestorSpacing::Collapsed, -720, 820},  // between the two
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        TreeNode& child = Add(each.own, 0);
        if (each.father) child.father = &Add(each.father, -1);
        if (each.mother) child.mother = &Add(each.mother, -1);
        Tree_PlaceAncestors(child, each.spacing);
        if (each.father) {
            EXPECT_EQ(child.father->place.x, each.fathers_x);
        }
        if (each.mother) {
            EXPECT_EQ(child.mother->place.x, each.mothers_x);
        }
    }
}

TEST_F(PlacementTest, OnlySquishedParentsReachUnderEachOther) {
    TreeNode& child = Add(1000, 0);
    TreeNode& father = *(child.father = &Add(1000, -1));
    child.mother = &Add(1000, -1);
    father.father = &Add(1000, -2);
    father.mother = &Add(1000, -2);
    // The mother has no parents here, so when squished she may stand right beside the father,
    // under his mother. Collapsed, she has to clear the whole width of his side. The second call
    // works on the same nodes and must not be misled by the places from the first.
    Tree_PlaceAncestors(child, AncestorSpacing::Squished);
    EXPECT_EQ(child.mother->place.x, father.place.right() + ChartBoxGap);
    Tree_PlaceAncestors(child, AncestorSpacing::Collapsed);
    EXPECT_EQ(child.mother->place.x, father.mother->place.right() + ChartBoxGap);
}

TEST_F(PlacementTest, ACoupleStaysSideBySideOverItsManyChildren) {
    TreeNode& root = Add(1000, 0);
    AddChildren(root, 2, 1000);
    AddChildren(*root.children[0], 3, 4000);
    TreeNode &he = *root.children[1], &she = *Spouse(he, 1000);
    AddChildren(she, 3, 4000);
    Tree_PlaceDescendants(root, false);
    EXPECT_EQ(she.place.x, he.place.right() + ChartBoxGap);
    // Left edge plus right edge is twice the middle, which spares the rounding of a division.
    EXPECT_EQ(he.place.x + she.place.right(),
              she.children.front()->place.x + she.children.back()->place.right());
    EXPECT_EQ(she.children.front()->place.x, root.children[0]->children.back()->place.right() + ChartBoxGap);
}

TEST_F(PlacementTest, WhoeverHasSeveralSpousesDoesNotCloseUp) {
    // Behind a wide childless brother the next couple's child moves to the right, and all who come after it.
    TreeNode& root = Add(1000, 0);
    AddChildren(root, 1, 1000);
    AddChildren(root, 1, 8000);
    AddChildren(root, 2, 1000);
    AddChildren(*root.children[0], 1, 1000);
    AddChildren(*Spouse(*root.children[2], 1000), 1, 1000);
    AddChildren(*root.children[3], 1, 1000);
    AddChildren(*root.children[0]->children[0], 1, 1000);
    AddChildren(*root.children[3]->children[0], 1, 1000);
    TreeNode& last = *root.children[3]->children[0]->children[0];

    const Place& first_wife = Spouse(last, 1000)->place;
    Tree_PlaceDescendants(root, false);
    EXPECT_EQ(first_wife.x, last.place.right() + ChartBoxGap);

    // With one wife the two stand a single gap apart. With two he stands between them: the second
    // follows at his right after one gap, while the first is farther off at his left.
    const Place& second_wife = Spouse(last, 1000)->place;
    Tree_PlaceDescendants(root, false);
    EXPECT_GT(last.place.x, first_wife.right() + ChartBoxGap);
    EXPECT_EQ(second_wife.x, last.place.right() + ChartBoxGap);
}

}  // namespace
