#pragma once
// One chart is printed on several pages that share a strip along each edge. This keeps its boxes out of the
// strips, so that none is cut in two.

#include "Tree/tree.h"

// Moves rows down and boxes to the right; their order stays. False, with nothing moved, when a box is too
// large for what lies between two strips.
bool Tree_AvoidPageBreaks(TreeNode& root, const TreePaper& paper);
