#pragma once
// Gives the boxes of a descendant tree their places: a row for each generation, and each couple above its
// children.

#include "treeviews/tree/laid_tree.h"

inline constexpr Length ProgenyRowGap = 480;

enum class ProgenyStyle {
    Rows,
    Columns,  // children without children stand one below the other
};

// `own_sizes`: the boxes aren't all alike. -> the bounds
Place DescLay_PlaceBoxes(TreeNode& root, ProgenyStyle style, bool own_sizes);
