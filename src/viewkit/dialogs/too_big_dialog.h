#pragma once
// What is to become of a chart or report that its fonts and items have made too large for its pages.

#include "viewkit/view/view_state.h"

enum TooBigAction : unsigned {
    TooBigUndo = 1,
    TooBigAccept = 2,  // it is cut
    TooBigGoOn = 4,    // the view helps itself
    TooBigItems = 8,
    TooBigFont = 16,
    TooBigCustom = 64,  // one chart in place of pages
};
// One of the actions offered; the user is asked where there is a choice. Cancel raises ErrorCancelled.
TooBigAction ViewTooBig_Ask(const ViewState& view, unsigned offered);
