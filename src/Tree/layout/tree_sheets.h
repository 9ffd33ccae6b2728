#pragma once
// From placed boxes to what is drawn: the boxes, the lines between them, and the labels of the generations.

#include <functional>

#include "Tree/family/lineage.h"

struct LabelColumn {
    Length x = 0;
    Length width = 0;     // 0: there is none
    int descendants = 0;  // generations; columns of children reach further down, without labels
};

// Those from one box to its relatives.
using AddBoxLines = std::function<void(ChartSheet&, const TreeNode&)>;

// One sheet for each root; its boxes come in the order of Lineage_Walk. `add_lines`: for trees whose lines
// run otherwise.
std::vector<ChartSheet> Tree_MakeSheets(const std::vector<TreeNode*>& roots, const LabelColumn& labels,
                                        const AddBoxLines& add_lines = {});
