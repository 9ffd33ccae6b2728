#pragma once
// The view of every report that is running text. The document is written once for each build; screen, print,
// Copy, Save and Publish all use that one.

#include <functional>
#include <initializer_list>
#include <memory>
#include <set>

#include "reports/document/report_doc.h"
#include "viewkit/view/view_state.h"

struct RichReportKind {
    // Runs under the progress box. No report: the view is empty.
    std::function<std::unique_ptr<ReportDoc>(ViewState& view, const ReportInput& input)> make;
    std::set<int> unsupported;  // beside what none of these views can do
    int save_title = 0;         // text
    int bare_text = 0;          // shown on the screen when there is only a title
    int upload_kind = 0;        // for View_Services().upload; 0: it can't be published
    int cue_card = 0;
    std::function<void(ViewState& view)> shown = {};  // as the main window's view, and not as a book's item
};

// Makes the view that of these ViewTypes.
void RichReportView_Enter(std::initializer_list<int> types, const RichReportKind& kind);
