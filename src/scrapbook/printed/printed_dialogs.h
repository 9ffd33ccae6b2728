#pragma once
// Format and Options of the printed scrapbook. Each answers whether the view's style has changed.

#include "viewkit/view/view_state.h"

bool ScrapFmt_Run(ViewState& view);  // how many items stand on a page, and where
bool ScrapOpt_Run(ViewState& view);  // which are printed
