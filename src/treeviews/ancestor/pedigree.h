#pragma once
// The boxes of an ancestor tree, read from the family file. A box's `father` is its upper parent and its
// `mother` the lower one, also where the user has them change places.

#include "treeviews/tree/laid_tree.h"

inline constexpr int PedigreeMostFullGenerations = 16;  // of a tree with room for every unknown ancestor

struct PedigreeScope {
    int generations = 1;     // the root's own among them
    bool duplicates = true;  // else a repeated person's ancestors stand only at the box nearest to the root
    bool mother_above = false;
};
// Of those who are known. False, and incomplete, when they are more than ChartCensus::MostBoxes.
bool AncLayout_BuildSlots(const FamilyFile& file, RecordNo root, const PedigreeScope& scope,
                          Lineage& lineage);
// Gives everybody two parents up to that generation: Empty or Unseen boxes.
void AncLayout_FillUp(Lineage& lineage, int generations, BoxKind kind);
// 1 for the root, twice that for the upper parent, one more for the lower.
void AncLayout_Number(LaidTree& tree);
