#pragma once
// An ancestor or descendant tree whose boxes have their places, on one chart or on single pages.

#include <functional>
#include <memory>
#include <unordered_map>
#include <vector>

#include "Tree/layout/single_pages.h"
#include "model/kin/big_number.h"

inline constexpr Length TreeLabelGap = 480;  // between the generations' labels and the boxes

// It belongs to a box of its row or column, and follows when a page break moves that.
struct TreeLabel {
    const TreeNode* box = nullptr;
    Length offset = 0;  // of a column's label: from the box's left edge
    Length width = 0;
    int wording = 0;
};

struct TreePage {
    TreeNode* root = nullptr;
    std::vector<TreeLabel> labels;
};

struct LaidTree {
    std::unique_ptr<Lineage> lineage = std::make_unique<Lineage>();  // owns the boxes
    std::vector<TreePage> pages;                                     // or the one chart
    std::unordered_map<const TreeNode*, BigNum> numbers;             // of ancestors, when boxes show them
};

// The size of a generation's label; generations count from the root's 0, ancestors downwards.
using LabelMeasurer = std::function<Extent(int generation, int wording)>;

// Of the boxes that are drawn.
Place LaidTree_Bounds(const TreeNode& root);
// Moves a tree that is placed anywhere to its place on the page.
void LaidTree_PutOnPage(TreeNode& root, const Place& bounds, const SinglePages& pages, int page);
// Gives those who have several boxes their number, and marks whose parents aren't those by birth.
void LaidTree_TakeCensus(const FamilyFile& file, Lineage& lineage);
// All boxes get the greatest width, the greatest height, or both.
void LaidTree_MakeAlike(Lineage& lineage, bool width, bool height);
