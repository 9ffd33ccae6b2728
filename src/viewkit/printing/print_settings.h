#pragma once
// A view's printer and paper, as its style keeps them, and the page that follows from them.

#include "viewkit/view/view_state.h"

struct PrinterChoice {
    PrinterNames names;
    PrinterMode mode;
};
// A printer that this machine hasn't gives way to the default one; so does what the printer can't do.
PrinterChoice Print_SettingsFromStyle(const ViewState& view);
void Print_SettingsToStyle(ViewState& view, const PrinterChoice& choice);  // part of the pending action
PrinterDevice Print_CreatePrinterDC(const PrinterChoice& choice);

// Gives the view its measuring device and page_metrics, then builds it. `begin_action` first ends the action
// that could be undone.
void Print_SetupView(ViewState& view, bool begin_action);
