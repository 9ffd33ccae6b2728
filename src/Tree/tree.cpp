/*
 * Measures all boxes, places them, and has sheets made of the result. A paged lineage is split and
 * each page gets a sheet of its own; otherwise ancestors and descendants are placed round the root
 * as a single chart. Sizes have to be set before placing, and the path is marked before the sheets
 * are made.
 */
#include "Tree/tree.h"

#include <algorithm>

#include "Tree/layout/page_breaks.h"
#include "Tree/layout/page_splitter.h"
#include "Tree/layout/placement.h"
#include "Tree/layout/tree_sheets.h"
#include "platform/base/progress.h"

namespace {

constexpr Length kLeastSize = 600;  // of any box, in both directions

Extent AtLeast(Extent a, Extent b) { return {std::max(a.width, b.width), std::max(a.height, b.height)}; }

// -> the greatest width and the greatest height
Extent MeasureBoxes(Lineage& lineage, ChartMeasurer& measurer) {
    Extent greatest;
    long long done = 0;
    for (TreeNode& node : lineage.nodes) {
        // Nodes without an individual aren't measured and keep the least size.
        node.size = {kLeastSize, kLeastSize};
        if (node.who.individual) node.size = AtLeast(node.size, measurer.Box(node.who));
        greatest = AtLeast(greatest, node.size);
        WaitBox(++done, static_cast<long long>(lineage.nodes.size()));
    }
    return greatest;
}

Length LabelWidth(const Lineage& lineage, ChartMeasurer& measurer) {
    Length width = 0;
    // With 3 generations of ancestors and 2 of descendants this asks for -2 to 1.
    for (int generation = 1 - lineage.ancestors; generation < lineage.descendants; ++generation)
        width = std::max(width, measurer.LabelWidth(generation));
    return width;
}

// What the boxes leave free at the left.
Length LeftEdge(const TreePaper& paper, const LabelColumn& labels) {
    return paper.left + (labels.width ? labels.width + TreeMargin : 0);
}

TreeChart LayOutWhole(Lineage& lineage, const TreeSettings& settings, bool columns, const TreePaper& paper,
                      const LabelColumn& labels) {
    TreeNode& root = lineage.root();
    const Place above = Tree_PlaceAncestors(root, settings.spacing).bounds;
    Place bounds = Place_Union(above, Tree_PlaceDescendants(root, columns).bounds);
    const Length spare = std::max<Length>(0, paper.least_width - bounds.width);
    // If the title needs 10000 and the tree takes 6000, the spare 4000 puts 2000 at the left here;
    // the other half is added to the size below, which also gets the odd unit.
    Tree_Move(root, LeftEdge(paper, labels) + spare / 2 - bounds.x, paper.top - bounds.y);

    TreeChart chart;
    if (settings.avoid_breaks && !Tree_AvoidPageBreaks(root, paper)) chart.fit = TreeFit::Overfull;
    chart.sheets = Tree_MakeSheets({&root}, labels);
    // The size comes from the finished boxes, since bounds were taken before the page breaks were
    // dealt with.
    for (const ChartBox& box : chart.sheets.front().boxes)
        chart.size = AtLeast(chart.size, {box.place.right(), box.place.bottom()});
    chart.size.width += (spare + 1) / 2 + paper.right;
    chart.size.height += paper.footnote + paper.bottom;
    return chart;
}

TreeChart LayOutPages(Lineage& lineage, Extent greatest, const TreeSettings& settings, const TreePaper& paper,
                      const LabelColumn& labels, ChartMeasurer& measurer) {
    // Two boxes have to go onto a page, or no page would get any further.
    const Length widest = labels.width ? paper.page.width / 2 : paper.page.width * 2 / 3;
    // A page 9000 wide and 12000 high takes boxes up to 4500 wide beside labels or 6000 without
    // them, and up to 4800 high.
    if (greatest.width > widest || greatest.height > paper.page.height / 2 - TreeMargin)
        return {.fit = TreeFit::BoxTooBig};

    const Length left = LeftEdge(paper, labels);
    Place limits = paper.free;
    if (labels.width) {
        // Boxes may only begin behind the label column, while the right limit stays where it was.
        // Labels reaching beyond it leave a width of 0, not a negative one.
        limits.x = labels.x + labels.width + ChartBoxGap;
        limits.width = std::max<Length>(0, paper.free.right() - limits.x);
    }
    const TreePages pages = Tree_SplitIntoPages(
        lineage, {.pages = {.room = {left, paper.top, paper.page.width - paper.right - left,
                                     paper.page.height - paper.bottom - paper.top},
                            .footnote = paper.footnote,
                            .centred = settings.centred,
                            .continuation = AtLeast(measurer.ContinuationBox(), {kLeastSize, kLeastSize})},
                  .page = paper.page,
                  .limits = limits});
    if (pages.fit == TreeFit::BoxTooBig) return {.fit = pages.fit};
    // The path is marked this late because the roots of the pages come out of the split.
    Lineage_MarkPath(pages.roots, settings.path, WayToMother::Direct);
    return {Tree_MakeSheets(pages.roots, labels), paper.page, pages.fit};
}

}  // namespace

TreeChart Tree_Layout(Lineage& lineage, const TreeSettings& settings, const TreePaper& paper,
                      ChartMeasurer& measurer) {
    WaitBox_SetRange(0, 70);
    const Extent greatest = MeasureBoxes(lineage, measurer);
    const LabelColumn labels{paper.left, settings.labels ? LabelWidth(lineage, measurer) : 0,
                             lineage.descendants};
    WaitBox_SetRange(70, 100);
    if (settings.paged) return LayOutPages(lineage, greatest, settings, paper, labels, measurer);

    // Only the single chart evens out its boxes; pages have returned above with the sizes as
    // measured.
    if (settings.same_size)
        for (TreeNode& node : lineage.nodes) node.size = greatest;
    Lineage_MarkPath({&lineage.root()}, settings.path, WayToMother::Direct);
    TreeChart chart =
        LayOutWhole(lineage, settings, settings.descendants == DescendantStyle::Column, paper, labels);
    // For Automatic the first chart was laid out horizontally. The same nodes are then placed
    // again in columns, which win only with fewer pages, so a tie stays horizontal. count_pages
    // must be set here, as calling an empty std::function throws.
    if (settings.descendants != DescendantStyle::Automatic) return chart;

    WaitBox(1, 2);
    TreeChart in_columns = LayOutWhole(lineage, settings, true, paper, labels);
    if (paper.count_pages(in_columns.size) < paper.count_pages(chart.size)) return in_columns;
    return chart;
}
