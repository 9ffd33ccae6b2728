/*
 * Builds the descendant tree in memory, lays it out as a chart or as book pages, and lowers the
 * number of generations until the result can be shown. LayOut reads the tree within the size
 * limits and then hands it to LayOutChart or LayOutBook. Both measure the boxes before placing
 * them, and the chart repeats reading, measuring and placing with one generation less for as long
 * as showing it fails. Draw and Answer work together through a posted message to tell once per
 * build that texts were cut.
 */
#include "treeviews/descendant/descendant_view.h"

#include "platform/base/progress.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/styles/style_keys.h"
#include "texts/treeviews.h"
#include "treeviews/descendant/progeny.h"
#include "treeviews/descendant/progeny_lines.h"
#include "treeviews/tree/tree_building.h"

namespace {

using Outcome = TreeView::Outcome;

constexpr std::uint32_t kCustom = 0, kBook = 1;   // Opt::DescendantBook
enum Layout { Automatic, Horizontal };            // Opt::DescendantLayout; the others are one column
constexpr unsigned kTellOfCutText = WM_USER + 1;  // posted: no message box opens while painting

bool Read(DescendantView& view, const ProgenyScope& scope) {
    view.tree = {};
    const bool complete = DescLay_Build(view.file(), view.primary_individual, scope, *view.tree.lineage);
    view.item_count = view.tree.lineage->descendants;
    return complete;
}

// Lowers the generations of a tree that is too large. False when none are left.
bool ReadWithinLimits(DescendantView& view, ProgenyScope& scope) {
    while (scope.generations > 0) {
        const bool complete = Read(view, scope);
        // An incomplete build stopped early, so its count says nothing about the real size and the
        // largest number is passed instead. The loop relies on this call to lower the generations
        // when it refuses.
        if (TreeView_AcceptsSize(view, complete ? std::ssize(view.tree.lineage->nodes) : INT64_MAX,
                                 scope.generations))
            return true;
    }
    return false;
}

bool OwnSizes(const DescendantView& view) { return view.paged || view.Setting(Opt::VariableBoxes); }

void Measure(DescendantView& view) {
    const bool own_sizes = OwnSizes(view);
    TreeView_SetOmitEmptyLines(view, own_sizes);
    TreeView_MeasureBoxes(view);
    LaidTree_MakeAlike(*view.tree.lineage, !own_sizes, !own_sizes);
}

// Pages across and down together; none for a chart that can't be drawn.
std::optional<int> TryChart(DescendantView& view, bool columns, bool avoid_page_breaks) {
    const LabelMeasurer label = TreeView_LabelMeasurer(view);
    view.label_room = DescLay_LabelRoom(*view.tree.lineage, label);
    DescLay_Place(view.tree, columns ? ProgenyStyle::Columns : ProgenyStyle::Rows, OwnSizes(view), label);
    if (!TreeView_ShowChart(view, columns ? PlacedKind::DescendantColumn : PlacedKind::Descendants,
                            avoid_page_breaks))
        return std::nullopt;
    // The sum serves only to compare layouts: 3 across and 2 down count 5, and lose to 2 and 2.
    return view.pages_across + view.pages_down;
}

bool TakesColumns(DescendantView& view) {
    const std::uint32_t layout = view.Setting(Opt::DescendantLayout);
    if (layout != Automatic) return layout != Horizontal;
    // What the user moved would mean nothing in the other layout.
    if (TreeView_OwnsMoves(view))
        if (const auto made_for = BoxDelta_GetLayout(view.file(), view.style))
            return made_for == PlacedKind::DescendantColumn;
    // Both trials leave their places in the view, so the caller must place the tree again in the
    // chosen layout. Rows win a tie, and also when neither fits; the caller's own attempt then
    // fails and takes a generation away.
    const std::optional<int> in_rows = TryChart(view, false, false), in_columns = TryChart(view, true, false);
    return in_columns && (!in_rows || *in_columns < *in_rows);
}

Outcome LayOutChart(DescendantView& view, ProgenyScope scope) {
    const int wanted = view.item_count;
    // The layout is chosen anew in each round, since a smaller tree may suit the other one. New
    // nodes have no sizes yet, hence the measuring before each attempt.
    for (Measure(view); !TryChart(view, TakesColumns(view), true); Measure(view)) {
        // Counts from the generations found, not from those asked for: if 10 were allowed but only
        // 6 exist, the next attempt has 5. Each round therefore really shrinks the tree, and the
        // loop ends.
        scope.generations = view.item_count - 1;
        if (scope.generations == 0) {
            if (!view.print_only) ChartView_TellTooLarge(view);
            return Outcome::Nothing;
        }
        Read(view, scope);
    }
    if (view.item_count < wanted && !view.print_only) {
        TreeView_StoreRemedy(view, Opt::Generations, view.item_count);
        // Held while the message is open, as LayOut's progress scope is still running.
        const WaitBoxHold hold;
        MsgBox_StringId(view.owner->main_window, Text::FewerGenerations, MB_OK | MB_ICONINFORMATION, {},
                        {view.item_count});
    }
    return Outcome::Shown;
}

Outcome LayOutBook(DescendantView& view) {
    WaitBox_SetRange(0, 50);
    Measure(view);
    WaitBox_SetRange(50, 100);
    const LabelMeasurer label = TreeView_LabelMeasurer(view);
    view.label_room = DescLay_LabelRoom(*view.tree.lineage, label);
    const SinglePages pages = TreeView_MeasurePage(view);
    if (!DescLay_SplitIntoPages(view.tree, pages, label))
        return TreeView_AskTooBig(view, Opt::DescendantBook, kCustom);
    TreeView_ShowPages(view, pages);
    return Outcome::Shown;
}

}  // namespace

Outcome DescendantView::LayOut() {
    // Reset before anything is measured, so that each build can report cut texts again.
    told_of_cut_text = text_was_cut = false;
    ChartView_SetPaged(*this, Setting(Opt::DescendantBook) == kBook);
    ProgenyScope scope{.duplicates = Setting(Opt::Duplicates) != 0, .line = ChartView_ReadDirectLine(*this)};
    // A direct line goes as far down as it is long.
    scope.generations = scope.line.on ? ChartMostGenerations : Chart_Generations(Setting(Opt::Generations));
    const WaitBoxScope progress(Text::LayingOutDescendants);
    if (!ReadWithinLimits(*this, scope)) return Outcome::Nothing;
    return paged ? LayOutBook(*this) : LayOutChart(*this, scope);
}

void DescendantView::AddLines(ChartSheet& sheet, const TreeNode& box) const {
    DescLay_AddLines(sheet, box, Box_GetLinePen(*this).width);
}

void DescendantView::Draw(const RenderContext& context) {
    TreeView::Draw(context);
    // The flag is set only when the first two conditions hold, so drawing for another device
    // doesn't use up the message.
    if (text_was_cut && context.kind == DeviceKind::Display && !std::exchange(told_of_cut_text, true))
        Window_PostMessage(window, kTellOfCutText);
}

std::optional<LResult> DescendantView::Answer(unsigned message, WParam wParam, LParam lParam) {
    if (message != kTellOfCutText) return TreeView::Answer(message, wParam, lParam);
    // Asked again because a new build may have cleared the flag between posting and arrival. The
    // message counts as answered either way.
    if (text_was_cut) MsgBox_Warning(window, Text::BoxTextsCut);
    return 0;
}
