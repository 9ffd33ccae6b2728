#pragma once
// The pane of the merge dialogs: rows in three columns, a caption and the values of both records. A choice is
// made by a click on a value, or with the arrow keys.

#include <vector>

#include "exchange/merge/dialogs/merge_sheet.h"
#include "platform/ui/windows/window.h"

void MergePane_Register();  // the class VKWClassMergePane; harmless when repeated
// Shows the rows from the top, and writes the user's choices into them: they must live until the next call.
// The values begin at these places of its parent.
void MergePane_Show(Window pane, std::vector<MergeRow>& rows, int left_x, int right_x);
bool MergePane_WasSeen(Window pane);  // down to its last row
