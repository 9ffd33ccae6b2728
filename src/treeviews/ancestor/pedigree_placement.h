#pragma once
// Gives the boxes of an ancestor tree their places: the root at the left, each person between the two
// parents, and no box on another or on a line.

#include "treeviews/ancestor/pedigree_columns.h"

struct PedigreeSettings {
    ColumnSettings columns;
    // Branches reach into each other as far as their boxes allow. Else one begins where the one above it
    // ends, and each child is in the very middle between its parents.
    bool squished = false;
    Length spread = 0;  // more than the columns' gap between boxes that aren't meant to touch
};

struct PlacedPedigree {
    Place bounds;  // with the labels, which stand at its top
    std::vector<TreeLabel> labels;
};
PlacedPedigree Pedigree_Place(TreeNode& root, const PedigreeSettings& settings);
// Spreads a tree that is lower than `height` until it is as high.
PlacedPedigree Pedigree_PlaceSpread(TreeNode& root, PedigreeSettings settings, Length height);

// From the box to its parents, wherever the user has moved them. Boxes that touch need no line.
void Pedigree_AddLines(ChartSheet& sheet, const TreeNode& node);
