#pragma once
// The user's own name and address (model/user_info.h). Of a file that can't be changed they are only shown.

#include "viewkit/app_state.h"

// A summary, whose Update button leads to the form.
void UserInfo_ShowStatic(Window owner, AppState& app);
bool UserInfo_Edit(Window owner, AppState& app);  // the form; true when it was stored
