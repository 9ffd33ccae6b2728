#pragma once
// The standard ancestor tree: fitted to one page, as one chart of any size, or on the pages of a book.

#include "treeviews/tree/tree_view.h"

struct AncestorView : TreeView {
    Outcome LayOut() override;
    void AddLines(ChartSheet& sheet, const TreeNode& box) const override;
    std::vector<BoxContent> ContentOf(const TreeNode& box) const override;
    std::vector<std::vector<RecordNo>> PeopleByPage() const override;

    RecordNo siblings = 0;  // the family whose children all stand in the root's box
};
