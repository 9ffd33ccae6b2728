#pragma once
// File > Print for a whole book. Printer and paper are each item's own.

#include <optional>

#include "viewkit/app_state.h"

// Paginates the book, asks, and prints. `selected`: the position of the item that may be printed alone.
// Failures and the user's Stop are raised.
void BookPrintDlg_Run(AppState& app, RecordNo book, std::optional<std::size_t> selected);
