#pragma once
// What the user moved in a tree. A move is kept by person and by which of the person's boxes it was, so it
// outlasts a new layout for as long as the person has the same number of boxes.

#include <span>
#include <vector>

#include "Tree/family/lineage.h"
#include "storage/styles/placed_items.h"

// Moves the boxes of a tree that was just laid out, and answers the moves that still have a meaning, or may
// get it back with people who aren't shown now. Where somebody has another number of boxes, the moves of
// everybody who hangs from them are given up as well.
std::vector<MovedBox> TreeMoves_Apply(Lineage& lineage, std::span<const MovedBox> moves);

// What is to be stored for moving a box, alone or with all that hangs from it.
MovedBox TreeMoves_Describe(const Lineage& lineage, const TreeNode& box, BoxMove by, bool with_branch);
void TreeMoves_Shift(TreeNode& box, BoxMove by, bool with_branch);
