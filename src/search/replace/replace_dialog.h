#pragma once
// Find and Replace as the user sees it. The two texts stay for as long as the program runs.

#include <functional>

#include "search/replace/replace_run.h"
#include "viewkit/app_state.h"

// The command. A note that is being shown comes first; then the user is asked about the rest of the file.
void Replace_RunCommand(AppState& app);

// The same for any other text that is being edited, such as a book's. `search` hands it to the run, and may
// be called again.
void Replace_RunInTextItem(AppState& app, const std::function<void(ReplaceRun&)>& search);
