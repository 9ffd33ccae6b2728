#pragma once
// Gives the boxes of an ancestor tree their places: the root at the left, and each person between the two
// parents.

#include "treeviews/ancestor/pedigree_columns.h"

struct PedigreeSettings {
    ColumnSettings columns;
    bool centred = true;       // each child is in the very middle between its parents
    bool squished = false;     // a lower parent's branch rises as far as the boxes above it allow
    bool own_heights = false;  // of the boxes
    Length spread = 0;         // more than the columns' gap between boxes of different lines
};

struct PlacedPedigree {
    Place bounds;  // with the labels, which stand at its top
    std::vector<TreeLabel> labels;
};
PlacedPedigree AncLayout_Place(TreeNode& root, const PedigreeSettings& settings);
// Shares out what a tree leaves free of that height, so that its families stand further apart.
PlacedPedigree AncLayout_PlaceSpread(TreeNode& root, PedigreeSettings settings, Length height);

// From the box to its parents, wherever the user has moved them. Boxes that touch need no line.
void AncLayout_AddLines(ChartSheet& sheet, const TreeNode& node);
