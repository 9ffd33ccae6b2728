#pragma once
// The lines of a descendant tree. They find their way to boxes wherever the user has moved them.

#include "Tree/family/lineage.h"

// Of a descendant: to the spouses, and from each of them and from the own box to the children. Nothing for
// the box of a spouse. `pen`: the lines' width, which keeps a double line apart.
void DescLay_AddLines(ChartSheet& sheet, const TreeNode& descendant, int pen);
