#pragma once
// The boxes of a descendant tree, read from the family file, and their places. The rows are those of the
// hourglass tree's lower half (Tree/layout/placement.h), further apart.

#include "Tree/layout/page_splitter.h"
#include "treeviews/tree/laid_tree.h"

inline constexpr Length ProgenyRowGap = 480;

struct ProgenyScope {
    int generations = 1;     // the root's own among them
    bool duplicates = true;  // else a couple's children stand only where the couple is nearest to the root
    DirectLine line;
};
// False, and incomplete, when they are more than ChartCensus::MostBoxes.
bool Progeny_Build(const FamilyFile& file, RecordNo root, const ProgenyScope& scope, Lineage& lineage);

// As one chart; `columns`: children without children stand one below the other.
void Progeny_Place(LaidTree& tree, bool columns, const LabelMeasurer& label);
// False when some page doesn't even hold one couple and a child.
bool Progeny_SplitIntoPages(LaidTree& tree, PageSplitting splitting, const LabelMeasurer& label);
// What the labels take at the left of the boxes.
Length Progeny_LabelRoom(const Lineage& lineage, const LabelMeasurer& label);
