#pragma once
// File > Print and Print Setup of a chart or report.

#include <functional>

#include "viewkit/view/view_state.h"

// Asks for the pages and copies, and prints them; `without_dialog` prints all once. The progress box lets the
// user stop it. A run that fails or is stopped leaves no document, and the view as it was.
void Print_RunCommand(ViewState& view, bool without_dialog);
// Asks for printer, paper and margins. The choice is kept in the view's style, and can be undone.
void Print_RunPageSetup(ViewState& view);

// Runs a job. An ordinary failure, of which the user was told, ends it and nothing else.
void Print_RunGuarded(ViewState& view, const std::function<void()>& job);
