#include "treeviews/ancestor/pedigree_columns.h"

#include <algorithm>

namespace {

// From one column to the next, in sixteenths of the first one's width.
constexpr Length kWhole = 16, kStep = 9;
constexpr int kShortestWording = 2;

Length StepAfter(int column, int columns, Connection connection) {
    return connection == Connection::Fishtail && column == columns - 2 ? kWhole : kStep;
}

// None ends before the one to its left does.
void PlaceColumns(std::vector<PedigreeColumn>& columns, Connection connection) {
    const auto count = static_cast<int>(columns.size());
    for (int n = 1; n < count; ++n) {
        const PedigreeColumn& before = columns[n - 1];
        columns[n].x = std::max(before.x + before.width * StepAfter(n - 1, count, connection) / kWhole,
                                before.right() - columns[n].width);
    }
}

// Neighbouring labels share the stretch in which their columns overlap. -> by how much the room is too short
// for the worst of them, which is cut.
Length PlaceLabels(PedigreeColumns& all, const ColumnSettings& settings, int wording) {
    const std::vector<PedigreeColumn>& columns = all.columns;
    all.labels.clear();
    Length shortfall = 0;
    for (std::size_t n = 1; n < columns.size(); ++n) {
        const PedigreeColumn& column = columns[n];
        if (!column.box) continue;
        const Length from = n == 1 ? column.x : (column.x + columns[n - 1].right() + settings.gap) / 2;
        const Length to =
            n + 1 == columns.size() ? column.right() : (columns[n + 1].x + column.right() - settings.gap) / 2;
        const Extent size = settings.label(column.box->generation, wording);
        const Length width = std::clamp<Length>(to - from, 0, size.width);
        // Above the middle of its column, as far as its neighbours let it.
        const Length x = std::clamp(column.x + (column.width - width) / 2, from, std::max(from, to - width));
        all.labels.push_back({column.box, x - column.x, width, wording});
        all.label_height = std::max(all.label_height, size.height + TreeLabelGap);
        shortfall = std::max(shortfall, size.width - width);
    }
    return shortfall;
}

// False when all are as wide as they may be.
bool Widen(std::vector<PedigreeColumn>& columns, Length by, const ColumnSettings& settings) {
    bool widened = false;
    for (PedigreeColumn& column : columns) {
        if (column.width >= settings.widest || (column.box && IsContinuation(column.box->kind))) continue;
        column.width = std::min(column.width + by, settings.widest);
        widened = true;
    }
    PlaceColumns(columns, settings.connection);
    return widened;
}

// Wider columns first, then shorter words.
void FitLabels(PedigreeColumns& all, const ColumnSettings& settings) {
    const std::vector<PedigreeColumn> narrow = all.columns;
    for (int wording = 0; wording <= kShortestWording; ++wording) {
        all.columns = narrow;
        Length shortfall;
        do shortfall = PlaceLabels(all, settings, wording);
        while (shortfall > 0 && !settings.page_width && Widen(all.columns, shortfall + kWhole, settings));
        if (shortfall == 0) return;
    }
}

}  // namespace

Length Pedigree_ColumnWidthFor(int columns, Connection connection, Length page_width) {
    Length sixteenths = kWhole;
    for (int n = 0; n + 1 < columns; ++n) sixteenths += StepAfter(n, columns, connection);
    return page_width * kWhole / sixteenths;
}

PedigreeColumns Pedigree_MakeColumns(const TreeNode& root, const ColumnSettings& settings) {
    PedigreeColumns all;
    Lineage_Walk(root, [&](const TreeNode& node) {
        if (node.kind == BoxKind::ContinuedOn) return;
        const auto n = static_cast<std::size_t>(root.generation - node.generation);
        if (all.columns.size() <= n) all.columns.resize(n + 1);
        PedigreeColumn& column = all.columns[n];
        column.width = std::max(column.width, node.size.width);
        if (!column.box && node.kind != BoxKind::Unseen) column.box = &node;
    });
    if (settings.page_width)
        for (PedigreeColumn& column : all.columns)
            column.width = Pedigree_ColumnWidthFor(static_cast<int>(all.columns.size()), settings.connection,
                                                   settings.page_width);
    PlaceColumns(all.columns, settings.connection);
    if (settings.label) FitLabels(all, settings);
    return all;
}
