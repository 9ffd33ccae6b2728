#pragma once
// Cuts an ancestor tree into single pages. A page shows as many generations as it is wide enough for; when
// they are too high, the ancestors of the fewest people who will do leave it. Whoever has more gets a
// continuation box, and heads a later page with a box that leads back.

#include "treeviews/ancestor/pedigree_placement.h"

// The boxes are measured before; afterwards the tree has its pages. False when some page doesn't even hold
// one person with both parents.
bool AncLayout_LayoutBook(const FamilyFile& file, LaidTree& tree, const PedigreeSettings& settings,
                          const SinglePages& pages);
