#pragma once
// Find and Replace as the user sees it. The two texts stay for as long as the program runs.

#include <functional>

#include "search/replace/replace_run.h"
#include "viewkit/app_state.h"

// The command. A note that is being shown comes first; then the user is asked about the rest of the file.
void Replace_RunCommand(AppState& app);

// The same for a text in a window of its own, and for nothing else. `search` hands it to the run, and may be
// called again; `show` gets each occurrence that the user is asked about.
void Replace_RunInTextItem(AppState& app, Window owner, const std::function<void(ReplaceRun&)>& search,
                           const std::function<void(TextSpan)>& show);
