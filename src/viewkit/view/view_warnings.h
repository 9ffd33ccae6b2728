#pragma once
// Warnings about how a chart or report comes out. It is built again with every change; the user reads each
// once, and again when it says something else.

#include <string>

#include "viewkit/view/view_state.h"

// True when the warning applies and the user hasn't read it: since the file was opened, or since the view was
// last without that fault. Each saved view and item of a book counts by itself. `details`: what the warning
// says beside its text, such as counts.
bool View_IsNews(const ViewState& view, int warning, bool applies, const std::u16string& details = {});
