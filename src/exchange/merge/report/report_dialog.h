#pragma once

#include "exchange/merge/merge_job.h"
#include "viewkit/app_state.h"

// Shows the report of the job, which the user may print. A row that he selects tells both values.
void MergeRpt_Run(Window owner, AppState& app, MergeJob& job, bool after_merge);
void MergeDlg_RegisterClass();  // the class of the window that holds the report; harmless when repeated
