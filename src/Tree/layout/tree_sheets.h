#pragma once
// From placed boxes to what is drawn: the boxes, the lines between them, and the labels of the generations.

#include "Tree/family/lineage.h"

struct LabelColumn {
    Length x = 0;
    Length width = 0;     // 0: there is none
    int descendants = 0;  // generations; columns of children reach further down, without labels
};

// One sheet for each root.
std::vector<ChartSheet> Tree_MakeSheets(const std::vector<TreeNode*>& roots, const LabelColumn& labels);
