/*
 * Builds the common part of both trees and answers the window's messages for them. Build repeats
 * LayOut until the user's settings lead to a result, then applies stored moves and pictures, and
 * makes the sheets last, because they are drawn from the nodes' final places. `movable` tells a
 * custom tree, whose boxes can be moved, from the rest. `boxes` points into `tree` and runs
 * parallel to the boxes of each sheet, so an index from a hit test also finds the node.
 */
#include "treeviews/tree/tree_view.h"

#include <algorithm>

#include "Tree/layout/tree_sheets.h"
#include "boxes/chart_title.h"
#include "boxes/placed_pictures.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "texts/treeviews.h"
#include "treeviews/tree/tree_dragging.h"
#include "treeviews/tree/tree_moves.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_items.h"

namespace {

std::vector<TreeNode*> RootsOf(const LaidTree& tree) {
    std::vector<TreeNode*> roots;
    for (const TreePage& page : tree.pages) roots.push_back(page.root);
    return roots;
}

// With its labels.
Place BoundsOf(const TreeView& view, std::size_t page) {
    Place bounds = LaidTree_Bounds(*view.tree.pages[page].root);
    if (view.tree.pages[page].labels.empty()) return bounds;
    // The room is added before the boxes and the far edge stays: y 500 and height 300 with a room
    // of 80 become y 420 and height 380, both ending at 800.
    const bool above = view.type == AncestorTree;
    (above ? bounds.y : bounds.x) -= view.label_room;
    (above ? bounds.height : bounds.width) += view.label_room;
    return bounds;
}

// Moves and pictures belong to the custom tree of one person.
void ApplyUserEdits(TreeView& view) {
    FamilyFile& file = view.file();
    View_UpdateMovedFlag(view);
    if (!view.boxes_moved) return;
    // Moves of another person's tree mean nothing here. They are deleted only where a build may
    // write, and the flag is then read anew.
    if (!view.movable || !TreeView_OwnsMoves(view)) {
        if (TreeView_MayStore(view)) BoxDelta_Clear(file, view.style);
        return View_UpdateMovedFlag(view);
    }

    // Asked before the new size is written below, which is what the comparison rests on.
    const bool changed = View_ChartSizeChanged(view);
    // Who opens a saved view may have moved its boxes long ago.
    if (changed && ViewMgr_GetShownItem(file, view.style_index) && !view.built_before && !view.print_only)
        ChartView_Ask(view, Text::ChartChanged, MB_OK | MB_ICONINFORMATION);
    const std::vector<MovedBox> stored = BoxDelta_LoadBoxes(file, view.style, *view.movable);
    // `view.moves` holds just what still applies, while the style may keep more. The shorter list
    // is not written here but by the next drag, in MoveBox.
    view.moves = TreeMoves_Apply(*view.tree.lineage, stored);
    if (TreeView_MayStore(view)) {
        // Whoever isn't shown at the moment may come back. Only the deleted go: others will get their
        // numbers. A list that was made for the other layout goes as well.
        std::vector<MovedBox> kept = stored;
        std::erase_if(kept, [&](const MovedBox& box) { return !Ind_IsInUse(file, box.individual); });
        if (kept != stored || (stored.empty() && view.Setting(Opt::MovedBoxes)))
            BoxDelta_StoreBoxes(file, view.style, *view.movable, kept);
        if (changed) {
            Style_SetValue(file, view.style, Opt::ChartWidth, view.chart.cx);
            Style_SetValue(file, view.style, Opt::ChartHeight, view.chart.cy);
        }
    }
    Box_LoadPictures(view);
}

void InvalidateSelectedPicture(const TreeView& view) {
    if (const PlacedPicture* picture = Box_SelectedPicture(view))
        ChartView_Invalidate(view, {.rect = Box_PictureRect(*picture), .page = 0});
}

}  // namespace

std::vector<BoxContent> TreeView::ContentOf(const TreeNode& box) const {
    return {ChartView_ContentOf(box.who)};
}

bool TreeView::Build() {
    Outcome outcome;
    while ((outcome = LayOut()) == Outcome::Again) {
        // LayOut may have left parts of a tree behind, and the settings it read have changed, so
        // the next try starts empty and with the formats loaded again.
        Clear();
        Box_LoadFormats(*this);
    }
    if (outcome == Outcome::Nothing) return false;
    Lineage_MarkPath(RootsOf(tree), RelationPath_GetEnds(file(), style), WayToMother::Direct);
    // Must come before the sheets, which copy the places that it changes.
    ApplyUserEdits(*this);
    if (movable)
        TreeView_Arrange(*this);
    else
        TreeView_MakeSheets(*this);
    return true;
}

void TreeView::Clear() {
    SheetView::Clear();
    // These are pointers to nodes of `tree`, so they mustn't outlive it.
    boxes.clear();
    labels.clear();
    tree = {};
    item_count = 0;
    movable.reset();
    moves.clear();
    selected_picture = -1;
    Box_Look(*this).pictures.clear();
}

void TreeView::Select(ViewPoint point) {
    SheetView::Select(point);
    // Called on both sides of the change: first for the picture that loses its selection, then for
    // the one that gains it. A picture is looked for only where no box was hit.
    InvalidateSelectedPicture(*this);
    selected_picture = -1;
    if (selection.box < 0) Box_HitPicture(*this, {point.x, point.y}, true);
    InvalidateSelectedPicture(*this);
}

ChartPerson TreeView::Selected() const {
    if (selection.box < 0) return {};
    const std::vector<TreeNode*>& page = boxes[selection.sheet];
    const TreeNode* box = page[selection.box];
    if (!IsContinuation(box->kind)) return box->who;
    // The way back of an ancestors' page hangs from nobody: the person whom the page continues hangs from it.
    if (box->father || box->mother) return (box->father ? box->father : box->mother)->who;
    // Any other continuation box stands for the one on the page that holds it as a relative.
    // Without such a box the answer is an empty person.
    const auto holder = std::ranges::find_if(page, [&](const TreeNode* each) {
        return each->father == box || std::ranges::count(each->spouses, box) ||
               std::ranges::count(each->children, box);
    });
    return holder == page.end() ? ChartPerson{} : (*holder)->who;
}

// The end of one chart is its lowest ancestor, or the last one of the youngest descendants.
ViewPlace TreeView::PlaceOf(ViewEnd which) const {
    if (which == ViewHome || paged) return SheetView::PlaceOf(which);
    // Needs at least one box. Pairs are compared by their first value, then by the second. Among
    // ancestors, a box of a negative generation at y 200 beats one of generation 2 at y 900; among
    // descendants, generation 4 at x 100 beats generation 3 at x 900.
    const ChartBox last = std::ranges::max(sheets.front().boxes, {}, [&](const ChartBox& box) {
        return type == AncestorTree ? std::pair(box.generation < 0 ? 1 : 0, box.place.y)
                                    : std::pair(box.generation, box.place.x);
    });
    return {.rect = ToRect(last.place), .page = 0};
}

void TreeView::DrawBehindBoxes(const RenderContext& context) { Box_DrawAllPictures(*this, context); }

std::optional<LResult> TreeView::Answer(unsigned message, WParam wParam, LParam lParam) {
    // The right button is for the menu of a picture; it never takes a whole box.
    if (message == VIEW_CLICK && wParam == WM_RBUTTONDOWN) {
        Select(*FromParam<const ViewPoint>(lParam));
        if (!picture) selection = {};
        return 0;
    }
    // From here on only a custom tree that has been built answers; an empty result says that the
    // message wasn't dealt with here.
    if (!movable || sheets.empty()) return std::nullopt;
    const PlacedPicture* placed = Box_SelectedPicture(*this);
    switch (message) {
        case VIEW_LAYOUT_AGAIN:
            if (placed) selection = {}, picture = 0;
            TreeView_Arrange(*this);
            Window_Invalidate(window);
            return 0;
        // A placed picture goes before the picture of a box.
        case VIEW_GET_OBJECT: return placed ? placed->attachment : picture;
        case VIEW_GET_OBJECT_PLACE:
            if (!placed) break;
            *FromParam<ViewPlace>(lParam) = {.rect = Box_PictureRect(*placed), .page = 0};
            return 1;
        // The point goes both ways: TreeDrag_Begin fills it in when it comes as (0, 0).
        case VIEW_BEGIN_MOVE: return TreeDrag_Begin(*this, wParam != 0, *FromParam<Point>(lParam));
        case VIEW_DROP_MOVE: TreeDrag_Drop(*this, *FromParam<const ViewPoint>(lParam)); return 1;
        case VIEW_BUBBLE_HELP: return TreeDrag_Tip(*this, *FromParam<BubbleQuery>(lParam));
        case WM_SETCURSOR:
            // Where nothing can be moved, the message stays unanswered.
            if (TreeDrag_SetCursor(*this)) return 1;
    }
    return std::nullopt;
}

void TreeView_MakeSheets(TreeView& view) {
    view.boxes.clear();
    for (const TreePage& page : view.tree.pages) {
        std::vector<TreeNode*>& boxes = view.boxes.emplace_back();
        Lineage_Walk(*page.root, [&](TreeNode& node) {
            // Unseen nodes are left out here, so they have no index and can't be selected, though
            // they still hold the branch together.
            if (node.kind != BoxKind::Unseen) boxes.push_back(&node);
        });
    }
    view.sheets = Tree_MakeSheets(
        RootsOf(view.tree), {}, [&](ChartSheet& sheet, const TreeNode& node) { view.AddLines(sheet, node); });
    for (std::size_t page = 0; page < view.sheets.size(); ++page) {
        const Place bounds = BoundsOf(view, page);
        // Each label is a copy. One coordinate follows the boxes' present bounds, the other stays
        // as laid out, and `view.labels` itself is unchanged for the next arrangement.
        for (RowLabel label : view.labels[page]) {
            if (view.type == AncestorTree)
                label.y = bounds.y;
            else
                label.x = bounds.x;
            view.sheets[page].labels.push_back(label);
        }
    }
}

Rect TreeView_ContentRect(TreeView& view) {
    Rect content = ToRect(BoundsOf(view, 0));
    // Ancestors' labels may be wider than the boxes below them. A height of 1 is enough, since
    // BoundsOf has already made room for them above.
    if (view.type == AncestorTree && !view.labels.empty())
        for (const RowLabel& label : view.labels.front())
            content = Rect_Union(content, ToRect({label.x, content.top, label.width, 1}));
    content = Rect_Union(content, Box_GetPicturesExtent(view).value_or(Rect{}));
    // Comes after the pictures, so the footnote lies below them too, and before the air, which
    // then surrounds it as well. It gets a new place with every arrangement.
    if (const std::optional<Size> size = view.footnote_size) {
        view.footnote = Rect{0, 0, size->cx, size->cy}.moved(content.left, content.bottom + FootnoteGap);
        content = Rect_Union(content, *view.footnote);
    }
    return content.grown(TreeAir, TreeAir);
}

void TreeView_Arrange(TreeView& view) {
    TreeView_MakeSheets(view);
    View_SetContentRect(view, TreeView_ContentRect(view));
}

bool TreeView_OwnsMoves(const TreeView& view) {
    const RecordNo made_for = view.Setting(Opt::Individual);
    // A tree that was made for nobody in particular, with 0 stored, belongs to whoever is shown.
    return !made_for || made_for == view.primary_individual;
}

bool TreeView_MayStore(const TreeView& view) {
    const UndoState state = Cache_GetUndoState(view.file());
    return !view.print_only && (state == UndoNothing || state == UndoChanged);
}
