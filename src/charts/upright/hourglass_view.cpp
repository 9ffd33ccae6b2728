/*
 * Builds the sheets of an hourglass or a vertical tree, which SheetView then draws. Build settles
 * paged first, because the settings, the scope, the paper and the footnote depend on it. It reads
 * the style into TreeSettings and the people into a Lineage, and LayOut passes both to Tree_Layout
 * with the measured paper. The view takes over the new sheets and the footnote's place only if the
 * chart can be drawn.
 */
#include "charts/upright/hourglass_view.h"

#include <algorithm>

#include "Tree/tree.h"
#include "boxes/chart_title.h"
#include "platform/base/progress.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "texts/charts.h"
#include "texts/shared.h"
#include "viewkit/view/view_geometry.h"

namespace {

constexpr std::uint32_t kSinglePages = 1;              // Opt::TreeFormat
constexpr std::uint32_t kPerfect = 0, kCollapsed = 1;  // Opt::AncestorSpacing

std::vector<StyleKey> GenerationKeys(const HourglassView& view) {
    if (view.type == VerticalTree) return {Opt::AncestorGenerations};
    return {Opt::AncestorGenerations, Opt::DescendantGenerations};
}

// A perfect tree doubles its width with every generation.
void LimitPerfectTree(HourglassView& view) {
    // Only keys above the limit stay in the list. The twelfth generation of ancestors alone has
    // 2^11 = 2048 places. OK cuts those keys to 12 and leaves the spacing perfect; any other
    // answer keeps the generations and collapses the tree.
    constexpr int most = 12;
    std::vector<StyleKey> keys = GenerationKeys(view);
    std::erase_if(keys, [&](StyleKey key) { return Chart_Generations(view.Setting(key)) <= most; });
    if (view.Setting(Opt::AncestorSpacing) != kPerfect || keys.empty()) return;
    if (ChartView_Ask(view, Text::PerfectTooLarge, MB_OKCANCEL | MB_ICONEXCLAMATION) != IDOK)
        return Style_SetValue(view.file(), view.style, Opt::AncestorSpacing, kCollapsed);
    for (const StyleKey key : keys) Style_SetValue(view.file(), view.style, key, most);
}

TreeSettings ReadSettings(const HourglassView& view) {
    const std::uint32_t spacing = view.Setting(Opt::AncestorSpacing),
                        descendants = view.Setting(Opt::DescendantLayout);
    // For charts that aren't on single pages. Centring gives way to it, so the two are not on
    // together.
    const bool avoid_breaks = !view.paged && !view.Setting(Opt::OverlapPageBreaks);
    return {.paged = view.paged,
            .centred = view.Setting(Opt::CenterOnPage) && !avoid_breaks,
            .same_size = !view.Setting(Opt::VariableBoxes),
            .avoid_breaks = avoid_breaks,
            .labels = view.Setting(Opt::LabelGenerations) != 0,
            .spacing = spacing == kPerfect     ? AncestorSpacing::Perfect
                       : spacing == kCollapsed ? AncestorSpacing::Collapsed
                                               : AncestorSpacing::Squished,
            .descendants = descendants == 0                       ? DescendantStyle::Automatic
                           : descendants == 2 || descendants == 3 ? DescendantStyle::Column
                                                                  : DescendantStyle::Horizontal,
            .path = RelationPath_GetEnds(view.file(), view.style)};
}

LineageScope ReadScope(HourglassView& view, const TreeSettings& settings) {
    LineageScope scope{.ancestors = Chart_Generations(view.Setting(Opt::AncestorGenerations)),
                       .duplicates = view.Setting(Opt::Duplicates) != 0};
    if (!settings.paged && settings.spacing == AncestorSpacing::Perfect)
        scope.missing = MissingAncestors::TakeRoom;
    // Comes second, so that showing empty branches wins over only leaving room for them. Single
    // pages keep the default in both cases.
    if (!settings.paged && view.Setting(Opt::EmptyBranches)) scope.missing = MissingAncestors::Shown;
    if (view.type == HourglassTree) {
        scope.descendants = Chart_Generations(view.Setting(Opt::DescendantGenerations));
        scope.line = ChartView_ReadDirectLine(view);
    }
    return scope;
}

// The margins grow with what title and border take.
TreePaper MeasurePaper(HourglassView& view) {
    const Rect page = ChartView_PageRect(view), room = Box_MeasurePageTitle(view, page).content;
    const PageMetrics& metrics = view.page_metrics;
    const auto margin = [](int taken) { return std::max<Length>(TreeMargin, taken); };
    TreePaper paper{.page = {page.width(), view.paged ? page.height() : metrics.printable.cy},
                    .overlap = {metrics.overlap.cx, metrics.overlap.cy},
                    .left = margin(room.left),
                    .top = margin(room.top),
                    .right = margin(page.right - room.right),
                    .bottom = margin(page.bottom - room.bottom),
                    .free = {room.left, room.top, room.width(), room.height()}};
    // What the title needs, less what is lost at the sides of a page anyway: 5000 for the title,
    // on a page of 8000 with 7400 of it free, gives 4400.
    paper.least_width = Box_MeasurePageTitle(view, Size{}).outer.cx - (page.width() - room.width());
    // Finds the number by trying: it sets the view's extent and reads the pages that result, so
    // the view keeps the extent of the last question until LayOut sets the final one. It refers to
    // the view and mustn't outlive it. The 64 bits keep the product from overflowing an int.
    paper.count_pages = [&view](Extent chart) {
        View_SetExtent(view, CutToInt(chart.width), CutToInt(chart.height));
        return std::int64_t{view.pages_across} * view.pages_down;
    };
    return paper;
}

bool LayOut(HourglassView& view, Lineage& lineage, const TreeSettings& settings) {
    TreePaper paper = MeasurePaper(view);
    const std::optional<Size> footnote = Box_MeasureFootnote(
        view, Gfx_BeginRender(view), view.paged ? CutToInt(paper.page.width - paper.left - paper.right) : 0);
    // It stands in the bottom margin, as far down as the border allows.
    const Length below_footnote = std::max(TreeMargin / 2, paper.page.height - paper.free.bottom());
    // On single pages just the part that the bottom margin can't hold is added: a footnote of 200
    // with a gap of 50 and 100 below it, in a margin of 240, takes 110 more. Otherwise it adds its
    // whole height and a margin.
    if (footnote) {
        paper.footnote = view.paged
                             ? std::max<Length>(0, footnote->cy + FootnoteGap + below_footnote - paper.bottom)
                             : footnote->cy + TreeMargin;
        paper.least_width = std::max<Length>(paper.least_width, footnote->cx);
    }
    SheetMeasurer measurer(view);
    TreeChart chart = Tree_Layout(lineage, settings, paper, measurer);

    view.center_across = view.center_down = settings.centred && !view.paged;
    const int width = CutToInt(chart.size.width);
    // A box that is too big keeps the extent from being set at all. Any other misfit is reported,
    // but the chart is still shown if the view accepts its extent.
    const bool can_be_drawn =
        chart.fit != TreeFit::BoxTooBig &&
        (view.paged ? View_SetExtentPages(view, width, static_cast<int>(chart.sheets.size()))
                    : View_SetExtent(view, width, CutToInt(chart.size.height)));
    if (!can_be_drawn || chart.fit != TreeFit::Fits) ChartView_TellTooLarge(view);
    if (!can_be_drawn) return false;

    if (footnote)
        view.footnote = ToRect(
            {paper.left, chart.size.height - below_footnote - footnote->cy, footnote->cx, footnote->cy});
    view.sheets = std::move(chart.sheets);
    view.item_count = lineage.generations();
    return true;
}

}  // namespace

bool HourglassView::Build() {
    omit_empty_lines = true;
    ChartView_SetPaged(*this, book_item || Setting(Opt::TreeFormat) == kSinglePages);
    if (!paged) LimitPerfectTree(*this);
    const TreeSettings settings = ReadSettings(*this);
    const WaitBoxScope progress(type == VerticalTree ? Text::LayingOutAncestors : Text::HourglassProgress);
    // The scope is read anew each time round, since the generations may be lower by then; the
    // settings don't depend on them and are read once.
    do {
        Lineage lineage(file(), primary_individual, ReadScope(*this, settings));
        if (!lineage.stopped) return LayOut(*this, lineage, settings);
    } while (ChartView_LowerGenerations(*this, GenerationKeys(*this)));
    return false;
}
