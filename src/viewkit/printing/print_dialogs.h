#pragma once
// The dialogs Print Setup, Print and Batch Print. They work on a copy: nothing is stored before the last OK.
// A page set-up, also one made inside Print, is then stored as an action that can be undone, and the view is
// built anew.

#include <optional>

#include "viewkit/printing/print_document.h"

struct PrintRequest {
    PrinterChoice choice;
    SheetRange range = {};
    bool blank = false;  // the boxes without their texts
};

// "Family Page": the view from which the user prints. `view` may be another that is made for the paper.
std::u16string Print_NameOfShown(const ViewState& view);

bool Print_RunSetupDialog(ViewState& view);
std::optional<PrintRequest> Print_RunPrintDialog(ViewState& view);
// Also asks how the pages are numbered; that goes into the view's style and into view.batch.
std::optional<PrintRequest> Print_AskForBatch(ViewState& view);
