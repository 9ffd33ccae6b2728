#pragma once
// The columns of an ancestor tree, one for each generation, and their labels. Each column begins a little
// beyond the middle of the one before it, where the lines to the parents leave their child.

#include <vector>

#include "treeviews/tree/laid_tree.h"

// As styles keep them (Opt::Connections).
enum class Connection {
    Detached,
    Overlap,   // parents who have no parents shown touch their child
    Fishtail,  // the last generation stands beside the one before it
};

inline constexpr Length PedigreeContinuationGap = 240;  // from a person to the box that leads on

struct ColumnSettings {
    Connection connection = Connection::Detached;
    Length gap = 240;   // between labels
    Length widest = 0;  // that a column becomes for its label's sake
    bool own_widths = true;
    Length page_width = 0;  // when not 0, the columns are alike and fill it
    LabelMeasurer label;    // none: no labels
};

struct PedigreeColumn {
    const TreeNode* box = nullptr;  // a person's that is drawn
    bool leads_back = false;        // to the page before
    Length x = 0;
    Length width = 0;
    Length beside = 0;  // what continuation boxes take at the right of it
    Length right() const { return x + width; }
};
struct PedigreeColumns {
    std::vector<PedigreeColumn> columns;  // the root's first
    Length width = 0;
    std::vector<TreeLabel> labels;
    Length label_height = 0;  // with the gap below them
};

// As wide as their widest boxes. Continuation boxes that lead on stand beside their person and not in a
// column.
PedigreeColumns AncLayout_SetupColumns(const TreeNode& root, const ColumnSettings& settings);
// The width of each when that many fill the page.
Length AncLayout_ColumnWidthFor(int columns, Connection connection, Length page_width);
