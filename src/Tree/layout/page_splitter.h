#pragma once
// Cuts a tree into pages. A page takes one generation after the other; when that is too much, the parents,
// the last spouses or the last children of some box go to a page of their own, until the generation fits.

#include "Tree/layout/single_pages.h"
#include "Tree/tree.h"

struct PageSplitting {
    SinglePages pages;
    Extent page;   // on the first one the root stands in its middle, with one half for each side
    Place limits;  // the room with as much of the margins as boxes may reach into if need be; none by default
};

struct TreePages {
    std::vector<TreeNode*> roots;  // each page comes later than the one that leads to it
    TreeFit fit = TreeFit::Fits;   // BoxTooBig: already the root and his next relatives are too much
};

// The boxes are measured before, and have their places afterwards.
TreePages Tree_SplitIntoPages(Lineage& lineage, const PageSplitting& splitting);
