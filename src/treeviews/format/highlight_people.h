#pragma once
// The two people whose relationship a chart highlights.

#include "viewkit/view/view_state.h"

struct HighlightPeople {
    RecordNo first = 0;
    RecordNo second = 0;
    bool operator==(const HighlightPeople&) const = default;
};

// Those of the view's style who are still there; without a first one, the root and a near relative.
HighlightPeople TreeStyles_DefaultInds(const ViewState& view);
// Out of those that the chart shows. 0: cancelled.
RecordNo TreeStyles_ChooseInd(Window owner, const ViewState& view, RecordNo selected);
// Are both shown, and connected? The user is told when they aren't.
bool TreeStyles_CheckPair(Window owner, const ViewState& view, HighlightPeople people);
