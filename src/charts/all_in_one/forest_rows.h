#pragma once
// Puts the boxes of one tree of the All-in-One chart into rows, and into an order from left to right, such
// that no line meets a box or another line.
//
// The order: a box, its children with all that hangs from them, then the box beside it. When that one has
// parents, its family is entered at the top, at its first ancestor, and the box comes in its turn among the
// children there. So a spouse's elder relatives come before her, and her younger ones after all that she
// leads to.
//
// Rows are no generations. A child stands right below its parents, unless
// - the line to its younger siblings has to pass over the ancestors of its spouses, or
// - it is, or leads down to, a spouse whose marriage line has to pass under her elder relatives.

#include "charts/all_in_one/forest.h"

struct ForestRows {
    std::vector<int> order;  // the tree's boxes; in any one row from left to right
    std::vector<int> row;    // of each box, counted from the tree's first box on; the top row is 0
    int count = 0;
};

// `level_siblings`: all children of a couple stand as low as the lowest has to, where that can be.
ForestRows Forest_PlaceInRows(const Forest& forest, int tree, bool level_siblings);
