#pragma once
// What the ancestor and the descendant tree have in common beyond other charts (charts/upright/sheet_view.h):
// the user may move their boxes and place pictures on them.
//
// A kind lays a LaidTree out and hands it to one of the TreeView_Show functions (tree_building.h).

#include <optional>

#include "charts/upright/sheet_view.h"
#include "treeviews/tree/laid_tree.h"

inline constexpr int TreeAir = 120;  // round the content, for thick frames and for the eye

struct TreeView : SheetView {
    enum class Outcome {
        Shown,
        Nothing,  // the user knows why
        Again,    // the user has changed the settings
    };
    TreeView() { notched_clones = false; }
    virtual Outcome LayOut() = 0;
    virtual void AddLines(ChartSheet& sheet, const TreeNode& box) const = 0;
    virtual std::vector<BoxContent> ContentOf(const TreeNode& box) const;

    bool Build() final;
    void Clear() override;
    void Select(ViewPoint point) final;
    ChartPerson Selected() const final;  // a continuation box stands for whom it is attached to
    ViewPlace PlaceOf(ViewEnd which) const final;
    void DrawBehindBoxes(const RenderContext& context) final;
    std::vector<BoxContent> PeopleIn(int sheet, int box) const final { return ContentOf(*boxes[sheet][box]); }
    std::optional<LResult> Answer(unsigned message, WParam wParam, LParam lParam) override;

    LaidTree tree;
    std::vector<std::vector<TreeNode*>> boxes;  // of each sheet, in its order
    // As laid out: they stay in their row or column when boxes are moved. Ancestors' stand `label_room` above
    // the highest box, descendants' as far left of the leftmost.
    std::vector<std::vector<RowLabel>> labels;
    Length label_room = 0;
    std::optional<Size> footnote_size;

    std::optional<PlacedKind> movable;  // of a custom tree
    std::vector<MovedBox> moves;
    bool moving_branch = false;  // of the move under way
};

// Makes the sheets from the boxes' places.
void TreeView_MakeSheets(TreeView& view);
// Of a custom tree: boxes, labels, footnote and placed pictures. Puts the footnote below the boxes.
Rect TreeView_ContentRect(TreeView& view);
// Both, and the view's size follows: after every move.
void TreeView_Arrange(TreeView& view);

// Whether a build may write into the style: not for a view that is only printed, and not right after Undo or
// Redo, whose other half would be lost by it.
// What was moved belongs to the tree of one person: is it the one who is shown?
bool TreeView_OwnsMoves(const TreeView& view);
bool TreeView_MayStore(const TreeView& view);
