/*
 * Measures, moves and numbers the boxes of a tree. Sizes are evened out before placement, while
 * bounds and moves work on places already given.
 */
#include "treeviews/tree/laid_tree.h"

#include <algorithm>

#include "Tree/layout/placement.h"

Place LaidTree_Bounds(const TreeNode& root) {
    Place bounds = root.place;
    Lineage_Walk(root, [&](const TreeNode& node) {
        if (node.kind != BoxKind::Unseen) bounds = Place_Union(bounds, node.place);
    });
    return bounds;
}

// Subtracting the bounds' own corner lets the tree start anywhere. When centred, a tree 600 wide
// in a room of 1000 gets 200 on its left.
void LaidTree_PutOnPage(TreeNode& root, const Place& bounds, const SinglePages& pages, int page) {
    const Place room = pages.RoomOn(page);
    const auto spare = [&](Length has, Length needs) { return pages.centred ? (has - needs) / 2 : 0; };
    Tree_Move(root, room.x + spare(room.width, bounds.width) - bounds.x,
              room.y + spare(room.height, bounds.height) - bounds.y);
}

void LaidTree_TakeCensus(const FamilyFile& file, Lineage& lineage) {
    ChartCensus census(file);
    Lineage_Walk(lineage.root(),
                 [&](TreeNode& node) { node.who = census.AddBox(node.who.individual, node.who.marriage); });
    // A second pass, since a person's further boxes are known just after the walk has added them.
    for (TreeNode& node : lineage.nodes) node.who.repeat = census.RepeatNumber(node.who.individual);
}

// Both maxima are found before any size is changed.
void LaidTree_MakeAlike(Lineage& lineage, bool width, bool height) {
    Extent greatest;
    for (const TreeNode& node : lineage.nodes)
        greatest = {std::max(greatest.width, node.size.width), std::max(greatest.height, node.size.height)};
    for (TreeNode& node : lineage.nodes)
        node.size = {width ? greatest.width : node.size.width, height ? greatest.height : node.size.height};
}
