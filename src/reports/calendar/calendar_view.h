#pragma once
// The calendar of birthdays and anniversaries: a month on each page.

#include "viewkit/view/view_state.h"

void CalView_Startup();
bool CalItemsDlg_Run(ViewState& view);  // Contents > Items to Include. True when something changed
