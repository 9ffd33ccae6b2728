/*
 * Works out how wide the columns of an ancestor tree are, where they stand and where their labels
 * go. AncLayout_SetupColumns takes the widest box of each generation, or one common width when the
 * page's is given, and PlaceColumns lets the columns overlap. FitLabels then places the labels,
 * and while one is too long it widens the columns or shortens the words and places them anew.
 * AncLayout_ColumnWidthFor runs the same steps backwards, from page to column.
 */
#include "treeviews/ancestor/pedigree_columns.h"

#include <algorithm>

namespace {

// From one column to the next, in sixteenths of the first one's width.
constexpr Length kWhole = 16, kStep = 9;
// Wordings go from 0, the first choice, to this one.
constexpr int kShortestWording = 2;

// A column normally covers the last 7/16 of the one before it. With Fishtail the last column
// starts only where its neighbour ends.
Length StepAfter(int column, int columns, Connection connection) {
    return connection == Connection::Fishtail && column == columns - 2 ? kWhole : kStep;
}

// None ends before the one to its left does.
void PlaceColumns(std::vector<PedigreeColumn>& columns, Connection connection) {
    const auto count = static_cast<int>(columns.size());
    for (int n = 1; n < count; ++n) {
        const PedigreeColumn& before = columns[n - 1];
        // After a column at 0 that is 160 wide, one of equal width starts at 90. One only 40 wide
        // starts at 120 instead, so that both end at 160.
        columns[n].x = before.leads_back
                           ? before.width / 2
                           : std::max(before.x + before.width * StepAfter(n - 1, count, connection) / kWhole,
                                      before.right() - columns[n].width);
    }
}

// Each label has the room between the middles of the stretches in which its column overlaps its neighbours.
// -> by how much the room is too short for the worst of them, which is cut.
Length PlaceLabels(PedigreeColumns& all, const ColumnSettings& settings, int wording) {
    const std::vector<PedigreeColumn>& columns = all.columns;
    const Length gap = settings.gap;
    all.labels.clear();
    all.label_height = 0;
    Length shortfall = 0;
    Length from = columns.size() > 1 ? columns[1].x + gap / 2 : 0;
    // The first column gets no label, and a generation with nothing but unseen boxes ends the row.
    for (std::size_t n = 1; n < columns.size() && columns[n].box; ++n) {
        const PedigreeColumn& column = columns[n];
        const bool last = n + 1 == columns.size();
        const Length to = last ? column.right() - gap / 2 : (columns[n + 1].x + column.right()) / 2 + gap / 2;
        const Length room = std::max<Length>(0, to - from - gap);
        const Extent size = settings.label(column.box->generation, wording);
        const Length width = std::min(size.width, room), x = from + (room - width) / 2;
        all.labels.push_back({column.box, x - column.x, width, wording});
        all.label_height = std::max(all.label_height, size.height + TreeLabelGap);
        shortfall = std::max(shortfall, size.width - width);
        // A label that was cut used up its room. A shorter one leaves the rest to the next label,
        // which still can't start before its own column.
        from = width < size.width ? to : x + width + gap;
        if (!last) from = std::max(from, columns[n + 1].x);
    }
    return shortfall;
}

// False when the root's column is as wide as it may be.
bool Widen(std::vector<PedigreeColumn>& columns, Length by, const ColumnSettings& settings) {
    // The root's column is the gauge for all; a box that leads back is neither measured nor
    // widened.
    const PedigreeColumn& own = columns[columns[0].leads_back ? 1 : 0];
    if (own.width >= settings.widest) return false;
    // A copy, because the loop changes the root's column as well.
    const Length common = own.width;
    for (PedigreeColumn& column : columns)
        if (!column.leads_back)
            column.width = std::max(
                column.width, std::min((settings.own_widths ? column.width : common) + by, settings.widest));
    PlaceColumns(columns, settings.connection);
    return true;
}

// Wider columns first, then shorter words.
void FitLabels(PedigreeColumns& all, const ColumnSettings& settings) {
    // A given page width fixes the columns, so only the wording can change. When wording 2 is
    // still too long, the loop ends and the labels stay as last placed, the long ones cut.
    for (int wording = 0; const Length shortfall = PlaceLabels(all, settings, wording);) {
        if (!settings.page_width && Widen(all.columns, shortfall, settings))
            wording = 0;
        else if (wording++ == kShortestWording)
            return;
    }
}

}  // namespace

// Three columns with normal steps span 16 + 9 + 9 = 34 sixteenths, so a page of 340 gives columns
// of 160, starting at 0, 90 and 180.
Length AncLayout_ColumnWidthFor(int columns, Connection connection, Length page_width) {
    Length sixteenths = kWhole;
    for (int n = 0; n + 1 < columns; ++n) sixteenths += StepAfter(n, columns, connection);
    return page_width * kWhole / sixteenths;
}

PedigreeColumns AncLayout_SetupColumns(const TreeNode& root, const ColumnSettings& settings) {
    PedigreeColumns all;
    Lineage_Walk(root, [&](const TreeNode& node) {
        const auto n = static_cast<std::size_t>(root.generation - node.generation);
        if (all.columns.size() <= n) all.columns.resize(n + 1);
        PedigreeColumn& column = all.columns[n];
        column.leads_back |= node.kind == BoxKind::ContinuedFrom;
        // Continuation boxes add no width to their own column. If a generation has nothing else,
        // its column stays 0 wide and PlaceColumns puts it at the right edge of the one before,
        // whose `beside` holds their room.
        if (node.kind == BoxKind::ContinuedOn) return;
        column.width = std::max(column.width, node.size.width);
        // The first box that can be seen carries the label of its generation.
        if (!column.box && node.kind != BoxKind::Unseen) column.box = &node;
        if (node.father && node.father->kind == BoxKind::ContinuedOn)
            column.beside = PedigreeContinuationGap + node.father->size.width;
    });
    if (settings.page_width)
        for (PedigreeColumn& column : all.columns)
            column.width = AncLayout_ColumnWidthFor(static_cast<int>(all.columns.size()), settings.connection,
                                                    settings.page_width);
    PlaceColumns(all.columns, settings.connection);
    if (settings.label) FitLabels(all, settings);
    // The widest reach counts, since a continuation box beside an inner column may stick out
    // beyond the last one.
    for (const PedigreeColumn& column : all.columns)
        all.width = std::max(all.width, column.right() + column.beside);
    return all;
}
