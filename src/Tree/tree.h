#pragma once
// Lays a lineage out as an upright tree, ancestors above the root and descendants below: as one chart of any
// size, or on single pages that continuation boxes join.

#include <functional>
#include <vector>

#include "Tree/family/lineage.h"

enum class AncestorSpacing {
    Perfect,    // as Collapsed, of a lineage whose missing ancestors take room
    Collapsed,  // the mother's side begins where the father's ends
    Squished,   // they reach under each other
};
enum class DescendantStyle {
    Automatic,   // the one of the two that takes fewer pages
    Horizontal,  // children side by side
    Column,      // those of the last generation one below the other
};

struct TreeSettings {
    bool paged = false;         // then always squished and horizontal, with boxes of their own sizes
    bool centred = true;        // on each page
    bool same_size = false;     // all boxes
    bool avoid_breaks = false;  // of one chart: no box lies where it is cut into pages
    bool labels = false;        // of the generations, in a column at the left
    AncestorSpacing spacing = AncestorSpacing::Squished;
    DescendantStyle descendants = DescendantStyle::Horizontal;
    RelationEnds path;
};

inline constexpr Length TreeMargin = 1200;

struct TreePaper {
    Extent page;     // what is printed of one
    Extent overlap;  // strip that the pages of one chart share
    // Round the chart, or each of its pages.
    Length left = TreeMargin, top = TreeMargin, right = TreeMargin, bottom = TreeMargin;
    Place free;              // of a single page: what title and border leave; none: what the margins leave
    Length footnote = 0;     // more room below the chart, or on its first page
    Length least_width = 0;  // of one chart between its margins: that of title and footnote
    std::function<std::int64_t(Extent chart)> count_pages;  // for DescendantStyle::Automatic
};

enum class TreeFit {
    Fits,
    Overfull,   // some boxes reach beyond their page, or lie on a page break
    BoxTooBig,  // for single pages, alone or beside the root, or there would be too many: there is no chart
};
struct TreeChart {
    std::vector<ChartSheet> sheets;  // the pages, or the one chart; the first box is the root's
    Extent size;                     // of each, with its margins
    TreeFit fit = TreeFit::Fits;
};

// Serves the progress box. The lineage is used up.
TreeChart Tree_Layout(Lineage& lineage, const TreeSettings& settings, const TreePaper& paper,
                      ChartMeasurer& measurer);
