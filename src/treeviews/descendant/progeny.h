#pragma once
// The boxes of a descendant tree, read from the family file, and laid out with the labels of their rows.

#include "treeviews/descendant/progeny_placement.h"

struct ProgenyScope {
    int generations = 1;     // the root's own among them
    bool duplicates = true;  // else a couple's children stand only where the couple is nearest to the root
    DirectLine line;
};
// False, and incomplete, when they are more than ChartCensus::MostBoxes.
bool DescLay_Build(const FamilyFile& file, RecordNo root, const ProgenyScope& scope, Lineage& lineage);

// As one chart.
void DescLay_Place(LaidTree& tree, ProgenyStyle style, bool own_sizes, const LabelMeasurer& label);
// False when some page doesn't even hold one couple and a child.
bool DescLay_SplitIntoPages(LaidTree& tree, SinglePages pages, const LabelMeasurer& label);
// What the labels take at the left of the boxes.
Length DescLay_LabelRoom(const Lineage& lineage, const LabelMeasurer& label);
