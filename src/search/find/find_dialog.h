#pragma once
// Find Individual and Find Picture: the small window that stays open above the pages and the scrapbook while
// the user steps through what it finds.
//
// It goes by the kind of view that is shown. That view answers VIEW_GO_TO_INDIVIDUAL, VIEW_GO_TO_HUSBAND and
// VIEW_GO_TO_WIFE, a scrapbook VIEW_GO_TO_SLOT and VIEW_GET_SLOT.

#include "viewkit/app_state.h"

enum class FindAction {
    Open,
    ViewShown,  // another one: an open page waits unseen while the view can't show results
    Close,      // the data changed: what was found is forgotten
};
void Find_Control(AppState& app, FindAction action);
bool Find_CanOpen(const AppState& app);  // not while it is
// A control of the view got the focus: the page moves out of its way.
void Find_RefreshPage(const AppState& app, Window control);

void Find_Startup();  // Search_Startup calls it
