#pragma once
// Gives the boxes of one side of a tree their places: a row for each generation, as high as its highest box.
// The root's corner comes to lie at (0, 0), so the two sides fit together.

#include <climits>

#include "Tree/tree.h"

struct PlacedSide {
    Place bounds;                              // of what is drawn
    std::vector<std::vector<TreeNode*>> rows;  // the root's first, each from left to right
};

// `most_rows`: what lies further from the root is left alone.
PlacedSide Tree_PlaceAncestors(TreeNode& root, AncestorSpacing spacing, int most_rows = INT_MAX);
// `columns`: where no child of a family has children, they stand one below the other.
PlacedSide Tree_PlaceDescendants(TreeNode& root, bool columns, int most_rows = INT_MAX);

// With both sides.
inline void Tree_Move(TreeNode& root, Length dx, Length dy) {
    Lineage_Walk(root, [&](TreeNode& node) {
        node.place.x += dx;
        node.place.y += dy;
    });
}

// The first half of someone's spouses stands before him, the others behind.
inline std::size_t SpousesBefore(const TreeNode& node) { return node.spouses.size() / 2; }
