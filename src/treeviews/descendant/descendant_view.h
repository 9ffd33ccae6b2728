#pragma once
// The standard descendant tree: as one chart of any size, or on the pages of a book.

#include "treeviews/tree/tree_view.h"

struct DescendantView : TreeView {
    Outcome LayOut() override;
    void AddLines(ChartSheet& sheet, const TreeNode& box) const override;
    void Draw(const RenderContext& context) override;
    std::optional<LResult> Answer(unsigned message, WParam wParam, LParam lParam) override;

    bool told_of_cut_text = false;  // since the last build
};
