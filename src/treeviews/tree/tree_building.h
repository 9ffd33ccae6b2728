#pragma once
// The steps that both trees take while they are built. A view that is only printed is asked nothing, and
// nothing is stored for it.

#include "treeviews/tree/tree_view.h"

// For a tree of that many boxes; more than ChartCensus::MostBoxes are refused, and the user is asked about
// many. No: `generations` is lower now, or 0 when nothing is left.
bool TreeView_AcceptsSize(TreeView& view, std::int64_t boxes, int& generations);
// A setting that was changed to make the tree fit. It joins the user's change that made it necessary.
void TreeView_StoreRemedy(TreeView& view, StyleKey key, std::uint32_t value);

// Boxes that have their own heights lose their empty lines.
void TreeView_SetOmitEmptyLines(TreeView& view, bool own_heights);
// Gives all boxes of view.tree their sizes. Those of unknown people are as large as the others on average.
void TreeView_MeasureBoxes(TreeView& view);
LabelMeasurer TreeView_LabelMeasurer(const TreeView& view);  // none when generations aren't labelled

// ---- one chart ----

// Puts title and border round view.tree, which is placed anywhere, and gives the view its size. False when it
// is too large to be drawn.
bool TreeView_ShowChart(TreeView& view, PlacedKind kind, bool may_avoid_page_breaks);

// ---- whole pages ----

// What title, border and footnote leave of a page.
SinglePages TreeView_MeasurePage(TreeView& view);
// view.tree is placed within that room.
void TreeView_ShowPages(TreeView& view, const SinglePages& pages);
// Some page can't hold what it must: the user chooses what to do. `custom` under `key` makes one chart of it.
TreeView::Outcome TreeView_AskTooBig(TreeView& view, StyleKey key, std::uint32_t custom);
