/*
 * Carries a tree from its count of boxes to a finished view: it asks about large trees, measures
 * boxes and labels, and shows the result as one chart or on single pages. Boxes are measured
 * before they are placed, and the showing functions expect `tree.pages` to be filled with placed
 * boxes. Labels are copied with fixed positions after the last move of the boxes. Where a tree is
 * too large, the user may choose a remedy, and the outcome tells the caller whether to build
 * again.
 */
#include "treeviews/tree/tree_building.h"

#include <algorithm>

#include "Tree/layout/placement.h"
#include "boxes/box_text.h"
#include "boxes/chart_title.h"
#include "boxes/continuation_box.h"
#include "boxes/label_boxes.h"
#include "platform/base/progress.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/treeviews.h"
#include "treeviews/tree/tree_breaks.h"
#include "viewkit/dialogs/too_big_dialog.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr int kFewGenerations = 4;
constexpr Size kLeastSize{600, 480};  // of the box of somebody without a name

// The labels as they stand now, before the user's moves.
void FixLabels(TreeView& view) {
    // Positions are copied, not linked, so this must follow the last automatic move of the boxes.
    // There is one list for each page, in the order of the pages.
    view.labels.clear();
    for (const TreePage& page : view.tree.pages) {
        std::vector<RowLabel>& labels = view.labels.emplace_back();
        for (const TreeLabel& label : page.labels)
            labels.push_back({label.box->generation, label.box->place.x + label.offset, label.box->place.y,
                              label.width, label.wording});
    }
}

void AvoidPageBreaks(TreeView& view) {
    const PageMetrics& metrics = view.page_metrics;
    const PageGrid grid{.page = {metrics.printable.cx, metrics.printable.cy},
                        .overlap = {metrics.overlap.cx, metrics.overlap.cy},
                        .line = Box_GetLinePen(view).width};
    if (!LaidTree_AvoidPageBreaks(*view.tree.pages.front().root, grid) && !view.print_only)
        ChartView_TellTooLarge(view);
}

// With the mouse's side of it, a drawing's places must fit into an int.
bool CanBeDrawn(const TreeView& view) {
    const Place bounds = LaidTree_Bounds(*view.tree.pages.front().root);
    return std::max(bounds.width, bounds.height) < INT_MAX / 4;
}

PlacedFrame FrameRound(const TreeView& view, const Rect& content) {
    return Box_MeasurePageTitle(view, Size{content.width(), content.height()});
}

// False when the view has no such dialog as well as when the dialog itself returns false.
bool RunDialog(TreeView& view, int command) {
    const auto* dialog = View_FindDialog(view, command);
    return dialog && (*dialog)(view);
}

}  // namespace

// Up to BoxesToAsk the tree is accepted silently, up to MostBoxes the user decides, and beyond
// that it is refused. A print-only run accepts whatever is possible without asking.
bool TreeView_AcceptsSize(TreeView& view, std::int64_t boxes, int& generations) {
    if (boxes <= ChartCensus::BoxesToAsk) return true;
    const bool possible = boxes <= ChartCensus::MostBoxes;
    bool accepted = possible;
    if (!view.print_only) {
        const WaitBoxHold hold;
        const Window owner = view.owner->main_window;
        if (possible)
            accepted = MsgBox_StringId(owner, Text::ManyBoxesInTree, MB_OKCANCEL | MB_ICONEXCLAMATION, {},
                                       {boxes}) == IDOK;
        else
            MsgBox_StringId(owner, Text::TooManyBoxes, MB_OK | MB_ICONSTOP, {}, {ChartCensus::MostBoxes});
    }
    if (accepted) return true;
    // After a refusal the caller gets fewer generations: 8 become 4, and 3 become 2. From 1 it
    // falls to 0, which isn't stored.
    generations = std::min(generations - 1, kFewGenerations);
    if (generations > 0) TreeView_StoreRemedy(view, Opt::Generations, generations);
    return false;
}

// Stores nothing when the value is already set, or when the view may not store.
void TreeView_StoreRemedy(TreeView& view, StyleKey key, std::uint32_t value) {
    if (TreeView_MayStore(view) && view.Setting(key) != value)
        Style_SetValue(view.file(), view.style, key, value);
}

// Own heights for the boxes force empty lines out, whatever the program's setting says.
void TreeView_SetOmitEmptyLines(TreeView& view, bool own_heights) {
    view.omit_empty_lines =
        own_heights || Ini_GetBool(Label(Name::ProgramSection), Label(Name::OmitEmptyLinesKey), false);
}

// Gives each box the size of its text, at least kLeastSize. Boxes that aren't of kind Person are
// then raised to the average of the boxes with a single person.
void TreeView_MeasureBoxes(TreeView& view) {
    std::deque<TreeNode>& nodes = view.tree.lineage->nodes;
    Extent sum;
    Length people = 0, done = 0;
    const RenderContext context = Gfx_BeginRender(view);
    for (TreeNode& node : nodes) {
        WaitBox(++done, std::ssize(nodes));
        if (node.kind == BoxKind::Unseen) continue;
        BoxShape shape = Box_InitPersonShape(view, node.who.individual);
        const std::vector<BoxContent> content = view.ContentOf(node);
        Box_MeasurePeople(view, context, shape, content, {.fit = true});
        node.size = {std::max(shape.width, kLeastSize.cx), std::max(shape.height, kLeastSize.cy)};
        // Boxes with several people would distort the average. The sums take the measured shapes,
        // before kLeastSize is applied.
        if (node.kind != BoxKind::Person || content.size() > 1) continue;
        sum = {sum.width + shape.width, sum.height + shape.height};
        ++people;
    }
    // With people's boxes 1000 and 2000 wide the average is 1500: another box of 900 grows to
    // that, one of 1800 stays. Unseen boxes, skipped above, get their size here. Without people
    // there is no average to divide for.
    for (TreeNode& node : nodes)
        if (node.kind != BoxKind::Person && people > 0)
            node.size = {std::max(node.size.width, sum.width / people),
                         std::max(node.size.height, sum.height / people)};
}

LabelMeasurer TreeView_LabelMeasurer(const TreeView& view) {
    // An empty function means no labels, so callers must test it before calling.
    if (!view.Setting(Opt::LabelGenerations)) return {};
    // A book's pages ask for the same few again and again.
    return [&view, known = std::map<std::pair<int, int>, Extent>()](int generation, int wording) mutable {
        const auto [entry, is_new] = known.try_emplace({generation, wording});
        if (is_new) {
            const Size size = Box_MeasureGenerationLabel(view, Gfx_BeginRender(view),
                                                         {std::abs(generation) + 1, generation < 0, wording});
            entry->second = {size.cx, size.cy};
        }
        return entry->second;
    };
}

// Frames the one chart and sets the view's extent. It returns false when the places would be too
// large to draw, before or after page breaks are avoided.
bool TreeView_ShowChart(TreeView& view, PlacedKind kind, bool may_avoid_page_breaks) {
    if (!CanBeDrawn(view)) return false;
    const bool avoid_breaks = may_avoid_page_breaks && !view.Setting(Opt::OverlapPageBreaks);
    // Breaks are reckoned from the first page's corner, so centring would shift the boxes back
    // into the strips.
    view.center_across = view.center_down = view.Setting(Opt::CenterOnPage) && !avoid_breaks;
    view.footnote_size = Box_MeasureFootnote(view, Gfx_BeginRender(view));
    view.labels.clear();

    // The page border's corner comes to lie at (0, 0), where the first page begins.
    const Rect content = TreeView_ContentRect(view), room = FrameRound(view, content).content;
    TreeNode& root = *view.tree.pages.front().root;
    Tree_Move(root, room.left - content.left, room.top - content.top);
    // Comes after the move, since the strips are counted from (0, 0). It may push boxes further
    // out, hence the second check of the size; the labels follow once the boxes stand still.
    if (avoid_breaks) AvoidPageBreaks(view);
    if (!CanBeDrawn(view)) return false;
    FixLabels(view);

    // Bounds and content are taken afresh, as avoiding breaks may have made the tree larger.
    const Place boxes = LaidTree_Bounds(root);
    view.chart = {CutToInt(boxes.width), CutToInt(boxes.height)};
    view.movable = kind;
    const Size outer = FrameRound(view, TreeView_ContentRect(view)).outer;
    return View_SetExtent(view, outer.cx, outer.cy);
}

SinglePages TreeView_MeasurePage(TreeView& view) {
    const Rect page = ChartView_PageRect(view);
    // Without a border the boxes would touch the edge of the background.
    const Rect room =
        Rect_Intersect(Box_MeasurePageTitle(view, page).content, page.grown(-TreeAir, -TreeAir));
    const RenderContext context = Gfx_BeginRender(view);
    // The note is measured against the width of the room; its height and the gap above it are then
    // reserved for the layout. Without a note nothing is reserved.
    view.footnote_size = Box_MeasureFootnote(view, context, room.width());
    const Size continuation = Box_MeasureContinuation(view, context);
    return {.room = {room.left, room.top, room.width(), room.height()},
            .footnote = view.footnote_size ? view.footnote_size->cy + FootnoteGap : 0,
            .centred = view.Setting(Opt::CenterOnPage) != 0,
            .continuation = {continuation.cx, continuation.cy}};
}

// Expects boxes that already have their places on the pages, which is why the view's own centring
// is switched off. The footnote stands on the bottom of the room that TreeView_MeasurePage found.
void TreeView_ShowPages(TreeView& view, const SinglePages& pages) {
    FixLabels(view);
    if (const std::optional<Size> size = view.footnote_size)
        view.footnote = ToRect({pages.room.x, pages.room.bottom() - size->cy, size->cx, size->cy});
    const Rect page = ChartView_PageRect(view);
    view.center_across = view.center_down = false;
    if (view.paged)
        View_SetExtentPages(view, page.width(), static_cast<int>(view.tree.pages.size()));
    else
        View_SetExtent(view, page.width(), page.height());
}

// Returns Again when a dialog reports success or the custom value has been set, and Nothing
// otherwise, also for a print-only run, which is never asked.
TreeView::Outcome TreeView_AskTooBig(TreeView& view, StyleKey key, std::uint32_t custom) {
    using enum TreeView::Outcome;
    if (view.print_only) return Nothing;
    const WaitBoxHold hold;
    FamilyFile& file = view.file();
    // An action without a name is none of the user's.
    const bool can_undo = Undo_CanUndo(file) && Undo_GetAction(file) != 0;
    // Undo is offered just when there is a named action to take back, and the custom value is kept
    // from a book item.
    switch (ViewTooBig_Ask(view, TooBigItems | TooBigFont | (can_undo ? unsigned{TooBigUndo} : 0) |
                                     (view.book_item ? 0 : unsigned{TooBigCustom}))) {
        case TooBigItems: return RunDialog(view, CommandItems) ? Again : Nothing;
        case TooBigFont: return RunDialog(view, CommandTextStyles) ? Again : Nothing;
        case TooBigCustom:
            // The action gets no name, so the check above won't offer this change for undoing next
            // time.
            Undo_BeginAction(file, 0);
            Style_SetValue(file, view.style, key, custom);
            return Again;
        // Undoing is posted as a command and so runs after this function has returned; the caller
        // has nothing to repeat.
        case TooBigUndo: Window_PostMessage(view.window, WM_COMMAND, CommandUndo); break;
        default: break;
    }
    return Nothing;
}
