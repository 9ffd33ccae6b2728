#pragma once
// A custom tree's side of moving boxes and placed pictures; the view base follows the mouse and the keys
// (viewkit/view/view_input.h).

#include "treeviews/tree/tree_view.h"
#include "viewkit/frame/status_bar.h"

// Of what is selected. False when nothing is.
bool TreeDrag_Begin(TreeView& view, bool with_branch, Point& start);
// One undoable action.
void TreeDrag_Drop(TreeView& view, ViewPoint way);

// Both are false where nothing can be moved.
bool TreeDrag_SetCursor(TreeView& view);
bool TreeDrag_Tip(TreeView& view, BubbleQuery& query);
