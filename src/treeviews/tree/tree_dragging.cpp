/*
 * Lets the user drag a box, a box with its branch, or a placed picture, and turns the drop into a
 * stored move. TreeDrag_Begin outlines what is selected in device pixels and notes in
 * `moving_branch` whether the branch goes along; TreeDrag_Drop reads that flag again, so the two
 * belong together. A selected box comes before a selected picture throughout. Cursor and tip don't
 * look at the selection but at what lies under the mouse.
 */
#include "treeviews/tree/tree_dragging.h"

#include "boxes/placed_pictures.h"
#include "platform/base/system.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo.h"
#include "storage/styles/view_type.h"
#include "texts/help.h"
#include "texts/undo.h"
#include "treeviews/tree/tree_moves.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_input.h"

namespace {

TreeNode* SelectedBox(const TreeView& view) {
    return view.selection.box < 0 ? nullptr : view.boxes.front()[view.selection.box];
}

// Page 0, because a tree whose boxes can be moved is one chart.
Rect InPixels(const TreeView& view, const Rect& rect) {
    return View_RectToDevice(view, {.rect = rect, .page = 0});
}

void RecordUse(const TreeView& view, bool box) {
    if (!box && view.type == AncestorTree) return;
    const std::string what = !box                        ? "Picture Box"
                             : view.type == AncestorTree ? "Ancestor Tree Box"
                                                         : "Descendent Tree Box";
    Telemetry("Moved Object", what);
    Telemetry("Moved Object Count", what + " Count", std::to_string(view.drag.outlines.size()));
}

struct Movable {
    Rect rect;
    bool box = false;
};
// Takes screen coordinates. Boxes are tried before pictures, as pictures are drawn behind them.
// While the view or its parent is disabled, nothing counts as movable.
std::optional<Movable> MovableAt(TreeView& view, Point on_screen) {
    if (!Window_IsEnabled(view.window) || !Window_IsEnabled(Window_Parent(view.window))) return std::nullopt;
    const ViewPoint point = View_DeviceToLogical(view, Window_ToClient(view.window, on_screen));
    const ChartSheet& sheet = view.sheets.front();
    if (const int box = sheet.HitTest(point.x, point.y); box >= 0)
        return Movable{ToRect(sheet.boxes[box].place), true};
    const RecordNo attachment = Box_HitPicture(view, {point.x, point.y}, false);
    for (const PlacedPicture& picture : Box_Look(view).pictures)
        if (picture.attachment == attachment) return Movable{Box_PictureRect(picture)};
    return std::nullopt;
}

void MoveBox(TreeView& view, TreeNode& box, BoxMove by) {
    FamilyFile& file = view.file();
    // What the last build could only give up in memory goes now.
    if (BoxDelta_LoadBoxes(file, view.style, *view.movable) != view.moves)
        BoxDelta_StoreBoxes(file, view.style, *view.movable, view.moves);
    // Describe counts the person's boxes in the tree as it stands and passes on the way of this
    // drag alone, not the sum of earlier ones. The list is then read back so that `view.moves`
    // equals what is stored, and the nodes are shifted in memory, which spares a new layout.
    BoxDelta_MoveBox(file, view.style, *view.movable,
                     TreeMoves_Describe(*view.tree.lineage, box, by, view.moving_branch));
    view.moves = BoxDelta_LoadBoxes(file, view.style, *view.movable);
    TreeMoves_Shift(box, by, view.moving_branch);
    view.picture_place.rect = view.picture_place.rect.moved(by.dx, by.dy);
}

}  // namespace

bool TreeDrag_Begin(TreeView& view, bool with_branch, Point& start) {
    std::vector<Rect> outlines;
    const TreeNode* box = SelectedBox(view);
    if (box && with_branch) {
        Lineage_Walk(*box, [&](const TreeNode& node) {
            if (node.kind != BoxKind::Unseen) outlines.push_back(InPixels(view, ToRect(node.place)));
        });
    } else if (box) {
        outlines = {InPixels(view, ToRect(box->place))};
    } else if (const PlacedPicture* picture = Box_SelectedPicture(view)) {
        outlines = {InPixels(view, Box_PictureRect(*picture))};
    } else {
        return false;
    }
    // A start of (0, 0) means that the caller has no point to offer; the corner of the first
    // outline is handed back through `start`.
    if (start == Point()) start = {outlines.front().left, outlines.front().top};
    View_BeginDrag(view, start);
    view.drag.outlines = std::move(outlines);
    view.moving_branch = with_branch;
    // Comes after the outlines were handed over, because it counts them in `view.drag`.
    RecordUse(view, box);
    return true;
}

void TreeDrag_Drop(TreeView& view, ViewPoint way) {
    TreeNode* box = SelectedBox(view);
    // A drag that ends where it began must not leave an empty step to undo.
    if ((way.x == 0 && way.y == 0) || (!box && !Box_SelectedPicture(view))) return;
    View_BeginEdit(view, Undo::MoveBoxes);
    UndoAction action(view.file());
    Box_KeepChartSize(view);
    if (box)
        MoveBox(view, *box, {way.x, way.y});
    else
        Box_MoveSelectedPicture(view, {way.x, way.y});
    View_UpdateMovedFlag(view);
    action.Keep();

    // The chart may begin on another page now: the window keeps showing the same part of it.
    const Point centring = view.centring;
    // Read before TreeView_Arrange, which may change the content's size. If the centring goes from
    // 40 to 100, a scroll position of 200 becomes 260.
    const ScrollPosition scrolled = View_GetScrollPos(view);
    TreeView_Arrange(view);
    Window_SendMessage(view.window, VIEW_RELAYOUT);
    View_SetScrollPos(view,
                      {scrolled.x + view.centring.x - centring.x, scrolled.y + view.centring.y - centring.y});
    Window_Invalidate(view.window);
}

bool TreeDrag_SetCursor(TreeView& view) {
    const std::optional<Movable> movable = MovableAt(view, Cursor_Position());
    if (!movable) return false;
    // Ctrl takes the box alone, without it the branch comes along. A picture has no branch, so it
    // gets the single cursor either way.
    Cursor_Show(
        Cursor_Load(movable->box && !Key_IsDown(VK_CONTROL) ? "VKWCurMoveSubTree" : "VKWCurMoveSingle"));
    return true;
}

bool TreeDrag_Tip(TreeView& view, BubbleQuery& query) {
    const std::optional<Movable> movable = MovableAt(view, query.point);
    if (!movable) return false;
    if (view.type == AncestorTree)
        query.text = movable->box ? Tip::AncestorBox : Tip::AncestorPicture;
    else
        query.text = movable->box ? Tip::DescendantBox : Tip::DescendantPicture;
    // InPixels answers in client coordinates, but the tip's place is wanted on the screen, like
    // `query.point`.
    const Point corner = Window_ToScreen(view.window, {});
    query.place = InPixels(view, movable->rect).moved(corner.x, corner.y);
    return true;
}
