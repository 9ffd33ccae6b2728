#pragma once
// A view's printer and paper, as its style keeps them, and the page that follows from them.

#include "viewkit/view/view_state.h"

struct PrinterChoice {
    PrinterNames names;
    PrinterMode mode;
};
// A printer that this machine hasn't gives way to the default one; so does what the printer can't do. Labels
// get the paper of their stock.
PrinterChoice Print_SettingsFromStyle(const ViewState& view);
void Print_SettingsToStyle(ViewState& view, const PrinterChoice& choice);  // part of the pending action
PrinterDevice Print_CreatePrinterDC(const PrinterChoice& choice);

// What Print Setup asks beside printer and paper.
struct PageSettings {
    float left = 0, top = 0, right = 0, bottom = 0;  // margins in inches
    bool overlap = false;
    bool continuous = false;
    int brightness = 0;
    int label_stock = 0;
    bool operator==(const PageSettings&) const = default;
};
// As they are in force: margins that the printer can't keep are the ones that it does.
PageSettings Print_GetPageSettings(const ViewState& view);
// Stores both as part of the pending action and measures the page anew. Where margins or label paper can't be
// had as they were asked for, the user is told. The caller builds the view.
void Print_ChangeSettings(ViewState& view, const PrinterChoice& choice, const PageSettings& settings);
// Gives the mode the paper for the stock. False when the printer hasn't it: then that is Letter.
bool Print_ChooseLabelPaper(int label_stock, PrinterChoice& choice);
void Print_WarnOfLabelPaper(Window owner);

// Gives the view its measuring device and page_metrics, and nothing more: for a view that turns from paged
// into continuous while it is built.
void Print_ComputePageMetrics(ViewState& view);
// The same, then builds it. `begin_action` first ends the action that could be undone.
void Print_SetupView(ViewState& view, bool begin_action);

Edges Print_GetRim(Device printer);  // what it can't print on, in the view's units
inline int Print_ContentWidthTwips(const ViewState& view) {
    return view.page_metrics.printable.cx * 1440 / ViewInch;
}
