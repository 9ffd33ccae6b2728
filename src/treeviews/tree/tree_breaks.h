#pragma once
// One chart is printed on several pages that share a strip along each edge. This keeps the boxes of a tree
// that stands at (0, 0) out of the strips, so that none is cut in two.

#include "treeviews/tree/laid_tree.h"

struct PageGrid {
    Extent page;      // what is printed of one
    Extent overlap;   // the strips
    Length line = 0;  // width of the boxes' frames
};

// Moves boxes down, then to the right, each with all that end further on. False when a box is too large for
// what lies between two strips: from there on all stay where they are.
bool LaidTree_AvoidPageBreaks(TreeNode& root, const PageGrid& grid);
