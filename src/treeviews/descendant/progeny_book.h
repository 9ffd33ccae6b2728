#pragma once
// Cuts a descendant tree into single pages. A page takes one person with the first spouse after the other,
// those nearest to its root first, for as long as somebody fits. Continuation boxes stand for the spouses and
// children who don't; later pages go on from there.

#include "treeviews/tree/laid_tree.h"

// The boxes are measured before, and have their places afterwards. -> the first box of each page; none when
// some page doesn't even hold one couple and a child, or there would be too many.
std::vector<TreeNode*> DescPage_Paginate(Lineage& lineage, const SinglePages& pages);
